#pragma once

#include "loading/steps/StepFiles.h"
#include "support/LoadedModel.h"

#include <QTemporaryDir>

#include <map>
#include <numeric>

// A small mesh and the files of one step, written block by block, for tests of single readers:
//
//   THandWrittenStep Step(false);
//   Step.Builder.Build2DFixedAnchors(...);
//   Step.Doubles("XXX", "ANCHRFO", {-12});
//   EXPECT_EQ(Step.Read(ReadStructureForces), "");
struct THandWrittenStep : TLoadedModel
{
    TStructureBuilder& Builder = Model.StructureBuilder;
    TStructureList& Structures = Model.Structures;
    bool IsFlow = false;

    // Six-node triangles or ten-node tetrahedra: three nodes per side.
    explicit THandWrittenStep(bool Is3D, TCallType CallType = catCalculationResults)
        : THandWrittenStep(
              Is3D ? GenerateTetrahedra(10, Box(2), 1, 1, 1) : GenerateTriangles(6, Box(0), 2, 2), CallType)
    {
    }
    explicit THandWrittenStep(TMesh Mesh, TCallType CallType = catCalculationResults)
        : TLoadedModel(std::move(Mesh), CallType)
    {
        Model.GenInfo.NrSideNodes = 3;
    }

    // File is "XXX", "LXX" or "WXX"; it exists once it has a block.
    void Doubles(const char* File, const char* Name, const std::vector<double>& Values)
    {
        FFiles[File].GetOrCreateDataBlock<TDoubleBlock>(Name, true).Append(Values);
    }
    void Integers(const char* File, const char* Name, const std::vector<int>& Values)
    {
        FFiles[File].GetOrCreateDataBlock<TIntegerBlock>(Name, true).Append(Values);
    }

    // Runs a reader. Returns its problem without the name of the file; empty when all is well.
    std::string Read(const std::function<void(const TStepReading&)>& Reader)
    {
        const QTemporaryDir Folder;
        const auto Open = [&](const char* Code) {
            if (FFiles.contains(Code))
                FFiles[Code].SaveAsBinary(Folder.filePath(Code));
            return TKernelFile(Code, Folder.filePath(Code));
        };
        TStepFiles Files;
        Files.XXX = Open("XXX");
        Files.LXX = Open("LXX");
        Files.WXX = Open("WXX");
        Files.IsFlow = IsFlow;
        try {
            Reader({Files, Model, Results});
        } catch (const EKernelFile& Error) {
            return Error.Message().section("\r\n", 1).toStdString();
        }
        return {};
    }
    std::string ReadGroups(const TResultGroupSet& Groups)
    {
        Results.SetLoadedResultGroups(Groups);
        TLoadSteps Steps;
        return Read([&](const TStepReading& Reading) {
            QStringList Reasons;
            for (const TUnreadGroup& Unread : ReadResultGroups(Reading, Groups, Steps))
                Reasons += Unread.Reason;
            Reasons.removeDuplicates();
            if (!Reasons.isEmpty())
                throw EKernelFile(Reasons.join("\r\n"));
        });
    }

    // --- What arrived
    std::vector<double> AtNodes(TStructureType Type, TForceField Field) const
    {
        const auto Values = Structures.Kind(Type).Forces.Field(Field);
        return {Values.begin(), Values.end()};
    }
    // A member or function of every element of a kind.
    template <typename F> auto Each(TStructureType Type, F Of) const
    {
        std::vector<std::decay_t<std::invoke_result_t<F, const TStructure&>>> Result;
        for (const TStructure& Structure : Structures.Items(Type))
            Result.push_back(std::invoke(Of, Structure));
        return Result;
    }
    int NodeNumberAt(const TSvkPoint& Place) const
    {
        return int(std::ranges::find(Model.Mesh.Coords(), Place) - Model.Mesh.Coords().begin()) + 1;
    }

    static TBox Box(double Depth)
    {
        TBox Result;
        Result.Min = {0, 0, 0};
        Result.Max = {6, 8, Depth};
        return Result;
    }

private:
    std::map<std::string, TBinaryFile> FFiles;
};

// 1, 2, 3 ...: each value shows its position.
template <typename T = double> std::vector<T> Counting(std::size_t Count)
{
    std::vector<T> Result(Count);
    std::iota(Result.begin(), Result.end(), 1);
    return Result;
}
