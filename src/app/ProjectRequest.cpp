#include "app/ProjectRequest.h"

#include "core/text/NumberText.h"
#include "core/text/Translate.h"
#include "loading/projects/ProjectLoader.h"

#include <QRegularExpression>

std::optional<TProjectRequest> TProjectRequest::FromFile(const QString& FileName)
{
    TProjectRequest Request;
    Request.FileName = FileName;
    if (FileName.isEmpty() ||
        !TProjectDir::CanGetProjectFile(Request.FileName, Request.Step, Request.CallType))
        return {};
    // The digits in the name of a data folder are no step.
    if (QFileInfo(FileName).isDir()) {
        Request.Step = -1;
        Request.CallType = catCalculationResultsPhase;
    }
    return Request;
}

std::optional<TProjectRequest> TProjectRequest::FromRecentEntry(const QString& Entry)
{
    static const QRegularExpression NameAndStep("^(.*) \\(\\S+ (\\d+)\\)$");
    const QRegularExpressionMatch Parts = NameAndStep.match(Entry);
    return FromFile(Parts.hasMatch() ? Parts.captured(1) + '|' + Parts.captured(2) : Entry);
}

std::optional<TProjectRequest> TProjectRequest::FromArguments(const QStringList& Arguments)
{
    if (Arguments.size() == 1)
        return FromFile(Arguments[0]);
    if (Arguments.size() < 3)
        return {};
    int Step = -1, CallType = catUndefined;
    TryStrToInt(Arguments[1], Step);
    TryStrToInt(Arguments[2], CallType);
    return TProjectRequest{Arguments[0], Step, TCallType(CallType), true, Arguments.value(3)};
}

std::optional<TProjectRequest> TProjectRequest::FromInputProgram(const TIOCommunicationData& Data)
{
    static constexpr struct
    {
        int Code;
        TCallType CallType;
        bool HasStep;
    } Codes[] = {
        {1, catGeneratedMeshKNV2D, false},
        {2, catCalculationResults, true},
        {6, catMeshPointSelection, false},
        {7, catGeneratedMesh, false},
        {8, catPreview, true},
        {9, catWaterPreview, true},
        {10, catGenerateLines, true},
        {11, catCalculationResultsPhase, true},
        {13, catPreviewIntermediateResults, false},
    };
    const auto* Found =
        std::ranges::find_if(Codes, [&](const auto& Known) { return Known.Code == Data.CallType; });
    auto Request = FromFile(Data.ProjectName);
    if (!Request)
        return {};
    const bool IsKnown = Found != std::end(Codes);
    Request->CallType = IsKnown ? Found->CallType : catUndefined;
    Request->Step = IsKnown && Found->HasStep ? Data.Step : 0;
    Request->ByInputProgram = true;
    Request->InputLink = Data.InputName;
    return Request;
}

QStringList ProjectNameFilters()
{
    static constexpr struct
    {
        const char* Caption;
        std::array<TProjectType, 2> Kinds;
    } Families[] = {
        {"Sorvik 3D Kanvo project files", {ptSorvik3DKanvo}},
        {"SORVIK 2D project files", {ptSorvik2DX, ptSorvik2DVanilla}},
        {"Sorvik-Merla project files", {ptSorvik3DMerla}},
        {"SORVIK 3D project files", {ptSorvik3DComplete}},
    };
    QStringList All, Filters;
    for (const auto& [Caption, Kinds] : Families) {
        QStringList Patterns;
        for (const TProjectType Kind : Kinds)
            for (const TProjectMode Mode : {pmFull, pmIntroductory})
                if (const QString& Extension = InfoOf(Kind).ProjectExtension[Mode];
                    !Extension.isEmpty() && TProjectLoader::Find(Kind))
                    Patterns += {'*' + Extension, '*' + Extension.toLower()};
        if (!Patterns.isEmpty())
            Filters += TranslateText(Caption) + " (" + Patterns.join(' ') + ')';
        All += Patterns;
    }
    Filters.prepend(TranslateText("Sorvik files") + " (" + All.join(' ') + ')');
    return Filters;
}
