// The pages of TfrmReportGen.

#include "core/text/Translate.h"
#include "project/LastChoices.h"
#include "project/OutputProjectManager.h"
#include "report/nodes/ViewNodes.h"
#include "report/wizard/ReportTreePage.h"
#include "report/wizard/ReportWizard.h"
#include "widgets/PushButtons.h"
#include "windows/steps/SelectSteps.h"
#include "windows/storedviews/StoredViewsForm.h"

#include <QCheckBox>
#include <QFileDialog>
#include <QFormLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QProgressBar>
#include <QRadioButton>
#include <QStackedWidget>

namespace {

// The arguments after the name go to the control's own constructor, so without them it starts
// empty and without a parent. The layout that takes it in gives it its owner.
template <typename TControl, typename... TArgs> TControl* Named(const char* Name, TArgs&&... Args)
{
    auto* Control = new TControl(std::forward<TArgs>(Args)...);
    Control->setObjectName(Name);
    return Control;
}

// A list whose items get check boxes, above the buttons that set them all.
QGroupBox* CheckListPage(const QString& Caption, QListWidget* List, const char* ClearName,
                         const char* AllName, QCheckBox* Option = nullptr)
{
    // Captures the pointer by value, so the copies held by the two buttons stay usable after this
    // function has returned.
    const auto CheckAll = [List](Qt::CheckState State) {
        for (int Row = 0; Row < List->count(); ++Row)
            List->item(Row)->setCheckState(State);
    };
    // A list item shows a check box only once it has a check state. The caller must therefore fill
    // the list before this call; an item added later would have none.
    CheckAll(Qt::Unchecked);
    List->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);

    auto* Buttons = new QHBoxLayout;
    if (Option)
        Buttons->addWidget(Option);
    Buttons->addStretch();
    AddPushButton(*Buttons, ClearName, TranslateText("&Clear"), [=] { CheckAll(Qt::Unchecked); });
    AddPushButton(*Buttons, AllName, TranslateText("&All"), [=] { CheckAll(Qt::Checked); });

    auto* Group = new QGroupBox(Caption);
    auto* Layout = new QVBoxLayout(Group);
    Layout->addWidget(List);
    Layout->addLayout(Buttons);
    return Group;
}

// KeepChoices fills this from the controls and RecallChoices puts it back into them. Phases, views
// and charts are kept by identity rather than by row, as the rows may differ the next time.
struct TReportChoices
{
    QString Directory{}; // empty: beside the project
    bool IsDocument = false;
    std::set<int> Phases{}; // IDs
    std::array<TReportFlags, 3> Trees{};
    // By key: windows that show the same, such as the whole and a detail, share one.
    QMap<QByteArray, QList<bool>> Views{};
    QList<QByteArray> Curves{}; // items: the names have numbers of nodes
    bool HasCurveTables = true;
};

// Both the first text of the directory field and what KeepChoices compares that field with. For a
// project file in C:\Work this gives C:\Work\Report.
QString UsualDirectory(const TOutputProjectManager& Project)
{
    const QDir Home = QFileInfo(Project.HomeProjectFileName()).absoluteDir();
    return QDir::toNativeSeparators(Home.filePath("Report"));
}

// An open window is stored anew each time, and its name has the present step.
QByteArray KeyOf(const TReportBuilderNode& Node, const TOutputProjectManager& Project)
{
    // The cast is unchecked, so the node must be a child of SavedViewsRoot.
    const TStoredView& View = static_cast<const TStoredViewReportBuilderNode&>(Node).StoredView;
    // For an open window the text of the present phase and step is cut out of the description, so
    // the key stays the same when the user moves to another step. A stored view is recognised by
    // its whole content.
    return View.Temporary() ? QString(View.Description()).remove(Project.GetPhaseStepDescription()).toUtf8()
                            : View.Xml();
}

} // namespace

