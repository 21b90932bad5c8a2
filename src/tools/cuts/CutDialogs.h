#pragma once

#include "core/math/SvkPoint.h"
#include "widgets/PlacedDialog.h"

#include <functional>
#include <vector>

class QGroupBox;
class QLabel;
class TSvkValueEdit;
class TDataModel;

// Base of the floating windows with the coordinates of a cut. The cut tools let the user type them; a view of
// a cut only shows them. They show display units, while their functions take and return model coordinates.
// Showing one leaves the focus where it is.
class TCrossSectionDialog : public TPlacedDialog
{
public:
    // OK was pressed, and all edits hold numbers.
    std::function<void()> OnMakeCrossSection;

    // Without it there is no OK button, and the values can only be read.
    void SetEditable(bool Editable);
    // Takes the project's unit of length; the points stay what they are.
    void SetUnit(const TDataModel& Model);
    // "First point (A)", "Second point (A*)" and so on.
    void SetCrossSectionLabelID(const QString& Letters);

    int PointCount() const { return int(FGroups.size()); }
    // A coordinate that has no edit reads as 0 and ignores what it is set to.
    TSvkPoint Point(int Index) const;
    void SetPoint(int Index, const TSvkPoint& Value);
    // For the position of the mouse: rounded to three decimals of the display unit, or more in a tiny model.
    // While the user types here, the mouse is only on its way to a button.
    void TrackPoint(int Index, const TSvkPoint& Value);

protected:
    enum class TAxis { X, Y, Z };

    // One group of edits per point. A single edit is the height.
    TCrossSectionDialog(QWidget* Owner, const QString& Caption, int PointCount,
                        const std::vector<TAxis>& Axes);

private:
    struct TField
    {
        int Point;
        TAxis Axis;
        TSvkValueEdit* Edit;
        QLabel* Unit;
    };

    QWidget* AddPoint(int Index, bool IsOnlyPoint, const std::vector<TAxis>& Axes);
    void MakeCrossSection();

    std::vector<QGroupBox*> FGroups;
    std::vector<TField> FFields;
    QPushButton* FOkButton;
    double FLengthFactor = 1;
    int FDecimals = 3;
};

// Two points in the plane of a 2D model, or in the plan of a 3D one.
class TFrmCrossSectionPoints final : public TCrossSectionDialog
{
    Q_OBJECT
public:
    TFrmCrossSectionPoints(QWidget* Owner, bool Is3D, bool IsYUP);
};

// Its one point lies on the vertical axis.
class TFrmCrossSectionHeight final : public TCrossSectionDialog
{
    Q_OBJECT
public:
    TFrmCrossSectionHeight(QWidget* Owner, bool IsYUP);

    double Height() const { return Point(0).Y + Point(0).Z; }
};

class TFrmCrossSectionTwoPoints final : public TCrossSectionDialog
{
    Q_OBJECT
public:
    explicit TFrmCrossSectionTwoPoints(QWidget* Owner);
};

class TFrmCrossSectionThreePoints final : public TCrossSectionDialog
{
    Q_OBJECT
public:
    explicit TFrmCrossSectionThreePoints(QWidget* Owner);
};
