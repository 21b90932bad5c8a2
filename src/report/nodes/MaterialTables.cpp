/*
 * Writes the tables of material sets for a report, grouped by class and, for soil, also by model.
 * ChaptersOf makes the groups and their numbers, TextOf turns sets into a table, and
 * AddMaterialChapters splits long groups over several files and adds them to the report. The
 * tables show the project's current phase. The materials of the other chosen phases are read from
 * their files and compared as text, and a note names the phases that differ.
 */
#include "report/nodes/MaterialTables.h"

#include "core/text/CellText.h"
#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "materials/MaterialChoices.h"
#include "materials/MaterialClient.h"
#include "materials/MaterialFileReader.h"
#include "materials/soil/SoilMaterial.h"
#include "matviews/MaterialGroups.h"
#include "matviews/output/MaterialStringWriter.h"
#include "platform/OnlineFiles.h"
#include "project/OutputProjectManager.h"
#include "tableviews/InformationWindows.h"

#include <set>

namespace {

constexpr int SetsPerFile = 5;

struct TMaterialChapter
{
    QString Number; // "2.1"
    TSvkMaterialListFilter Sets;
};

std::vector<TMaterialChapter> ChaptersOf(TSvkMaterialList& Materials)
{
    std::vector<TMaterialChapter> Chapters;
    int ClassNr = 0;
    for (const TClassInfo* Class : MaterialClassesOf(Materials)) {
        const TSvkMaterialListFilter Sets = FilterMaterials(Materials, {Class}, true);
        // Renumbers the sets of a class from 1 in the order of the filter. This changes the sets
        // in the caller's list, and the count runs on across the soil models below.
        for (int Number = 0; TSvkMaterial * Set : Sets)
            if (Set->Number() != ++Number)
                Set->SetNumber(Number);

        // Soil gets a second number for its model: if it is the second class, its chapters are
        // 2.1, 2.2 and so on, while another class has one chapter with a single number.
        const QString Number = QString::number(++ClassNr);
        if (Class != &TMatSoil::StaticClass()) {
            Chapters.push_back({Number, Sets});
            continue;
        }
        for (int ModelNr = 0; const TMaterialsGroup& Model : GroupMaterials(Sets))
            Chapters.push_back({Number + '.' + QString::number(++ModelNr), Model.ModelsList});
    }
    return Chapters;
}

QString TextOf(const TSvkMaterialListFilter& Sets, const TUnitConverter& Units, TReportType ReportType)
{
    TMaterialStringWriter Writer(Sets, MultiSetColumns(), Units);
    Writer.SkipSoilModelType = true;
    // Only RTF keeps the markup; other types, such as the rtExport used for comparing phases, get
    // plain text.
    Writer.Write(ReportType == rtRTF ? MarkupToReportText : MarkupToPlainText);
    return Writer.Text();
}

// All that a report says about the materials of a phase; empty if they cannot be read.
QString MaterialsOfPhase(const TOutputProjectManager& Project, int Phase)
{
    // Must exist before PrepareMaterialClient, so that the preparation applies to this client.
    const TThreadMaterialClient Client; // the windows keep theirs
    PrepareMaterialClient(Project);
    TSvkMaterialList Materials;
    try {
        TMaterialFileReader(Project.ProjectDir().MAT(Phase), Project.DataModel().GenInfo.StorageUnits)
            .Read(Materials, true, {frsDontReadGUIDs, frsExpandLoadCases});
    } catch (const ESvkException&) {
        // The caller takes an empty text as no difference, so a phase that cannot be read is not
        // named in the note.
        return {};
    }
    QString Text;
    // The chapter number is part of the text, so a set that moved to another class or model shows
    // up as a difference.
    for (const TMaterialChapter& Chapter : ChaptersOf(Materials))
        Text += Chapter.Number + TextOf(Chapter.Sets, Materials.PresentationUnitConverter(), rtExport);
    return Text;
}

QStringList PhasesWithOtherMaterials(const TOutputProjectManager& Project, const TReportResultData& Report)
{
    const TPhaseDataList& Phases = Project.PhaseList();
    std::set<int> Chosen;
    std::vector<QString> Files;
    // Several steps of one phase need its file once; insert tells whether the phase is new. Steps
    // without a phase are passed over.
    for (const int Step : Report.Steps)
        if (const int Phase = Phases.DeterminePhaseIDOfStep(Step); Phase >= 0 && Chosen.insert(Phase).second)
            Files.push_back(Project.ProjectDir().MAT(Phase));
    // Fetches the files together before the loop reads them one by one, and can be cancelled
    // meanwhile.
    FetchFiles(Files, [&] { Report.CheckCancelled(); });

    // The listed phase is read from its file as well, not taken from memory, so that both texts
    // come about in the same way and differ only by content.
    const QString Listed = MaterialsOfPhase(Project, Project.Phase());
    QStringList Names;
    for (const int Phase : Chosen) {
        Report.CheckCancelled();
        if (const QString Own = MaterialsOfPhase(Project, Phase); !Own.isEmpty() && Own != Listed)
            Names += Phases.GetPhase(Phase)->Description();
    }
    return Names;
}

} // namespace

