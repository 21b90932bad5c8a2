/*
 * Builds the grid's context menu for one cell and carries out what is chosen there. ShowPopupMenu
 * adjusts the selection, replaces the previous menu, fills the new one through AddAlignItems and
 * AddNumberItems, and lets OnPopupMenu change it before it appears. Formatting items go through
 * ApplyFormatterChange, which may change several columns at once, while copying, searching and
 * filtering are queued until the menu's own handler has returned. The items hold column numbers
 * rather than columns, so a number is looked up again when its item runs.
 */
#include "widgets/grid/TableGrid.h"

#include "core/text/Translate.h"

#include <QApplication>
#include <QMenu>

namespace {

// Built anew for every click, and kept until the next. With WA_DeleteOnClose, an item that handles events
// while it runs would have the menu deleted inside QMenu's own handler.
class TGridPopup : public QMenu
{
public:
    explicit TGridPopup(TTableGrid& Grid) : QMenu(&Grid)
    {
        // ShowPopupMenu finds the previous menu by this name in order to delete it.
        setObjectName("GridPopup");
        connect(&Grid, &TTableGrid::Interrupted, this, &QMenu::close);
    }

    TCommands Commands{*this};
};

// Fixes a check mark at the state found while the menu is built. That is enough, because each
// click builds a new menu.
std::function<bool()> Constant(bool Value)
{
    return [Value] { return Value; };
}

} // namespace

// A column inside the selection stands for all the selected ones. With columns 2 to 4 selected, a
// choice made on 3 changes 2, 3 and 4, while one made on 6 changes only 6.
void TTableGrid::ApplyFormatterChange(int Col, const std::function<void(TColumnFormatter&)>& Change)
{
    // The number dates from when the menu was built, and there may no longer be a column for it.
    if (!ColumnAt(Col))
        return;
    const bool InSelection = Col >= FSelection.Left && Col <= FSelection.Right;
    for (int Changed = InSelection ? FSelection.Left : Col; Changed <= (InSelection ? FSelection.Right : Col);
         ++Changed)
        if (TColumn* Column = ColumnAt(Changed))
            Change(Column->ColumnFormatter);
    // Sent once after the loop, not for each column.
    FTable->NotifyFormattingChanged();
}

void TTableGrid::AddAlignItems(TCommands& Commands, QMenu& Menu, TGridCoord Cell)
{
    // A pointer to member lets the same three items set either the header's alignment or that of
    // the cells. The column must exist, which ShowPopupMenu has checked.
    const auto Setting = Cell.Row == 0 ? &TColumnFormatter::HeaderJustify : &TColumnFormatter::Justify;
    QMenu& Align = *Menu.addMenu(TranslateText("Align"));
    const auto Add = [&](const char* Name, const QString& Text, TJustify Justify) {
        Commands.Add(Align, {.Name = Name,
                             .Text = Text,
                             .IsChecked = Constant(ColumnAt(Cell.Col)->ColumnFormatter.*Setting == Justify),
                             .Run = [=, this] {
                                 ApplyFormatterChange(
                                     Cell.Col, [=](TColumnFormatter& Format) { Format.*Setting = Justify; });
                             }});
    };
    Add("mnuAlignLeft", TranslateText("Left"), jfLeft);
    Add("mnuAlignCenter", TranslateText("Center"), jfCenter);
    Add("mnuAlignRight", TranslateText("Right"), jfRight);
}

void TTableGrid::AddNumberItems(TCommands& Commands, QMenu& Menu, int Col)
{
    // Used only while the items are built. What runs later holds copies of Col and Change, not
    // this reference.
    const TColumnFormatter& Current = ColumnAt(Col)->ColumnFormatter;
    const auto Add = [&](QMenu& Parent, const QString& Name, const QString& Text, bool Checked,
                         std::function<void(TColumnFormatter&)> Change) {
        Commands.Add(Parent, {.Name = Name, .Text = Text, .IsChecked = Constant(Checked), .Run = [=, this] {
                                  ApplyFormatterChange(Col, Change);
                              }});
    };
    Add(Menu, "mnuDecimal", TranslateText("Decimal"), Current.DoubleFormat == dfDecimal,
        [](TColumnFormatter& Format) { Format.DoubleFormat = dfDecimal; });
    Add(Menu, "mnuScientific", TranslateText("Scientific"), Current.DoubleFormat == dfScientific,
        [](TColumnFormatter& Format) { Format.DoubleFormat = dfScientific; });

    QMenu& DigitsMenu = *Menu.addMenu(TranslateText("Decimal digits"));
    for (int Digits = 1; Digits <= 8; ++Digits)
        Add(DigitsMenu, FormatText(u"mnuDigits%d", Digits), QString::number(Digits),
            Current.DoubleDigits == Digits,
            [Digits](TColumnFormatter& Format) { Format.DoubleDigits = Digits; });
    Menu.addSeparator();

    QMenu& FactorMenu = *Menu.addMenu(TranslateText("View factor"));
    // The factor applies to decimal format only. In any other format the submenu is disabled,
    // which also ends the loop below before its first item.
    FactorMenu.setEnabled(Current.DoubleFormat == dfDecimal);
    for (int Step = -2; Step <= 2 && FactorMenu.isEnabled(); ++Step) {
        // Offers two steps of a thousand either way from the current factor: from 3 these are -3,
        // 0, 3, 6 and 9, with 3 checked and 0 shown as "(none)".
        const int Factor = Current.DoubleExpFactor() + 3 * Step;
        Add(FactorMenu, FormatText(u"mnuFactor%d", Factor),
            Factor == 0 ? TranslateText("(none)") : FormatText(u"10E%d", Factor), Step == 0,
            [Factor](TColumnFormatter& Format) { Format.ChooseDoubleExpFactor(Factor); });
    }
    Menu.addSeparator();
}

