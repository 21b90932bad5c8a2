#pragma once

#include "loading/projects/ProjectManager.h"
#include "results/ResultQuery.h"
#include "samples/ClosedForm.h"

#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <map>

// The smallest sample of a kind, written once for all tests.
inline QString SampleFile(TSampleKind Kind)
{
    static const QTemporaryDir Folder;
    static std::map<TSampleKind, QString> Files;
    if (!Files.contains(Kind))
        Files[Kind] = WriteSampleProject(Folder.path(), {.Kind = Kind});
    return Files[Kind];
}

// A sample as the program loads it, beside what was drawn. It opens at its last step.
struct TOpenedSample
{
    explicit TOpenedSample(TSampleKind Kind) : Drawn(Kind), Project(SampleFile(Kind), catCalculationResults)
    {
        if (!Project.InitializeProject(Drawn.LastStep()))
            throw std::runtime_error(Project.Problems().toStdString());
    }
    void ShowPhase(int Phase)
    {
        ASSERT_EQ(Project.SetPhase(Phase), ceNone) << Project.Problems().toStdString();
    }

    const TDataModel& Model() const { return Project.DataModel(); }
    TClosedForm Exact() const { return {Drawn, Project.Step()}; }
    std::span<const TStructure> Items(TStructureType Type) const { return Model().Structures.Items(Type); }
    TSvkPoint Coord(const TStructure& Element, int Local) const
    {
        return Model().Mesh.Coords()[Element.Nodes[Local]];
    }
    // At a node of a structure, as its element has it.
    double Value(TContourType Quantity, const TStructure& Element, int Local) const
    {
        return TResultQuery(Project.ResultData(), Quantity, {.IsSmoothed = false})
            .Value(TResultEntity::StructureNode(Element.GlobalID, Local));
    }
    // At the nodes or stress points of all soil elements.
    std::vector<double> SoilValues(TContourType Quantity, TNSPType Kind)
    {
        EXPECT_TRUE(Project.PrepareResultData({Quantity})) << Project.Problems().toStdString();
        const TElementTraits& Type = Model().Mesh.ElementType();
        std::vector<double> Result(std::size_t(Model().Mesh.ElementCount()) *
                                   (Kind == nspNode ? Type.NrNodes : Type.NrStressPoints));
        TResultQuery(Project.ResultData(), Quantity, {.IsSmoothed = true}).ElementValues(Kind, 0, Result);
        return Result;
    }

    const TSampleModel Drawn;
    TProjectManager Project;
};

inline void PrintTo(const TSampleKindInfo& Info, std::ostream* Out)
{
    *Out << Info.Name;
}
