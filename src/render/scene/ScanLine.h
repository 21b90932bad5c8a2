#pragma once

#include "render/scene/PlotRec.h"

#include <span>
#include <unordered_map>
#include <vector>

enum TScanLineType : std::uint8_t { sltOFF, sltMinMax, sltUser, sltPosition };

// Where an iso-line crosses the scan line, or an end of the scan line.
struct TScanPoint
{
    // The IDs of the ends.
    static constexpr int MinimumID = -2, MaximumID = -3, UserEndID = -4;

    TSvkPoint Position;
    int ID = 0;       // iso-line number, or one of the above
    double Value = 0; // iso-value
    TSvkPoint Normal;
};

// Finds the places where the numbers of iso-lines are written: where they cross a line, or spread along them.
class TPlotRecScanline : public TPlotRec
{
public:
    TScanLineType ScanLineType = sltOFF;
    bool ScanlineLabel = false; // crossings show the letter of their iso-line instead of its value
    bool IsTwoSided = false;    // labels spread along the lines stand on both sides of their surface

    void Clear();
    // The line from the point of the minimum to that of the maximum; Normal is the direction of view.
    void CreateMinMaxScanLine(const TSvkPoint& Min, double MinValue, const TSvkPoint& Max, double MaxValue,
                              const TSvkPoint& Normal);
    void CreateUserDefScanLine(const TSvkPoint& P1, const TSvkPoint& P2, const TSvkPoint& Normal);
    // Labels spread along the iso-lines, spaced by the size of the model.
    void CreateDistanceScanLine(double ModelSize);
    // Offers one piece A-B of iso-line Num.
    void CheckScanLine(const TSvkPoint& A, const TSvkPoint& B, const TSvkPoint& Normal, int Num,
                       double IsoLineValue);

    // The two ends of the scan line; none for labels spread along the lines.
    std::span<const TScanPoint> Ends() const { return FEnds; }
    std::span<const TScanPoint> Crossings() const { return FCrossings; }

    void ExpandBoundingBox(TBox&) const {}

private:
    struct TCell
    {
        std::int64_t X, Y, Z;
        friend bool operator==(const TCell&, const TCell&) = default;
    };
    struct TCellHash
    {
        std::size_t operator()(const TCell& Cell) const;
    };

    void SetLine(const TScanPoint& P1, const TScanPoint& P2, const TSvkPoint& Normal);
    void AddScanPoint(const TScanPoint& Point);

    TSvkPoint FPlaneNormal; // the plane through both ends and the direction of view
    double FPlaneConstant = 0;
    std::vector<TScanPoint> FEnds;
    std::vector<TScanPoint> FCrossings;
    double FModelSize = 0;
    bool FIsReady = false;
    // Labels by the cell they are in and by their iso-line, so that a new one is compared with its neighbours
    // only.
    std::unordered_map<TCell, std::vector<int>, TCellHash> FByCell;
    std::unordered_map<int, std::vector<int>> FByLine;
};
