/*
 * Sets up a tree over its own phase model and fits the visible columns and their widths to what
 * the model holds. SetColumns runs again after each reset of the model and each change of the
 * steps setting, because the widths are measured from the rows present at that moment. Blanks are
 * sorted out before the base class sees them: they either continue a typed name or act as a normal
 * key.
 */
#include "windows/steps/PhaseTreeView.h"

#include "core/text/Translate.h"

#include <QApplication>
#include <QHeaderView>
#include <QKeyEvent>

TPhaseTreeView::TPhaseTreeView(TPhaseTreeModel::TPurpose Purpose, QWidget* Parent)
    : QTreeView(Parent), FModel(new TPhaseTreeModel(Purpose, this))
{
    setObjectName("Tree");
    setModel(FModel);
    setUniformRowHeights(true);
    setAllColumnsShowFocus(true);
    header()->setStretchLastSection(false);
    setContextMenuPolicy(Qt::ActionsContextMenu);
    addAction(FCommands.Add({.Name = "MenuItemCollapseAllPhases",
                             .Text = TranslateText("Collapse all phases"),
                             .Run = [this] { collapseAll(); }}));
    connect(FModel, &QAbstractItemModel::modelReset, this, &TPhaseTreeView::SetColumns);
    SetColumns();
}

void TPhaseTreeView::keyboardSearch(const QString& Text)
{
    FTyping.start();
    QTreeView::keyboardSearch(Text);
}

// The blank in "Step 111" belongs to the name. Otherwise it ticks the box.
void TPhaseTreeView::keyPressEvent(QKeyEvent* Event)
{
    // The timer is invalid until a first letter has been searched, so an earlier blank goes to the
    // base class. A blank that is taken restarts the timer through keyboardSearch, and the name
    // can go on after it.
    if (Event->key() == Qt::Key_Space && FTyping.isValid() &&
        !FTyping.hasExpired(QApplication::keyboardInputInterval()))
        keyboardSearch(Event->text());
    else
        QTreeView::keyPressEvent(Event);
}

void TPhaseTreeView::SetShowSteps(bool Value)
{
    // ShowSteps is a plain field without a signal, so the columns have to be set by hand here.
    FModel->ShowSteps = Value;
    SetColumns();
}

void TPhaseTreeView::SetColumns()
{
    setRootIsDecorated(ShowSteps());
    setColumnHidden(TPhaseTreeModel::colSteps, ShowSteps());
    setColumnHidden(TPhaseTreeModel::colFirstStep, !ShowSteps());
    setColumnHidden(TPhaseTreeModel::colLastStep, !ShowSteps());
    for (int Column = TPhaseTreeModel::colPhaseNo; Column < TPhaseTreeModel::ColumnCount; ++Column)
        setColumnWidth(Column, std::max(header()->sectionSizeHint(Column),
                                        sizeHintForColumn(Column) + fontMetrics().averageCharWidth()));
    // The times in the step rows are wider than the phase rows that were measured.
    setColumnWidth(TPhaseTreeModel::colStartsFrom,
                   std::max(columnWidth(TPhaseTreeModel::colStartsFrom),
                            fontMetrics().horizontalAdvance(TPhaseTreeModel::EndText(" 100000.00 day "))));
    header()->setSectionResizeMode(TPhaseTreeModel::colPhase, QHeaderView::Stretch);
}
