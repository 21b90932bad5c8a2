/*
 * Samples a quantity on a lattice of points and writes one byte per point, in two file forms. Each
 * Execute builds its own lattice and passes it to the shared sampling with a function that turns a
 * fraction of the range into a byte. Sampling goes element by element: it finds the lattice points
 * near an element, tests which lie inside, and interpolates there from the element's node values.
 * The work is split over threads by slabs of X.
 */
#include "exporters/model/VolumeDumpers.h"

#include "core/tasks/Tasks.h"
#include "exporters/ExportFile.h"
#include "exporters/model/ModelSize.h"
#include "exporters/model/SoilNodeValues.h"
#include "results/ResultQuery.h"

#include <numeric>

namespace {

// The ascending coordinates of the lattice along X, Y and Z.
using TLattice = std::array<std::vector<double>, 3>;
// Lets the loops below pick a coordinate by axis number.
constexpr double TSvkPoint::*Axes[] = {&TSvkPoint::X, &TSvkPoint::Y, &TSvkPoint::Z};

// Per axis, the indices of the lattice points that an element may contain.
std::array<TLoopRange, 3> PointsAround(const TSoilElem& Element, const TLattice& Lattice)
{
    TBox Box;
    for (int Local = 0; Local < Element.NrNodes(); ++Local)
        Box.ExpandToContain(Element.Node(Local).Coord());
    // Keeps points that lie on or just outside the box because of rounding; ContainsPoint decides
    // about them later.
    const double Margin = 1e-4 * Box.Diagonal(); // above the tolerance of ContainsPoint
    std::array<TLoopRange, 3> Result;
    for (int Axis = 0; Axis < 3; ++Axis) {
        const std::vector<double>& Coords = Lattice[Axis];
        // Half-open ranges: with lattice coordinates 0, 1, 2, 3 and a box from 1 to 2, First is 1
        // and End is 3. If no coordinate falls inside, both are equal and the loops do nothing.
        Result[Axis] = {std::ranges::lower_bound(Coords, Box.Min.*Axes[Axis] - Margin) - Coords.begin(),
                        std::ranges::upper_bound(Coords, Box.Max.*Axes[Axis] + Margin) - Coords.begin()};
    }
    return Result;
}

double Interpolate(const TSoilElem& Element, std::span<const double> NodeValues, const TSvkPoint& Point)
{
    const std::optional<TLocalPos> Local = Element.PointFactors(Point);
    if (!Local)
        return 0;
    // One weight per node, in the order of the node values. Weights 0.25 and 0.75 with values 10
    // and 20 give 17.5.
    const TShapeArray Weights = Element.Type().ShapeFunctions->ShapeValues(*Local);
    return std::inner_product(NodeValues.begin(), NodeValues.end(), Weights.begin(), 0.0);
}

// ByteOf takes the position of a value in the range, from 0 to 1. Each element fills the points inside it,
// which spares a search per point.
QByteArray Sample(const TResultData& Results, TContourType Quantity, const TLattice& Lattice,
                  std::uint8_t (*ByteOf)(double Fraction))
{
    const auto &X = Lattice[0], &Y = Lattice[1], &Z = Lattice[2];
    // Starts as zeros, which is what points in no active element keep.
    QByteArray Result(std::ssize(X) * std::ssize(Y) * std::ssize(Z), '\0');
    const TSoilNodeValues Values(Results.Model(), Quantity,
                                 TResultQuery(Results, Quantity, {.IsSmoothed = true}));
    const double Min = Values.Range().MinValue, Max = Values.Range().MaxValue;
    // Written this way round to catch NaN too. A constant quantity also ends here, as the division
    // by Max - Min below would fail.
    if (!(Max > Min))
        return Result;

    const TMesh& Mesh = Results.Model().Mesh;
    // Taken once before the threads start, because data() on a shared array may copy it.
    char* const Bytes = Result.data();
    const auto Fill = [&](const TSoilElem& Element, std::int64_t FirstX, std::int64_t EndX) {
        const auto [Is, Js, Ks] = PointsAround(Element, Lattice);
        for (std::int64_t I = std::max(Is.First, FirstX); I < std::min(Is.End, EndX); ++I)
            for (std::int64_t J = Js.First; J < Js.End; ++J)
                for (std::int64_t K = Ks.First; K < Ks.End; ++K)
                    if (const TSvkPoint Point{X[I], Y[J], Z[K]}; Element.ContainsPoint(Point)) {
                        const double Value = Interpolate(Element, Values.OfElement(Element.Index()), Point);
                        // With 4 points along Y and 5 along Z, the point I = 2, J = 1, K = 3 is
                        // byte (2 * 4 + 1) * 5 + 3 = 48.
                        Bytes[(I * Y.size() + J) * Z.size() + K] = char(ByteOf((Value - Min) / (Max - Min)));
                    }
    };
    // Every thread walks through all elements in the same order and later ones overwrite earlier
    // ones. Dividing the elements over the threads instead would make the result on shared sides
    // depend on timing.
    ParallelFor(std::ssize(X), [&](std::int64_t FirstX, std::int64_t EndX) {
        // Backwards: on a shared side the first element wins, as in TDataModel::FindSoilElementAt.
        for (int Element = Mesh.ElementCount() - 1; Element >= 0; --Element)
            if (Mesh.IsActive(Element))
                Fill(Mesh.Element(Element), FirstX, EndX);
    });
    return Result;
}

} // namespace

