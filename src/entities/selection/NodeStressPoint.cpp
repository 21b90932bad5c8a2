#include "entities/selection/NodeStressPoint.h"

#include "core/text/LocalNumber.h"
#include "core/text/Translate.h"
#include "core/text/Xml.h"

namespace {

QString IDName(TNSPType Kind)
{
    return Kind == nspNode || Kind == nspStructureNode ? "NodeID" : "StressPointID";
}

} // namespace

TPlaceInModel TCurvePoint::PlaceIn(const TModelPlaces& Places) const
{
    const TMesh& Mesh = Places.Model().Mesh;
    if (Middle)
        return Places.OfStructure(TStructureIdentity(StructureType, 0, Middle), {X, Y, Z});
    if (const int Node = Mesh.FindNode(ID); NodeType == nspNode && Node >= 0)
        return Places.OfNode(Node);
    if (const int Point = Mesh.FindStressPoint(ID); NodeType == nspStressPoint && Point >= 0)
        return Places.OfStressPoint(Point);
    if (NodeType != nspStructureNode && NodeType != nspStructureStressPoint)
        return {};
    // The elements of a heat pipe share one number.
    for (const TStructure& Structure : Places.Model().Structures.Items(StructureType)) {
        if (Structure.ID != StructureNr)
            continue;
        if (NodeType == nspStructureNode && ID > 0 && Structure.UseNode(ID - 1, true))
            return Places.OfStructure(Structure, Mesh.Coords()[ID - 1]);
        for (int Local = 0; NodeType == nspStructureStressPoint && Local < Structure.NrStressPoints();
             ++Local)
            if (Structure.StressPointID(Local) == ID)
                return Places.OfStructure(Structure, Structure.StressPointCoord(Mesh, Local));
    }
    return {};
}

TCurvePoint TCurvePoint::At(const TPlaceInModel& Place, const TModelPlaces& Places) const
{
    TCurvePoint Found{.NodeType = NodeType, .StructureType = StructureType};
    if (NodeType == nspNode)
        Found.ID = Places.FindNode(Place) + 1;
    else if (NodeType == nspStressPoint)
        Found.ID = Places.FindStressPoint(Place) + 1;
    else if (const TStructure* Structure = Places.FindStructure(StructureType, Place)) {
        const TMesh& Mesh = Places.Model().Mesh;
        Found.StructureNr = Structure->ID;
        double Nearest = INFINITY;
        const auto Consider = [&](int Number, const TSvkPoint& Point) {
            if (const double Distance = TSvkPoint::Distance(Point, Place.At); Distance < Nearest) {
                Nearest = Distance;
                Found.ID = Number;
            }
        };
        if (NodeType == nspStructureNode)
            for (const int Node : std::span(Structure->Nodes).first(Structure->TotalNodeCount()))
                Consider(Node + 1, Mesh.Coords()[Node]);
        else
            for (int Local = 0; Local < Structure->NrStressPoints(); ++Local)
                Consider(Structure->StressPointID(Local), Structure->StressPointCoord(Mesh, Local));
    }
    return Found;
}

void TCurvePoint::SaveToXML(QXmlStreamWriter& Writer, const TModelPlaces& Places) const
{
    Writer.writeStartElement("NodeStressPointNode");
    PlaceIn(Places).SaveToXML(Writer);
    WriteXmlInteger(Writer, "NSPType", NodeType);
    if (ID > 0)
        WriteXmlInteger(Writer, IDName(NodeType), ID);
    WriteXmlInteger(Writer, "StructureType", StructureType);
    WriteXmlInteger(Writer, "StructureNr", StructureNr);
    Writer.writeEndElement();
}

