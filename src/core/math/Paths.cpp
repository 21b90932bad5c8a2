/*
 * Chains loose pieces into paths by looking up, for the open end of a path, an unused piece that
 * has an end there. Each path grows from its first piece, forwards and then backwards, until
 * nothing fits.
 */
#include "core/math/Paths.h"

#include <deque>
#include <map>
#include <optional>

std::vector<TPathPiece> JoinToPaths(std::span<const std::array<TSvkPoint, 2>> Ends, double Tolerance)
{
    // Sorted along a slanted line, ends that meet are close, whichever way the pieces run.
    const TSvkPoint Slanted = TSvkPoint{1, 1.618, 2.718}.Normalized();
    struct TEnd
    {
        int Piece, End;
    };
    std::multimap<double, TEnd> Free;
    for (int Piece = 0; Piece < std::ssize(Ends); ++Piece)
        for (const int End : {0, 1})
            Free.emplace(TSvkPoint::InProd(Slanted, Ends[Piece][End]), TEnd{Piece, End});
    std::vector<bool> IsTaken(Ends.size());

    const auto TakeAt = [&](const TSvkPoint& P) -> std::optional<TEnd> {
        // A projection on a unit vector is never longer than the vector itself, so ends within
        // Tolerance have keys within Tolerance.
        const double Key = TSvkPoint::InProd(Slanted, P);
        for (auto Next = Free.lower_bound(Key - Tolerance);
             Next != Free.end() && Next->first <= Key + Tolerance;) {
            const TEnd Found = Next->second;
            // Taking a piece leaves its two entries in the map; they are dropped when a search
            // comes across them.
            if (IsTaken[Found.Piece])
                Next = Free.erase(Next);
            else if (TSvkPoint::Distance(Ends[Found.Piece][Found.End], P) <= Tolerance) {
                IsTaken[Found.Piece] = true;
                return Found;
            } else
                ++Next;
        }
        return std::nullopt;
    };

    std::vector<TPathPiece> Result;
    for (int First = 0; First < std::ssize(Ends); ++First) {
        if (IsTaken[First])
            continue;
        // Marked before the search, so that a closed path doesn't take its first piece again.
        IsTaken[First] = true;
        std::deque<TPathPiece> Path{{First}};
        for (TSvkPoint Tail = Ends[First][1]; const auto Next = TakeAt(Tail);) {
            // Entered at its end 1, a piece is walked backwards. Going back from the head it is
            // the other way round.
            Path.push_back({Next->Piece, Next->End == 1});
            Tail = Ends[Next->Piece][1 - Next->End];
        }
        for (TSvkPoint Head = Ends[First][0]; const auto Next = TakeAt(Head);) {
            Path.push_front({Next->Piece, Next->End == 0});
            Head = Ends[Next->Piece][1 - Next->End];
        }
        Path.front().StartsPath = true;
        Result.insert(Result.end(), Path.begin(), Path.end());
    }
    return Result;
}
