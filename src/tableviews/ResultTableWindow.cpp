/*
 * Runs the window of a results table: it sets up the widgets, fills the grid from the document and
 * sends the content to the clipboard, a file or the printer. Fill does the building for two
 * callers. InitializeTable fills at once, on a choice of the user, and FillWhenSeen fills later,
 * when the window is uncovered and the project is idle. Both rely on FIsOutdated, which is set
 * when the step or the settings change, keeps the grid marked as loading, and is cleared once the
 * table is valid again.
 */
#include "tableviews/ResultTableWindow.h"

#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "printing/PrintContext.h"
#include "project/OutputProjectManager.h"
#include "tablekit/TableLayout.h"
#include "tables/results/TableDataStructures.h"
#include "widgets/LoadingNotice.h"
#include "widgets/MessageBoxes.h"
#include "widgets/Pictures.h"
#include "widgets/ResultMenus.h"
#include "widgets/WaitCursor.h"
#include "widgets/print/OutputFileDialog.h"
#include "widgets/print/Printing.h"
#include "windows/OutputViewList.h"
#include "windows/ViewHost.h"

#include <QComboBox>
#include <QLabel>
#include <QMainWindow>
#include <QProgressBar>
#include <QScopeGuard>
#include <QStatusBar>
#include <QTimer>
#include <QVBoxLayout>

namespace {

// The index in the zoom box is the index in this array, and 100 must stay in it, because
// CreateStatusBar selects "100%" by its text.
constexpr int ViewPercentages[] = {300, 200, 150, 100, 75, 63, 50, 20};
constexpr std::chrono::milliseconds RetryInterval(50);

} // namespace

// Members are initialized in the order of their declaration, so FFurtherMenus must stay declared
// before FResultMenus, which is built on it.
TFrmResultTable::TFrmResultTable(TViewHost& Host, std::unique_ptr<TTableDataBase> ADocument)
    : TFrmMDIViewBase(Host, std::move(ADocument)), FViewMenu(new QMenu(TranslateText("&View"), this)),
      FTableGrid(new TTableGrid(this)), FFurtherMenus(new QWidget(this)),
      FResultMenus(new TResultMenus(*FFurtherMenus, *this))
{
    setWindowTitle(TranslateText("Table of results"));
    setWindowIcon(SvkIcon("result-table"));
    SetViewDescription(TranslateText("Results table"));

    FTableGrid->setObjectName("TableGrid");
    // There is no table until the first fill, which takes this mark away.
    FTableGrid->SetLoading(true);
    FTableGrid->SetTableManager(&Document().TableManager());
    FTableGrid->OnPopupMenu = std::bind_front(&TFrmResultTable::GridPopupMenu, this);
    connect(FTableGrid, &TTableGrid::Progress, this, &TFrmResultTable::TableProgress);
    setFocusProxy(FTableGrid);
    auto* Layout = new QVBoxLayout(this);
    Layout->setContentsMargins({});
    Layout->setSpacing(0);
    Layout->addWidget(FTableGrid);
    Layout->addWidget(CreateStatusBar());

    // A child that is not hidden explicitly would appear together with the window.
    FFurtherMenus->hide();
    FResultMenus->OpensTables = true;
    CreateViewMenu();
    auto* ProjectMenu = new QMenu(TranslateText("&Project"), this);
    FModelTables.FillModelMenus(*ProjectMenu);
    FFurtherMenus->addAction(ProjectMenu->menuAction());
    CreateToolMenu();
    connect(FResultMenus, &TResultMenus::Chosen, this,
            [this](const TReportInformation& Entry, TResultParameter Parameter) {
                if (IsClosed())
                    return;
                // Type and parameter must both be set before the fill, which builds from the
                // document's settings.
                Document().SetTableType(Entry);
                Document().SetParameter(Parameter);
                InitializeTable();
            });

    // While the views are held, the refresh comes long after the step has changed.
    FLinks.push_back(ProjectManager().OnStepChanged.AddHandler([this](int, int) { FIsOutdated = true; }));
    FLinks.push_back(ProjectManager().OnLoadingEnded.AddHandler([this] { UpdateLoading(); }));
    // Queued, so that the fill starts only after the code that raised the event has returned.
    // Several events in a row cost one fill: the first call clears FIsOutdated, and the others
    // then find nothing to do.
    FLinks.push_back(this->Document().OnOutdated.AddHandler([this] {
        FIsOutdated = true;
        QMetaObject::invokeMethod(this, &TFrmResultTable::FillWhenSeen, Qt::QueuedConnection);
    }));
}

