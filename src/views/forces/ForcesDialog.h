#pragma once

#include "widgets/PlacedDialog.h"

class QBoxLayout;
class TFlagManager;
enum TGeometryFlag : std::uint8_t;

// The modal dialog that chooses what a forces view draws. The view follows each click; Cancel takes them
// back.
class TFrmForcesDialog : public TPlacedDialog
{
    Q_OBJECT
public:
    TFrmForcesDialog(QWidget* Owner, TFlagManager& Flags);

private:
    void AddCheckBoxes(QBoxLayout& Column, std::initializer_list<TGeometryFlag> Flags);
    QWidget* AddGroup(TGeometryFlag Flag, std::initializer_list<TGeometryFlag> Members);
    void SetFlag(TGeometryFlag Flag, bool IsOn);

    TFlagManager& FFlags;
};
