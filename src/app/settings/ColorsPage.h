#pragma once

#include <QWidget>

class QTreeWidget;
class TColorManager;

// The page of the settings dialog that lists the named colours by group and changes them.
class TColorsPage : public QWidget
{
public:
    // Colors must outlive the page.
    explicit TColorsPage(TColorManager& Colors);

private:
    // -1 while a group, or nothing, is selected.
    int SelectedColor() const;
    void OnChangeColorClick();
    void UpdateSwatches();

    TColorManager& FColorManager;
    QTreeWidget* FTree;
};
