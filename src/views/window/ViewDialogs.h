#pragma once

#include "views/MouseHandler3D.h"
#include "views/window/FloatingDialogs.h"

class TFormQuickSettings;
class TFrmPlasticPointsDialog;
class TFrmViewpointDialog;
class TFrmVisualization;
struct TReportInformation;

// The dialogs of a plot window, its model explorer and its 3D mouse: opens them and applies what the user
// does there.
class TViewDialogs
{
public:
    explicit TViewDialogs(TFrmVisualization& View) : FView(View) {}

    // Creates the explorer and binds the menu items that open dialogs.
    void Initialize();
    // Deletes all that refers to the document.
    void Close();
    // Hides the floating dialogs and releases the 3D mouse, or takes them up again.
    void SetSuspended(bool IsSuspended);
    TFloatingDialogs& Floating() { return FFloating; }

    // Reads what the entry plots, with a progress dialog if that takes long. Returns false if the user
    // cancelled; the project reports a failure by itself. Draw next, or the results may be freed again.
    [[nodiscard]] bool LoadResults(const TReportInformation& Entry, TResultParameter Parameter);

    // After the camera has moved.
    void ShowCamera();
    // Shows it if a result view plots plastic points, and hides it otherwise.
    void UpdatePlasticPointsDialog();
    // After a step change. It stays closed if the user has closed it.
    void ReInitializePlasticPointsDialog();

private:
    void CreateViewpointDialog();
    void CreatePlasticPointsDialog();
    void ShowQuickSettings();
    void OnScaleClick();
    void OnIntervalClick();
    void OnFilterClick();
    void OnCustomFormulasClick();
    void Handle3DMouseChange();

    TFrmVisualization& FView;
    TFloatingDialogs FFloating;
    // Owned by FFloating; null until needed.
    TFrmViewpointDialog* FViewpointDialog = nullptr;
    TFrmPlasticPointsDialog* FPlasticPointsDialog = nullptr;
    TFormQuickSettings* FFormQuickSettings = nullptr;
    std::optional<T3DMouseHandler> F3DMouseHandler;
};
