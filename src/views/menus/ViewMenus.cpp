/*
 * Turns the item table and the bound commands into Qt menus and keeps them in step with a
 * TMenuState. The constructor creates the menus, Bind and Share fill FItems, and Build then
 * creates the actions and puts them in place, so a command bound after Build gets no action. Apply
 * stores the state in FState, which the callbacks of the actions read, and then settles what
 * depends on it: empty menus, shared actions and shortcuts. The bar is a hidden widget that only
 * holds the top menus for Menus to hand out.
 */
#include "views/menus/ViewMenus.h"

#include "visualization/settings/DisplayManager.h"

#include <QActionGroup>

#include <ranges>

namespace {

bool HasShortcut(const TViewMenuRow& Row)
{
    return Row.Shortcut.key() != Qt::Key_unknown;
}

} // namespace

TViewMenus::TViewMenus(QWidget& View)
    : FView(View), FMenuBar(new QWidget(&View)), FResultMenus(new TResultMenus(*FMenuBar, View)),
      FCommands(View)
{
    // Without an explicit hide, Qt would show this child widget together with its parent.
    FMenuBar->hide();
    for (const TViewMenuRow& Row : ViewMenuRows())
        if (Row.Is(TViewMenuRow::IsMenu)) {
            FItems[Row.Item].Menu = new QMenu(Row.Caption(), &View);
            FItems[Row.Item].Menu->setObjectName(Row.Name);
        }
}

void TViewMenus::Bind(TViewMenuItem Item, std::function<void()> Run, std::function<bool()> IsChecked)
{
    // The assignment below replaces the whole entry, so binding to a menu's item would lose the
    // pointer to its QMenu.
    Q_ASSERT(!RowOf(Item).Is(TViewMenuRow::IsMenu));
    FItems[Item] = {std::move(Run), std::move(IsChecked)};
}

void TViewMenus::Share(TViewMenuItem Item, QAction* Action)
{
    // The empty Run is what marks the action as shared in Build, Apply and FillPopupMenu.
    FItems[Item] = {{}, {}, Action};
}

void TViewMenus::AddKey(const QString& Name, const QList<QKeySequence>& Shortcuts, std::function<void()> Run)
{
    FCommands.AddKey({.Name = Name, .Shortcuts = Shortcuts, .Run = std::move(Run)});
}

// --- Building

void TViewMenus::Build(const TDisplayManager& DisplayManager,
                       const std::function<void(TPlotType)>& UpdatePlotType)
{
    for (const TViewMenuRow& Row : ViewMenuRows()) {
        TItem& Item = FItems[Row.Item];
        if (Item.Run)
            CreateAction(Row);
        if (Row.Parent == mnuPopup)
            continue;
        if (Row.Parent == mnuBar) {
            FMenuBar->addAction(Item.Menu->menuAction());
            continue;
        }

        // Exists already, since the constructor made all menus. A shared action is not added here:
        // an invisible placeholder keeps its position, and Apply inserts the action before it
        // while the item is on.
        QMenu& Parent = Menu(Row.Parent);
        if (Row.Is(TViewMenuRow::StartsGroup))
            Parent.addSeparator();
        if (Item.Menu)
            Parent.addMenu(Item.Menu);
        else if (Item.Run)
            Parent.addAction(Item.Action);
        else if (Item.Action)
            (Item.Place = Parent.addAction(QString()))->setVisible(false);
    }
    // The results come first.
    for (const TViewMenuItem Item : {mnuMesh, mnuStresses})
        for (QAction* Action : Menu(Item).actions())
            TResultMenus::SetTrailing(*Action);
    CreatePlotTypeMenus(DisplayManager, UpdatePlotType);
}

// The callbacks keep references to the row and to this object, so both must outlive the actions.
// While an item is enabled but not shown, the second action answers its shortcut; once it is
// shown, that action is disabled, because Qt treats a shortcut with two enabled actions as
// ambiguous.
void TViewMenus::CreateAction(const TViewMenuRow& Row)
{
    TItem& Item = FItems[Row.Item];
    const auto IsEnabled = [this, &Row] { return FState.Enabled.Has(Row.Item); };
    Item.Action = FCommands.Add({.Name = Row.Name,
                                 .Text = Row.Caption(),
                                 .Icon = Row.Icon,
                                 .IsVisible = [this, &Row] { return IsShown(Row); },
                                 .IsEnabled = IsEnabled,
                                 .IsChecked = Item.IsChecked,
                                 .Run = Item.Run});
    // Qt disables a hidden action, so another one serves its shortcut meanwhile.
    if (HasShortcut(Row))
        FCommands.AddKey({.Name = Row.Name + QString("Key"),
                          .Shortcuts = {Row.Shortcut},
                          .IsEnabled = [this, &Row, IsEnabled] { return IsEnabled() && !IsShown(Row); },
                          .Run = Item.Run});
}

// DisplayManager is captured by reference and must outlive the actions, while UpdatePlotType is
// copied into each of them.
void TViewMenus::CreatePlotTypeMenus(const TDisplayManager& DisplayManager,
                                     const std::function<void(TPlotType)>& UpdatePlotType)
{
    Menu(mnuView).addSeparator();
    auto* Group = new QActionGroup(&FView);
    for (int Index = 0; Index < PlotTypeCount; ++Index) {
        const auto Type = TPlotType(Index);
        if (IdentifierOf(Type).isEmpty())
            continue; // an unused ordinal
        QAction* Action = FCommands.Add(
            {.Name = "mnu" + IdentifierOf(Type),
             .Text = CaptionOf(Type),
             .IsVisible = [&DisplayManager, Type] { return DisplayManager.PlotTypeSet().Has(Type); },
             .IsChecked = [&DisplayManager, Type] { return DisplayManager.PlotType() == Type; },
             .Run = [UpdatePlotType, Type] { UpdatePlotType(Type); }});
        Action->setData(Index);
        Menu(mnuView).addAction(Group->addAction(Action));
        FPlotTypeMenus += Action;
    }
}