QWidget* TfrmReportGen::CreateSetupPage()
{
    FDirectory = Named<QLineEdit>("edtDir", UsualDirectory(FProjectManager));
    auto* Caption = new QLabel(TranslateText("Directory"));
    Caption->setBuddy(FDirectory);
    auto* Row = new QHBoxLayout;
    Row->addWidget(FDirectory, 1);
    AddPushButton(*Row, "btnSelectDir", "...", [this] {
        SelectDirectory();
    })->setFixedWidth(2 * fontMetrics().height());

    auto* Files = Named<QRadioButton>("rbSeparateFiles", TranslateText("Separate data files"));
    Files->setChecked(true);
    FDocumentMode = Named<QRadioButton>("rbDocument", TranslateText("RTF, PDF or HTML document"));
    // RecallChoices looks at this enabled state too, so a document choice kept from before cannot
    // select the mode without the program.
    if (FReportGenApplication.isEmpty()) {
        FDocumentMode->setEnabled(false);
        FDocumentMode->setToolTip(TranslateText("Needs the program ReportGenerator, which is not installed"));
    }
    auto* Type = Named<QGroupBox>("rgExportType", TranslateText("Export type"));
    auto* Choices = new QVBoxLayout(Type);
    // The layout gives both buttons the same parent, which makes them exclude each other: checking
    // one unchecks the other.
    Choices->addWidget(Files);
    Choices->addWidget(FDocumentMode);

    auto* Page = new QWidget;
    auto* Layout = new QVBoxLayout(Page);
    Layout->setContentsMargins({});
    Layout->addWidget(Caption);
    Layout->addLayout(Row);
    Layout->addSpacing(fontMetrics().height() / 2);
    Layout->addWidget(Type);
    Layout->addStretch();
    return Page;
}

void TfrmReportGen::SelectDirectory()
{
    // The proposed folder does not exist yet.
    QFileInfo Start(QDir::cleanPath(QDir(FDirectory->text()).absolutePath()));
    // Climbs to the nearest folder that exists. With only /work present, /work/dam/Report becomes
    // /work/dam and then /work. The second test ends the climb at a root, whose path is itself,
    // even if that root is not available.
    while (!Start.isDir() && Start.path() != Start.filePath())
        Start = QFileInfo(Start.path());
    const QString Folder = QFileDialog::getExistingDirectory(
        this, TranslateText("Select target directory for the report files."), Start.filePath());
    // A cancelled dialog returns an empty string, and the field then keeps its text.
    if (!Folder.isEmpty())
        FDirectory->setText(QDir::toNativeSeparators(Folder));
}

QWidget* TfrmReportGen::CreatePhasesPage()
{
    FFrameSelectSteps = Named<TFrameSelectSteps>("FrameSelectSteps");
    FFrameSelectSteps->SetShowSteps(false);
    FFrameSelectSteps->LoadList(FProjectManager.PhaseList(), nullptr, nullptr, FProjectManager.ProjectDir());
    auto* Group = new QGroupBox(TranslateText("Select phases"));
    (new QVBoxLayout(Group))->addWidget(FFrameSelectSteps);
    return Group;
}

// Unlike the other page functions, this one adds its pages to FPages itself, so FPages must exist
// by now and the call must come at their place in the page order.
void TfrmReportGen::CreateTreePages()
{
    // The order is that of tsInput, tsModel and tsStructures. It is also the order of
    // TReportChoices::Trees, which KeepChoices and RecallChoices match with these pages by index
    // alone.
    FTreePages = {new TReportTreePage(*FRootNode->InputRoot,
                                      {TranslateText("General information sets"),
                                       TranslateText("General information"), "GeneralInformationFlagsReport",
                                       false, "TreeInput", "lbGISet", "btnDeleteGISet", "btnSaveGISet"}),
                  new TReportTreePage(*FRootNode->ModelRoot,
                                      {TranslateText("Model view sets"), TranslateText("Model views"),
                                       "ModelFlagsReport", true, "TreeModel", "lbModelViewSet",
                                       "btnDeleteModelSet", "btnModelSetSave", "btnAdvancedSelectionModel"}),
                  new TReportTreePage(*FRootNode->StructuresRoot,
                                      {TranslateText("Structure view sets"), TranslateText("Structure views"),
                                       "StructureFlagsReport", true, "TreeStructure", "lbStructureViewSet",
                                       "btnDeleteStructureSet", "btnStructureSetSave",
                                       "btnAdvancedSelectionStructure"})};
    for (TReportTreePage* Page : FTreePages)
        FPages->addWidget(Page);
}

