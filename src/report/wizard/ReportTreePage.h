#pragma once

#include "report/ReportFlags.h"

#include <QSplitter>

class QCheckBox;
class QGroupBox;
class QLabel;
class QListWidget;
class QPushButton;
class QTreeWidget;
class QTreeWidgetItem;
class TReportBuilderNode;

// A page of the report wizard: one branch of the report tree with check boxes, beside the saved selections
// for it.
class TReportTreePage : public QSplitter
{
    Q_OBJECT
public:
    struct TOptions
    {
        QString SetsCaption, TreeCaption;
        QString ListName; // of the file of selections
        bool HasAdvancedSelection = false;
        // Object names
        const char *Tree, *Sets, *Delete, *Save, *Advanced = "";
    };
    // The branch must outlive the page.
    TReportTreePage(TReportBuilderNode& Branch, TOptions Options);

    // What is ticked, with the name of the set that was chosen last.
    TReportFlags Choice() const;
    void Choose(const TReportFlags& Choice);
    // Sets UseInReport of the branch's nodes from the check boxes.
    void ApplyToNodes() const;

private:
    QGroupBox* CreateSetsGroup();
    QGroupBox* CreateTreeGroup();
    void AddItems(QTreeWidgetItem& Parent, TReportBuilderNode& Node);
    // With it, each plot type of an image has a check box.
    void SetAdvancedSelection(bool IsOn);

    void ListSets(int Selected);
    void ApplySelectedSet();
    void Apply(const TReportFlags& Flags);
    void SaveSet();
    void DeleteSet();
    // Takes the list only if it could be saved; otherwise it tells the user.
    [[nodiscard]] bool Store(TReportFlagsList List);

    TReportBuilderNode& FBranch;
    const TOptions FOptions;
    TReportFlagsList FFlagsList;
    QTreeWidget* FTree;
    QListWidget* FSets;
    QLabel* FMissing; // what the chosen set has and this project hasn't
    QPushButton* FDelete = nullptr;
    QCheckBox* FAdvanced;
};