void AddMaterialChapters(TOutputProjectManager& Project, TReportResultData& Report, const QString& Chapter,
                         TReportType ReportType)
{
    PrepareMaterialClient(Project);
    TSvkMaterialList& Materials = *Project.DataModel().Materials;
    // Can be null; the titles then go without the name of a phase.
    const TPhaseData* Phase = Project.PhaseList().GetPhase(Project.Phase());
    const QString PhaseName = Phase ? Phase->Description() : QString();
    QString Note;
    if (const QStringList Others = PhasesWithOtherMaterials(Project, Report); !Others.isEmpty()) {
        Note = TranslateFormat("The materials listed are those of %s. These phases have others: %s",
                               PhaseName, Others.join(", "));
        // Noted once for the report, while the loop below repeats the note under each table.
        Report.Problems += Chapter + ' ' + Note;
    }

    for (const auto& [Number, Sets] : ChaptersOf(Materials)) {
        // Chapter 3 with the number 2.1 gives 3.2.1.
        const QString Prefix = Chapter + '.' + Number;
        // Needs a chapter with at least one set; its first set stands for the class and model of
        // the others.
        const TSvkMaterial& First = *Sets.front();
        QString Base = TranslateFormat("Materials - %s - %s", TranslateText(First.MaterialGroupName()),
                                       First.SoilModel() ? TranslateText(GetSoilModelName(First.SoilModel()))
                                                         : QString());
        if (Phase)
            Base = Base.trimmed() + " (" + EscapeMarkupText(PhaseName) + ')';
        // Rounds up: 12 sets give (12 + 4) / 5 = 3 files.
        const int Count = int(Sets.size()), Pieces = (Count + SetsPerFile - 1) / SetsPerFile;
        for (int Piece = 1; Piece <= Pieces; ++Piece) {
            QString Description = (Pieces > 1 ? Prefix + '.' + QString::number(Piece) : Prefix) + ' ' + Base;
            if (Pieces > 1 && ReportType == rtRTF)
                Description += QString(" $(%1-%2)$").arg(Piece).arg(Pieces);

            // For 12 sets the third piece starts at position 10, and the minimum ends it at 12
            // instead of 15.
            const TSvkMaterialListFilter InFile(Sets.begin() + (Piece - 1) * SetsPerFile,
                                                Sets.begin() + std::min(Piece * SetsPerFile, Count));
            QString Text = TextOf(InFile, Materials.PresentationUnitConverter(), ReportType);
            if (!Note.isEmpty())
                Text += CellText(Note) + "\r\n";
            // Prepended after the note was appended, so it is the first line. Five sets give seven
            // marks, separated by tabs.
            if (ReportType == rtRTF) // for the captions, the units and each set
                Text.prepend(QStringList(2 + std::ssize(InFile), "$ALIGN_LEFT$").join('\t') + "\r\n");

            const QString FileName = Report.ChapterFileName(Description, ".TXT");
            // Written before it is added, so that a failed write leaves no entry for a file that
            // is not there.
            SaveReportText(FileName, Text);
            // The pieces of a group share the number Prefix; their own number appears in the
            // description only.
            Report.Add(Prefix, MarkupToReportText(Description), FileName);
            // Counts a set as one row of the progress, and no images.
            Report.Progress(std::ssize(InFile), 0);
        }
    }
}
