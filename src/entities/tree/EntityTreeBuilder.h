#pragma once

#include "entities/tree/EntityRegistry.h"

#include <deque>
#include <memory>

// For the sources of this folder; others ask TEntityModel.
//
// Assembles one tree from drafts of its groups, then numbers them into a registry.
class TEntityTreeBuilder
{
public:
    // Deeper trees are rejected, so that code that walks a tree may recurse.
    static constexpr int MaxDepth = 100;

    struct TDraft : TEntityCollection
    {
        std::vector<TDraft*> Below; // become Children
        std::vector<TDraft*> Above; // become Parents
        bool IsLeafIfEmpty = false;

    private:
        friend class TEntityTreeBuilder;
        enum { New, Open, Numbered } FProgress = New;
        int FHeight = 1;
        TEntity FEntity;
    };

    explicit TEntityTreeBuilder(const TDataModel& DataModel);
    const TDataModel& DataModel() const { return FRegistry->DataModel(); }

    // Appends a group to Parent; null for the root. Without a Name it is named by its description.
    TDraft& Add(TDraft* Parent, TEntityClass Class, const QString& Description, const QString& Name = {});
    // Make the elements of a cluster or chain its children. An unknown chain has none.
    void SetCluster(TDraft& Draft, int Cluster) const;
    void SetChain(TDraft& Draft, TStructureType Type, int ChainNo) const;
    // Makes the connection between the chains of two elements its child, if there is one.
    void SetConnection(TDraft& Draft, const TStructure& A, const TStructure& B);

    // Appends a group with one child per chain, if the model has such structures.
    void AddStructureGroup(TDraft& Parent, TStructureType Type, const QString& Description,
                           const QString& ChainEntityType);

    // Appends water loads, nodes and stress points to the root and returns the tree. Throws EModelException
    // for a cycle and for a tree that is too deep.
    std::shared_ptr<const TEntityRegistry> Finish(TDraft& Root);

private:
    std::array<TDraft*, 2> EnrichHierarchy(TDraft& Root);
    void Number(TDraft& Draft, int Depth);

    std::shared_ptr<TEntityRegistry> FRegistry;
    std::deque<TDraft> FDrafts;
    using TChain = std::pair<TStructureType, int>;
    std::map<std::pair<TChain, TChain>, const int*> FConnections; // the id of the first one between them
};

// The tree of a model explorer file. Throws EModelException if the file is damaged or does not fit the model;
// returns null if its root is only a reference.
std::shared_ptr<const TEntityRegistry> BuildEntityHierarchy(const TDataModel& DataModel,
                                                            const QByteArray& Json);
// The tree of a project without such a file: soils by material, structures by kind and chain.
std::shared_ptr<const TEntityRegistry> BuildLegacyEntityHierarchy(const TDataModel& DataModel);
// Appends the groups of loads and prescribed displacements, which the file never describes.
void AddUnsupportedStructureGroups(TEntityTreeBuilder& Builder, TEntityTreeBuilder::TDraft& Root);