void TRawDumper::Execute(const QString& Filename, TContourType Quantity) const
{
    constexpr int Intervals = 255;
    LargestExtentOf3DModel(FResults.Model()); // throws for an unsuitable model
    const TBox& Bounds = FResults.Model().Mesh.Bounds();
    TLattice Lattice;
    for (int Axis = 0; Axis < 3; ++Axis) {
        const double Min = Bounds.Min.*Axes[Axis], Max = Bounds.Max.*Axes[Axis];
        for (int Index = 0; Index <= Intervals; ++Index)
            Lattice[Axis].push_back(Min + (Max - Min) * Index / Intervals);
    }
    TExportFile File(Filename);
    File.WriteBytes(Sample(FResults, Quantity, Lattice, [](double Fraction) {
        // A fraction of 0.5 gives 127 and 0.9999 gives 254, the highest byte that occurs. NaN
        // fails both comparisons and gives 0.
        return std::uint8_t(Fraction >= 0 && Fraction <= 0.9999 ? Fraction * 255 : 0);
    }));
    File.Commit();
}

void TDF3Dumper::Execute(const QString& Filename, TContourType Quantity) const
{
    constexpr int Intervals = 64; // along the largest side
    const double Step = LargestExtentOf3DModel(FResults.Model()) / Intervals;
    const TBox& Bounds = FResults.Model().Mesh.Bounds();
    TLattice Lattice;
    QByteArray Header;
    for (int Axis = 0; Axis < 3; ++Axis) {
        // The lattice is tied to the origin and not to the bounds. With step 0.5 and bounds from
        // 1.2 to 3.3, First is 2 and Count is 5: the points 1.0 to 3.0. Truncation goes towards
        // zero, so a minimum of -1.2 starts at -1.0.
        const double First = std::trunc(Bounds.Min.*Axes[Axis] / Step);
        const int Count = int(std::trunc(Bounds.Max.*Axes[Axis] / Step) - First) + 1;
        for (int Index = 0; Index < Count; ++Index)
            Lattice[Axis].push_back((First + Index) * Step);
        // High byte first: a count of 65 is written as 0 and 65.
        Header.append(char(Count >> 8)).append(char(Count));
    }
    TExportFile File(Filename);
    File.WriteBytes(Header);
    File.WriteBytes(Sample(FResults, Quantity, Lattice, [](double Fraction) {
        // The maximum gives 255, and a fraction of 1.01 gives 257.55, which wraps to 1. The step
        // through int matters for negative values, whose direct conversion from floating point to
        // an unsigned byte is undefined: -0.01 gives -2 and then 254.
        return std::uint8_t(std::isfinite(255 * Fraction) ? int(std::fmod(255 * Fraction, 256)) : 0);
    }));
    File.Commit();
}
