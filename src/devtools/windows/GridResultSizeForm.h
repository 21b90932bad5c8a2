#pragma once

#include "core/math/SvkPoint.h"
#include "widgets/PlacedDialog.h"

#include <array>

class QLabel;
class TSvkValueEdit;

// The axes of a result grid: X, Y and Z; X and Y; two of a plane; one of a line.
enum TGridResultType : std::uint8_t { grtxyz, grtxy, grt12, grt1 };

// Edits the regular grid on which a view shows results. Step distance and number of points follow each other.
class TGridResultSizeForm : public TPlacedDialog
{
    Q_OBJECT
public:
    explicit TGridResultSizeForm(QWidget* Owner = nullptr);

    // Call it before showing the dialog. A step of zero is replaced by a 30th of the largest size.
    void SetGridData(TGridResultType Type, const TSvkPoint& OffSet, const TSvkPoint& StepDistance,
                     const TSvkPoint& TotalSize);
    TSvkPoint GetResultGridOffSet() const;
    TSvkPoint GetResultGridStep() const;

protected:
    bool eventFilter(QObject* Watched, QEvent* Event) override;

private:
    struct TAxis
    {
        QLabel* Title;
        TSvkValueEdit *Offset, *Distance, *NrPoints;
        double TotalSize = 1;
    };

    void EditLeft(const QObject* Edit);
    void NrPointChanged();
    void DistanceChanged();

    std::array<TAxis, 3> FAxes;
    QLabel* FTotal;
};
