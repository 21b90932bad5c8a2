#pragma once

#include "widgets/PlacedDialog.h"

class TPlotWorld;
class TSvkValueEdit;

// The floating window that sets the camera of a 3D view by angles or to a standard view.
class TFrmViewpointDialog : public TPlacedDialog
{
    Q_OBJECT
public:
    // The camera must outlive the dialog. MeshDiagonal is in DistanceUnit.
    TFrmViewpointDialog(QWidget* Owner, TPlotWorld& PlotWorld, double MeshDiagonal, bool IsYUP,
                        const QString& DistanceUnit);

    // After the camera may have moved. What the user is typing stays until it has turned.
    void FollowCamera();

Q_SIGNALS:
    // The camera was set; the owner redraws.
    void ViewpointChanged();

protected:
    void showEvent(QShowEvent* Event) override;
    void keyPressEvent(QKeyEvent* Event) override;

private:
    QWidget* MakeStandardViews();
    void Apply();
    void ShowCamera();

    TPlotWorld& FPlotWorld;
    TSvkValueEdit *FAlpha1, *FAlpha2;
    std::pair<double, double> FShownAngles; // of the camera
};
