#include "app/ProjectManagerDialog.h"

#include "app/ProjectManagerList.h"
#include "core/text/Translate.h"
#include "tableviews/InformationWindows.h"
#include "widgets/FormPosition.h"
#include "windows/ViewArea.h"
#include "windows/ViewFactory.h"
#include "windows/ViewHost.h"

#include <QDialogButtonBox>
#include <QMainWindow>
#include <QMenu>
#include <QPushButton>
#include <QTreeWidget>
#include <QVBoxLayout>

namespace {

QString TextOf(const TOutputProjectManager& Project)
{
    QString Text = Project.Caption();
    if (Project.ProjectDir().IsWorkingCopy())
        Text += ' ' + TranslateText("<Working copy>");
    Text += " - " + CaptionOf(Project.CallType());
    const QString Step = Project.GetPhaseStepDescription();
    return Step.isEmpty() ? Text : Text + ", " + Step;
}

} // namespace

TFrmOutputProjectManagerDialog::TFrmOutputProjectManagerDialog(TViewHost& Host,
                                                               TProjectManagerList& ProjectManagerList)
    : QDialog(&Host.MainForm()), FHost(Host), FProjectManagerList(ProjectManagerList), FTree(new QTreeWidget)
{
    setWindowTitle(TranslateText("Project manager"));
    FTree->setObjectName("trvProjectTree");
    FTree->setHeaderHidden(true);
    FTree->setExpandsOnDoubleClick(false);
    connect(FTree, &QTreeWidget::itemActivated, this, &TFrmOutputProjectManagerDialog::ShowCurrentView);
    CreateMenu();
    connect(&Host.ViewArea(), &TViewArea::TitlesChanged, this, &TFrmOutputProjectManagerDialog::OnUpdate);

    auto* Buttons = new QDialogButtonBox;
    QPushButton* Close = Buttons->addButton(TranslateText("&Close"), QDialogButtonBox::RejectRole);
    Close->setObjectName("btnClose");
    Close->setAutoDefault(false); // Enter shows the current view
    connect(Buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
    auto* Layout = new QVBoxLayout(this);
    Layout->addWidget(FTree);
    Layout->addWidget(Buttons);
    SetStartSize(*this, 84, 20);
    RestoreFormPosition(*this);
}

void TFrmOutputProjectManagerDialog::CreateMenu()
{
    const auto HasRow = [this] { return CurrentRow().Project != nullptr; };
    const auto IsViewRow = [this] { return CurrentRow().View != nullptr; };
    const auto IsProjectRow = [=] { return HasRow() && !IsViewRow(); };

    auto* Menu = new QMenu(this);
    Menu->setObjectName("ProjectPopupMenu");
    FCommands.Add(*Menu,
                  {.Name = "mnuOpenModelView",
                   .Text = TranslateText("Open model view"),
                   .IsVisible = HasRow,
                   .Run = [this] { FHost.ViewFactory().AddModelView(CurrentRow().Project->Manager); }});
    Menu->addSeparator();
    FCommands.Add(*Menu, {.Name = "mnuCloseProject",
                          .Text = TranslateText("Close project"),
                          .IsVisible = IsProjectRow,
                          .Run = [this] { FProjectManagerList.Close(*CurrentRow().Project); }});
    FCommands.Add(*Menu, {.Name = "mnuCloseAllWindows",
                          .Text = TranslateText("Close all windows"),
                          .IsVisible = IsProjectRow,
                          .Run = [this] { CurrentRow().Project->Views.CloseAllViews(); }});
    FCommands.Add(*Menu, {.Name = "mnuCloseView",
                          .Text = TranslateText("Close window"),
                          .IsVisible = IsViewRow,
                          .Run = [this] { CurrentRow().Project->Views.Close(CurrentRow().View); }});
    Menu->addSeparator();
    const auto AddInformation = [&](const char* Name, const QString& Text,
                                    void (*Show)(TOutputProjectManager&, QWidget*)) {
        FCommands.Add(*Menu, {.Name = Name, .Text = Text, .IsVisible = HasRow, .Run = [this, Show] {
                                  Show(CurrentRow().Project->Manager, parentWidget());
                              }});
    };
    AddInformation("mnuProjectInformation", TranslateText("General project information"),
                   ShowGeneralInformation);
    AddInformation("mnuProjectLoads", TranslateText("Load information"), ShowLoadInformation);
    AddInformation("mnuMaterialInformation", TranslateText("Material information"),
                   [](TOutputProjectManager& Project, QWidget* Owner) {
                       ShowMaterialInformation(Project, TMaterialWindowKind::SideBySide, Owner);
                   });
    AddInformation("mnuProjectCalculation", TranslateText("Calculation information"),
                   ShowCalculationInformation);

    connect(FTree, &QTreeWidget::currentItemChanged, this, [this] { FCommands.Update(); });
    FTree->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(FTree, &QWidget::customContextMenuRequested, this, [this, Menu](const QPoint& Position) {
        if (QTreeWidgetItem* Item = FTree->itemAt(Position)) {
            FTree->setCurrentItem(Item);
            Menu->popup(FTree->viewport()->mapToGlobal(Position));
        }
    });
}

void TFrmOutputProjectManagerDialog::OnUpdate()
{
    const TRow Current = CurrentRow();
    FTree->clear();
    FRows.clear();
    const auto AddRow = [&](QTreeWidgetItem* Item, const TRow& Row, const QString& Text) {
        Item->setText(0, Text);
        Item->setIcon(0, ProjectIcon(Row.Project->Manager));
        Item->setData(0, Qt::UserRole, int(FRows.size()));
        FRows.push_back(Row);
        if (Row == Current)
            FTree->setCurrentItem(Item);
        return Item;
    };
    for (const auto& Project : FProjectManagerList) {
        QTreeWidgetItem* Parent =
            AddRow(new QTreeWidgetItem(FTree), {Project.get()}, TextOf(Project->Manager));
        for (TFrmMDIViewBase* View : Project->Views.Views())
            AddRow(new QTreeWidgetItem(Parent), {Project.get(), View}, View->parentWidget()->windowTitle());
    }
    FTree->expandAll();
    FCommands.Update();
}

TFrmOutputProjectManagerDialog::TRow TFrmOutputProjectManagerDialog::CurrentRow() const
{
    const QTreeWidgetItem* Item = FTree->currentItem();
    return Item ? FRows.at(Item->data(0, Qt::UserRole).toInt()) : TRow();
}

void TFrmOutputProjectManagerDialog::ShowCurrentView()
{
    const auto [Project, View] = CurrentRow();
    if (TFrmMDIViewBase* Shown = View || !Project ? View : Project->Views.GetViews(0))
        FHost.ViewArea().ActivateView(*Shown);
}

void TFrmOutputProjectManagerDialog::hideEvent(QHideEvent* Event)
{
    SaveFormPosition(*this);
    QDialog::hideEvent(Event);
}
