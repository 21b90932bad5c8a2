/*
 * Keeps a read-only view of the chosen sets, with its copy and print commands, in step with a
 * material list that can be reloaded or destroyed at any moment. A subclass hands over its list
 * widget through SetMaterialList and passes the chosen sets to ShowSets, which replaces the view.
 * A change of the material list is handled in two steps: MaterialsChanged drops all sets at once,
 * and Refill reads the list again from a timer when control is back in the event loop.
 */
#include "matviews/windows/MaterialSetsWindow.h"

#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "matviews/MaterialGroups.h"
#include "matviews/UserLibraryNotices.h"
#include "matviews/output/MaterialPrinter.h"
#include "matviews/output/MaterialStringWriter.h"
#include "matviews/tree/MaterialView.h"
#include "matviews/xylist/PropertyControls.h"
#include "matviews/xylist/XYListFrame.h"
#include "widgets/Clipboard.h"
#include "widgets/CommandButton.h"
#include "widgets/FormPosition.h"
#include "widgets/MessageBoxes.h"
#include "widgets/UnitsSelector.h"
#include "widgets/print/Printing.h"

#include <QScrollBar>
#include <QSplitter>
#include <QStatusBar>

// Members are initialised in the order of the header: FOptions has to come before
// FPresentationUnitConverter, which copies its units, and that one before FPropertyControls, which
// is given the converter.
TMaterialSetsWindow::TMaterialSetsWindow(TSvkMaterialList& Materials, TMaterialWindowOptions Options,
                                         const TMaterialColumnsDefinition& Columns, QWidget* Owner)
    : QDialog(Owner, Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint |
                         Qt::WindowMaximizeButtonHint | Qt::WindowCloseButtonHint),
      FProjectMaterials(Materials), FOptions(std::move(Options)), FColumns(Columns),
      FPresentationUnitConverter(FOptions.ProjectUnits), FSplitter(new QSplitter(this)),
      FViewPanel(new QWidget), FPropertyControls(new TMaterialPropertyControls(FPresentationUnitConverter)),
      FButtons(new QHBoxLayout), FStatusBar(new QStatusBar(this)), FUnitsSelector(new TUnitsSelector(this)),
      FMaterialsObserver([this](TObservable&, int) { MaterialsChanged(); })
{
    setAttribute(Qt::WA_DeleteOnClose);
    UpdateCaption();
    SetStartSize(*this, 140, 30);

    (new QVBoxLayout(FViewPanel))->setContentsMargins({});
    FSplitter->setChildrenCollapsible(false);
    FSplitter->addWidget(FViewPanel);
    FSplitter->addWidget(FPropertyControls);
    auto* Body = new QVBoxLayout;
    Body->setContentsMargins(8, 8, 8, 0);
    Body->setSpacing(8);
    Body->addWidget(FSplitter, 1);
    Body->addLayout(FButtons);
    auto* Layout = new QVBoxLayout(this);
    Layout->setContentsMargins({});
    Layout->setSpacing(0);
    Layout->addLayout(Body);
    Layout->addWidget(FStatusBar);
    CreateButtons();

    FUnitsSelector->SetConverters(&FPresentationUnitConverter, &FOptions.ProjectUnits);
    FUnitsSelector->OnChange = [this] { UnitsChanged(); };
    // The interval stays 0, so Refill runs as soon as the event loop does. Starting the timer
    // again while it is pending still gives one Refill, however many changes a reload reports.
    FRefillTimer.setSingleShot(true);
    connect(&FRefillTimer, &QTimer::timeout, this, &TMaterialSetsWindow::Refill);
    // Numbered before the observer is attached, so that this cannot count as a change of the list;
    // Refill switches the observer off for the same reason.
    NumberMaterials(Materials);
    Materials.AttachObserver(FMaterialsObserver);
    if (FOptions.OnRenamed)
        FRenamed = FOptions.OnRenamed->AddHandler([this] { UpdateCaption(); });
}

// Defined here because the header only declares TMaterialView, and the unique_ptr needs the whole
// type to delete it. The view goes before QWidget deletes the remaining children, so it is not
// deleted twice.
TMaterialSetsWindow::~TMaterialSetsWindow() = default;

