/*
 * Stacks the filter line, the model explorer and the match count in one column and joins them.
 * Typing restarts a timer, whose timeout hands the text to the explorer through ApplyFilter; Enter
 * does so at once. The event filter turns keys and context menu requests of the watched widgets
 * into searches, focus changes and the popup menu. The menu's commands act on the entity that is
 * selected when they run, so a row is selected before the menu opens.
 */
#include "views/explorer/PartialGeometryDialog.h"

#include "core/text/Translate.h"
#include "entities/states/VisibilityManager.h"
#include "views/explorer/ModelExplorer.h"

#include <QContextMenuEvent>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QVBoxLayout>

TFrmPartialGeometryDialog::TFrmPartialGeometryDialog(QWidget* Owner, TVisibilityManager& VisibilityManager,
                                                     TOutputProjectManager& ProjectManager)
    : QWidget(Owner), FFilter(new QLineEdit),
      FModelExplorer(new TModelExplorer(VisibilityManager, ProjectManager)), FMatchCount(new QLabel),
      FMenu(new QMenu(this))
{
    FFilter->setObjectName("edtFilter");
    FFilter->setPlaceholderText(TranslateText("Filter"));
    FFilter->setClearButtonEnabled(true);
    FMatchCount->setObjectName("lblMatchCount");
    FMatchCount->setSizePolicy(QSizePolicy::Ignored,
                               QSizePolicy::Fixed); // a long count must not widen the panel
    FMenu->setObjectName("ppmModelExplorer");
    auto* Layout = new QVBoxLayout(this);
    Layout->setContentsMargins(3, 3, 3, 3);
    Layout->setSpacing(3);
    Layout->addWidget(FFilter);
    Layout->addWidget(FModelExplorer, 1);
    Layout->addWidget(FMatchCount);
    BuildMenu(VisibilityManager);

    // Each change of the text starts the 500 ms anew, so four letters typed in quick succession
    // filter the tree once, half a second after the last.
    FFilterTimer.setSingleShot(true);
    FFilterTimer.setInterval(500);
    connect(FFilter, &QLineEdit::textChanged, &FFilterTimer, qOverload<>(&QTimer::start));
    connect(&FFilterTimer, &QTimer::timeout, this, &TFrmPartialGeometryDialog::ApplyFilter);
    connect(FModelExplorer, &TModelExplorer::TreeRebuilt, this, &TFrmPartialGeometryDialog::ShowMatchCount);
    // The keyboard's context menu request goes to the widget with the focus, the mouse's to the
    // viewport, so both are watched.
    for (QWidget* Watched :
         std::initializer_list<QWidget*>{FFilter, FModelExplorer, FModelExplorer->viewport()})
        Watched->installEventFilter(this);
    ApplyFilter();
}

void TFrmPartialGeometryDialog::RemoveRightMargin()
{
    QMargins Margins = layout()->contentsMargins();
    Margins.setRight(0);
    layout()->setContentsMargins(Margins);
}

void TFrmPartialGeometryDialog::BuildMenu(TVisibilityManager& Manager)
{
    // An item that sets one state of the selected entity is offered unless it was set just so before.
    const auto AddItem = [&](const char* Name, const QString& Text, TStateAccessor& States, bool State) {
        // Show is thus offered for a hidden entity, and for a visible one only while its state is
        // automatic. Automatic has no such second condition and is left out once the state is
        // automatic.
        const auto IsOffered = [this, &Manager, &States, State] {
            const TEntity Entity = FModelExplorer->SelectedEntity();
            return FIsMenuOnEntity && Entity &&
                   (States.GetState(Entity) != State ||
                    (&States == &Manager.Visibilities && Manager.AutomaticStates.GetState(Entity)));
        };
        FCommands.Add(*FMenu,
                      {.Name = Name, .Text = Text, .IsVisible = IsOffered, .Run = [this, &States, State] {
                           if (const TEntity Entity = FModelExplorer->SelectedEntity())
                               States.SetState(Entity, State);
                       }});
    };
    AddItem("mnuShow", TranslateText("Show"), Manager.Visibilities, true);
    AddItem("mnuHide", TranslateText("Hide"), Manager.Visibilities, false);
    AddItem("mnuAutomatic", TranslateText("Automatic"), Manager.AutomaticStates, true);
    FMenu->addSeparator();
    FCommands.Add(*FMenu, {.Name = "mnuShowAll", .Text = TranslateText("Show all"), .Run = [&Manager] {
                               Manager.Visibilities.SetRootState(true);
                           }});
    FCommands.Add(*FMenu, {.Name = "mnuHideAll", .Text = TranslateText("Hide all"), .Run = [&Manager] {
                               Manager.Visibilities.SetRootState(false);
                           }});
}

void TFrmPartialGeometryDialog::ApplyFilter()
{
    // Enter and Down can get here with the timer still running. Left alone, it would set the same
    // filter again later and move the selection back to the first match.
    FFilterTimer.stop();
    // While a step is loading, the timer is started again, so the text is tried every 500 ms until
    // the explorer can take it.
    if (FModelExplorer->IsReady())
        FModelExplorer->SetFilter(FFilter->text());
    else
        FFilterTimer.start();
    ShowMatchCount();
}

void TFrmPartialGeometryDialog::ShowMatchCount()
{
    FMatchCount->setText(QString::number(FModelExplorer->MatchCount()) + ' ' +
                         TranslateText("matches found"));
    FMatchCount->setVisible(FModelExplorer->Rows().Filter() != nullptr);
}

bool TFrmPartialGeometryDialog::eventFilter(QObject* Watched, QEvent* Event)
{
    if (Watched != FFilter) {
        if (Event->type() != QEvent::ContextMenu)
            return false;
        const auto* Request = static_cast<QContextMenuEvent*>(Event);
        QWidget* Viewport = FModelExplorer->viewport();
        const QPoint Point = Request->reason() == QContextMenuEvent::Keyboard
                                 ? FModelExplorer->SelectedCheckBox().center()
                                 : Viewport->mapFromGlobal(Request->globalPos());
        // The conditions of the menu items read this flag: a click beside the rows must offer no
        // entity items, even if an entity is selected.
        FIsMenuOnEntity = FModelExplorer->SelectAt(Point);
        if (FModelExplorer->IsReady())
            FMenu->popup(Viewport->mapToGlobal(Point));
        return true;
    }
    if (Event->type() == QEvent::MouseButtonDblClick) {
        FFilter->clear();
        return true;
    }
    // Events other than key presses become Key_unknown and reach the default, so Key is not null
    // in the cases that use it.
    const auto* Key = Event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(Event) : nullptr;
    switch (Key ? Key->key() : Qt::Key_unknown) {
    case Qt::Key_F3:
        FModelExplorer->IncrementSearch(Key->modifiers().testFlag(Qt::ShiftModifier));
        return true;
    case Qt::Key_Return: // or the view would open the selected structures
    case Qt::Key_Enter:
        ApplyFilter();
        return true;
    case Qt::Key_Down: // or it would move the plot
        // Down within 500 ms of the last letter must enter the tree of the new text, not of the
        // old one.
        if (FFilterTimer.isActive())
            ApplyFilter();
        FModelExplorer->setFocus(Qt::TabFocusReason);
        return true;
    case Qt::Key_Up:
        return true;
    default:
        return false;
    }
}
