#pragma once

#include "tablekit/filters/Filters.h"

#include <QDialog>

class QPushButton;
class QTabWidget;
class TFilterBaseFrame;

// The modal dialog "Filter": a tab per filter, of which Apply executes the one that is shown.
//
//   TFilterForm Form(this);
//   Form.SetFilters(Document.GetFilters());
//   Form.SetOnShowAll([this] { ... });
//   if (Form.CanShow())
//       Form.exec();
class TFilterForm : public QDialog
{
    Q_OBJECT
public:
    explicit TFilterForm(QWidget* Owner);
    ~TFilterForm() override;

    // Once. Selects the last tab. A filter is prepared when its tab is first shown.
    void SetFilters(TFilterList Filters);
    void SetActiveIndex(int Index);
    bool CanShow() const { return !FFilterlist.empty(); }
    // The button "Show all" is there only with a handler.
    void SetOnShowAll(std::function<void()> OnShowAll);

protected:
    void showEvent(QShowEvent* Event) override;

private:
    TFilterBaseFrame& Frame(int Index) const;
    void EnterTab();
    void Apply();

    QTabWidget* FTabs;
    QPushButton* FShowAll;
    TFilterList FFilterlist;
    std::vector<bool> FIsFilled; // by tab; a frame keeps what the user entered while another is shown
    std::function<void()> FOnShowAll;
};
