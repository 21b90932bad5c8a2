/*
 * Restricts the model view to one work plane of a 3D project, seen from above. The plane is kept
 * as an index in the display manager, and titles, soil lists and storage derive its level from
 * that. Construction and loading both end with CheckWorkplane, which throws if the view is not 3D
 * or the index is out of range; the other methods rely on this and do not test again.
 */
#include "documents/VisualizationDataWorkplane.h"

#include "builders/model3d/VisualizationWorkplane.h"
#include "core/text/LocalNumber.h"
#include "core/text/MarkupText.h"
#include "core/text/PlaceText.h"
#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "project/OutputProjectManager.h"
#include "visualization/settings/DisplayManagerModel.h"

namespace {

const QString LevelElement = "WorkplaneY";

std::unique_ptr<TDisplayManager> CreateDisplayManager(const TOutputProjectManager& Project,
                                                      const TDisplayManager* Source,
                                                      const TReportInformation* DisplayType)
{
    const auto Data = TDisplayManager::FillDisplayManProjectData(Project.ResultData());
    auto Display = std::make_unique<TDisplayManagerWorkplane>(DisplayType, Source, Data);
    // A given type is resolved against the project's data before it is set. Without one, the
    // display keeps what its constructor chose.
    if (DisplayType)
        Display->SetDisplayType(TDisplayManagerModel::ResolveDisplayType(*DisplayType, Data));
    return Display;
}

} // namespace

TVisualizationDataWorkplane::TVisualizationDataWorkplane(TOutputProjectManager& ProjectManager, int Workplane,
                                                         const TDisplayManager* Source,
                                                         const TReportInformation* DisplayType)
    : TVisualizationDataModel(ProjectManager, CreateDisplayManager(ProjectManager, Source, DisplayType))
{
    // The inherited constructor used above leaves the builder to this class, so no model builder
    // is made first and thrown away.
    SetVisualization(std::make_unique<TVisualizationWorkplane>(ProjectManager, BuilderParts()));
    DisplayManager().SetCurrentWorkplane(Workplane);
    // Reads the plane back from the display manager, and so must follow SetCurrentWorkplane. The
    // top view is set only for a valid plane.
    CheckWorkplane();
    PlotWorld().TopView();
}

std::unique_ptr<TVisualizationDataWorkplane>
TVisualizationDataWorkplane::CreateEmpty(TOutputProjectManager& ProjectManager)
{
    // Plane 0 has to exist, so this throws for a project without work planes.
    return std::make_unique<TVisualizationDataWorkplane>(ProjectManager, 0, nullptr, nullptr);
}

void TVisualizationDataWorkplane::CheckWorkplane() const
{
    if (!Is3DView() || !IsValidIndex(Workplane(), DataModel().Workplanes.Count()))
        throw ESvkException(TranslateText("The project has no such work plane."));
}

void TVisualizationDataWorkplane::ResetView()
{
    TVisualizationDataModel::ResetView();
    PlotWorld().TopView();
}

std::vector<int> TVisualizationDataWorkplane::SoilElements() const
{
    return SoilElementsOfWorkplane(DataModel().Mesh, DataModel().Workplanes.Level(Workplane()), true);
}

std::vector<int> TVisualizationDataWorkplane::ShownSoilElements() const
{
    std::vector<int> Elements = SoilElements();
    // Keeps the plane's elements that are also visible: 4, 7, 9 against 1, 4, 9 leaves 4, 9. The
    // binary search needs the visible list in ascending order, which VisibleSoilElements provides.
    // The list is made once, when the lambda is created.
    std::erase_if(Elements, [Visible = GetVisibleSoilElements(true)](int Element) {
        return !std::ranges::binary_search(Visible, Element);
    });
    return Elements;
}

QString TVisualizationDataWorkplane::PlaneText() const
{
    // The number of decimals follows from the size of the model in display units, not from the
    // level itself.
    const int Decimals = PlaceDecimals(LengthFactor() * DataModel().Mesh.Bounds().Diagonal());
    return TranslateFormat("Work plane y = %s %s",
                           FormatFixed(LengthFactor() * DataModel().Workplanes.Level(Workplane()), Decimals),
                           DataModel().GenInfo.UnitTypeToString(utDistance).trimmed());
}

QString TVisualizationDataWorkplane::GetDescription() const
{
    return TVisualizationDataModel::GetDescription() + ", " + MarkupToPlainText(PlaneText());
}

TTitleTextArray TVisualizationDataWorkplane::DetermineTitleText() const
{
    TTitleTextArray Lines = TVisualizationDataModel::DetermineTitleText();
    Lines[0] = PlaneText() + ": " + Lines[0];
    return Lines;
}

void TVisualizationDataWorkplane::SaveToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeAttribute("Hint", "Workplane");
    // Skips the direct parent, which would write a second Hint attribute into the same element.
    TVisualizationData::SaveToXML(Writer);
    // The level is stored besides the index, since indices shift when planes are added: a plane at
    // -2 may move from index 1 to 2 and is still found.
    WriteXmlNumber(Writer, LevelElement, DataModel().Workplanes.Level(Workplane()));
}

void TVisualizationDataWorkplane::LoadFromXML(const TXmlNode& Root)
{
    // Clears the present plane, so that a view which names none fails the check below and does not
    // silently keep the old one.
    DisplayManager().SetCurrentWorkplane(-1);
    TVisualizationDataModel::LoadFromXML(Root);
    if (Root.FindNode(LevelElement)) { // older views know only the plane's number
        // Kept across the call that sets the plane, so that the scan line type loaded from the
        // view is the one that remains.
        const TScanLineType ScanLine = DisplayManager().ScanLineType;
        // A level that cannot be read becomes NAN, which equals no plane's level.
        DisplayManager().SetCurrentWorkplane(DataModel().Workplanes.FindAt(Root.Number(LevelElement, NAN)));
        DisplayManager().ScanLineType = ScanLine;
    }
    CheckWorkplane();
}