QStatusBar* TFrmResultTable::CreateStatusBar()
{
    auto* ViewFactor = new QComboBox;
    ViewFactor->setObjectName("cbViewFactor");
    ViewFactor->setAccessibleName(TranslateText("Zoom"));
    for (const int Percentage : ViewPercentages)
        ViewFactor->addItem(QString::number(Percentage) + '%');
    ViewFactor->setCurrentText("100%");
    // Connected only after the start value is set, since adding the first item already selects
    // index 0, which is 300%. Later, index 5 for example gives 63 / 100.0 = 0.63.
    connect(ViewFactor, &QComboBox::currentIndexChanged, this,
            [this](int Index) { FTableGrid->SetViewFactor(ViewPercentages[Index] / 100.0); });

    auto* RowCount = new QLabel;
    RowCount->setObjectName("lblRowCount");
    RowCount->setContentsMargins(0, 0, fontMetrics().averageCharWidth(), 0);
    connect(FTableGrid, &TTableGrid::TableChanged, RowCount, [this, RowCount] {
        // The grid counts its heading as a row, hence the 1. With 101 grid rows and 100 rows in
        // all, the label says "100 rows"; if there were 120 in all, no count appears, only the
        // texts on what is left out.
        QStringList Texts = Document().LeftOut();
        if (const int Count = FTableGrid->RowCount() - 1; Count == Document().TableManager().AllRowCount())
            Texts += Count == 1 ? TranslateText("1 row") : TranslateFormat("%d rows", Count);
        RowCount->setText(MarkupToPlainText(Texts.join(", ")));
    });

    FProgressBar = new QProgressBar;
    FProgressBar->setObjectName("TotalProgressBar");
    FProgressBar->setTextVisible(false);
    FProgressBar->setMaximumSize(40 * fontMetrics().averageCharWidth(), fontMetrics().height());
    FStage = new QLabel;

    // The bar becomes the parent of the widgets added to it, which were created without one.
    auto* Bar = new QStatusBar;
    Bar->setSizeGripEnabled(false);
    Bar->addWidget(ViewFactor);
    Bar->addWidget(FProgressBar);
    Bar->addWidget(FStage, 1);
    Bar->addPermanentWidget(RowCount);
    // More than looks: FillWhenSeen takes a hidden progress bar as the sign that no fill is
    // running.
    FProgressBar->hide();
    return Bar;
}

TTableDataBase& TFrmResultTable::Document() const
{
    // The cast holds because the constructor accepts no other kind of document.
    return *static_cast<TTableDataBase*>(VisualizationData());
}

void TFrmResultTable::PrepareClosing()
{
    // Cuts the ways by which project, document and popup menu call back into the window, and
    // detaches the grid from the table manager, which it reaches through the document.
    FLinks.clear();
    FTableGrid->OnPopupMenu = {};
    FTableGrid->SetTableManager(nullptr);
}

// --- Building the table

