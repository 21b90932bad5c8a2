#pragma once

#include "core/MulticastEvent.h"
#include "crosssections/CrossSectionPoints.h"

#include <functional>
#include <memory>
#include <optional>
#include <vector>

// A cross section that is open in some view, as the model views draw it.
struct TOpenCut
{
    int Number = 0;
    TCrossSectionPoints Points{};
};

class TCutNumber;

// The cross sections of one project and their numbers. Builders read them here and never look at another
// view.
class TOpenCuts
{
public:
    static constexpr int MaxCount = 256;

    TOpenCuts() = default;
    Q_DISABLE_COPY_MOVE(TOpenCuts)

    // The lowest free number; -1 when all are in use.
    int PeekCrossSectionNumber() const;
    // Takes that number; null when all are in use. The result must not outlive this list.
    std::unique_ptr<TCutNumber> ReserveCrossSectionNumber();
    // The same with the number that the cut had so far, if no other cut has it by now. A plot and the tables
    // of its cut share one.
    std::unique_ptr<TCutNumber> TakeCrossSectionNumber(int Wanted, const TCrossSectionPoints& Points,
                                                       bool IsTable);

    // Those that were published, by number.
    std::vector<TOpenCut> Cuts() const;
    // A cut was published, moved or closed.
    TMulticastEvent<> OnChanged;

private:
    friend class TCutNumber;

    int FirstFreeNumber() const;
    std::unique_ptr<TCutNumber> Take(int Number);
    // The plot of a cut has moved. Its tables stay where they are, so they get another number.
    void LeaveBehind(const TCutNumber& Moved);

    std::vector<TCutNumber*> FHolders;
};

// Holds a cross-section number for one view. The number is free when its last holder is destroyed.
class TCutNumber
{
public:
    ~TCutNumber();
    Q_DISABLE_COPY_MOVE(TCutNumber)

    int Number() const { return FNumber; }
    // The number has changed, because the cut that shared it is elsewhere now.
    std::function<void()> OnRenumbered;
    void SetPoints(const TCrossSectionPoints& Points);
    // Lists the cut for the model views; call it again when the cut moves. A view of structures on a cut
    // holds a number but publishes nothing.
    void Publish(const TCrossSectionPoints& Points);

private:
    friend class TOpenCuts;
    TCutNumber(TOpenCuts& Cuts, int Number);

    TOpenCuts& FCuts;
    int FNumber;
    std::optional<TCrossSectionPoints> FPoints;
    bool FIsTable = false;
    std::optional<TOpenCut> FPublished;
};
