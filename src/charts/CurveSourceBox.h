#pragma once

#include "curves/Graph.h"

#include <QGroupBox>

class TOutputProjectManager;
class TSvkComboBox;

// Chooses what one axis of a curve shows: the project or a curve point, and a variable or quantity of it.
class TCurveSourceBox : public QGroupBox
{
    Q_OBJECT
public:
    // Name is its object name; its two lists are "cbPoint" and "cbQuantity".
    TCurveSourceBox(TOutputProjectManager& Project, const char* Name, const QString& Title);

    const TCurveSource& Source() const { return FSource; }
    // A point or quantity that is not offered joins its list, so that the source can stay as it is.
    void SetSource(const TCurveSource& Source);

    // The first quantity at the last curve point; without one, the first variable after the step.
    static TCurveSource DefaultSource(TOutputProjectManager& Project);

Q_SIGNALS:
    void Edited();

private:
    void ListQuantities();
    void ChoosePoint(int Index);

    TOutputProjectManager& FProject;
    TCurveSource FSource;
    TSvkComboBox *FPointList, *FQuantityList;
    std::vector<TCurvePoint> FPoints;      // of the items after the first, which is the project
    std::vector<TCurveSource> FQuantities; // an item's data is its position here
};
