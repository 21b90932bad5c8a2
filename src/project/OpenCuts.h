#pragma once

#include "core/MulticastEvent.h"
#include "crosssections/CrossSectionPoints.h"

#include <memory>
#include <optional>
#include <vector>

// A cross section that is open in some view, as the model views draw it.
struct TOpenCut
{
    int Number = 0;
    TCrossSectionPoints Points{};
    // In model coordinates: the two ends of a line, or the four corners of a plane.
    std::vector<TSvkPoint> Outline{};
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

    // Those that were published, by number.
    std::vector<TOpenCut> Cuts() const;
    // A cut was published, moved or closed.
    TMulticastEvent<> OnChanged;

private:
    friend class TCutNumber;

    std::array<const TCutNumber*, MaxCount> FHolders{};
};

// Holds one cross-section number, and frees it when destroyed.
class TCutNumber
{
public:
    ~TCutNumber();
    Q_DISABLE_COPY_MOVE(TCutNumber)

    int Number() const { return FNumber; }
    // Lists the cut for the model views; call it again when the cut moves. A view of structures on a cut
    // holds a number but publishes nothing.
    void Publish(const TCrossSectionPoints& Points, std::vector<TSvkPoint> Outline);

private:
    friend class TOpenCuts;
    TCutNumber(TOpenCuts& Cuts, int Number);

    TOpenCuts& FCuts;
    int FNumber;
    std::optional<TOpenCut> FPublished;
};