// --- State

bool TViewMenus::IsShown(const TViewMenuRow& Row) const
{
    // Climbs to the top, so an item in a submenu is shown only if the submenu and the menu above
    // it are visible too. The comparison ends the climb at mnuBar and mnuPopup, the two lowest
    // enumerators.
    return FState.Visible.Has(Row.Item) && (Row.Parent <= mnuPopup || IsShown(RowOf(Row.Parent)));
}

TViewMenuItems TViewMenus::MenusWithResults() const
{
    TViewMenuItems Result;
    for (const TViewMenuItem Item : {mnuDeformations, mnuStructureForces, mnuInterfaceStresses, mnuStresses})
        // A menu's own items follow its results, after a separator.
        if (const QAction* First = Menu(Item).actions().value(0); First && !First->isSeparator())
            Result.Include(Item);
    return Result;
}

bool TViewMenus::Apply(const TMenuState& State)
{
    // Must precede the update, whose callbacks read FState.
    FState = State;
    FCommands.Update();

    QList<QAction*> Published = PlotTypeActions();
    // Backwards, because a menu precedes its items in the table: submenus are settled before
    // HideEmptyMenu looks for visible entries in their parent.
    for (const TViewMenuRow& Row : ViewMenuRows() | std::views::reverse) {
        const TItem& Item = FItems[Row.Item];
        if (Item.Menu) {
            HideEmptyMenu(Row);
            if (Item.Menu->menuAction()->isVisible())
                Published += Item.Menu->menuAction();
        } else if (Item.Place) {
            // Touches the menu only on a change. An action that is already there while the item is
            // on stays where it is.
            QMenu& Parent = Menu(Row.Parent);
            if (Parent.actions().contains(Item.Action) != IsOn(Row.Item))
                IsOn(Row.Item) ? Parent.insertAction(Item.Place, Item.Action)
                               : Parent.removeAction(Item.Action);
        } else if (Item.Run && HasShortcut(Row)) {
            // An item that is off leaves its shortcut to the main window.
            const bool KeepsShortcut = State.Visible.Has(Row.Item) || State.Enabled.Has(Row.Item);
            Item.Action->setShortcut(KeepsShortcut ? QKeySequence(Row.Shortcut) : QKeySequence());
            if (KeepsShortcut)
                Published += Item.Action;
        }
    }
    // Stores the new list and compares the old one with it, order included. The first call returns
    // true unless nothing is published.
    return std::exchange(FPublished, Published) != Published;
}

void TViewMenus::HideEmptyMenu(const TViewMenuRow& Row)
{
    QMenu& Menu = *FItems[Row.Item].Menu;
    // Separators do not count, so a menu left with nothing else disappears.
    const bool HasItems = std::ranges::any_of(
        Menu.actions(), [](const QAction* Action) { return Action->isVisible() && !Action->isSeparator(); });
    Menu.menuAction()->setVisible(HasItems && IsShown(Row));
    Menu.menuAction()->setEnabled(FState.Enabled.Has(Row.Item));
}

void TViewMenus::Trigger(TViewMenuItem Item) const
{
    if (QAction* Found = Action(Item); Found && IsOn(Item))
        Found->trigger();
}

// --- Parts

QMenu& TViewMenus::Menu(TViewMenuItem Item) const
{
    Q_ASSERT(FItems[Item].Menu);
    return *FItems[Item].Menu;
}

std::vector<TPlacedMenu> TViewMenus::Menus() const
{
    std::vector<TPlacedMenu> Result;
    for (const QAction* Action : FMenuBar->actions())
        if (Action->isVisible())
            Result.push_back({Action->menu() == &Menu(mnuView) ? mpView : mpViewFurther, Action->menu()});
    return Result;
}

QList<QAction*> TViewMenus::PlotTypeActions() const
{
    QList<QAction*> Result = FPlotTypeMenus;
    // Filters a copy; FPlotTypeMenus keeps the hidden actions for a later state.
    Result.removeIf([](const QAction* Action) { return !Action->isVisible(); });
    return Result;
}

void TViewMenus::FillPopupMenu(QMenu& Popup) const
{
    for (const TViewMenuRow& Row : PopupMenuRows()) {
        if (Row.Is(TViewMenuRow::StartsGroup))
            Popup.addSeparator();
        const TItem& Item = FItems[Row.Item];
        // Tests the item's own visibility and not IsShown, so an item stays available here when
        // its menu is hidden. A disabled item is still listed.
        if (!Item.Action || !FState.Visible.Has(Row.Item))
            continue;
        if (!Item.Run || RowOf(Row.Item).Parent == mnuPopup) {
            Popup.addAction(Item.Action);
            continue;
        }
        // An action of its own: the one in the menu bar may be hidden with its menu.
        QAction* Action = Popup.addAction(Item.Action->icon(), Row.Caption(), &FView, Item.Run);
        Action->setObjectName(Row.Name + QString("Popup"));
        // Set once: a later Apply does not reach this action, so the popup has to be filled anew
        // for each state.
        Action->setEnabled(FState.Enabled.Has(Row.Item));
    }
}
