/*
 * Lets centre lines be drawn through the soil of a 2D model and words the title for the force
 * chosen along them. The lines live in the builder, so drawing, titles, saving and loading all
 * reach them through Builder(). The chosen force in the display settings decides both the caption
 * and the unit. Lines are stored after the common part of the view, and a stored view can be
 * compared with the drawn one to see whether work would be lost.
 */
#include "documents/forces/VisualizationDataSoilStructureForces.h"

#include "catalogue/ReportCatalogue.h"
#include "core/text/Translate.h"
#include "project/OutputProjectManager.h"
#include "results/ResultDigits.h"

#include <QXmlStreamWriter>

TVisualizationDataSoilStructureForces::TVisualizationDataSoilStructureForces(
    TOutputProjectManager& ProjectManager, const TDisplayManager* Source, const TVisualizationData* Parent)
    : TVisualizationDataModel(ProjectManager, std::make_unique<TDisplayManagerSoilStructure>(
                                                  Source, TDisplayManager::FillDisplayManProjectData(
                                                              ProjectManager.ResultData())))
{
    // The base class is complete here, so Is3D can be asked, and the exception destroys what has
    // been built so far.
    if (Is3D())
        throw ESvkException(TranslateText("Structural forces in volumes are available in 2D projects only."));
    SetVisualization(std::make_unique<TVisualizationSoilStructureForces>(ProjectManager, BuilderParts()));
    if (Parent) {
        VisibilityManager().Assign(Parent->VisibilityManager());
        PlotWorld().Assign(Parent->PlotWorld());
        // Has to follow Assign, as it works on the camera just taken over from Parent.
        PlotWorld().KeepCenter();
    }
}

std::unique_ptr<TVisualizationDataSoilStructureForces>
TVisualizationDataSoilStructureForces::CreateEmpty(TOutputProjectManager& ProjectManager)
{
    return std::make_unique<TVisualizationDataSoilStructureForces>(ProjectManager, nullptr, nullptr);
}

void TVisualizationDataSoilStructureForces::AddCenterLine(std::span<const TSvkPoint> Points)
{
    // Elements are tested against what is shown at the time of this call. The scene is invalidated
    // only if AddLine reports a change.
    const TPlotContext Context = Builder().Context();
    if (Builder().FCenterLines.AddLine(
            DataModel(), [&](int Element) { return Context.IsElementShown(Element); }, Points))
        Builder().Invalidate();
}

QString TVisualizationDataSoilStructureForces::ForceTitle() const
{
    // Whatever is neither N nor Q gets the caption of the bending moments.
    const TSectionForce Force = Display().SectionForce();
    return TranslateText("Structural forces in volumes") + ": " +
           (Force == TSectionForce::N   ? TranslateText("Axial forces N")
            : Force == TSectionForce::Q ? TranslateText("Shear forces Q")
                                        : TranslateText("Bending moments M"));
}

QString TVisualizationDataSoilStructureForces::GetDescription() const
{
    return DescriptionOf(ForceTitle());
}

QString TVisualizationDataSoilStructureForces::GetUnitText() const
{
    return DataModel().GenInfo.UnitTypeToString(UnitTypeOf(Display().SectionForce()));
}

TTitleTextArray TVisualizationDataSoilStructureForces::DetermineTitleText() const
{
    // A maximum below the minimum marks a range without values. Without segments the title asks
    // for a centerline; with segments but no values it says that there are no results.
    const TDisplayedRange& Range = Display().DisplayedRange();
    if (Builder().FCenterLines.Segments().empty() || Range.MaxValue < Range.MinValue)
        return {ForceTitle(), Builder().FCenterLines.Segments().empty() ? TranslateText("Draw a centerline")
                                                                        : TranslateText("No results")};

    // Index 0 is the place of the minimum and 1 that of the maximum. Coordinates are scaled for
    // display: with a length factor of 1000, an X of 2.5 becomes 2500.
    const auto Place = [&](int Index) {
        const TSvkPoint& P = Builder().ExtremePositions()[Index];
        return FormatText(u" (x = %s, y = %s)", ValueToMarkupText(DataModel(), ctX, LengthFactor() * P.X),
                          ValueToMarkupText(DataModel(), ctY, LengthFactor() * P.Y));
    };
    const auto [Maximum, Minimum] = ExtremesText(Range);
    return {ForceTitle() + GetScaleText(), Maximum + Place(1), Minimum + Place(0)};
}

void TVisualizationDataSoilStructureForces::SaveToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeAttribute("Hint", "Structural forces in volumes");
    TVisualizationData::SaveToXML(Writer);
    Builder().FCenterLines.SaveToXML(Writer, ProjectManager().Places());
}

void TVisualizationDataSoilStructureForces::LoadFromXML(const TXmlNode& Root)
{
    TVisualizationDataModel::LoadFromXML(Root);
    Display().SetDisplayType(ReportCatalogue()[riForcesPlot]);
    Display().SetPlotTypes();
    // One object has to serve both the loading and the count, because LostCount tells what this
    // loading could not place. It is added to what the base class has counted.
    const TModelPlaces Places = ProjectManager().Places();
    Builder().FCenterLines.LoadFromXML(Root, Places);
    FLostPlaces += Places.LostCount();
}

bool TVisualizationDataSoilStructureForces::HasOwnWorkBeside(const TXmlNode& Stored) const
{
    // The stored lines are read into a temporary, so the drawn ones stay as they are.
    TCenterLines Kept;
    Kept.LoadFromXML(Stored, ProjectManager().Places());
    // Radii that nobody has typed follow the mesh.
    const auto IsKept = [&](const TCenterLineSegment& Drawn) {
        // Two segments match if they are equal, or if both have a material and share their end
        // points in the same order. So a drawn segment from (0, 0) to (0, 5) with another radius
        // than the stored one still counts as kept, but one without a material must be equal in
        // full.
        return std::ranges::any_of(Kept.Segments(), [&](const TCenterLineSegment& Segment) {
            return Segment == Drawn ||
                   (Segment.Material() && Drawn.Material() && Segment.GetPoint(0) == Drawn.GetPoint(0) &&
                    Segment.GetPoint(1) == Drawn.GetPoint(1));
        });
    };
    // Asks whether each drawn segment has a stored counterpart. With nothing drawn this holds at
    // once, and the base class alone decides.
    return TVisualizationDataModel::HasOwnWorkBeside(Stored) ||
           !std::ranges::all_of(std::as_const(Builder().FCenterLines).Segments(), IsKept);
}
