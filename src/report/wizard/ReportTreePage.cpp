/*
 * Shows a branch of report nodes as check boxes beside a list of saved selections. A selection
 * comes in as TReportFlags through Apply, which ticks the boxes; Choice turns the boxes into such
 * a value again, and ApplyToNodes copies them to the nodes. Until then, a tick lives in its tree
 * item and the nodes know nothing of it. Saving and deleting change a copy of the list, which
 * replaces the page's own once the file has been written.
 */
#include "report/wizard/ReportTreePage.h"

#include "core/program/FileTools.h"
#include "core/text/Translate.h"
#include "report/nodes/ReportInformationNode.h"
#include "report/wizard/ReportDialogs.h"
#include "widgets/MessageBoxes.h"
#include "widgets/Pictures.h"
#include "widgets/PushButtons.h"
#include "widgets/SvkComboBox.h"

#include <QCheckBox>
#include <QGroupBox>
#include <QLabel>
#include <QListWidget>
#include <QTreeWidget>

namespace {

using TResultNode = TReportInformationReportBuilderNode;

constexpr int MinPaneWidth = 256;

QIcon IconOf(int ImageId)
{
    return ImageId == imImage         ? SvkIcon("result-image")
           : ImageId == imTable       ? SvkIcon("result-table")
           : ImageId == imInformation ? SvkIcon("information")
                                      : QIcon();
}

// Item of one report node, which it refers to but does not own. Constructing it appends it to
// Parent, which then owns it. The tree gets no items of another class, which ItemsOf relies on for
// its cast.
class TNodeItem : public QTreeWidgetItem
{
public:
    TNodeItem(QTreeWidgetItem& Parent, TReportBuilderNode& ReportNode) : Node(ReportNode)
    {
        setText(0, Node.GetDescription());
        setIcon(0, IconOf(Node.GetImageId()));
        // Qt then derives a parent's box from its children, mixed included, and ticking or
        // clearing the parent passes down to them.
        setFlags(flags() | Qt::ItemIsAutoTristate);
        SetChecked(false);
        Parent.addChild(this);
    }

    // Null for a group.
    TResultNode* Result() const { return dynamic_cast<TResultNode*>(&Node); }
    // Not if it is mixed.
    bool IsChecked() const { return checkState(0) == Qt::Checked; }
    void SetChecked(bool Value) { setCheckState(0, Value ? Qt::Checked : Qt::Unchecked); }

    TReportBuilderNode& Node;
};

// Parents before their children.
std::vector<TNodeItem*> ItemsOf(QTreeWidget& Tree)
{
    std::vector<TNodeItem*> Items;
    for (QTreeWidgetItemIterator Item(&Tree); *Item; ++Item)
        Items.push_back(static_cast<TNodeItem*>(*Item));
    return Items;
}

// What shows the same in the other kind of project, 2D or 3D.
TPlotType CounterpartOf(TPlotType PlotType)
{
    // Looked up once, not followed further, and not symmetric: ptIsoAreas gives ptContourLines,
    // although ptContourLines itself gives ptDistribution. A type without an entry is returned
    // unchanged, so a second search for it fails like the first.
    constexpr std::pair<TPlotType, TPlotType> Counterparts[] = {
        {ptDeformation, ptDeformationsPlane},  {ptDeformationsPlane, ptDeformation},
        {ptDistribution, ptDistributionPlane}, {ptDistributionOpen, ptDistributionPlane},
        {ptDistributionPlane, ptDistribution}, {ptShadings, ptDistribution},
        {ptContourLines, ptDistribution},      {ptIsoAreas, ptContourLines},
        {ptSoilFill, ptFilterShading},         {ptFilterShading, ptSoilFill}};
    const auto* Found = std::ranges::find(Counterparts, PlotType, &std::pair<TPlotType, TPlotType>::first);
    return Found == std::end(Counterparts) ? PlotType : Found->second;
}

// The box that a saved item ticks; null if there is none.
TNodeItem* FindBox(const std::vector<TNodeItem*>& Boxes, const TReportItem& Item)
{
    // A set of just this item lets IsEnabledIn decide, by the rule that Apply ticks the boxes
    // with. The boxes must belong to results, as Result() is used without a check; Apply drops the
    // groups beforehand.
    TReportFlags Flags;
    Flags.AddEnabled(Item);
    const auto Found = std::ranges::find_if(Boxes, [&](const TNodeItem* Box) {
        return Box->Result()->ID() == Item.ID && Box->Result()->IsEnabledIn(Flags);
    });
    return Found == Boxes.end() ? nullptr : *Found;
}

void ClearUse(TReportBuilderNode& Node)
{
    Node.UseInReport = false;
    for (const auto& Child : Node.Children())
        ClearUse(*Child);
}

} // namespace

