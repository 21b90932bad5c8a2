// A display manager in the user's settings and in stored views.

#include "catalogue/ReportCatalogue.h"
#include "core/text/Xml.h"
#include "model/FormulasText.h"
#include "platform/SettingsStore.h"
#include "visualization/settings/DisplayManager.h"
#include "visualization/settings/ViewSettingsGroups.h"

namespace {

constexpr int MaxColorScheme = 4;
constexpr double MinExplodeFactor = 0.01, MaxExplodeFactor = 100;

void SaveCoordinates(const TSvkPoint& Point, QXmlStreamWriter& Writer, const QString& Name)
{
    WriteXmlNumber(Writer, Name + ".X", Point.X);
    WriteXmlNumber(Writer, Name + ".Y", Point.Y);
    WriteXmlNumber(Writer, Name + ".Z", Point.Z);
}

void LoadCoordinates(TSvkPoint& Point, const TXmlNode& Node, const QString& Name, double Min)
{
    // Each axis falls back on its own to what Point already holds, so a node with only some of the
    // coordinates changes only those. Point is read in full before it is assigned.
    const auto Read = [&](const char* Axis, double Default) {
        return Node.Number(QString(Name + Axis), Default, Min);
    };
    Point = {Read(".X", Point.X), Read(".Y", Point.Y), Read(".Z", Point.Z)};
}

TModelComponentSet LoadStructureTypes(const TXmlNode& Node)
{
    const TXmlNode Structures = Node.FindNode(u"Structures");
    // The older form is one integer with a bit for each element type's ordinal: 5 has bits 0 and 2
    // set and selects the types with ordinals 0 and 2. The cast to unsigned keeps the bit pattern
    // of a negative number.
    const std::bitset<32> OldForm(static_cast<std::uint32_t>(Node.Integer(u"StructureTypes", 0)));
    TModelComponentSet Types;
    for (std::size_t Ordinal = 0; Ordinal < ElementTypeCount; ++Ordinal) {
        const auto Type = static_cast<TElementType>(Ordinal);
        // A Structures element, even an empty one, decides alone; the bits count only without it.
        // The test against 32 is needed because indexing a bitset beyond its size is undefined.
        if (Structures ? bool(Structures.FindNode(IdentifierOf(Type))) : Ordinal < 32 && OldForm[Ordinal])
            Types.Include(Type);
    }
    return Types;
}

} // namespace

void TDisplayManager::WriteToRegistry()
{
    if (!FFlagManager.UseRegistry())
        return;
    // A setting of older versions, and only kept for them: here, the hint box belongs to its tool.
    TSettingsStore& Store = TSettingsStore::User();
    Store.WriteBool(ViewSettingsGroup, "HintBox",
                    CheckedBoolean(Store.ReadString(ViewSettingsGroup, "HintBox"), false));
    FFlagManager.WriteToRegistry();
}

bool TDisplayManager::DeformedResultView() const
{
    return FProject && FProject->CalcInfo.UpdatedMesh;
}

void TDisplayManager::SaveToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeStartElement("DisplayManager");
    WriteXmlInteger(Writer, "CallType", FCallType);
    WriteXmlBoolean(Writer, "SoilTransparent", FSoilTransparent);
    WriteXmlBoolean(Writer, "ContourTransparent", FContourTransparent);
    WriteXmlBoolean(Writer, "SmoothMode", SmoothMode);
    WriteXmlInteger(Writer, "DisplayType", FDisplayType.ID);
    // Both a position in the project and, for a named state parameter, its name are stored, since
    // a view that is loaded without a project can use only the name.
    WriteXmlInteger(Writer, "StateParameterIndex",
                    FProject ? PositionOf(*FProject, {Quantity(), Parameter}) : -1);
    if (const QString State = Parameter.Name(); Quantity() == ctStateParameter && !State.isEmpty())
        WriteXmlString(Writer, "StateParameter", State);
    WriteXmlInteger(Writer, "ColorScheme", FColorScheme);
    WriteXmlInteger(Writer, "PlotType", FPlotType);
    WriteXmlInteger(Writer, "CurrentWorkplane", FCurrentWorkplane);
    Writer.writeStartElement("Structures");
    StructureTypes.ForEach([&](TElementType Type) {
        // An XML element needs a name, so a type without an identifier is left out.
        if (const QString Name = IdentifierOf(Type); !Name.isEmpty())
            Writer.writeEmptyElement(Name);
    });
    Writer.writeEndElement();
    WriteXmlBoolean(Writer, "DeformedResultView", DeformedResultView());
    SaveCoordinates(ResultGridOffSet, Writer, "ResultGridOffSet");
    SaveCoordinates(ResultGridStep, Writer, "ResultGridStep");
    WriteXmlInteger(Writer, "ScanLineType", ScanLineType);
    WriteXmlBoolean(Writer, "ScanlineLabel", ScanlineLabel);
    // LoadFromXML turns a user line without finite ends off, so both ends have to be written with
    // it.
    if (ScanLineType == sltUser && UserScanline.size() == 2) {
        SaveCoordinates(UserScanline[0], Writer, "ScanLineStart");
        SaveCoordinates(UserScanline[1], Writer, "ScanLineEnd");
    }
    WriteXmlNumber(Writer, "ExplodeFactor", ExplodeFactor);
    FScaleFactors.SaveToXML(Writer);
    FFlagManager.SaveToXML(Writer);
    FLegendData.SaveToXML(Writer);
    // Runs while the element is still open, so a subclass's children land inside it;
    // LoadExtraFromXML is given that same element.
    SaveExtraToXML(Writer);
    Writer.writeEndElement();
}

