/*
 * Computes the texts, class, material, activity and relatives of an entity from its kind and index
 * each time they are asked for. Groups and named leaves take theirs from a collection in the
 * registry, the other kinds from the data model. TLeafFinder goes the opposite way: it takes a
 * name apart, tries the leaf that the number suggests, and accepts it only if that leaf composes
 * the same name. A change to the format in Name therefore needs one in Find.
 */
#include "entities/tree/Entity.h"

#include "core/text/NumberText.h"
#include "core/text/Translate.h"
#include "entities/tree/EntityRegistry.h"
#include "model/structures/StructureStressPoint.h"

using enum TEntityKind;

namespace {

const TDataModel& ModelOf(const TEntity& Entity)
{
    return Entity.Registry()->DataModel();
}

const TStructure* StructureOf(const TEntity& Entity)
{
    return Entity.Kind() == Structure ? ModelOf(Entity).Structures.Find(Entity.Index()) : nullptr;
}

// The index counts from 0, the global number from 1. The result tests false for other kinds and
// for the stress points of the soil.
TStructureStressPoint StructureStressPointOf(const TEntity& Entity)
{
    const TDataModel& Model = ModelOf(Entity);
    return Entity.Kind() == StressPoint
               ? TStructureStressPoint::Find(Model.Mesh, Model.Structures, Entity.Index() + 1)
               : TStructureStressPoint();
}

// Water loads are rebuilt for every step, so their numbers do not identify them.
QString WaterLoadName(const TStructure& Load)
{
    // Nodes with the indices 4 and 9 and the counter 2 give "WaterLoad-5-10-2".
    QString Name = "WaterLoad";
    for (int Local = 0; Local < Load.NodeCount; ++Local)
        Name += u'-' + QString::number(Load.Nodes[Local] + 1);
    return Name + u'-' + QString::number(Load.Get<TLoadFacts>().UniqueCounter);
}

} // namespace

const TEntityCollection* TEntity::Collection() const
{
    Q_ASSERT(FRegistry);
    if (FKind == Group)
        return &FRegistry->Groups()[FIndex];
    return FKind == Named ? &FRegistry->NamedLeaves()[FIndex] : nullptr;
}

TEntityClass TEntity::Class() const
{
    switch (FKind) {
    case SoilElem:
        return TEntityClass::SoilElemEntityAdapter;
    case Node:
        return TEntityClass::NodeEntityAdapter;
    case StressPoint:
        // With 100 stress points in the soil, index 99 is the last of these and 100 the first in a
        // structure.
        return FIndex < ModelOf(*this).Mesh.StressPointCount()
                   ? TEntityClass::StressPointEntityAdapter
                   : TEntityClass::StructureStressPointEntityAdapter;
    case Structure:
        return EntityClassOf(FRegistry->StructureTypeOf(FIndex));
    default:
        // Only Group and Named arrive here, and for them Collection is not null.
        return Collection()->Class;
    }
}

// --- Texts

QString TEntity::EntityType() const
{
    switch (FKind) {
    case SoilElem:
        return QStringLiteral("Soil element");
    case Node:
        return QStringLiteral("Node");
    case StressPoint:
        return StructureStressPointOf(*this) ? QStringLiteral("Structure stress point")
                                             : QStringLiteral("Stress point");
    case Structure:
        // The hyphen gives the name three parts with a word in the middle, "Structural-element-7",
        // by which Find recognizes a structure. The texts of these kinds are not translated,
        // because Name builds the stored identity from them.
        return QStringLiteral("Structural-element");
    default:
        return Collection()->EntityType;
    }
}

QString TEntity::Ref() const
{
    if (const TEntityCollection* Own = Collection())
        return Own->Ref;
    if (const TStructure* Element = StructureOf(*this))
        return QString::number(Element->ID);
    const TStructureStressPoint Point = StructureStressPointOf(*this);
    return QString::number(Point ? Point.ID() : FIndex + 1);
}

QString TEntity::Name() const
{
    if (const TEntityCollection* Own = Collection())
        return Own->Name;
    const TStructure* Element = StructureOf(*this);
    if (Element && Element->StructureType() == fsWDistLoad)
        return WaterLoadName(*Element);
    // Named by its owner and its own number, so point 3 of structure 7 is "Structure stress
    // point-7-3". Owner and structures go by NumberOf here, whereas Ref gives a structure's ID.
    if (const TStructureStressPoint Point = StructureStressPointOf(*this))
        return FormatText(u"%s-%d-%d", EntityType(), ModelOf(*this).NumberOf(Point.Structure()), Point.ID());
    return EntityType() + u'-' + QString::number(Element ? ModelOf(*this).NumberOf(*Element) : FIndex + 1);
}

QString TEntity::Description() const
{
    switch (FKind) {
    case SoilElem:
        return TranslateText("Soil element") + u' ' + Ref();
    case Node:
        return "Node " + Ref();
    case StressPoint:
        return (StructureStressPointOf(*this) ? TranslateText("Structure stress point")
                                              : TranslateText("Stress point")) +
               u' ' + Ref();
    case Structure: {
        const TStructureType Type = FRegistry->StructureTypeOf(FIndex);
        return Type == fsHingePoint ? TranslateText("Connection") : CaptionOf(Type) + u' ' + Ref();
    }
    default:
        return Collection()->Description;
    }
}

