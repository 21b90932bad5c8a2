/*
 * Fills the menus of the results table window and keeps them in step with the table shown. The
 * fixed entries of the view and tool menus are added while the window is constructed; BuildMenus
 * runs after each successful fill and renews the result menus and the states of the commands.
 * Entries that change what is listed first write the setting to the document and then call
 * InitializeTable, so control comes back to BuildMenus. The extra entries of the grid's popup menu
 * are worked out anew from the clicked cell.
 */
#include "core/text/Translate.h"
#include "curves/CurvesManager.h"
#include "project/OutputProjectManager.h"
#include "tables/results/TableDataBase.h"
#include "tableviews/ResultTableWindow.h"
#include "widgets/Pictures.h"
#include "widgets/ResultMenus.h"
#include "windows/ViewFactory.h"
#include "windows/ViewHost.h"

#include <QActionGroup>

void TFrmResultTable::CreateViewMenu()
{
    // The group is exclusive by default, so checking one of the two entries unchecks the other.
    auto* Entities = new QActionGroup(this);
    const auto AddEntities = [&](const char* Name, const QString& Text, Qt::Key Key, TTableDataType Type) {
        // Tests the kind of point before the exact type: a table with another display type still
        // counts as nodes if that type maps to nspStructureNode. The lambda holds Type by value,
        // because the command calls it long after this function has returned.
        const auto Lists = [=, this] {
            return TableDataTypeToNSPType(Document().DisplayType()) ==
                       (Type == tdElementNodes ? nspStructureNode : nspStructureStressPoint) ||
                   Document().DisplayType() == Type;
        };
        Entities->addAction(FCommands.Add(
            *FViewMenu, {.Name = Name,
                         .Text = Text,
                         .Shortcuts = {Qt::CTRL | Qt::ALT | Key},
                         .IsEnabled = [this] { return Document().OffersNodesAndStressPoints(); },
                         .IsChecked = Lists,
                         .Run =
                             [=, this] {
                                 // Without this, choosing the entry that already applies would
                                 // fill the same table again.
                                 if (Lists())
                                     return;
                                 Document().SetDisplayType(Type);
                                 InitializeTable();
                             }}));
    };
    AddEntities("mnuNodes", TranslateText("&Nodes"), Qt::Key_N, tdElementNodes);
    AddEntities("mnuStressPoints", TranslateText("&Stress points"), Qt::Key_S, tdElementStressPoints);

    FViewMenu->addSeparator();
    FViewMenu->addAction(Host().Command(THostCommand::SaveView));
    // An entry of its own that passes the click on to the host's command, so that it can be
    // disabled here when the project shows anything but calculation results.
    FCommands.Add(*FViewMenu,
                  {.Name = "mnuShowSaveViews",
                   .Text = TranslateText("Show saved views"),
                   .IsEnabled = [this] { return ProjectManager().CallType() == catCalculationResults; },
                   .Run = [this] { Host().Command(THostCommand::ShowSavedViews)->trigger(); }});
    FViewMenu->addSeparator();
    FViewMenu->addAction(Host().Command(THostCommand::DisplayUnits));
    FCommands.Add(*FViewMenu, {.Name = "mnuUseResultSmoothing",
                               .Text = TranslateText("Use result smoothing"),
                               .IsChecked = [this] { return Document().Smoothed(); },
                               .Run =
                                   [this] {
                                       // The setting must be in the document before the fill,
                                       // which reads it from there.
                                       Document().SetSmoothed(!Document().Smoothed());
                                       InitializeTable();
                                   }});
}

void TFrmResultTable::CreateToolMenu()
{
    auto& Menu = *new QMenu(TranslateText("&Tool"), this);
    TResultMenus::SetTrailing(*Menu.menuAction());
    FFurtherMenus->addAction(Menu.menuAction());
    // The print record can stay empty, since PrintDisplay reads it only for the printer.
    FCommands.Add(Menu, {.Name = "mnuCopy",
                         .Text = TranslateText("Copy"),
                         .Shortcuts = {Qt::CTRL | Qt::Key_C},
                         .Icon = "copy",
                         .Run = [this] { PrintDisplay(cdClipBoard, {}); }});
    FCommands.Add(Menu, {.Name = "mnuSelectAll",
                         .Text = TranslateText("Select all"),
                         .Shortcuts = {Qt::CTRL | Qt::Key_A},
                         .Run = [this] { FTableGrid->SelectAll(); }});
    FCommands.Add(Menu, {.Name = "mnuFindvalue", .Text = TranslateText("Find value"), .Run = [this] {
                             FTableGrid->FindValue();
                         }});
    FCommands.Add(Menu,
                  {.Name = "mnuFilter", .Text = TranslateText("Filter"), .Icon = "filter", .Run = [this] {
                       FTableGrid->Filter();
                   }});
    // Has no menu entry, only the keys: Ctrl+Alt+J, with or without Shift.
    FCommands.AddKey(
        {.Name = "mnuExportMenu",
         .Shortcuts = {Qt::CTRL | Qt::ALT | Qt::Key_J, Qt::CTRL | Qt::ALT | Qt::SHIFT | Qt::Key_J},
         .Run = [this] { ExportMenu(); }});
}