QWidget* TfrmReportGen::CreateSavedViewsPage()
{
    FViews = Named<QListWidget>("clbSelectViews");
    FViews->setIconSize({24, 24});
    FViews->setAlternatingRowColors(true);
    // Without stored views there may be no root. The list then stays empty, and the later loops
    // over its rows never reach the null root. Otherwise row N must remain child N of the root,
    // because ApplyToNodes, KeepChoices and RecallChoices go from row to node by number; sorting
    // the list would break that.
    if (FRootNode->SavedViewsRoot)
        for (const auto& Node : FRootNode->SavedViewsRoot->Children())
            AddStoredViewItem(*FViews, static_cast<TStoredViewReportBuilderNode&>(*Node).StoredView,
                              FProjectManager.PhaseList());
    return CheckListPage(TranslateText("Select views"), FViews, "btnSelectViewsClear", "btnSelectViewAll");
}

QWidget* TfrmReportGen::CreateCurvesPage()
{
    FCurves = Named<QListWidget>("clbCurves");
    // The same pairing of row and child holds here, also with a null root when there are no
    // charts.
    if (FRootNode->CurvesRoot)
        for (const auto& Node : FRootNode->CurvesRoot->Children())
            FCurves->addItem(Node->GetDescription());
    FCurveTables = Named<QCheckBox>("cbCurveTables", TranslateText("Include tables"));
    FCurveTables->setChecked(true);
    return CheckListPage(TranslateText("Charts"), FCurves, "btnClearAllCurves", "btnSelectAllCurves",
                         FCurveTables);
}

QWidget* TfrmReportGen::CreateExportPage()
{
    auto* Totals = new QGroupBox(TranslateText("Export"));
    auto* Numbers = new QFormLayout(Totals);
    Numbers->addRow(TranslateText("Phases"), FNrPhases = Named<QLabel>("lblNrPhases"));
    Numbers->addRow(TranslateText("Number of rows"), FNrRows = Named<QLabel>("lblNrRows"));
    Numbers->addRow(TranslateText("Number of images"), FNrImages = Named<QLabel>("lblNrImages"));

    FProgressPanel = Named<QGroupBox>("pnlProgress", TranslateText("Progress"));
    auto* ToGo = new QFormLayout(FProgressPanel);
    ToGo->addRow(TranslateText("Rows to go"), FRowsToGo = Named<QLabel>("lblRowsToGo"));
    ToGo->addRow(TranslateText("Images to go"), FImagesToGo = Named<QLabel>("lblImagesToGo"));
    ToGo->addRow(FProgress = Named<QProgressBar>("Progress"));

    auto* Page = new QWidget;
    auto* Layout = new QVBoxLayout(Page);
    Layout->setContentsMargins({});
    Layout->addWidget(Totals);
    Layout->addWidget(FProgressPanel);
    Layout->addStretch();
    // A child hidden explicitly stays hidden when its page is shown, until it is itself made
    // visible.
    FProgressPanel->hide();
    return Page;
}

// Carries the state of the controls over to the node tree and FSelectedSteps. Unchecked rows are
// written as well, so that nothing ticked in an earlier pass stays in the report.
void TfrmReportGen::ApplyToNodes()
{
    for (const TReportTreePage* Page : FTreePages)
        Page->ApplyToNodes();
    for (int Row = 0; Row < FViews->count(); ++Row)
        FRootNode->SavedViewsRoot->GetChild(Row).UseInReport = FViews->item(Row)->checkState() == Qt::Checked;
    for (int Row = 0; Row < FCurves->count(); ++Row) {
        auto& Chart = static_cast<TCurveReportBuilderNode&>(FRootNode->CurvesRoot->GetChild(Row));
        Chart.UseInReport = FCurves->item(Row)->checkState() == Qt::Checked;
        // One check box serves the whole page, so each chart gets the same value.
        Chart.IncludingTable = FCurveTables->isChecked();
    }
    FSelectedSteps = FFrameSelectSteps->GetSelectedStep();
}

