/*
 * Gives the 2D tests their view of a sample project, with short access to its flags, mesh and
 * records. The constructor has FileOf write a project for the chosen number of nodes per element,
 * and the base class opens it. Tests then pick a catalogue entry, often through EntryOf, and hand
 * it to Show.
 */
#pragma once

#include "builders/model2d/VisualizationModel2D.h"
#include "tests/builders/TestView.h"

// The entry that shows a quantity itself, not the mesh deformed by it.
inline const TReportInformation& EntryOf(TContourType Quantity)
{
    // The search result is dereferenced, so any other quantity needs an image entry in the
    // catalogue.
    return Quantity == ctUtot ? ReportCatalogue()[riTotalDisplacements]
                              : *ReportCatalogue().FindInformationOfContourType(otImage, Quantity);
}

inline const TReportInformation& PlasticPointsEntry()
{
    return *std::ranges::find_if(ReportCatalogue().Entries(), [](const TReportInformation& Entry) {
        return Entry.HasPlasticPoints() && Entry.HasVector && Entry.StructureTypeSet.Has(fsSoil);
    });
}

// The model view of a 2D sample.
struct TView2D : TBuilderView<TVisualizationModel2D>
{
    // With NodesPerElement 0 the sample has its usual elements.
    explicit TView2D(TSampleKind Kind, int NodesPerElement = 0)
        : TBuilderView(Kind, FileOf(Kind, NodesPerElement))
    {
    }

    void ShowPoints()
    {
        for (const TEntityClass Class : {TEntityClass::NodeGroupEntity, TEntityClass::StressPointGroupEntity})
            Visibility.AutomaticStates.SetStateByClass(Class, true);
    }
    template <typename TRec> std::vector<TRec> RecordsOfColor(TPlotRecLayer Layer, TColorIndex Color)
    {
        std::vector<TRec> Found;
        for (const TRec& Record : Records<TRec>(Layer))
            if (Record.Color == ToTColor(Project.ColorManager().Color(Color)))
                Found.push_back(Record);
        return Found;
    }

    TShownFlags Flags{Display.FlagManager()};
    TDataModel& Editable = Project.DataModel();
    // Refers into Editable and so has to be declared after it.
    const TMesh& Mesh = Editable.Mesh;

private:
    static QString FileOf(TSampleKind Kind, int NodesPerElement)
    {
        // Static, so each combination of sample and node count is written once per run and the
        // files last until the program ends. FileOf itself is static because it runs before the
        // base class exists.
        static const QTemporaryDir Folder;
        static std::map<QString, QString> Files;
        if (NodesPerElement == 0)
            return {};
        const QString Name = QStringLiteral("%1-%2").arg(InfoOf(Kind).Keyword).arg(NodesPerElement);
        if (!Files.contains(Name))
            Files[Name] =
                WriteSampleProject(Folder.filePath(Name), {.Kind = Kind, .NodesPerElement = NodesPerElement});
        return Files[Name];
    }
};