TCurvePoint TCurvePoint::FromXML(const TXmlNode& Element, const TModelPlaces& Places)
{
    const int Kind = Element.Integer(u"NSPType", -1, 0, nspSoilParticles);
    const int Type = Element.Integer(u"StructureType", -1, 0, StructureTypeCount - 1);
    if (Kind < 0 || Type < 0)
        return {};
    TCurvePoint Stored{.NodeType = TNSPType(Kind),
                       .ID = Element.Integer(IDName(TNSPType(Kind)), 0, 1),
                       .StructureType = TStructureType(Type),
                       .StructureNr = Element.Integer(u"StructureNr", 0)};
    const TPlaceInModel Place = TPlaceInModel::FromXML(Element);
    if (const auto Structure = Places.OfStep(Stored.StructureType, 0, Place)) {
        std::tie(Stored.X, Stored.Y, Stored.Z) = std::tie(Place.At.X, Place.At.Y, Place.At.Z);
        Stored.Middle = Structure->Middle;
    }
    return Places.IsOfOtherMesh(Place) ? Stored.At(Place, Places) : Stored;
}

TNodeStressPoint::TNodeStressPoint(const TNode& Node) : FNode(Node)
{
    UpdateCoord();
}

TNodeStressPoint::TNodeStressPoint(const TStressPoint& StressPoint)
    : FNSPType(nspStressPoint), FStressPoint(StressPoint)
{
    UpdateCoord();
}

TNodeStressPoint::TNodeStressPoint(const TNode& Node, const TStructure& Structure)
    : FNSPType(nspStructureNode), FNode(Node), FStructureType(Structure.StructureType()),
      FStructureNr(Structure.ID)
{
    if (StructuresOfSteps.Has(FStructureType))
        FMiddle = Structure.MP(Node.Mesh());
    UpdateCoord();
}

TNodeStressPoint::TNodeStressPoint(const TStressPoint& StressPoint, TStructureType StructureType,
                                   int StructureNr)
    : FNSPType(nspStructureStressPoint), FStressPoint(StressPoint), FStructureType(StructureType),
      FStructureNr(StructureNr)
{
    UpdateCoord();
}

TNodeStressPoint::TNodeStressPoint(const TStructureStressPoint& StressPoint)
    : FNSPType(nspStructureStressPoint), FStructureStressPoint(StressPoint)
{
    if (StressPoint) {
        FStructureType = StressPoint.Structure().StructureType();
        FStructureNr = StressPoint.Structure().ID;
    }
    UpdateCoord();
}

void TNodeStressPoint::UpdateCoord()
{
    if (IsNodeKind() && FNode)
        FCoord = FNode.Coord();
    else if (FStructureStressPoint)
        FCoord = FStructureStressPoint.Coord();
    else
        FCoord = FStressPoint ? FStressPoint.Coord() : TSvkPoint();
}

bool TNodeStressPoint::Valid() const
{
    if (IsStructureKind() && FStructureType == fsNone)
        return false;
    if (IsNodeKind())
        return bool(FNode);
    return IsStressPointKind() ? HasStressPoint() : FNSPType != nspSoilParticles;
}

int TNodeStressPoint::ID() const
{
    if (IsNodeKind())
        return FNode.Number();
    return FStructureStressPoint ? FStructureStressPoint.ID() : FStressPoint.Number();
}

QString TNodeStressPoint::GetShortName() const
{
    if (!IsNodeKind() && !IsStressPointKind())
        return {};
    return (IsNodeKind() ? TranslateText("N") : TranslateText("S")) + QString::number(ID());
}

QString TNodeStressPoint::ToString(double LengthFactor) const
{
    QString Text = ToCurvePoint().Name;
    if (Text.isEmpty())
        return Text;
    if (IsStructureKind())
        Text += FormatText(u" [%s %d]", CaptionOf(FStructureType), FStructureNr);
    const TSvkPoint Shown = LengthFactor * FCoord;
    return Text + FormatText(u" (%s / %s / %s)", FormatFixed(Shown.X, 2), FormatFixed(Shown.Y, 2),
                             FormatFixed(Shown.Z, 2));
}

