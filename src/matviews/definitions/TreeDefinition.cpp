/*
 * Implements the tree of groups and properties and the ways to insert into it at a chosen place. A
 * group owns its items, while an item points back to its parent without owning it; all insertions
 * go through Insert, which sets both links. Level and Index are worked out from these links on
 * each call, so they stay right after later insertions.
 */
#include "matviews/definitions/TreeDefinition.h"

#include <algorithm>

int TTreeDefinitionNode::Level() const
{
    return FParent ? FParent->Level() + 1 : 0;
}

int TTreeDefinitionNode::Index() const
{
    if (!FParent)
        return 0;
    const auto& Siblings = FParent->Items();
    return int(std::ranges::find(Siblings, this, &std::unique_ptr<TTreeDefinitionNode>::get) -
               Siblings.begin());
}

const TTreeDefinitionGroup* TTreeDefinitionNode::AsGroup() const
{
    return dynamic_cast<const TTreeDefinitionGroup*>(this);
}

const TTreeDefinitionIntrinsicProperty* TTreeDefinitionNode::AsProperty() const
{
    return dynamic_cast<const TTreeDefinitionIntrinsicProperty*>(this);
}

// An Identification of -1 means no number; any other value, 0 included, is appended to the name.
TTreeDefinitionIntrinsicProperty::TTreeDefinitionIntrinsicProperty(const QString& Name, int Identification)
    : FIntrinsicPropertyName(Identification == -1 ? Name : Name + QString::number(Identification))
{
}

template <typename T> T& TTreeDefinitionGroup::Insert(int Index, std::unique_ptr<T> Node)
{
    Q_ASSERT(Index >= 0 && Index <= ItemCount());
    // The reference is taken before the move, which leaves Node null. It stays valid when FItems
    // grows, because the vector holds pointers.
    T& Result = *Node;
    Result.FParent = this;
    FItems.insert(FItems.begin() + Index, std::move(Node));
    return Result;
}

TTreeDefinitionGroup* TTreeDefinitionGroup::GetGroup(const QString& Caption)
{
    for (const auto& Item : FItems)
        if (auto* Group = dynamic_cast<TTreeDefinitionGroup*>(Item.get());
            Group && Group->FCaption == Caption)
            return Group;
    return nullptr;
}

TTreeDefinitionGroup& TTreeDefinitionGroup::AddGroup(const QString& Caption, bool IsAdvanced)
{
    const TTreeDefinitionGroup* Last = FItems.empty() ? nullptr : FItems.back()->AsGroup();
    // With four items of which the last is advanced, the new group gets index 3 and the advanced
    // one moves to 4. Appended properties go to the very end instead.
    return Insert(ItemCount() - (Last && Last->FIsAdvanced ? 1 : 0),
                  std::make_unique<TTreeDefinitionGroup>(Caption, IsAdvanced));
}

TTreeDefinitionGroup& TTreeDefinitionGroup::InsertGroup(const QString& Caption)
{
    return Insert(0, std::make_unique<TTreeDefinitionGroup>(Caption, FIsAdvanced));
}

void TTreeDefinitionGroup::AddIntrinsicProperty(const QString& Name, int Identification)
{
    Insert(ItemCount(), std::make_unique<TTreeDefinitionIntrinsicProperty>(Name, Identification));
}

void TTreeDefinitionGroup::InsertIntrinsicProperty(int Index, const QString& Name)
{
    Insert(Index, std::make_unique<TTreeDefinitionIntrinsicProperty>(Name));
}

bool TTreeDefinitionGroup::AddIntrinsicProperty(const QString& Name, const QString& ReferenceName,
                                                int Identification)
{
    for (const auto& Item : FItems) {
        auto* Group = dynamic_cast<TTreeDefinitionGroup*>(Item.get());
        // The comparison uses the complete name, so a reference to a numbered property has to
        // include its number.
        if (Group ? Group->FCaption == ReferenceName
                  : Item->AsProperty()->IntrinsicPropertyName() == ReferenceName) {
            (Group ? Group : this)
                ->Insert(Group ? 0 : Item->Index() + 1,
                         std::make_unique<TTreeDefinitionIntrinsicProperty>(Name, Identification));
            // Returning at once is needed: the insertion may have reallocated FItems, which
            // invalidates Item and the loop's iterators.
            return true;
        }
        if (Group && Group->AddIntrinsicProperty(Name, ReferenceName, Identification))
            return true;
    }
    return false;
}