bool TFrmResultTable::InitializeTable()
{
    try {
        // A bad_alloc from anywhere in the build lands in the handler below, after Fill has
        // already ended its progress display.
        return Fill([this](TTableBuildProgress Progress) {
            std::optional<TLoadingNotice> Notice; // only if results must be read
            Progress.Loading = [&](double Done, const QString& Activity) {
                if (!Notice)
                    Notice.emplace(&Host().MainForm());
                return (*Notice)(Done, Activity);
            };
            // Show is a copy of the former callback, taken before the assignment; calling
            // Progress.Filling itself here would recurse without end. The notice closes as soon as
            // rows are filled, and a later reading would open a new one.
            Progress.Filling = [&, Show = Progress.Filling](int PercentDone, const QString& State) {
                Notice.reset();
                Show(PercentDone, State);
            };
            return Document().Initialize(Progress);
        });
    } catch (const std::bad_alloc&) {
        {
            // Held only in this block, for the time of the message, so that it has ended before
            // RemoveView closes the window.
            const TKeepViewsOpen Keep;
            ShowErrorMessage(TranslateText("Not enough memory for filling the table."),
                             TranslateText("Error"));
        }
        // Nothing after this call may use the window.
        Host().ViewList(ProjectManager()).RemoveView(this);
        return false;
    }
}

void TFrmResultTable::ReInitializeDisplay()
{
    // The fill may have to wait, so the loading mark and the caption are brought up to date first.
    FIsOutdated = true;
    UpdateLoading();
    UpdateCaption();
    FillWhenSeen();
}

void TFrmResultTable::SetCovered(bool IsCovered)
{
    // Acts only on the change from covered to uncovered; a repeated call with the same value does
    // nothing.
    if (std::exchange(FIsCovered, IsCovered) && !IsCovered) // not while Qt arranges the windows
        QMetaObject::invokeMethod(this, &TFrmResultTable::FillWhenSeen, Qt::QueuedConnection);
}

void TFrmResultTable::FillWhenSeen()
{
    // A covered window may simply return, because SetCovered calls again when it is uncovered. The
    // closed state is checked since calls arrive by queue and timer.
    if (IsClosed() || !FIsOutdated || FIsCovered)
        return;
    // isHidden tells whether the bar itself was hidden, whereas isVisible would also be false when
    // the whole window is not on screen.
    const bool IsFilling = !FProgressBar->isHidden(); // and handles events, if it shows a message
    if (IsFilling || ProjectManager().IsLoading() || ProjectManager().AreViewsHeld())
        QTimer::singleShot(RetryInterval, this, &TFrmResultTable::FillWhenSeen);
    else
        Fill([this](const TTableBuildProgress& Progress) { return Document().Initialize(Progress); });
}

bool TFrmResultTable::Fill(const std::function<bool(const TTableBuildProgress&)>& Build)
{
    const TKeepViewsOpen Keep;
    const TWaitCursor Wait;
    // Set during the build, so the grid counts as loading while its table changes. If the build
    // throws, the flag stays set and the half-built table is not taken as valid.
    const bool WasOutdated = std::exchange(FIsOutdated, true);
    UpdateLoading();
    TableProgress(psStarting, 0, TranslateText("Filling..."));
    // Ends the progress on every way out, exceptions included. Otherwise the bar would stay
    // visible and FillWhenSeen would retry forever.
    const auto EndProgress = qScopeGuard([this] { TableProgress(psEnding, 0, {}); });
    TTableManager& Table = Document().TableManager();
    const bool IsBuilt = Build(
        {.Filling = [this](int Percent, const QString& State) { TableProgress(psRunning, Percent, State); }});

    // The flag stays set here, so the grid keeps its loading mark. A new attempt is queued only if
    // the document is initialized.
    if (!IsBuilt && WasOutdated) { // a former table is of another step
        if (Document().IsInitialized())
            QMetaObject::invokeMethod(this, &TFrmResultTable::FillWhenSeen, Qt::QueuedConnection);
        return false;
    }
    // Also reached by a stopped build whose former table was current: that table still holds, so
    // the mark goes, while grid, caption and menus stay as they are.
    FIsOutdated = false;
    UpdateLoading();
    if (!IsBuilt)
        return false;
    FTableGrid->Initialize();
    Table.Resort();
    UpdateCaption();
    BuildMenus();
    return true;
}

void TFrmResultTable::UpdateCaption()
{
    setWindowTitle(ProjectManager().ProjectCaption() + " - " + Document().DescriptionWithSubject());
    SetViewDescription(windowTitle());
}

