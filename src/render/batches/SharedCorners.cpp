#include "render/batches/SharedCorners.h"

#include "core/tasks/Tasks.h"

#include <atomic>
#include <bit>
#include <cstring>

namespace {
constexpr std::int64_t PieceSize = 1 << 16; // triangles that look for their neighbours among themselves

// Remembers where a corner was seen last. Neighbours in a mesh follow each other closely, so a small table
// that forgets finds nearly all.
class TSeenCorners
{
public:
    std::uint32_t& At(const float* P)
    {
        std::uint32_t Key = 0;
        for (int Axis = 0; Axis < 3; ++Axis)
            Key = (Key ^ std::bit_cast<std::uint32_t>(P[Axis])) * 0x9E3779B1u + (Key >> 15);
        return FCorners[Key >> (32 - Bits)];
    }

private:
    static constexpr int Bits = 15;
    std::vector<std::uint32_t> FCorners = std::vector<std::uint32_t>(1 << Bits, 0);
};

struct TPiece
{
    std::vector<float> Vectors, Normals;
    std::vector<std::uint32_t> Indices;
};

TPiece SharePiece(const TBatch& Batch, std::int64_t First, std::int64_t End)
{
    const bool HasNormals = Batch.HasNormalPerCorner();
    TPiece Piece;
    Piece.Indices.reserve((End - First) * 3);
    TSeenCorners Seen;
    std::vector<bool> IsTaken; // as the first corner of a triangle
    const auto AddCorner = [&](const float* P) {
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
            std::uint32_t& Known = Seen.At(P);
            if (Known >= IsTaken.size() || !std::equal(P, P + 3, &Piece.Vectors[Known * 3]))
                Known = AddCorner(P);
            Index[Corner] = Known;
            if (!IsTaken[Known])
                Leader = Corner;
        }
        if (Leader < 0) {
            Leader = 0;
            Index[0] = AddCorner(Corners);
        }
        IsTaken[Index[Leader]] = true;
        if (HasNormals) {
            Piece.Normals.resize(Piece.Vectors.size());
            std::copy_n(&Batch.Normals[Triangle * 9], 3, &Piece.Normals[Index[Leader] * 3]);
        }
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
                // Bit by bit: one triangle that is no place must not cost the others their shared corners.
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
    TSharedCorners Result;
    std::size_t Corners = 0;
    for (const TPiece& Piece : Pieces)
        Corners += Piece.Vectors.size();
    Result.Vectors.reserve(Corners);
    Result.Normals.reserve(Batch.HasNormalPerCorner() ? Corners : 0);
    Result.Indices.reserve(Count * 3);
    for (const TPiece& Piece : Pieces) {
        const auto FirstCorner = std::uint32_t(Result.Vectors.size() / 3);
        Result.Vectors.insert(Result.Vectors.end(), Piece.Vectors.begin(), Piece.Vectors.end());
        Result.Normals.insert(Result.Normals.end(), Piece.Normals.begin(), Piece.Normals.end());
        for (std::uint32_t Index : Piece.Indices)
            Result.Indices.push_back(FirstCorner + Index);
    }
    return Result;
}

std::vector<std::uint32_t> TSharedCorners::FirstCorners() const
{
    std::vector<std::uint32_t> Result(Indices.size() / 3);
    for (std::size_t Triangle = 0; Triangle < Result.size(); ++Triangle)
        Result[Triangle] = Indices[Triangle * 3];
    return Result;
}