QString TEntity::Path() const
{
    // Climbs by the first parent until an entity has none, so those links must not form a cycle.
    const std::vector<TEntity> Above = Parents();
    return Above.empty() ? Description() : Above.front().Path() + u'.' + Description();
}

// --- The loaded step

const TSvkMaterial* TEntity::Material() const
{
    const TDataModel& Model = ModelOf(*this);
    if (FKind == SoilElem)
        return Model.MaterialOf(Model.Mesh.Element(FIndex));
    if (const TStructure* Element = StructureOf(*this))
        return Model.GetStructureMaterial(*Element);
    const TEntityCollection* Own = Collection();
    if (Own && Own->Cluster >= 0)
        return Model.Clusters[Own->Cluster].Material;
    // A chain has the material of its first child, and an empty chain has none. Nodes and stress
    // points get this far without a collection and end with null.
    return Class() == TEntityClass::StructureChainEntity && ChildCount() > 0 ? Child(0).Material() : nullptr;
}

bool TEntity::IsActive() const
{
    if (FKind == SoilElem)
        return ModelOf(*this).Mesh.IsActive(FIndex);
    if (FKind != Structure)
        return true;
    const TStructure* Element = StructureOf(*this);
    return Element && ModelOf(*this).Structures.IsEnabled(*Element);
}

// --- The tree

int TEntity::ChildCount() const
{
    return IsLeaf() ? 0 : Collection()->ChildCount();
}

TEntity TEntity::Child(int Position) const
{
    Q_ASSERT(Position >= 0 && Position < ChildCount());
    const TEntityCollection& Own = *Collection();
    const TLeafRange& Leaves = Own.Leaves;
    // The range of leaves comes first, then Children: with 3 leaves, position 2 is the last leaf
    // and position 4 is Children[1].
    return Position < Leaves.Count ? TEntity(*FRegistry, Leaves.Kind, Leaves[Position])
                                   : Own.Children[Position - Leaves.Count];
}

std::vector<TEntity> TEntity::Parents() const
{
    std::vector<TEntity> Result;
    for (const int Parent : FRegistry->ParentsOf(FKind, FIndex))
        Result.emplace_back(*FRegistry, Group, Parent);
    return Result;
}

bool TEntity::IsSubTree() const
{
    return IsLeaf() || Collection()->IsSubTree;
}

// --- TLeafFinder

TLeafFinder::TLeafFinder(const TEntityRegistry& Registry) : FRegistry(Registry)
{
    // The names of named leaves and water loads do not lead back to an index, so they are
    // collected here. They are those of this moment; after the tree or the water loads are
    // rebuilt, a new finder is needed.
    const auto Add = [this](const TEntity& Leaf) { FIrregular.insert(Leaf.Name(), Leaf); };
    for (int Index = 0; Index < Registry.Count(Named); ++Index)
        Add({Registry, Named, Index});
    for (const int GlobalID : Registry.StructuresOf(fsWDistLoad))
        Add({Registry, Structure, GlobalID});
}

std::vector<TEntity> TLeafFinder::Find(const QString& Name) const
{
    const auto [First, Last] = FIrregular.equal_range(Name);
    std::vector<TEntity> Result(First, Last);

    // Every other name ends in a number that gives the index; comparing the names confirms the kind.
    const auto Try = [&](TEntityKind Kind, int Index) {
        // Has is asked before Name, because the index comes from the text and may not exist, and
        // Name would look it up.
        if (const TEntity Leaf(FRegistry, Kind, Index); FRegistry.Has(Kind, Index) && Leaf.Name() == Name)
            Result.push_back(Leaf);
    };
    const TDataModel& Model = FRegistry.DataModel();
    const QList<QStringView> Fields = QStringView(Name).split(u'-');
    int Number = 0;
    if (Fields.size() < 2 || !TryStrToInt(Fields.back(), Number))
        return Result;
    // The number alone does not tell the kind, so all three are tried: "Node-12" tests index 11 of
    // each, and only the node composes that name.
    if (Fields.size() == 2) {
        for (const TEntityKind Kind : {SoilElem, Node, StressPoint})
            Try(Kind, Number - 1);
    } else if (int OwnerNumber = 0; !TryStrToInt(Fields[1], OwnerNumber)) {
        if (const TStructure* Element = Model.FindStructure(Number))
            Try(Structure, Element->GlobalID);
    } else if (const TStructure* Owner = Model.FindStructure(OwnerNumber)) {
        // The global number counts from 1, the index from 0. A water load's name, having numbers
        // from the second part on, can also get here; the comparison in Try keeps out a stress
        // point that merely fits the numbers.
        if (const auto Point = TStructureStressPoint::Find(Model.Mesh, Model.Structures, *Owner, Number))
            Try(StressPoint, Point.GlobalID() - 1);
    }
    return Result;
}