void TDisplayManager::LoadFromXML(const TXmlNode& Root)
{
    const TXmlNode Node = Root.FindNode(u"DisplayManager");
    if (!Node)
        return;
    FCallType = Node.Ordinal(u"CallType", FCallType);
    FSoilTransparent = Node.Boolean(u"SoilTransparent", FSoilTransparent);
    FContourTransparent = Node.Boolean(u"ContourTransparent", FContourTransparent);
    SmoothMode = Node.Boolean(u"SmoothMode", SmoothMode);
    // Before the settings that a new display type resets.
    if (const TReportInformation* Entry = ReportCatalogue().FindID(Node.Integer(u"DisplayType", -1)))
        SetDisplayType(*Entry);
    const int Position = Node.Integer(u"StateParameterIndex", -1, -1, 0xFFFF);
    // Depends on the display type set above, as Quantity is derived from it.
    if (Quantity() == ctStateParameter)
        Parameter = FProject ? LoadParameterFromXML(Node, *FProject, ctStateParameter, Position)
                             : TResultParameter(Node.String(u"StateParameter"));
    FColorScheme = Node.Integer(u"ColorScheme", FColorScheme, 0, MaxColorScheme);
    // Stored without a check against the offered plot types; a later SetPlotTypes keeps it only if
    // it is offered.
    FPlotType = Node.Ordinal(u"PlotType", FPlotType);
    // Assigned directly, without the switching off of the scan line that SetCurrentWorkplane does;
    // the scan line is read further down.
    FCurrentWorkplane = Node.Integer(u"CurrentWorkplane", FCurrentWorkplane, -1);
    StructureTypes = LoadStructureTypes(Node);
    LoadCoordinates(ResultGridOffSet, Node, "ResultGridOffSet", -1e300);
    // A step has to be at least 0, so a negative one leaves the present step on that axis, while
    // the offset above has practically no lower bound.
    LoadCoordinates(ResultGridStep, Node, "ResultGridStep", 0);
    ScanLineType = Node.Ordinal(u"ScanLineType", sltOFF);
    ScanlineLabel = Node.Boolean(u"ScanlineLabel", true);
    if (ScanLineType == sltUser) {
        // NaN marks a coordinate that was not found: if only ScanLineEnd.Z is missing, that end is
        // not finite and the scan line goes off.
        UserScanline.assign(2, {NAN, NAN, NAN});
        LoadCoordinates(UserScanline[0], Node, "ScanLineStart", -1e300);
        LoadCoordinates(UserScanline[1], Node, "ScanLineEnd", -1e300);
        if (!std::ranges::all_of(UserScanline, &TSvkPoint::IsFinite))
            ScanLineType = sltOFF; // older views lack its ends
    }
    ExplodeFactor = Node.Number(u"ExplodeFactor", 1, MinExplodeFactor, MaxExplodeFactor);
    FScaleFactors.LoadFromXML(Node);
    FScaleFactors.SetEntry(FDisplayType);
    FFlagManager.LoadFromXML(Node);
    // Comes after the display type is set and before the stored legend is read, so the stored
    // values are applied to the legend of the loaded quantity.
    UpdateLegendQuantity();
    FLegendData.LoadFromXML(Node);
    // Set outright, since several assignments above bypass Change and would not ask for a redraw.
    FChangedDisplaySettings = true;
    LoadExtraFromXML(Node);
}
