/*
 * Resolves annotation anchors against a mesh, gives each annotation its own pick reference and
 * keeps annotations in an owning list. Anchors are looked up anew at each call, so an annotation
 * whose node is missing stays in the list and can be drawn again with another mesh. The pick
 * reference is taken at construction, and the list searches for it to turn a pick back into an
 * annotation. Changes to the list notify OnChanged last, so its handlers see the finished
 * contents.
 */
#include "visualization/annotations/PlotAnnotations.h"

#include "model/mesh/Mesh.h"
#include "model/phases/PhaseData.h"
#include "model/structures/StructureList.h"

#include <algorithm>
#include <atomic>

TNodeAnnotationPoint TNodeAnnotationPoint::At(int NodeNumber, const TStructureList& Structures)
{
    // Structures count nodes from 0, anchors from 1: number 17 is looked up as node 16.
    const int Node = NodeNumber - 1;
    const std::vector<int> There = Structures.GetStructuresUsingNode(Node);
    const auto TypeOf = [&](int ID) { return Structures.TypeOf(ID); };
    for (const int ID : There) {
        const TStructureType Type = TypeOf(ID);
        const TStructure& Structure = *Structures.Find(ID);
        // Between its ends, a load lies on soil that may be meant as well.
        const bool IsEnd = (Node == Structure.FirstNode() || Node == Structure.LastNode()) &&
                           std::ranges::count(There, Type, TypeOf) == 1;
        // The first match in the order of There wins. Where two line loads meet, the count above
        // is 2 and neither is taken.
        if (Type == fsWell || Type == fsDrain ||
            (IsEnd && TStructureTypeSet{fsPointLoad, fsLineLoad, fsDistLoad}.Has(Type)))
            return {NodeNumber, ID};
    }
    return {NodeNumber};
}

int AnchorNodeIndex(const TAnnotationPoint& Anchor, const TMesh& Mesh)
{
    const auto* AtNode = std::get_if<TNodeAnnotationPoint>(&Anchor);
    return AtNode ? Mesh.FindNode(AtNode->NodeNumber) : -1;
}

bool IsAnchored(const TAnnotationPoint& Anchor, const TMesh& Mesh)
{
    return std::holds_alternative<TStaticAnnotationPoint>(Anchor) || AnchorNodeIndex(Anchor, Mesh) >= 0;
}

// ---- Annotations ----

TPlotAnnotation::TPlotAnnotation()
{
    // Atomic, so that annotations constructed in different threads still get different numbers.
    static std::atomic<int> LastNumber = 0;
    FElemSide = T3DElemSide::Link(++LastNumber);
}

// Delegating to the default constructor gives the copy a fresh pick reference. Derived classes
// copy their own fields, but a field added to this base must be copied here by hand.
TPlotAnnotation::TPlotAnnotation(const TPlotAnnotation& Source) : TPlotAnnotation()
{
    ViewSpecific = Source.ViewSpecific;
    SetScopeAndID(Source.Scope, Source.ScopeID);
}

void TPlotAnnotation::SetScopeAndID(TAnnotationScope AScope, const TPlaceOfStep& AScopeID)
{
    Scope = AScope;
    ScopeID = AScopeID;
}

bool TPlotAnnotation::IsShownIn(const TStep& Step, const TPhaseDataList& Phases) const
{
    return Scope == asProject ||
           (Scope == asPhase ? ScopeID.Phase == Step.Phase : ScopeID.IsAt(Step, Phases));
}

bool TLabelAnnotation::CanBeDrawn(const TMesh& Mesh) const
{
    return IsAnchored(Position, Mesh);
}

std::unique_ptr<TPlotAnnotation> TLabelAnnotation::Clone() const
{
    return std::make_unique<TLabelAnnotation>(*this);
}

bool TLineAnnotation::CanBeDrawn(const TMesh& Mesh) const
{
    return IsAnchored(StartPoint, Mesh) && IsAnchored(EndPoint, Mesh);
}

std::unique_ptr<TPlotAnnotation> TLineAnnotation::Clone() const
{
    return std::make_unique<TLineAnnotation>(*this);
}

// Without this override a measurement would be cloned as a plain line.
std::unique_ptr<TPlotAnnotation> TMeasurementAnnotation::Clone() const
{
    return std::make_unique<TMeasurementAnnotation>(*this);
}

// ---- The list ----

TPlotAnnotation& TPlotAnnotationList::operator[](int Index) const
{
    Q_ASSERT(Index >= 0 && Index < Count());
    return *FItems[Index];
}

TPlotAnnotation* TPlotAnnotationList::Find(const T3DElemSide& Picked) const
{
    const auto Found = std::ranges::find(FItems, Picked, &TPlotAnnotation::ElemSide);
    return Found == FItems.end() ? nullptr : Found->get();
}

TPlotAnnotation& TPlotAnnotationList::Add(std::unique_ptr<TPlotAnnotation> Annotation)
{
    Q_ASSERT(Annotation);
    // The object lives on the heap, so this reference survives growth of the vector.
    TPlotAnnotation& Added = *FItems.emplace_back(std::move(Annotation));
    OnChanged.Notify();
    return Added;
}

std::unique_ptr<TPlotAnnotation> TPlotAnnotationList::Extract(const TPlotAnnotation& Annotation)
{
    const auto Found = std::ranges::find(FItems, &Annotation, &std::unique_ptr<TPlotAnnotation>::get);
    if (Found == FItems.end())
        return nullptr;
    // Moved out first, because erasing the element would destroy the annotation.
    auto Extracted = std::move(*Found);
    FItems.erase(Found);
    OnChanged.Notify();
    return Extracted;
}

void TPlotAnnotationList::Clear()
{
    FItems.clear();
    OnChanged.Notify();
}

void TPlotAnnotationList::Assign(const TPlotAnnotationList& Source)
{
    // Cloned before the old items go, so assigning a list to itself works.
    std::vector<std::unique_ptr<TPlotAnnotation>> Clones;
    for (const auto& Annotation : Source)
        Clones.push_back(Annotation->Clone());
    FItems = std::move(Clones);
    OnChanged.Notify();
}