void TTableGrid::ShowPopupMenu(TGridCoord Cell, const QPoint& ScreenPoint)
{
    const TColumn* Column = ColumnAt(Cell.Col);
    if (!Column || QApplication::mouseButtons() & Qt::LeftButton) // it would take the release of a drag
        return;
    // A selection of several cells is left alone, so that "Copy" can still take all of it.
    if (Cell.Row > 0 && FSelection.IsSingleCell()) { // "Copy" means the clicked cell, too
        // A click left of the first scrollable column marks the clicked row in the current column.
        const int Marked = Cell.Col < FirstCol() ? Col() : Cell.Col;
        SetSelection({Marked, Cell.Row, Marked, Cell.Row});
    }
    // Before the first menu there is none to find, and deleting null does nothing.
    delete findChild<QMenu*>("GridPopup");
    auto& Menu = *new TGridPopup(*this);
    // For commands that handle events: the grid, and the menu with it, may be deleted meanwhile.
    const auto Queued = [this](std::function<void()> Run) {
        // The item returns at once and Run starts from the event loop. With the grid as context,
        // Qt drops the call if the grid is destroyed first.
        return [this, Run] { QMetaObject::invokeMethod(this, Run, Qt::QueuedConnection); };
    };
    TCommands& Commands = Menu.Commands;
    AddAlignItems(Commands, Menu, Cell);
    Menu.addSeparator();
    if (Column->HasDoubles())
        AddNumberItems(Commands, Menu, Cell.Col);

    Commands.Add(Menu, {.Name = "mnuCopy",
                        .Text = TranslateText("Copy"),
                        .Shortcuts = {Qt::CTRL | Qt::Key_C},
                        .Icon = "copy",
                        .Run = Queued([this] { CopyToClipboard(true); })});
    const auto AddSearch = [&](const char* Name, const TColumn& Searched, const QKeySequence& Key) {
        // The column's number is worked out now and stored in the item, so no reference to the
        // column outlives this function.
        Commands.Add(Menu,
                     {.Name = Name,
                      .Text = Searched.SearchData.Caption,
                      .Shortcuts = {Key},
                      .Run = Queued([this, Col = FTable->GridColumnOf(&Searched)] { FindValueClick(Col); })});
    };
    AddSearch("mnuFind", *Column, Qt::CTRL | Qt::Key_F);
    // Left out when the clicked column is the default one, which would give the same search twice.
    if (FTable->DefaultSearchColumn && FTable->DefaultSearchColumn != Column)
        AddSearch("mnuFindDefault", *FTable->DefaultSearchColumn, Qt::CTRL | Qt::Key_G);
    if (CanFilter()) {
        Menu.addSeparator();
        Commands.Add(Menu, {.Name = "mnuFilter",
                            .Text = TranslateText("Filter"),
                            .Icon = "filter",
                            .Run = Queued([=, this] { ShowFilterDialog(Cell.Col); })});
    }
    Commands.Update();
    // Qt may hide shortcuts in context menus. This reaches neither the items of submenus nor those
    // that OnPopupMenu adds afterwards.
    for (QAction* Item : Menu.actions())
        Item->setShortcutVisibleInContextMenu(true);
    if (OnPopupMenu)
        OnPopupMenu(Menu, Cell.Col, Cell.Row);
    // Returns while the menu is still open, which is why the menu is on the heap and belongs to
    // the grid.
    Menu.popup(ScreenPoint);
}
