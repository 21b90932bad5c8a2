#pragma once

#include "render/batches/PlotRecRenderer.h"

// Joins records that are drawn in the same state into one batch each, an item per record. A family adds its
// records in its constructor, with the points of each, and calls Finish.
template <typename TRec> class TJoiningRenderer : public TBasePlotRecRenderer
{
public:
    TPickedPlotRec ItemAt(int Batch, std::size_t Index, const TPickRay& Ray) const override
    {
        return DescribeRecord(*FGroups[Batch].Records[Index], 0, Ray);
    }

protected:
    struct TGroup
    {
        TBatch Batch; // its state; the arrays follow in Finish
        bool HasOrigin = false;
        std::vector<const TRec*> Records;
        std::vector<float> Vectors, Normals;
        std::vector<TColor> Colors;
    };

    explicit TJoiningRenderer(bool Is3D) : FIs3D(Is3D) {}

    // Makes the record the next item of the group with this state and these passes.
    TGroup& AddRecord(const TRec& Record, const TBatchState& State, const TRenderPasses& Passes)
    {
        auto Found = std::ranges::find_if(FGroups, [&](const TGroup& Group) {
            return Group.Batch.State == State && Group.Batch.Passes == Passes;
        });
        if (Found == FGroups.end()) {
            Found = FGroups.emplace(FGroups.end());
            Found->Batch.State = State;
            Found->Batch.Passes = Passes;
            Found->Batch.Alpha = Record.Alpha();
            Found->Batch.Order = Record.Order;
            Found->Batch.HasOrderInZ = !FIs3D;
        }
        Found->Records.push_back(&Record);
        Found->Colors.push_back(Record.Color);
        return *Found;
    }
    void AddPoint(TGroup& Group, const TSvkPoint& Point)
    {
        // A NaN or infinite origin would corrupt every vertex of the batch.
        if (!Group.HasOrigin && Point.IsFinite()) {
            Group.Batch.Origin = FIs3D ? Point : TSvkPoint{Point.X, Point.Y, 0};
            Group.HasOrigin = true;
        }
        const TSvkPoint P = Point - Group.Batch.Origin;
        const double Order = double(Group.Records.back()->Order) - Group.Batch.Order;
        for (double Value : {P.X, P.Y, FIs3D ? P.Z : Order})
            Group.Vectors.push_back(float(Value));
    }
    void Finish(TPrimitive Primitive)
    {
        for (TGroup& Group : FGroups) {
            TBatch& Batch = FBatches.emplace_back(std::move(Group.Batch));
            Batch.Primitive = Primitive;
            Batch.Vectors = Group.Vectors;
            Batch.Normals = Group.Normals;
            Batch.Colors = Group.Colors;
        }
    }

private:
    std::vector<TGroup> FGroups; // one batch each
    bool FIs3D;
};
