/*
 * Fills a view's menus with results and takes them out again. SetItems clears the previous
 * results, finds or adds a menu for each top item and descends through the nested ones. Whatever
 * is added passes through Insert, which chooses its position and records it in FActions, the list
 * that Clear works from. Triggering an entry emits Chosen.
 */
#include "widgets/ResultMenus.h"

#include "core/text/MarkupText.h"
#include "widgets/MarkupStyle.h"
#include "widgets/Pictures.h"

#include <algorithm>

namespace {

// Name of the dynamic property that SetTrailing sets and Insert reads.
constexpr char Trailing[] = "trailing";

// "&Plots" and "plots" count as the same menu.
bool IsSameMenuCaption(const QString& A, const QString& B)
{
    return StripAccelerators(A).compare(StripAccelerators(B), Qt::CaseInsensitive) == 0;
}

} // namespace

void TResultMenus::SetTrailing(QAction& Action)
{
    Action.setProperty(Trailing, true);
}

void TResultMenus::SetItems(const std::vector<TResultMenuItem>& Items)
{
    if (Items == FItems)
        return;
    Clear();
    FItems = Items;
    for (const TResultMenuItem& Item : FItems)
        AddItems(FindOrAddMenu(Item.Caption), Item.Items);
}

// A chosen result often changes the menus while its action is still busy: it goes out of them at once, and
// away later.
void TResultMenus::Clear()
{
    for (QAction* Action : FActions) {
        for (QObject* Widget : Action->associatedObjects())
            qobject_cast<QWidget*>(Widget)->removeAction(Action);
        // A menu owns its menuAction, so deleting the menu removes both. The entries inside belong
        // to the view and are in FActions themselves.
        if (QMenu* Menu = Action->menu())
            Menu->deleteLater();
        else
            Action->deleteLater();
    }
    FActions.clear();
}

// Menus added for earlier items are found as well, so two top items with one caption share a menu.
// Nested menus are not matched; AddItems adds each anew.
QMenu& TResultMenus::FindOrAddMenu(const QString& Caption)
{
    for (QAction* Action : FMenuBar.actions())
        if (Action->menu() && IsSameMenuCaption(Action->text(), Caption))
            return *Action->menu();
    return AddMenu(FMenuBar, Caption);
}

QMenu& TResultMenus::AddMenu(QWidget& Parent, const QString& Caption)
{
    auto* Menu = new QMenu(Caption, &FView);
    Insert(Parent, *Menu->menuAction());
    return *Menu;
}

void TResultMenus::AddItems(QMenu& Menu, const std::vector<TResultMenuItem>& Items)
{
    for (const TResultMenuItem& Item : Items)
        if (Item.Entry)
            AddEntry(Menu, Item);
        else
            AddItems(AddMenu(Menu, Item.Caption), Item.Items);
}

void TResultMenus::AddEntry(QMenu& Menu, const TResultMenuItem& Item)
{
    auto* Action = new QAction(&FView);
    SetMarkupText(*Action, Item.Caption);
    if (Item.Entry->OutputType == otImage || Item.Entry->OutputType == otTable)
        Action->setIcon(
            SvkIcon(Item.Entry->OutputType == otImage && !OpensTables ? "result-image" : "result-table"));
    if (const QKeySequence Shortcut(Item.Entry->Shortcut); !Shortcut.isEmpty()) {
        // Every open view has the same shortcuts, so each must listen in its own window only.
        Action->setShortcut(Shortcut);
        Action->setShortcutContext(Qt::WidgetWithChildrenShortcut);
        // The context covers the widgets that hold the action, so without this the shortcut would
        // not work in the view.
        FView.addAction(Action);
    }
    // The connection keeps its own copies, because Item lies in FItems, which the next SetItems
    // replaces.
    connect(Action, &QAction::triggered, this,
            [this, Entry = Item.Entry, Parameter = Item.Parameter] { Q_EMIT Chosen(*Entry, Parameter); });
    Insert(Menu, *Action);
}

void TResultMenus::Insert(QWidget& Parent, QAction& Action)
{
    const QList<QAction*> Actions = Parent.actions();
    // Searched from the end: in A, B, T with T trailing, the search stops at B and its base is T,
    // before which the action goes. With no trailing action at the end it is appended; if all are
    // trailing, it comes first.
    const auto Last = std::find_if(Actions.rbegin(), Actions.rend(),
                                   [](const QAction* Other) { return !Other->property(Trailing).toBool(); });
    Parent.insertAction(Last == Actions.rbegin() ? nullptr : *Last.base(), &Action);
    FActions.push_back(&Action);
}
