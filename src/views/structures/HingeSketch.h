#pragma once

#include "model/structures/Structure.h"

#include <QWidget>

// One symbol of a hinge sketch: the end of a plate, or the place of a rotation spring between two
// neighbouring plates. Angles are in radians, clockwise on the screen.
struct THingeSpring
{
    bool IsPlate = false;
    double Angle = 0;
    QPoint Circle{};
    bool Filled = false; // a plate is connected rigidly; a spring exists

    // --- A plate
    int PlateID = -1;
    bool Enabled = false;
    QPoint StartPoint{};

    // --- A spring
    double Angle1 = 0, Angle2 = 0; // of its plates
    TRotationSpring Spring{};

    bool HasValues() const { return !IsPlate && Filled; }
};

class TDataModel;

// Draws the plates that meet at a hinge point of a 2D model, and the springs between them. A click selects a
// symbol.
class THingeSketch : public QWidget
{
    Q_OBJECT
public:
    // Hinge must have THingeFacts. The sketch keeps no reference to the model.
    THingeSketch(const TDataModel& Model, const TStructure& Hinge);

    // By ascending angle.
    const std::vector<THingeSpring>& Symbols() const { return FSymbols; }
    // At first the first one; null without symbols.
    const THingeSpring* ActiveSymbol() const { return FSymbols.empty() ? nullptr : &FSymbols[FActive]; }

Q_SIGNALS:
    void ActiveSymbolChanged();

protected:
    void paintEvent(QPaintEvent* Event) override;
    void mousePressEvent(QMouseEvent* Event) override;

private:
    std::vector<THingeSpring> FSymbols;
    int FActive = 0;
};
