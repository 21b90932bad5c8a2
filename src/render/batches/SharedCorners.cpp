/*
 * Turns the loose triangles of a batch into indexed ones. ShareCorners cuts the batch into pieces,
 * lets SharePiece work on them in parallel with nothing in common but the batch, and then joins
 * the results at offsets summed up in between. Equal corners in two pieces therefore stay
 * separate. SharePiece keeps only the normal of a triangle's first corner, so a batch that
 * HasFlatTriangles rejects would lose its other normals.
 */
#include "render/batches/SharedCorners.h"

#include "core/tasks/Tasks.h"

#include <algorithm>
#include <atomic>
#include <bit>
#include <cstring>

namespace {
constexpr std::int64_t PieceSize = 1 << 16; // corners are shared within pieces of this many triangles

// A direct-mapped cache of the corners seen last. Neighbours in a mesh follow each other closely, so a small
// one finds nearly all.
class TSeenCorners
{
public:
    // Returns the slot itself, so that the caller can overwrite it. The number in it is only a
    // candidate: different corners can fall into one slot, and an unused slot holds 0, which is
    // also a real corner.
    std::uint32_t& At(const float* P, double Value)
    {
        std::uint32_t Key = std::bit_cast<std::uint32_t>(float(Value));
        for (int Axis = 0; Axis < 3; ++Axis)
            Key = (Key ^ std::bit_cast<std::uint32_t>(P[Axis])) * 0x9E3779B1u + (Key >> 15);
        return FCorners[Key >> (32 - Bits)];
    }

private:
    static constexpr int Bits = 15;
    std::vector<std::uint32_t> FCorners = std::vector<std::uint32_t>(1 << Bits, 0);
};

// As TSharedCorners, with indices from the piece's own first corner.
struct TPiece
{
    std::vector<float> Vectors, Normals;
    std::vector<double> Values;
    std::vector<std::uint32_t> Indices;
};

TPiece SharePiece(const TBatch& Batch, std::int64_t First, std::int64_t End)
{
    const bool HasNormals = Batch.HasNormalPerCorner();
    TPiece Piece;
    Piece.Indices.reserve((End - First) * 3);
    TSeenCorners Seen;
    std::vector<bool> IsTaken; // as the first corner of a triangle
    const std::span<const double> Values =
        Batch.Shading ? Batch.Shading->Values() : std::span<const double>();
    const auto AddCorner = [&](std::int64_t Corner) {
        const float* P = &Batch.Vectors[Corner * 3];
        if (!Values.empty())
            Piece.Values.push_back(Values[Corner]);
        Piece.Vectors.insert(Piece.Vectors.end(), P, P + 3);
        IsTaken.push_back(false);
        return std::uint32_t(IsTaken.size() - 1);
    };
    for (std::int64_t Triangle = First; Triangle < End; ++Triangle) {
        const float* Corners = &Batch.Vectors[Triangle * 9];
        std::uint32_t Index[3];
        int Leader = -1;
        for (int Corner = 0; Corner < 3; ++Corner) {
            const float* P = Corners + 3 * Corner;
            const double Value = Values.empty() ? 0 : Values[Triangle * 3 + Corner];
            std::uint32_t& Known = Seen.At(P, Value);
            // The first test covers the empty piece, where a 0 in the slot has no corner behind it
            // yet. NaN equals nothing, so such a corner is added anew each time.
            if (Known >= IsTaken.size() || !std::equal(P, P + 3, &Piece.Vectors[Known * 3]) ||
                (!Values.empty() && Piece.Values[Known] != Value))
                Known = AddCorner(Triangle * 3 + Corner);
            Index[Corner] = Known;
            if (!IsTaken[Known])
                Leader = Corner;
        }
        // All three corners already lead other triangles, so the first is stored again. With
        // corners 4, 5 and 6 taken and 7 corners in the piece, the copy becomes corner 7, and the
        // cache keeps pointing to 4.
        if (Leader < 0) {
            Leader = 0;
            Index[0] = AddCorner(Triangle * 3);
        }
        IsTaken[Index[Leader]] = true;
        if (HasNormals) {
            // AddCorner leaves the normals behind. Resizing catches up with zeros, which stay at
            // corners that lead no triangle.
            Piece.Normals.resize(Piece.Vectors.size());
            std::copy_n(&Batch.Normals[Triangle * 9], 3, &Piece.Normals[Index[Leader] * 3]);
        }
        // Rotating keeps the winding: leader 2 gives the order 2, 0, 1.
        for (int Corner = 0; Corner < 3; ++Corner)
            Piece.Indices.push_back(Index[(Leader + Corner) % 3]);
    }
    return Piece;
}
} // namespace