void TfrmReportGen::KeepChoices() const
{
    TReportChoices Choices;
    // The usual folder is kept as empty. The comparison is of plain text, so the same folder
    // written differently counts as the user's own.
    if (FDirectory->text() != UsualDirectory(FProjectManager))
        Choices.Directory = FDirectory->text();
    Choices.IsDocument = FDocumentMode->isChecked();
    for (const TPhaseTreeModel::TPhaseRow& Phase : FFrameSelectSteps->Model().Phases())
        if (Phase.IsChecked)
            Choices.Phases.insert(Phase.ID);
    std::ranges::transform(FTreePages, Choices.Trees.begin(), &TReportTreePage::Choice);
    // Reads the keys that RecallChoices put on the items, so that must have run before. Rows with
    // the same key append their ticks in row order: a ticked and an unticked one give [true,
    // false].
    for (int Row = 0; Row < FViews->count(); ++Row)
        Choices.Views[FViews->item(Row)->data(Qt::UserRole).toByteArray()] +=
            FViews->item(Row)->checkState() == Qt::Checked;
    const TModelPlaces Places = FProjectManager.Places();
    // A chart is kept as an item made with the present places, not as its row number or its name.
    for (int Row = 0; Row < FCurves->count(); ++Row)
        if (FCurves->item(Row)->checkState() == Qt::Checked)
            Choices.Curves += static_cast<TCurveReportBuilderNode&>(FRootNode->CurvesRoot->GetChild(Row))
                                  .Graph.ToItem(Places);
    Choices.HasCurveTables = FCurveTables->isChecked();
    FProjectManager.LastChoices().Of<TReportChoices>() = std::move(Choices);
}

void TfrmReportGen::RecallChoices()
{
    const TReportChoices& Choices = FProjectManager.LastChoices().Of<TReportChoices>();
    if (!Choices.Directory.isEmpty())
        FDirectory->setText(Choices.Directory);
    // Passing false changes nothing in a new wizard, where the button for separate files is
    // already checked.
    FDocumentMode->setChecked(Choices.IsDocument && FDocumentMode->isEnabled());
    // Goes by ID, so a kept phase that no longer exists is ignored and a new one starts unchecked.
    FFrameSelectSteps->Model().CheckRows([&](const TPhaseTreeModel::TPhaseRow& Phase, const TStepData*) {
        return Choices.Phases.contains(Phase.ID);
    });
    for (std::size_t Index = 0; Index < FTreePages.size(); ++Index)
        FTreePages[Index]->Choose(Choices.Trees[Index]);
    // Gathers the rows of each key in row order, the order in which KeepChoices stored their
    // ticks.
    QMap<QByteArray, QList<QListWidgetItem*>> Views;
    for (int Row = 0; Row < FViews->count(); ++Row) {
        const QByteArray Key = KeyOf(FRootNode->SavedViewsRoot->GetChild(Row), FProjectManager);
        FViews->item(Row)->setData(Qt::UserRole, Key); // a report may end at another step
        Views[Key] += FViews->item(Row);
    }
    // With as many rows as ticks, or more, they pair by position: [true] for two rows ticks the
    // first, as a missing tick reads as false. With fewer rows it is unknown which one went, so a
    // single true ticks all that remain: [false, true] for one row ticks it.
    for (const auto& [Key, Same] : Views.asKeyValueRange()) {
        const QList<bool> Ticks = Choices.Views.value(Key);
        for (int Index = 0; Index < Same.size(); ++Index)
            if (Ticks.size() > Same.size() ? Ticks.contains(true) : Ticks.value(Index)) // one may have closed
                Same[Index]->setCheckState(Qt::Checked);
    }
    // Turns the kept items back into charts and takes their names under the present node numbers,
    // which can then be compared with the texts in the list. A chart no longer listed matches no
    // row and drops out.
    const TModelPlaces Places = FProjectManager.Places();
    QStringList Charts;
    for (const QByteArray& Chosen : Choices.Curves)
        Charts += TGraph::FromItem(Chosen, Places).Name(Places.Model());
    for (int Row = 0; Row < FCurves->count(); ++Row)
        if (Charts.contains(FCurves->item(Row)->text()))
            FCurves->item(Row)->setCheckState(Qt::Checked);
    FCurveTables->setChecked(Choices.HasCurveTables);
}