TReportTreePage::TReportTreePage(TReportBuilderNode& Branch, TOptions Options)
    : FBranch(Branch), FOptions(std::move(Options)), FTree(new QTreeWidget), FSets(new QListWidget),
      FMissing(new QLabel), FAdvanced(new QCheckBox(TranslateText("Advanced selection")))
{
    for (QGroupBox* Pane : {CreateSetsGroup(), CreateTreeGroup()}) {
        Pane->setMinimumWidth(MinPaneWidth);
        addWidget(Pane);
    }
    setChildrenCollapsible(false);
    setStretchFactor(1, 1);
    FAdvanced->setVisible(FOptions.HasAdvancedSelection);

    AddItems(*FTree->invisibleRootItem(), FBranch);
    FTree->expandAll();
    if (!FFlagsList.Load(FOptions.ListName, FOptions.HasAdvancedSelection))
        ShowWarningMessage(DamagedFileMessage(TReportFlagsList::GetFileName(FOptions.ListName)),
                           TranslateText("Report generator"));
    ListSets(0);
    // ListSets blocks the signals of the list, so the first set has to be applied here.
    ApplySelectedSet();
}

QGroupBox* TReportTreePage::CreateSetsGroup()
{
    FSets->setObjectName(FOptions.Sets);
    connect(FSets, &QListWidget::currentRowChanged, this, &TReportTreePage::ApplySelectedSet);
    // A click on the present set takes back the changes made since.
    connect(FSets, &QListWidget::itemClicked, this, &TReportTreePage::ApplySelectedSet);

    FMissing->setObjectName("lblMissing");
    FMissing->setWordWrap(true);

    auto* Buttons = new QHBoxLayout;
    Buttons->addStretch();
    FDelete = AddPushButton(*Buttons, FOptions.Delete, TranslateText("Delete"), [this] { DeleteSet(); });
    AddPushButton(*Buttons, FOptions.Save, TranslateText("Save"), [this] { SaveSet(); });

    auto* Group = new QGroupBox(FOptions.SetsCaption);
    auto* Layout = new QVBoxLayout(Group);
    Layout->addWidget(FSets);
    Layout->addWidget(FMissing);
    Layout->addLayout(Buttons);
    return Group;
}

QGroupBox* TReportTreePage::CreateTreeGroup()
{
    FTree->setObjectName(FOptions.Tree);
    FTree->setHeaderHidden(true);
    FTree->setItemDelegate(new TMarkupDelegate(FTree));
    FAdvanced->setObjectName(FOptions.Advanced);
    FAdvanced->setToolTip(TranslateText("Choose the plot types of each image"));
    // Not clicked(): Apply sets the box from code, and that has to rebuild the tree as well.
    connect(FAdvanced, &QCheckBox::toggled, this, &TReportTreePage::SetAdvancedSelection);

    auto* Group = new QGroupBox(FOptions.TreeCaption);
    auto* Layout = new QVBoxLayout(Group);
    Layout->addWidget(FTree);
    Layout->addWidget(FAdvanced);
    return Group;
}

// --- The tree

void TReportTreePage::AddItems(QTreeWidgetItem& Parent, TReportBuilderNode& Node)
{
    // Only groups are descended into. The children of a result are its plot types, for which
    // SetAdvancedSelection makes boxes when asked.
    for (const auto& Child : Node.Children())
        if (auto* Item = new TNodeItem(Parent, *Child); !Item->Result())
            AddItems(*Item, *Child);
}

void TReportTreePage::SetAdvancedSelection(bool IsOn)
{
    std::vector<TNodeItem*> Images = ItemsOf(*FTree);
    std::erase_if(Images,
                  [](const TNodeItem* Item) { return !Item->Result() || Item->Node.ChildCount() == 0; });
    for (TNodeItem* Image : Images) {
        // Mixed counts as used: an image with one of three plot types ticked is ticked again when
        // they are folded away. To be read before the children go, because they determine it.
        const bool WasUsed = Image->checkState(0) != Qt::Unchecked;
        if (!IsOn) {
            qDeleteAll(Image->takeChildren());
            Image->SetChecked(WasUsed);
            continue;
        }
        for (const auto& Child : Image->Node.Children()) {
            auto* Item = new TNodeItem(*Image, *Child);
            // Turning the option on keeps the choice as it was: of a used image, only the plot
            // type that it stands for itself is ticked.
            Item->SetChecked(WasUsed && Item->Result()->PlotType() == Image->Result()->PlotType());
        }
        Image->setExpanded(true);
    }
}

void TReportTreePage::ApplyToNodes() const
{
    // Plot types without a box at present would otherwise keep the use of an earlier call. A mixed
    // image ends up unused itself, while its ticked plot types are used.
    ClearUse(FBranch);
    for (TNodeItem* Item : ItemsOf(*FTree))
        Item->Node.UseInReport = Item->IsChecked();
}

// --- Saved selections

