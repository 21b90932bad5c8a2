#pragma once

#include "core/MulticastEvent.h"
#include "core/math/SvkPoint.h"

#include <QObject>

class TBaseCrossSection;
class TCrossSectionDialog;
class TFrmVisualization;

// What the windows of a cut have in common, whether they show soil or structures: the menu items and keys
// that move the cut, and the windows that show its points or its height.
//
// The document's Initialize must cut again, and its builder's HasCorrectData says whether the cut meets
// anything.
class TCutControls final : public QObject
{
public:
    // Whether the model views draw where the cut lies.
    enum class TListing { Published, Private };

    // The cut belongs to the view's document.
    TCutControls(TFrmVisualization& View, TBaseCrossSection& Cut, TListing Listing);

    // For the view's InitializeControls: hands the view's number to the cut and binds the commands.
    void Initialize();

    // Along its normal, by a fraction of the mesh's diagonal. A move after which it meets nothing is undone.
    void MoveCrossSection(double Fraction);
    // After any other change of the cut: updates this view and the model views.
    void CutChanged();

private:
    bool eventFilter(QObject* Watched, QEvent* Event) override;
    void Recut();
    void Publish();
    void ShowPoints();
    void UpdatePoints();

    TFrmVisualization& FView;
    TBaseCrossSection& FCut;
    const TListing FListing;
    TSvkPoint FPlace;                             // where the cut was last shown
    TCrossSectionDialog* FPointsDialog = nullptr; // one of the view's floating dialogs; null until needed
    TEventLink FUnitsChanged;
};
