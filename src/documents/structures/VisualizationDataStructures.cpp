/*
 * Keeps a set of chosen structures and shows their results in a view of their own. The choice
 * comes from given indices or from the selection, follows the model when the step changes, and is
 * replaced when a stored view is loaded. Names, titles, filters, closest points and the saved view
 * all start from this one choice, FStructures. Its kinds are a copy of those in the display
 * manager, so they have to be taken over again after the settings are loaded.
 */
#include "documents/structures/VisualizationDataStructures.h"

#include "builders/structures/Diagrams.h"
#include "builders/structures/VisualizationStructures.h"
#include "builders/structures/VisualizationStructures2D.h"
#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "documents/ClosestPoints.h"
#include "documents/structures/StructureFilters.h"
#include "entities/selection/SelectionManager.h"
#include "entities/tree/EntityModel.h"
#include "project/OutputProjectManager.h"
#include "results/Smoothable.h"
#include "visualization/settings/DisplayManagerStructures.h"

#include <set>

TVisualizationDataStructures::TVisualizationDataStructures(
    TOutputProjectManager& ProjectManager, const TDisplayManager* DisplayManager,
    const TModelComponentSet& StructureTypes, const std::optional<std::vector<int>>& StructureIndices)
    : TVisualizationDataStructures(
          ProjectManager,
          std::make_unique<TDisplayManagerStructures>(
              DisplayManager, TDisplayManager::FillDisplayManProjectData(ProjectManager.ResultData()),
              TypesOrSelected(ProjectManager, StructureTypes)),
          StructureIndices)
{
    // The delegated constructor has filled FStructures by now, so the builder can be given it.
    if (Is3DView())
        SetVisualization(
            std::make_unique<TVisualizationStructures>(ProjectManager, BuilderParts(), FStructures));
    else
        SetVisualization(
            std::make_unique<TVisualizationStructures2D>(ProjectManager, BuilderParts(), FStructures));
}

// Leaves the builder to the caller, so that a derived class can bring its own display manager and
// builder.
TVisualizationDataStructures::TVisualizationDataStructures(
    TOutputProjectManager& ProjectManager, std::unique_ptr<TDisplayManager> ADisplayManager,
    const std::optional<std::vector<int>>& StructureIndices)
    : TVisualizationData(ProjectManager, std::move(ADisplayManager))
{
    // Set before the choice below, which asks for StructureTypes().
    FStructures.StructureTypes = DisplayManager().StructureTypes;
    const TStructureList& All = DataModel().Structures;
    // A given list is used even if it is empty; only nullopt falls back on the selection.
    FStructures.Choose(StructureIndices ? TChosenStructures::Of(All, *StructureIndices)
                                        : TChosenStructures::Selected(ProjectManager, StructureTypes()));
    // The handler captures this document and refers to the model's own structure list, so both
    // must exist whenever it can be called. It adapts a copy of the choice and then passes it to
    // Choose.
    FStepChanged = ProjectManager.OnStepChanged.AddHandler([this, &All](int, int) {
        TChosenStructures Chosen = FStructures.Chosen();
        Chosen.Follow(All);
        FStructures.Choose(Chosen);
    });
}

// Runs while constructor arguments are still being evaluated, so it uses the ProjectManager passed
// in and no member.
TModelComponentSet TVisualizationDataStructures::TypesOrSelected(TOutputProjectManager& ProjectManager,
                                                                 const TModelComponentSet& StructureTypes)
{
    return StructureTypes.IsEmpty() ? ProjectManager.SelectionManager().GetSelectedElementTypes()
                                    : StructureTypes;
}

std::unique_ptr<TVisualizationDataStructures>
TVisualizationDataStructures::CreateEmpty(TOutputProjectManager& ProjectManager)
{
    return std::make_unique<TVisualizationDataStructures>(ProjectManager, nullptr, TModelComponentSet(),
                                                          std::nullopt);
}

// ---- Its structures ----

std::vector<int> TVisualizationDataStructures::StructureIndices() const
{
    std::vector<int> IDs;
    for (const TStructure& Structure : FStructures.In(DataModel().Structures))
        IDs.push_back(Structure.GlobalID);
    return IDs;
}

// ---- Texts ----

QString TVisualizationDataStructures::GetStructureNames() const
{
    // The scope operator reaches the free function, which the member of the same name would
    // otherwise hide.
    return ::GetStructureNames(StructureTypes());
}

QString TVisualizationDataStructures::GetDescription() const
{
    return DescriptionOf(TitleOf(DisplayManager()), GetStructureNames());
}

QString TVisualizationDataStructures::SubjectName() const
{
    // Without a registry there are no names, and the result is empty.
    const TEntityRegistry* Entities = VisibilityManager().EntityRegistry();
    return Entities ? NameOfStructures(*Entities, StructureIndices()) : QString();
}

TTitleTextArray TVisualizationDataStructures::DetermineTitleText() const
{
    TTitleTextArray Lines = TVisualizationData::DetermineTitleText();
    // Takes the third line if that is blank and the fourth otherwise, so a third line with text is
    // kept.
    if (const QString Contraction = ContractionText(); !Contraction.isEmpty())
        Lines[Lines[2].trimmed().isEmpty() ? 2 : 3] = Contraction;
    return Lines;
}

