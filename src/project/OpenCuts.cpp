/*
 * Hands out cross-section numbers to views and follows who holds them. Each holder enters itself
 * in the shared list FHolders when constructed and leaves it when destroyed, so a number is free
 * as soon as no entry carries it. Taking a number with points lets a plot and its tables share it,
 * and SetPoints splits them again when one of them moves.
 */
#include "project/OpenCuts.h"

#include "core/ValidIndex.h"

#include <algorithm>

int TOpenCuts::FirstFreeNumber() const
{
    int Number = 0;
    while (std::ranges::count(FHolders, Number, &TCutNumber::Number) > 0)
        ++Number;
    return Number;
}

int TOpenCuts::PeekCrossSectionNumber() const
{
    const int Number = FirstFreeNumber();
    return Number < MaxCount ? Number : -1;
}

std::unique_ptr<TCutNumber> TOpenCuts::Take(int Number)
{
    return std::unique_ptr<TCutNumber>(Number < 0 ? nullptr : new TCutNumber(*this, Number));
}

std::unique_ptr<TCutNumber> TOpenCuts::ReserveCrossSectionNumber()
{
    return Take(PeekCrossSectionNumber());
}

std::unique_ptr<TCutNumber> TOpenCuts::TakeCrossSectionNumber(int Wanted, const TCrossSectionPoints& Points,
                                                              bool IsTable)
{
    // An unset FPoints differs from any points, so a merely reserved number counts as taken. At
    // equal points a table joins any holder, while a plot joins only tables.
    const bool IsTaken = std::ranges::any_of(FHolders, [&](const TCutNumber* Holder) {
        return Holder->FNumber == Wanted && (Holder->FPoints != Points || (!IsTable && !Holder->FIsTable));
    });
    auto Taken = Take(IsTaken || !IsValidIndex(Wanted, MaxCount) ? PeekCrossSectionNumber() : Wanted);
    if (Taken) {
        Taken->FPoints = Points;
        Taken->FIsTable = IsTable;
    }
    return Taken;
}

void TOpenCuts::LeaveBehind(const TCutNumber& Moved)
{
    std::vector<TCutNumber*> Left;
    std::ranges::copy_if(FHolders, std::back_inserter(Left), [&](const TCutNumber* Holder) {
        return Holder->FNumber == Moved.FNumber && Holder->FPoints != Moved.FPoints;
    });
    // Moved still holds the old number, so this one differs from it. Those left behind share it,
    // and their callbacks run only after all of them have it.
    const int Number = FirstFreeNumber();
    for (TCutNumber* Holder : Left)
        Holder->FNumber = Number;
    for (const TCutNumber* Holder : Left)
        if (Holder->OnRenumbered)
            Holder->OnRenumbered();
}

std::vector<TOpenCut> TOpenCuts::Cuts() const
{
    std::vector<TOpenCut> Published;
    for (const TCutNumber* Holder : FHolders)
        if (Holder->FPublished)
            Published.push_back(*Holder->FPublished);
    std::ranges::sort(Published, {}, &TOpenCut::Number);
    return Published;
}

TCutNumber::TCutNumber(TOpenCuts& Cuts, int Number) : FCuts(Cuts), FNumber(Number)
{
    FCuts.FHolders.push_back(this);
}

TCutNumber::~TCutNumber()
{
    // Leaves the list first, so Cuts no longer returns it to the handlers.
    std::erase(FCuts.FHolders, this);
    if (FPublished)
        FCuts.OnChanged.Notify();
}

void TCutNumber::SetPoints(const TCrossSectionPoints& Points)
{
    FPoints = Points;
    FCuts.LeaveBehind(*this);
}

void TCutNumber::Publish(const TCrossSectionPoints& Points)
{
    SetPoints(Points);
    FPublished = {FNumber, Points};
    FCuts.OnChanged.Notify();
}