TCurvePoint TNodeStressPoint::ToCurvePoint() const
{
    if (!IsNodeKind() && !IsStressPointKind())
        return {};
    const QString Kind = IsNodeKind() ? TranslateText("Node") : TranslateText("Stress point");
    return {.Name = FormatText(u"%s %d", Kind, ID()),
            .NodeType = FNSPType,
            .ID = ID(),
            .StructureType = IsStructureKind() ? FStructureType : fsNone,
            .StructureNr = IsStructureKind() ? FStructureNr : 0,
            .X = FCoord.X,
            .Y = FCoord.Y,
            .Z = FCoord.Z,
            .Middle = FMiddle};
}

void TNodeStressPoint::SaveToXML(QXmlStreamWriter& Writer, const TModelPlaces& Places) const
{
    TCurvePoint{.NodeType = FNSPType,
                .ID = FNode || HasStressPoint() ? ID() : 0,
                .StructureType = FStructureType,
                .StructureNr = FStructureNr,
                .X = FCoord.X,
                .Y = FCoord.Y,
                .Z = FCoord.Z,
                .Middle = FMiddle}
        .SaveToXML(Writer, Places);
}

void TNodeStressPoint::LoadFromXML(const TXmlNode& Element, const TModelPlaces& Places)
{
    const TDataModel& Model = Places.Model();
    const std::vector<TXmlNode> Children = Element.Children();
    bool IsMalformed = false;
    const auto Read = [&](QStringView Name, int Max = INT_MAX) -> std::optional<int> {
        const auto Child =
            std::ranges::find_if(Children, [&](const auto& Node) { return Node.IsNamed(Name); });
        if (Child == Children.end())
            return std::nullopt;
        const int Value = CheckedInteger(Child->Text(), INT_MIN, Max == INT_MAX ? -1 : 0, Max);
        IsMalformed |= Value == INT_MIN;
        return Value == INT_MIN ? std::nullopt : std::optional(Value);
    };

    FNSPType = TNSPType(Read(u"NSPType", nspSoilParticles).value_or(FNSPType));
    FStructureType = TStructureType(Read(u"StructureType", StructureTypeCount - 1).value_or(FStructureType));
    FStructureNr = Read(u"StructureNr").value_or(FStructureNr);
    std::optional<int> NodeNumber = Read(u"NodeID"), StressPointNumber = Read(u"StressPointID");
    const TPlaceInModel Place = TPlaceInModel::FromXML(Element);
    if (const auto Structure = Places.OfStep(FStructureType, 0, Place);
        Structure && NodeNumber && !IsMalformed) {
        FNode = TNode(Model.Mesh, *NodeNumber - 1); // the loaded step need not have it
        FMiddle = Structure->Middle;
        FCoord = Place.At;
        return;
    }
    if (Places.IsOfOtherMesh(Place)) {
        const TCurvePoint Found =
            TCurvePoint{.NodeType = FNSPType, .StructureType = FStructureType}.At(Place, Places);
        FStructureNr = Found.StructureNr;
        (IsNodeKind() ? NodeNumber : StressPointNumber) = Found.ID;
    }
    if (const auto Number = NodeNumber)
        FNode = Model.Mesh.Node(Model.Mesh.FindNode(*Number));
    if (const auto Number = StressPointNumber) {
        // The number of a structure's own stress point counts within its element.
        const TStructure* Owner = FNSPType == nspStructureStressPoint
                                      ? Model.Structures.FindElement(FStructureType, FStructureNr)
                                      : nullptr;
        FStructureStressPoint =
            Owner ? TStructureStressPoint::Find(Model.Mesh, Model.Structures, *Owner, *Number)
                  : TStructureStressPoint();
        FStressPoint = FStructureStressPoint ? TStressPoint() : Model.GetStressPoint(*Number, true);
    }
    UpdateCoord();
    if (IsMalformed)
        *this = {};
}
