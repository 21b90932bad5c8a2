/*
 * Opens a sample as a project, holds one document on a choice of its structures and reads back
 * what that document has drawn. Construct it, call Choose() to make the document, then Show() to
 * pick a result and build the scene; titles, records and texts are read from that scene. Later
 * changes to the display, the phase or the model need a Rebuild() before they are read.
 */
#pragma once

#include "documents/structures/VisualizationDataCSStructures.h"
#include "tests/documents/ModelView.h"

// A view of some structures of a sample at its last step.
struct TStructuresView
{
    explicit TStructuresView(TSampleKind Kind) : Drawn(Kind), Project(Open(Kind)) {}

    const TDataModel& Model() const { return Project->DataModel(); }
    // Dereferences Document, which is null until the first Choose().
    TDisplayManager& Display() const { return Document->DisplayManager(); }
    TClosedForm Exact() const { return {Drawn, Project->Step()}; }
    TSvkPoint Coord(const TStructure& Structure, int Local) const
    {
        return Model().Mesh.Coords()[Structure.Nodes[Local]];
    }
    // The elements of a drawn structure.
    std::vector<int> IDsOf(const char* Name) const
    {
        const TDrawnStructure* Wanted = Drawn.FindStructure(Name);
        std::vector<int> IDs;
        Model().Structures.ForEach([&](const TStructure& Structure) {
            // The plates of a layered project are floors.
            const TStructureType Type =
                Structure.StructureType() == fsFloor ? fsPlate : Structure.StructureType();
            // Compares addresses, so both lookups have to end at the same drawn structure. The IDs
            // keep the order of the model.
            if (Drawn.FindStructure(Type, Structure.ChainNo) == Wanted)
                IDs.push_back(Structure.GlobalID);
        });
        return IDs;
    }
    auto Structures() const { return Document->Structures().In(Model().Structures); }

    // Makes a new document each time, so references into the old one, such as those from
    // Records(), are dead afterwards. Without IDs the view takes the whole kind; a cut selects the
    // derived document class.
    void Choose(TElementType Kind, const std::optional<std::vector<int>>& IDs = {},
                const std::optional<TCrossSectionPoints>& Cut = {})
    {
        if (Cut)
            Document = std::make_unique<TVisualizationDataCSStructures>(
                *Project, nullptr, TModelComponentSet{Kind}, IDs, 3, *Cut);
        else
            Document = std::make_unique<TVisualizationDataStructures>(*Project, nullptr,
                                                                      TModelComponentSet{Kind}, IDs);
        Document->Initialize();
    }
    void Choose(const char* Name, const std::optional<TCrossSectionPoints>& Cut = {})
    {
        const std::vector<int> IDs = IDsOf(Name);
        // The first element decides the kind for the whole name; at() throws if the name has no
        // elements.
        Choose(Model().Structures.Find(IDs.at(0))->ElementType(), IDs, Cut);
    }

    // Without a plot type, the quantity's default.
    void Show(const TReportInformation& Entry, std::optional<TPlotType> PlotType = {})
    {
        Display().SetDisplayType(Entry);
        // The order matters: the old plot type is cleared, SetPlotTypes() then works out what the
        // new quantity offers, and only after that can a requested type replace the default.
        Display().SetPlotType(ptNone);
        Display().SetPlotTypes();
        if (PlotType)
            Display().SetPlotType(*PlotType);
        Rebuild();
    }
    void Show(TContourType Quantity, std::optional<TPlotType> PlotType = {})
    {
        Show(*ReportCatalogue().FindInformationOfContourType(otImage, Quantity), PlotType);
    }
    void Rebuild()
    {
        Document->ReInitialize();
        Document->UpdateScene();
    }
    void ShowInNewtonsAndMillimetres()
    {
        // The units belong to the project, so they outlast the current document and hold for later
        // calls of Choose(), too.
        Project->DataModel().GenInfo.PresentationUnits.SetProjectUnit(unLength, "mm");
        Project->DataModel().GenInfo.PresentationUnits.SetProjectUnit(unForce, "N");
        Project->DisplayUnitsChanged();
        Rebuild();
    }

    std::string Title(int Line) const { return Document->DetermineTitleText()[Line].toStdString(); }
    template <typename TRec> const std::deque<TRec>& Records(TPlotRecLayer Layer) const
    {
        return Document->PlotData().Layer(Layer).Records<TRec>();
    }
    // Whether a line of a diagram or distribution plane ends at the point.
    bool HasLineEndAt(const TSvkPoint& Point) const
    {
        // End counts both ends of each piece: End 5 is end 1 of piece 2. Ends closer than 0.001
        // count as a hit.
        for (const TPlotRecLayer Layer : {layerGeo, layerStructures})
            for (const TPlotRecLinePieces& Lines : Records<TPlotRecLinePieces>(Layer))
                for (int End = 0; End < 2 * Lines.Count(); ++End)
                    if (TSvkPoint::Distance(Lines.EndPoint(End / 2, End % 2), Point) < 1e-3)
                        return true;
        return false;
    }
    // Matches the whole text exactly and returns a place for each record, so a text drawn twice
    // gives two.
    std::vector<TSvkPoint> PlacesOfText(const QString& Text) const
    {
        std::vector<TSvkPoint> Places;
        for (const TPlotRecLayer Layer : {layerStructures, layerAboveStructures, layerTopMost})
            for (const TPlotRecText& Record : Records<TPlotRecText>(Layer))
                if (Record.Text == Text)
                    Places.push_back(Record.Position);
        return Places;
    }

    const TSampleModel Drawn;
    std::unique_ptr<TOutputProjectManager> Project;
    // Declared after Project so that it is destroyed first, as it is built on that project. It
    // also holds the documents on a cut, which tests reach by dynamic_cast.
    std::unique_ptr<TVisualizationDataStructures> Document;
};