void TMaterialSetsWindow::UpdateCaption()
{
    QStringList Words{FOptions.ProjectName ? FOptions.ProjectName() : QString(),
                      TranslateText("Material sets"), FOptions.PhaseName ? FOptions.PhaseName() : QString()};
    // Leaves no stray dash when there is no project or phase name: without a phase the title is
    // "Project - Material sets".
    Words.removeAll(QString());
    setWindowTitle(Words.join(" - "));
}

void TMaterialSetsWindow::CreateButtons()
{
    const auto HasSets = [this] { return FMaterialView != nullptr; };
    // The stretch is item 0 of the layout, which pushes the buttons to the right and makes 1 the
    // index of the first button.
    FButtons->addStretch();
    AddButton({.Name = "btnCopyToClipboard",
               .Text = TranslateText("&Copy"),
               .Shortcuts = {QKeySequence::Copy},
               .IsEnabled = HasSets,
               .Run = [this] { PutOnClipboard(Text()); }});
    AddButton({.Name = "btnDisplayUnits", .Text = TranslateText("Display units"), .Run = [this] {
                   // The menu opens at the mouse after a click, and at the middle of the button
                   // when the keyboard was used.
                   const auto* Button = findChild<QPushButton*>("btnDisplayUnits");
                   FUnitsSelector->popup(Button->underMouse() ? QCursor::pos()
                                                              : Button->mapToGlobal(Button->rect().center()));
               }});
    AddButton({.Name = "btnNext",
               .Text = TranslateText("&Next"),
               .IsVisible = [this] { return FMaterialView && FMaterialView->NextVisible(); },
               .IsEnabled = [this] { return FMaterialView && FMaterialView->NextEnabled(); },
               .Run = [this] { FMaterialView->Next(); }});
    AddButton({.Name = "btnSetup", .Text = TranslateText("&Print setup..."), .Run = [this] {
                   ShowPrinterSetup(this);
               }});
    AddButton({.Name = "btnPrint", .Text = TranslateText("&Print"), .IsEnabled = HasSets, .Run = [this] {
                   RunPrintJob(this, windowTitle(), [this](TPrintJob& Job) { Print(Job); });
               }});
    AddButton({.Name = "btnOk", .Text = TranslateText("C&lose"), .Run = [this] { close(); }});
}

void TMaterialSetsWindow::AddButton(const TCommand& Command, int Place)
{
    FButtons->insertWidget(Place, new TCommandButton(*FCommands.AddKey(Command), this));
}

void TMaterialSetsWindow::AddPrintCommand(const QString& Name, const QString& Text,
                                          std::function<void(TPrintJob&)> Print)
{
    // Goes directly after "Print", so a command added later stands before the earlier ones. The
    // button has no enabled condition, so Run itself checks that there is something to print.
    AddButton({.Name = Name,
               .Text = Text,
               .Run =
                   [this, Print] {
                       if (FMaterialView)
                           RunPrintJob(this, windowTitle(), Print);
                   }},
              FButtons->indexOf(findChild<QPushButton*>("btnPrint")) + 1);
}

void TMaterialSetsWindow::SetMaterialList(QWidget* List, int Width)
{
    // The list becomes the first pane and moves the view panel to index 1, which is the one that
    // gets the stretch.
    FSplitter->insertWidget(0, List);
    FSplitter->setStretchFactor(1, 1);
    // The sizes add up to 273 more than the window's width, and the splitter scales them down in
    // proportion. With a list of 300 in a window of 1000 they are 300, 700 and 273.
    FSplitter->setSizes({Width, width() - Width, 273});
    // Starts at 2 to pair each button with the one before it, as item 0 is the stretch and has no
    // widget.
    for (int Index = 2; Index < FButtons->count(); ++Index)
        setTabOrder(FButtons->itemAt(Index - 1)->widget(), FButtons->itemAt(Index)->widget());
    FCommands.Update();
    RestoreFormPosition(*this);
    // The message waits for the event loop, so that it does not hold up the constructor that calls
    // this method. With the window as context, it is dropped if the window is destroyed first.
    if (!SoilsOfModel(FProjectMaterials, smvUserDefined).empty())
        QTimer::singleShot(0, this, [] {
            if (const QString Report = TakeBrokenLibrariesReport(TUserDLLs::Installed()); !Report.isEmpty())
                ShowErrorMessage(Report, TranslateText("Error"));
        });
}

void TMaterialSetsWindow::done(int Result)
{
    // Saved before QDialog::done, which hides and closes the window. The close button and Esc also
    // lead here, through QDialog::reject.
    SaveFormPosition(*this);
    QDialog::done(Result);
}