bool TVisualizationDataStructures::CanBeSmoothed() const
{
    // The answer depends on the quantity, its parameter and the kinds of structures, so it can
    // change with the display settings.
    return IsSmoothable(DataModel(), {DisplayManager().Quantity(), DisplayManager().Parameter},
                        ElementTypesToStructureTypes(Is3D(), StructureTypes()));
}

QStringList TVisualizationDataStructures::HiddenParts() const
{
    // A structure counts as shown only if it belongs to this view and is also switched on in the
    // visibilities.
    const auto IsShown = [this](const TStructure& Structure) {
        return FStructures.Has(Structure.GlobalID) && VisibilityManager().Visibilities.GetState(Structure);
    };
    const QString Part = PartOfStructures(*ProjectManager().Model().EntityRegistry(), StructureIndices(),
                                          StructureTypes(), IsShown);
    if (Part.isEmpty())
        return {};
    // Names may hold characters that markup would interpret, so they are escaped before they join
    // the text.
    const QString Names = EscapeMarkupText(SubjectName());
    return {Names.isEmpty() ? Part : Names + ": " + Part};
}

// Empty unless all 2D plates belong to one tunnel.
QString TVisualizationDataStructures::ContractionText() const
{
    // The plate that sets First is tested as well, so a single plate with a TunnelID of 0 gives no
    // text. With the IDs 2, 2 and 3 the third plate ends the search; with 2 and 2 the contractions
    // of the first plate are shown. Other kinds of structures are skipped.
    const TTunnelFacts* First = nullptr;
    for (const TStructure& Structure : FStructures.In(DataModel().Structures)) {
        if (Structure.StructureType() != fsPlate2D)
            continue;
        const TTunnelFacts& Tunnel = Structure.Get<TTunnelFacts>();
        if (!First)
            First = &Tunnel;
        if (Tunnel.TunnelID <= 0 || Tunnel.TunnelID != First->TunnelID)
            return {};
    }
    if (!First)
        return {};
    return TranslateFormat("Realised contraction increment %s%%",
                           FloatToMarkupText(3, First->RealizedContraction)) +
           " - " +
           TranslateFormat("Total realised contraction %s%%", FloatToMarkupText(3, First->TotalContraction));
}

// ---- Queries ----

bool TVisualizationDataStructures::CanDisplayScanline() const
{
    // The view may have another kind of builder, for which the cast gives null and the answer is
    // false.
    const auto* Builder = dynamic_cast<const TVisualizationStructures*>(&Visualization());
    return Builder && Builder->CanDisplayScanline();
}

TFilterList TVisualizationDataStructures::GetFilters()
{
    return StructureFilters(*this);
}

std::vector<TNodeStressPoint>
TVisualizationDataStructures::GetClosestNodesandStressPoints(const TSvkPoint& Point) const
{
    TClosestPoints Closest(Point);
    // Hidden structures are passed over, so a point of something that is not on screen is never
    // returned.
    for (const TStructure& Structure : FStructures.EnabledIn(DataModel().Structures))
        if (VisibilityManager().Visibilities.GetState(Structure))
            Closest.AddNodesOf(Structure, DataModel().Mesh);
    return Closest.Points();
}

// ---- Stored views ----

void TVisualizationDataStructures::SaveToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeAttribute("Hint", "StructureView"); // attributes precede the children
    TVisualizationData::SaveToXML(Writer);
    SaveStructuresToXML(Writer);
}

void TVisualizationDataStructures::LoadFromXML(const TXmlNode& Root)
{
    // The settings come first, because LoadStructuresFromXML reads the kinds from the display
    // manager.
    TVisualizationData::LoadFromXML(Root);
    LoadStructuresFromXML(Root);
}

void TVisualizationDataStructures::SaveStructuresToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeStartElement("Structures");
    ::SaveStructuresToXML(Writer, FStructures.Chosen(), ProjectManager().Places());
    Writer.writeEndElement();
}

void TVisualizationDataStructures::LoadStructuresFromXML(const TXmlNode& Root)
{
    // The loaded settings can name other kinds than those with which the document was made.
    FStructures.StructureTypes = DisplayManager().StructureTypes;
    DisplayManager().SetPlotTypes(); // they depend on the kinds

    // Children only: the display manager has an element of the same name.
    TChosenStructures Chosen;
    // Shared by all elements read below, so that LostCount covers them together.
    const TModelPlaces Places = ProjectManager().Places();
    for (const TXmlNode& Child : Root.Children())
        if (Child.IsNamed(u"Structures")) {
            const TChosenStructures Stored = StructuresFromXML(Child, Places);
            // Several elements add up: the IDs 3 and 5 from one and 8 from the next give 3, 5 and
            // 8, and whole kinds are united.
            std::ranges::copy(Stored.IDs, std::back_inserter(Chosen.IDs));
            Chosen.WholeKinds = Chosen.WholeKinds | Stored.WholeKinds;
        }
    FLostPlaces += Places.LostCount();
    // Replaces the choice made in the constructor, even by an empty one if Root has no such
    // element.
    FStructures.Choose(Chosen);
}
