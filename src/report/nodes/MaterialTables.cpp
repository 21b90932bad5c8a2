#include "report/nodes/MaterialTables.h"

#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "materials/MaterialChoices.h"
#include "materials/soil/SoilMaterial.h"
#include "matviews/MaterialGroups.h"
#include "matviews/output/MaterialStringWriter.h"

namespace {

constexpr int SetsPerFile = 5;

void AddMaterialTables(const TSvkMaterialListFilter& Group, const TUnitConverter& Units,
                       TReportResultData& Report, const QString& Prefix, TReportType ReportType)
{
    const TSvkMaterial& First = *Group.front();
    const QString Base =
        TranslateFormat("Materials - %s - %s", TranslateText(First.MaterialGroupName()),
                        First.SoilModel() ? TranslateText(GetSoilModelName(First.SoilModel())) : QString());
    const int Count = int(Group.size()), Pieces = (Count + SetsPerFile - 1) / SetsPerFile;
    for (int Piece = 1; Piece <= Pieces; ++Piece) {
        QString Description = (Pieces > 1 ? Prefix + '.' + QString::number(Piece) : Prefix) + ' ' + Base;
        if (Pieces > 1 && ReportType == rtRTF)
            Description += QString(" $(%1-%2)$").arg(Piece).arg(Pieces);

        const TSvkMaterialListFilter Sets(Group.begin() + (Piece - 1) * SetsPerFile,
                                          Group.begin() + std::min(Piece * SetsPerFile, Count));
        TMaterialStringWriter Writer(Sets, MultiSetColumns(), Units);
        Writer.SkipSoilModelType = true;
        Writer.Write(ReportType == rtRTF ? MarkupToReportText : MarkupToPlainText);
        QString Text = Writer.Text();
        if (ReportType == rtRTF) // for the captions, the units and each set
            Text.prepend(QStringList(2 + std::ssize(Sets), "$ALIGN_LEFT$").join('\t') + "\r\n");

        const QString FileName = Report.ChapterFileName(Description, ".TXT");
        SaveReportText(FileName, Text);
        Report.Add(Prefix, Description, FileName);
        Report.Progress(std::ssize(Sets), 0);
    }
}

} // namespace

void AddMaterialChapters(TSvkMaterialList& Materials, TReportResultData& Report, const QString& Chapter,
                         TReportType ReportType)
{
    const TUnitConverter& Units = Materials.PresentationUnitConverter();
    int ClassNr = 0;
    for (const TClassInfo* Class : MaterialClassesOf(Materials)) {
        const TSvkMaterialListFilter Sets = FilterMaterials(Materials, {Class}, true);
        for (int Number = 0; TSvkMaterial * Set : Sets)
            if (Set->Number() != ++Number)
                Set->SetNumber(Number);

        const QString Prefix = Chapter + '.' + QString::number(++ClassNr);
        if (Class != &TMatSoil::StaticClass()) {
            AddMaterialTables(Sets, Units, Report, Prefix, ReportType);
            continue;
        }
        for (int ModelNr = 0; const TMaterialsGroup& Model : GroupMaterials(Sets))
            AddMaterialTables(Model.ModelsList, Units, Report, Prefix + '.' + QString::number(++ModelNr),
                              ReportType);
    }
}
