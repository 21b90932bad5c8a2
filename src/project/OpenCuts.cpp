#include "project/OpenCuts.h"

#include <algorithm>

int TOpenCuts::PeekCrossSectionNumber() const
{
    const auto Free = std::ranges::find(FHolders, nullptr);
    return Free == FHolders.end() ? -1 : int(Free - FHolders.begin());
}

std::unique_ptr<TCutNumber> TOpenCuts::ReserveCrossSectionNumber()
{
    const int Number = PeekCrossSectionNumber();
    return std::unique_ptr<TCutNumber>(Number < 0 ? nullptr : new TCutNumber(*this, Number));
}

std::vector<TOpenCut> TOpenCuts::Cuts() const
{
    std::vector<TOpenCut> Published;
    for (const TCutNumber* Holder : FHolders)
        if (Holder && Holder->FPublished)
            Published.push_back(*Holder->FPublished);
    return Published;
}

TCutNumber::TCutNumber(TOpenCuts& Cuts, int Number) : FCuts(Cuts), FNumber(Number)
{
    FCuts.FHolders[FNumber] = this;
}

TCutNumber::~TCutNumber()
{
    FCuts.FHolders[FNumber] = nullptr;
    if (FPublished)
        FCuts.OnChanged.Notify();
}

void TCutNumber::Publish(const TCrossSectionPoints& Points, std::vector<TSvkPoint> Outline)
{
    FPublished = {FNumber, Points, std::move(Outline)};
    FCuts.OnChanged.Notify();
}