void TReportTreePage::ListSets(int Selected)
{
    // Otherwise clear() and setCurrentRow() would trigger ApplySelectedSet, which would overwrite
    // the ticks that the caller may want to keep.
    const QSignalBlocker Silent(FSets);
    FSets->clear();
    for (int Index = 0; Index < FFlagsList.Count(); ++Index)
        FSets->addItem(FFlagsList.GetReportFlags(Index).Description);
    // After the last of five sets is deleted, row 4 is asked for, and min(4, 3) selects the new
    // last one.
    FSets->setCurrentRow(std::min(Selected, FSets->count() - 1));
    FDelete->setEnabled(!FFlagsList.GetReportFlags(FSets->currentRow()).ReadOnly);
}

void TReportTreePage::ApplySelectedSet()
{
    if (FSets->currentRow() < 0)
        return;
    const TReportFlags& Flags = FFlagsList.GetReportFlags(FSets->currentRow());
    FDelete->setEnabled(!Flags.ReadOnly);
    Apply(Flags);
}

void TReportTreePage::Apply(const TReportFlags& Flags)
{
    // Has to come first: if the box changes, SetAdvancedSelection adds or deletes items, and
    // pointers collected before would be incomplete or dangle.
    FAdvanced->setChecked(FOptions.HasAdvancedSelection && Flags.AdvancedSelection);
    std::vector<TNodeItem*> Boxes = ItemsOf(*FTree);
    std::erase_if(Boxes, [](const TNodeItem* Item) { return !Item->Result() || Item->childCount() > 0; });
    for (TNodeItem* Box : Boxes)
        Box->SetChecked(Box->Result()->IsEnabledIn(Flags));

    // An item that no box takes is tried with its counterpart, so ptDeformation may tick the box
    // of ptDeformationsPlane. This runs after the loop above, which sets each box and would clear
    // such a tick again.
    int Missing = 0;
    for (TReportItem Item : Flags.Enabled()) {
        if (FindBox(Boxes, Item))
            continue;
        Item.PlotType = CounterpartOf(Item.PlotType);
        if (TNodeItem* Counterpart = FindBox(Boxes, Item))
            Counterpart->SetChecked(true);
        else
            ++Missing;
    }
    FMissing->setText(TranslateFormat("Items of this set that this project lacks: %d", Missing));
    FMissing->setVisible(Missing > 0);
}

TReportFlags TReportTreePage::Choice() const
{
    const TReportFlags& Set = FFlagsList.GetReportFlags(FSets->currentRow());
    TReportFlags Flags;
    Flags.Description = Set.Description;
    Flags.UnknownEnabled = Set.UnknownEnabled; // "All" has what is new, too
    Flags.AdvancedSelection = FAdvanced->isChecked();
    for (const TNodeItem* Item : ItemsOf(*FTree)) {
        // A result that has children and is not fully ticked is noted in neither list; its plot
        // types are, one by one.
        if (Item->Result() && Item->IsChecked())
            Flags.AddEnabled(Item->Result()->Item());
        else if (Item->Result() && Item->childCount() == 0)
            Flags.AddDisabled(Item->Result()->Item());
    }
    return Flags;
}

void TReportTreePage::Choose(const TReportFlags& Choice)
{
    const auto Sets = FSets->findItems(Choice.Description, Qt::MatchExactly);
    // row() is evaluated before ListSets clears the list and deletes its items. An unknown name
    // selects the first set.
    ListSets(Sets.isEmpty() ? 0 : FSets->row(Sets[0]));
    // Not ApplySelectedSet: the choice may differ from the set whose name it bears.
    Apply(Choice);
}

void TReportTreePage::SaveSet()
{
    TReportFlagsSaveDialog Dialog(this);
    if (!Dialog.Execute())
        return;
    TReportFlags Flags = Choice();
    Flags.Description = Dialog.Description();
    Flags.UnknownEnabled = Dialog.UnknownEnabled();
    TReportFlagsList List = FFlagsList;
    List.Add(std::move(Flags));
    if (Store(std::move(List))) {
        ListSets(FFlagsList.Count() - 1);
        // The new set was made from the ticks, so nothing of it can be lacking.
        FMissing->hide();
    }
}

void TReportTreePage::DeleteSet()
{
    const int Row = FSets->currentRow();
    if (!AskYesNo(TranslateFormat("Delete the set \"%s\"?", FSets->currentItem()->text()),
                  TranslateText("Report generator")))
        return;
    TReportFlagsList List = FFlagsList;
    List.Delete(Row);
    if (Store(std::move(List))) {
        ListSets(Row);
        ApplySelectedSet();
    }
}

bool TReportTreePage::Store(TReportFlagsList List)
{
    try {
        List.Save(FOptions.ListName);
    } catch (const EReportFile& Error) {
        ShowErrorMessage(Error.Message(), TranslateText("Report generator"));
        return false;
    }
    FFlagsList = std::move(List);
    return true;
}
