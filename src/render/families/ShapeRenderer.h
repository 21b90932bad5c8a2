#pragma once

#include "render/batches/PlotRecRenderer.h"

#include <unordered_map>

// How the shapes of a record are drawn.
struct TShapeStyle
{
    TBatchState State;
    TRenderPasses Passes;
    TColor Color = 0;
    std::uint8_t Alpha = 255;

    // The record's colour, transparency and depth flags. A selected record covers the record that it marks,
    // and takes part in the normal pass only.
    static TShapeStyle Of(const TPlotRec& Record, const TRenderPasses& Passes);
    // The same for black lines that cannot be picked: outlines and leaders.
    TShapeStyle BlackLines() const;
};

// Base of the families whose records are composed of unit shapes. Build describes all records in model
// coordinates; instances with the same shape and style become one batch. Build runs before the first frame
// and again whenever the family's key changes.
class TShapeRenderer : public TBasePlotRecRenderer
{
public:
    bool FollowCamera(const TFrame& Frame) override;

protected:
    // The values of a frame on which the shapes depend. The precision always counts.
    using TKey = std::vector<double>;
    virtual TKey KeyOf(const TFrame& Frame) const { return {Frame.SymbolDrawFactor}; }
    virtual void Build(const TFrame& Frame) = 0;
    // For families that build only what the camera sees. They are not drawn while the view moves or for
    // picking, so the key does not change then.
    TKey KeyOfView(const TFrame& Frame) const;

    // Shapes and labels added from here on belong to the record with this index.
    void BeginRecord(const TPlotRec& Record, int Index);
    // The index of the record that an item of a batch belongs to.
    int RecordIndexAt(int Batch, std::size_t Item) const { return FBatches[Batch].Instances[Item].ID; }

    // Shapes with a NaN or infinite position or axis are skipped.
    void AddShape(const TShapeStyle& Style, const TUnitShape& Shape, const TSvkPoint& Position,
                  const TShapeAxes& Axes);
    void AddShape(const TShapeStyle& Style, const TUnitShape& Shape, const TSvkPoint& Position, double Size);
    // Stretches a tube, cylinder or cone from A to B. Skipped without a length or a radius.
    void AddAlong(const TShapeStyle& Style, const TUnitShape& Shape, const TSvkPoint& A, const TSvkPoint& B,
                  double Radius);
    void AddRoundedPipe(const TShapeStyle& Style, const TSvkPoint& A, const TSvkPoint& B, double Radius);
    void AddLine(const TShapeStyle& Style, const TSvkPoint& A, const TSvkPoint& B);
    // Bold text in the pen colour, in a hint box. The reference is valid until the next label is added.
    TLabel& AddLabel(const TSvkPoint& Position, const QString& Text, Qt::Alignment Alignment,
                     const TColorTable& Colors);

    int Precision() const { return FPrecision; }

private:
    struct TGroup
    {
        const TUnitShape* Shape;
        TBatchState State;
        TRenderPasses Passes;
        std::vector<TSymbolInstance> Instances;
        std::vector<TShapeAxes> Axes;
    };

    TGroup& GroupOf(const TShapeStyle& Style, const TUnitShape& Shape);

    std::optional<TKey> FKey; // none before the first frame
    int FPrecision = 0;
    bool FIs3D = true;
    std::optional<TSvkPoint> FOrigin;
    std::uint32_t FOrder = 0;
    int FRecordIndex = 0;
    std::vector<TGroup> FGroups; // one batch each
    std::unordered_multimap<const TUnitShape*, std::size_t> FGroupsByShape;
};

// A shape renderer that describes its records one at a time.
template <typename TRec> class TRecordShapeRenderer : public TShapeRenderer
{
public:
    TRecordShapeRenderer(const std::deque<TRec>& Records, const TColorTable& Colors)
        : FRecords(Records), FColors(Colors)
    {
    }

    TPickedPlotRec ItemAt(int Batch, std::size_t Index, const TPickRay& Ray) const override
    {
        return DescribeRecord(FRecords[RecordIndexAt(Batch, Index)], 0, Ray);
    }

protected:
    virtual void AddRecord(const TRec& Record, const TFrame& Frame) = 0;

    const std::deque<TRec>& FRecords;
    const TColorTable FColors;

private:
    void Build(const TFrame& Frame) override
    {
        int Index = 0;
        for (const TRec& Record : FRecords) {
            BeginRecord(Record, Index++);
            AddRecord(Record, Frame);
        }
    }
};
