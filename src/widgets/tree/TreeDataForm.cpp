#include "widgets/tree/TreeDataForm.h"

#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "widgets/FormPosition.h"
#include "widgets/ModalDialog.h"
#include "widgets/PushButtons.h"
#include "widgets/print/Printing.h"
#include "widgets/print/TablePrintDialog.h"
#include "widgets/tree/InfoTree.h"

#include <QApplication>
#include <QBoxLayout>
#include <QClipboard>
#include <QPushButton>

#include <numeric>

TTreeDataForm::TTreeDataForm(QWidget* Owner, std::unique_ptr<TRootTreeNodeInfo> Root,
                             TMulticastEvent<>& OnProjectClosing)
    : QDialog(Owner), FTree(new TInfoTree),
      FProjectClosing(OnProjectClosing.AddHandler([this] { CloseWithDialogs(*this); }))
{
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowFlag(Qt::WindowMaximizeButtonHint);
    setWindowTitle(Root->Title());
    const std::vector<int> Widths = Root->ResizeColums(0, logicalDpiX() / 96.0);
    FTree->setObjectName("TreeMain");
    FTree->SetRoot(std::move(Root));

    auto* Buttons = new QHBoxLayout;
    auto* Layout = new QVBoxLayout(this);
    Layout->addWidget(FTree);
    Layout->addLayout(Buttons);
    Buttons->addStretch();
    AddPushButton(*Buttons, "btnCopy", TranslateText("Copy"), [this] { Copy(); });
    AddPushButton(*Buttons, "btnPrint", TranslateText("Print"), [this] { Print(); });
    AddPushButton(*Buttons, "btnClose", TranslateText("Close"), [this] { accept(); })->setDefault(true);

    // Wide enough for all columns, the margins and a scroll bar, also when a narrower tree stored its size.
    const int Needed = std::reduce(Widths.begin(), Widths.end()) + 64;
    resize(std::max(646, Needed), 448);
    RestoreFormPosition(*this);
    if (!isMaximized())
        resize(std::max(width(), Needed), height());
}

TTreeDataForm::~TTreeDataForm()
{
    SaveFormPosition(*this);
}

void TTreeDataForm::Copy() const
{
    QApplication::clipboard()->setText(FTree->Root()->ToString(MarkupToPlainText));
}

void TTreeDataForm::Print()
{
    const TRootTreeNodeInfo& Root = *FTree->Root();
    if (const auto Choice = AskTablePrintOptions(*this, Root.PrintContext().Description))
        RunPrintJob(this, Root.Title(), [&](TPrintJob& Job) { Root.OutputToPrinter(Job, Choice->Page); });
}