void TFrmResultTable::UpdateLoading()
{
    // Computed from all three reasons each time, so that the end of one, such as the loading, does
    // not remove the mark while another remains.
    FTableGrid->SetLoading(FIsOutdated || ProjectManager().IsLoading() || !ProjectManager().HasStep());
}

void TFrmResultTable::TableProgress(TProgressStage Stage, int PercentDone, const QString& Message)
{
    // While running, only the bar's value changes and Message is ignored, so "Filling..." stays
    // until the end.
    if (Stage != psRunning) {
        FStage->setText(Message);
        FProgressBar->setVisible(Stage == psStarting);
        // No events are handled during the work.
        QWidget* Bar = FStage->parentWidget();
        // Gives the shown or hidden bar its place at once; repaint then draws immediately, where
        // update would wait for the event loop.
        Bar->layout()->activate();
        Bar->repaint();
    }
    FProgressBar->setValue(PercentDone);
}

// --- Output

bool TFrmResultTable::CanPrintDisplay(TCopyDestination Destination) const
{
    return Destination == cdPrinter || Destination == cdClipBoard || Destination == cdExport;
}

TViewPrintOptions TFrmResultTable::PrintOptions() const
{
    return {.Group = psgTable, .Subject = Document().SubjectName()};
}

void TFrmResultTable::PrintDisplay(TCopyDestination Destination, const TPrintRecord& PrintRecord)
{
    const TKeepViewsOpen Keep;
    if (Destination == cdClipBoard) {
        FTableGrid->CopyToClipboard(true);
    } else if (Destination == cdExport) {
        // A single cell or row is where the user is, or what a search has found, not what he wants in a file.
        const TGridRect Selection = FTableGrid->Selection();
        // True only for a selection over several rows: top 3 and bottom 7 give true, top 3 and
        // bottom 3 give false, however many cells of that row are selected.
        FTableGrid->ExportToFile(Selection.Top != Selection.Bottom, AskExportFileName());
    } else if (Destination == cdPrinter) {
        const QString Name = Document().DescriptionWithSubject();
        QStringList Output; // what is left out comes first: a long name is cut
        for (const QString& Text : Document().LeftOut())
            Output += MarkupToPlainText(Text);
        Output += Name;
        RunPrintJob(this, Name, [&](TPrintJob& Job) {
            FTableGrid->OutputToPrinter(
                Job, ProjectManager().PrintContext().TablePageSetup(
                         {.Output = Output.join(", "), .Description = PrintRecord.ProjectDescription}));
        });
    }
}

QString TFrmResultTable::AskExportFileName()
{
    // The translated filter has a text and a pattern separated by a bar; section keeps the part
    // before it, "Text files (*.TXT)" in English.
    return AskOutputFileName(this,
                             {TranslateText("Export table"),
                              {{TranslateText("Text files (*.TXT)|*.TXT").section('|', 0, 0), "TXT"},
                               // In other text files, spreadsheets may cut decimal commas and captions apart.
                               {TranslateText("Tables for spreadsheets (*.tsv)"), "tsv"}},
                              {"dat"}},
                             Document().DescriptionWithSubject());
}

// --- Structures

TFrmTableStructures::TFrmTableStructures(TViewHost& Host, std::unique_ptr<TTableDataStructures> ADocument)
    : TFrmResultTable(Host, std::move(ADocument))
{
    // Holds because this constructor takes only documents of structures. The base class has
    // already filled the view menu, so the entry below comes last in it.
    auto* Structures = static_cast<TTableDataStructures*>(&Document());
    FCommands.Add(*FViewMenu,
                  {.Name = "mnuDisabledStructures",
                   .Text = TranslateText("Disabled structures"),
                   .IsChecked = [=] { return Structures->ShowDisabledStructures(); },
                   .Run =
                       [=, this] {
                           // Unlike the smoothing, this goes through ReInitializeDisplay, which
                           // marks the table as outdated at once, and the fill can wait until the
                           // window is seen.
                           Structures->SetShowDisabledStructures(!Structures->ShowDisabledStructures());
                           ReInitializeDisplay();
                       }});
}