bool HasFlatTriangles(const TBatch& Batch)
{
    if (!Batch.HasNormalPerCorner())
        return true;
    std::atomic<bool> IsFlat = true;
    ParallelFor(
        std::int64_t(Batch.ItemCount()),
        [&](std::int64_t First, std::int64_t End) {
            for (std::int64_t Triangle = First; Triangle < End && IsFlat; ++Triangle) {
                // Bitwise, so that a NaN normal does not make the whole batch count as curved.
                const float* N = &Batch.Normals[Triangle * 9];
                if (std::memcmp(N, N + 3, 6 * sizeof(float)) != 0)
                    IsFlat = false;
            }
        },
        PieceSize);
    return IsFlat;
}

TSharedCorners ShareCorners(const TBatch& Batch)
{
    const std::int64_t Count = std::int64_t(Batch.ItemCount());
    std::vector<TPiece> Pieces((Count + PieceSize - 1) / PieceSize);
    ParallelFor(std::int64_t(Pieces.size()), [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Index = First; Index < End; ++Index)
            Pieces[Index] = SharePiece(Batch, Index * PieceSize, std::min(Count, (Index + 1) * PieceSize));
    });
    // Pieces of 40000 and 10 corners give 0, 40000, 40010; the last entry is the total.
    std::vector<std::size_t> Starts{0}; // the first corner of each piece
    for (const TPiece& Piece : Pieces)
        Starts.push_back(Starts.back() + Piece.Vectors.size() / 3);

    TSharedCorners Result;
    Result.Vectors.resize(3 * Starts.back());
    Result.Normals.resize(Batch.HasNormalPerCorner() ? 3 * Starts.back() : 0);
    Result.Values.resize(Batch.Shading ? Starts.back() : 0);
    Result.Indices.resize(3 * Count);
    ParallelFor(std::ssize(Pieces), [&](std::int64_t First, std::int64_t End) {
        for (std::int64_t Index = First; Index < End; ++Index) {
            // Moved into the loop body, so that each piece's memory is freed right after its copy.
            const TPiece Piece = std::move(Pieces[Index]);
            const std::size_t Start = Starts[Index];
            std::ranges::copy(Piece.Vectors, Result.Vectors.begin() + 3 * Start);
            if (!Result.Normals.empty())
                std::ranges::copy(Piece.Normals, Result.Normals.begin() + 3 * Start);
            if (!Result.Values.empty())
                std::ranges::copy(Piece.Values, Result.Values.begin() + Start);
            // Every piece but the last is full, so its place among the indices needs no sum: piece
            // 1 starts at 196608. Adding Start turns its own corner numbers into those of the
            // result.
            std::ranges::transform(Piece.Indices, Result.Indices.begin() + 3 * Index * PieceSize,
                                   [&](std::uint32_t Corner) { return std::uint32_t(Start + Corner); });
        }
    });
    return Result;
}

TRawVector<std::uint32_t> TSharedCorners::FirstCorners() const
{
    TRawVector<std::uint32_t> Result(Indices.size() / 3);
    for (std::size_t Triangle = 0; Triangle < Result.size(); ++Triangle)
        Result[Triangle] = Indices[Triangle * 3];
    return Result;
}