// --- The shown sets

TSvkMaterialListFilter TMaterialSetsWindow::ShownSets() const
{
    return FMaterialView ? FMaterialView->Materials() : TSvkMaterialListFilter();
}

void TMaterialSetsWindow::ShowSets(const TSvkMaterialListFilter& Sets)
{
    // The selection signal also comes when the sets are the same; rebuilding the view then would
    // lose its scroll position.
    if (Sets == ShownSets())
        return;
    // The old view is deleted before the new one is made, so the two do not use FPropertyControls
    // at the same time.
    FMaterialView.reset();
    FMaterialView = TStandardMaterialViewCreators::CreateMaterialView(
        Sets, {.Units = FPresentationUnitConverter, .ReadOnly = true, .PropertyControls = FPropertyControls});
    if (FMaterialView) {
        FViewPanel->layout()->addWidget(FMaterialView.get());
        for (int Page = 0; Page < FMaterialView->count(); ++Page)
            if (FMaterialView->tabText(Page) == FPage)
                FMaterialView->setCurrentIndex(Page);
        // Connected after the page was restored, so FPage changes only when the page does later.
        // After a visit to a set without that page, the next one that has it opens there again.
        // The pointer is already null while reset deletes the view, which keeps page changes from
        // that out of FPage.
        connect(FMaterialView.get(), &QTabWidget::currentChanged, this, [this](int Page) {
            if (FMaterialView)
                FPage = FMaterialView->tabText(Page);
            FCommands.Update();
        });
    }
    FStatusBar->showMessage(MissingLibraryNotice(Sets));
    FCommands.Update();
}

void TMaterialSetsWindow::UnitsChanged()
{
    if (FMaterialView)
        FMaterialView->Refresh();
    if (TMaterialPropertyXYList* List = FPropertyControls->CurrentControl())
        List->Model().Reload();
}

// The loader is still at work, so the window lets go of the sets now and reads the new ones later.
void TMaterialSetsWindow::MaterialsChanged()
{
    // A second change before Refill finds no view, so the position saved at the first one is kept.
    if (FMaterialView) {
        const TMaterialTree& Tree = FMaterialView->Page(FMaterialView->currentIndex());
        FScrollBeforeRefill = {Tree.horizontalScrollBar()->value(), Tree.verticalScrollBar()->value()};
    }
    ShowSets({});
    ClearList();
    // The list must not be read any more, so a Refill that is still pending is stopped too.
    if (FProjectMaterials.IsBeingDestroyed()) {
        FMaterialsObserver.DetachFromAll();
        FRefillTimer.stop();
        close();
    } else
        FRefillTimer.start();
}

void TMaterialSetsWindow::Refill()
{
    // A notification caused by the numbering would call MaterialsChanged, which drops the sets and
    // starts the timer for yet another Refill.
    FMaterialsObserver.SetEnabled(false);
    NumberMaterials(FProjectMaterials);
    FMaterialsObserver.SetEnabled(true);
    UpdateCaption();
    RefillList();
    if (!FMaterialView)
        return;
    // The scroll bars have no range until the view is laid out.
    FMaterialView->show();
    FViewPanel->layout()->activate();
    TMaterialTree& Tree = FMaterialView->Page(FMaterialView->currentIndex());
    Tree.doItemsLayout();
    // A scroll bar limits the value to its range, so a tree that became shorter ends up at its
    // last rows.
    Tree.horizontalScrollBar()->setValue(FScrollBeforeRefill.x());
    Tree.verticalScrollBar()->setValue(FScrollBeforeRefill.y());
}

// --- Output

QString TMaterialSetsWindow::Text() const
{
    TMaterialStringWriter Writer(ShownSets(), FColumns, FPresentationUnitConverter);
    Writer.Write(MarkupToPlainText);
    return Writer.Text();
}

void TMaterialSetsWindow::Print(TPrintJob& Job) const
{
    PrintSets(Job, ShownSets(), FColumns);
}

// Takes the sets and columns from the caller, so a subclass can print others than those shown, but
// still in the display units of this window.
void TMaterialSetsWindow::PrintSets(TPrintJob& Job, const TSvkMaterialListFilter& Sets,
                                    const TMaterialColumnsDefinition& Columns) const
{
    TMaterialPrinter(Sets, Columns, FPresentationUnitConverter).Print(Job, FOptions.PageSetup);
}
