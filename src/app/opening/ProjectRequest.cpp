#include "app/opening/ProjectRequest.h"

#include "core/text/CheckedValues.h"
#include "platform/DriveCheck.h"

#include <QFileInfo>

std::optional<TProjectRequest> TProjectRequest::FromFile(const QString& FileName)
{
    TProjectRequest Request;
    Request.FileName = FileName;
    if (FileName.isEmpty() || !WakeDrive(QFileInfo(FileName).path()) ||
        !TProjectDir::CanGetProjectFile(Request.FileName, Request.Step, Request.CallType))
        return {};
    // The digits in the name of a data folder are no step.
    if (QFileInfo(FileName).isDir()) {
        Request.Step = -1;
        Request.CallType = catCalculationResultsPhase;
    }
    return Request;
}

std::optional<TProjectRequest> TProjectRequest::FromArguments(const QStringList& Arguments)
{
    if (Arguments.size() == 1)
        return FromFile(Arguments[0]);
    if (Arguments.size() < 3)
        return {};
    const int CallType =
        CheckedInteger(Arguments[2], catUndefined, catUndefined, catPreviewIntermediateResults);
    return TProjectRequest{Arguments[0], CheckedInteger(Arguments[1], -1, INT_MIN, INT_MAX),
                           TCallType(CallType), smAutomation, Arguments.value(3)};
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
    Request->OpenMode = smAutomation;
    Request->InputLink = Data.InputName;
    return Request;
}
