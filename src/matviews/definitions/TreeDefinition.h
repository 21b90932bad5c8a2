#pragma once

#include <QString>

#include <memory>
#include <vector>

class TTreeDefinitionGroup;
class TTreeDefinitionIntrinsicProperty;

// A row of a property tree: a group or a property. Definitions name what is shown and hold no values.
class TTreeDefinitionNode
{
public:
    virtual ~TTreeDefinitionNode() = default;

    // Null for the root.
    const TTreeDefinitionGroup* Parent() const { return FParent; }
    // The root has level 0, its items 1.
    int Level() const;
    // The place among the parent's items.
    int Index() const;

    // Exactly one of the two is not null.
    const TTreeDefinitionGroup* AsGroup() const;
    const TTreeDefinitionIntrinsicProperty* AsProperty() const;

private:
    friend class TTreeDefinitionGroup;

    TTreeDefinitionGroup* FParent = nullptr;
};

class TTreeDefinitionIntrinsicProperty : public TTreeDefinitionNode
{
public:
    // Identification numbers repeated properties: "cref" with 2 names "cref2".
    explicit TTreeDefinitionIntrinsicProperty(const QString& Name, int Identification = -1);

    const QString& IntrinsicPropertyName() const { return FIntrinsicPropertyName; }

private:
    QString FIntrinsicPropertyName;
};

class TTreeDefinitionGroup : public TTreeDefinitionNode
{
public:
    explicit TTreeDefinitionGroup(const QString& Caption, bool IsAdvanced = false)
        : FCaption(Caption), FIsAdvanced(IsAdvanced)
    {
    }

    // Untranslated.
    const QString& Caption() const { return FCaption; }
    // Only advanced groups can be collapsed.
    bool IsAdvanced() const { return FIsAdvanced; }
    // The group repeats the set's name on a further page, so printouts and texts leave it out.
    bool IsHeader = false;

    const std::vector<std::unique_ptr<TTreeDefinitionNode>>& Items() const { return FItems; }
    int ItemCount() const { return int(FItems.size()); }
    // Throws std::out_of_range.
    const TTreeDefinitionNode& GetItem(int Index) const { return *FItems.at(std::size_t(Index)); }
    // A direct item with exactly this caption, or null.
    TTreeDefinitionGroup* GetGroup(const QString& Caption);

    // Appends a group, but keeps a final advanced group last.
    TTreeDefinitionGroup& AddGroup(const QString& Caption, bool IsAdvanced = false);
    // Adds a first group, advanced if this one is.
    TTreeDefinitionGroup& InsertGroup(const QString& Caption);
    void AddIntrinsicProperty(const QString& Name, int Identification = -1);
    void InsertIntrinsicProperty(int Index, const QString& Name);
    // Searches depth-first for ReferenceName and adds the property after that property, or first in that
    // group. False if there is neither.
    [[nodiscard]] bool AddIntrinsicProperty(const QString& Name, const QString& ReferenceName,
                                            int Identification);

private:
    template <typename T> T& Insert(int Index, std::unique_ptr<T> Node);

    QString FCaption;
    bool FIsAdvanced;
    std::vector<std::unique_ptr<TTreeDefinitionNode>> FItems;
};
