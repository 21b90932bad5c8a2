#pragma once

#include "core/MulticastEvent.h"
#include "core/math/SvkPoint.h"
#include "widgets/PlacedDialog.h"

class QGroupBox;
class QLabel;
class TCenterLineSegment;
class TSvkValueEdit;
struct TGenInfo;

// A group of two lengths. The edits show display units; the functions take and return storage units.
class TTwoLengthsDialog : public TPlacedDialog
{
public:
    void SetUnit(const TGenInfo& Project);

protected:
    struct TRow
    {
        const char* Name;
        QString Caption;
    };
    TTwoLengthsDialog(QWidget* Owner, Qt::WindowFlags Flags, const std::array<TRow, 2>& Rows);

    // Nullopt, after a message, if an edit holds no number.
    std::optional<std::array<double, 2>> Lengths();
    void SetLengths(double First, double Second);

    QGroupBox* FGroup;
    QBoxLayout* FButtons;
    std::array<TSvkValueEdit*, 2> FEdits;
    double FLengthFactor = 1;

private:
    std::array<QLabel*, 2> FUnits;
};

// The floating window in which the points of a centre line can be typed.
class TFrmCrossSectionPoint final : public TTwoLengthsDialog
{
    Q_OBJECT
public:
    explicit TFrmCrossSectionPoint(QWidget* Owner);

    // Index counts from 0. The coordinates are rounded to three decimals of the display unit.
    void UpdateCoord(int Index, const TSvkPoint& Point);
    void reject() override { OnAbort.Notify(); }

    TMulticastEvent<> OnAbort, OnFinish;
    TMulticastEvent<const TSvkPoint&> OnAddPoint;
};

// The modal dialog for the radii of a segment. OK writes them to it.
class TFrmEditRadii final : public TTwoLengthsDialog
{
    Q_OBJECT
public:
    TFrmEditRadii(QWidget* Owner, const TGenInfo& Project, TCenterLineSegment& Segment);
    void accept() override;

private:
    TCenterLineSegment& FSegment;
};