// After every build, because steps differ in the results that they hold.
void TFrmResultTable::BuildMenus()
{
    // Kept only to compare pointers, never to follow them, so it does no harm if SetItems deletes
    // some of these actions.
    const QList<QAction*> Former = FFurtherMenus->actions();
    FResultMenus->SetItems(Document().ResultMenus());
    FCommands.Update();
    if (FFurtherMenus->actions() != Former)
        Q_EMIT ActionsChanged();
}

std::vector<TPlacedMenu> TFrmResultTable::Menus() const
{
    // The view menu comes first, the others in the order in which their actions were added. An
    // action in FFurtherMenus must therefore belong to a menu, or a null pointer would end up in
    // the list.
    std::vector<TPlacedMenu> Menus{{mpView, FViewMenu}};
    for (const QAction* Action : FFurtherMenus->actions())
        Menus.push_back({mpViewFurther, Action->menu()});
    return Menus;
}

void TFrmResultTable::GridPopupMenu(QMenu& Popup, int Col, int Row)
{
    // Curves need a point of a calculation, so in other tables, in cross sections and on the
    // heading row the popup menu stays as it came.
    const TCallType CallType = ProjectManager().CallType();
    const TTableConstructor* Constructor = Document().TableConstructor();
    if (!Constructor || Document().IsCrossection() || Row < 1 ||
        (CallType != catCalculationResults && CallType != catPreviewIntermediateResults))
        return;
    // Grid row 0 is the heading: a click on grid row 5 asks for row 4 of the table, which is then
    // mapped to the row that the constructor knows.
    const TTableManager& Table = Document().TableManager();
    const auto Point = Constructor->CurvePointOf(Table.GetMappedRowIndex(Row - 1));
    if (!Point)
        return;

    // Null if the popup is empty; insertAction and insertSeparator then append. Inserting each
    // entry before the same action keeps them in the order of the calls.
    QAction* First = Popup.actions().value(0);
    const auto Insert = [&](const char* Name, const QString& Text, const char* Icon, auto Run) {
        auto* Action = new QAction(SvkIcon(Icon), Text, &Popup);
        Action->setObjectName(Name);
        // Queued: a chart reads every step and handles events meanwhile, so the menu must be closed by then.
        connect(
            Action, &QAction::triggered, this,
            [=, this] {
                // The window can be closed between the click and this queued call. The values that
                // Run needs are copies for the same reason: the locals of GridPopupMenu are gone
                // by then.
                if (!IsClosed())
                    Run(ProjectManager().CurvesManager());
            },
            Qt::QueuedConnection);
        Popup.insertAction(First, Action);
    };
    Insert("mnuSelectForCurves", TranslateText("Select for curves"), "tool-curve-points",
           [=](TCurvesManager& Curves) { Curves.NodeStressPointList().Add(*Point); });
    const TExtendedContourType Quantity = Constructor->QuantityOf(*Table.GetMappedColumn(Col));
    // The clicked column decides the quantity and the row the point. The smoothing is stored as it
    // is now, so the chart matches the table that was clicked.
    if (Host().ViewFactory().Offers(TViewKind::Chart) &&
        ProjectManager().CurvesManager().CanCreateChartForDisplayType(Quantity.ContourType, Point->NSPType()))
        Insert("mnuCreateChart", TranslateText("Create chart"), "curves",
               [=, IsSmoothed = Document().Smoothed()](TCurvesManager& Curves) {
                   Curves.CreateChartFromDisplaytype(*Point, Quantity.ContourType, Quantity.Parameter,
                                                     IsSmoothed);
               });
    Popup.insertSeparator(First);
}
