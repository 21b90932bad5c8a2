/*
 * Puts an information tree in a window of its own and passes its contents to the clipboard or the
 * printer. The tree widget owns the data; Copy and Print read it back from there through Root().
 * The window ends by its buttons or by the project's closing event, and its destructor saves the
 * position that the constructor restores.
 */
#include "widgets/tree/TreeDataForm.h"

#include "core/text/CellText.h"
#include "core/text/Translate.h"
#include "widgets/Clipboard.h"
#include "widgets/FormPosition.h"
#include "widgets/ModalDialog.h"
#include "widgets/PushButtons.h"
#include "widgets/print/Printing.h"
#include "widgets/print/TablePrintDialog.h"
#include "widgets/tree/InfoTree.h"

#include <QBoxLayout>
#include <QPushButton>

TTreeDataForm::TTreeDataForm(QWidget* Owner, std::unique_ptr<TRootTreeNodeInfo> Root,
                             TMulticastEvent<>& OnProjectClosing)
    : QDialog(Owner), FTree(new TInfoTree),
      FProjectClosing(OnProjectClosing.AddHandler([this] { CloseWithDialogs(*this); }))
{
    // The window must therefore be created with new.
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowFlag(Qt::WindowMaximizeButtonHint);
    // Read before Root is moved into the tree below; Root must not be null.
    setWindowTitle(Root->Title());
    FTree->setObjectName("TreeMain");
    FTree->SetRoot(std::move(Root));
    // Makes the tree's size hint follow its viewportSizeHint.
    FTree->setSizeAdjustPolicy(QAbstractScrollArea::AdjustToContents);

    auto* Buttons = new QHBoxLayout;
    auto* Layout = new QVBoxLayout(this);
    Layout->addWidget(FTree);
    Layout->addLayout(Buttons);
    Buttons->addStretch();
    AddPushButton(*Buttons, "btnCopy", TranslateText("Copy"), [this] { Copy(); });
    AddPushButton(*Buttons, "btnPrint", TranslateText("Print"), [this] { Print(); });
    AddPushButton(*Buttons, "btnClose", TranslateText("Close"), [this] { accept(); })->setDefault(true);

    SetStartSize(*this, 70, 10);
    RestoreFormPlace(*this);
}

TTreeDataForm::~TTreeDataForm()
{
    SaveFormPosition(*this);
}

void TTreeDataForm::Copy() const
{
    // Spreadsheets cut lines at their tabs only if all lines have as many.
    QStringList Lines = FTree->Root()->ToString(MarkupToCellText).split("\r\n");
    // Finds the largest number of tabs, then fills up the others. Lines with 1, 3, 0 and 0 tabs
    // get 2, 0 and 3 more, and the last line gets none.
    qsizetype Tabs = 0;
    for (const QString& Line : Lines)
        Tabs = std::max(Tabs, Line.count(u'\t'));
    // If the text ends with a line break, the last line is empty, and tabs there would add a row
    // of blank cells.
    for (QString& Line : Lines)
        if (&Line != &Lines.back())
            Line += QString(Tabs - Line.count(u'\t'), u'\t');
    PutOnClipboard(Lines.join("\r\n"));
}

void TTreeDataForm::Print()
{
    const TRootTreeNodeInfo& Root = *FTree->Root();
    auto Choice = AskTablePrintOptions(*this, Root.PrintContext().Description);
    if (!Choice)
        return;
    // Calling an empty std::function would throw, so without a caption the chosen page options
    // stay as they are.
    if (ProjectCaption)
        Choice->Page.Project = ProjectCaption();
    // The lambda holds references to locals and may only be called while Print is running.
    RunPrintJob(this, Root.Title(), [&](TPrintJob& Job) { Root.OutputToPrinter(Job, Choice->Page); });
}
