/*
 * Lets the user narrow a material list to one set type, group it and pick sets, and finds the pick
 * again after the list was read anew. FillSetTypes turns the list into set types, ApplySetType
 * fills the tree for the current one and ApplyGroupOrder only regroups it. Clear saves the choice
 * as IDs and names, which stay valid when the sets are destroyed, and Refill runs the first two
 * steps again before it looks for the wanted set.
 */
#include "matviews/windows/MaterialSelection.h"

#include "core/text/Translate.h"
#include "materials/soil/SoilMaterial.h"
#include "widgets/SvkComboBox.h"

#include <QFormLayout>

namespace {
// Compared untranslated with MaterialGroupName, so the spelling must match it. Their order is that
// of the combo box.
constexpr const char* SetTypes[] = {
    "Soil and interfaces", "Plates",         "Geogrids", "Beams",  "Embedded pile row",
    "Embedded piles",      "Ground anchors", "Anchors",  "Springs"};
}

TfrmMaterialSelection::TfrmMaterialSelection(const TSvkMaterialList& Materials, QWidget* Parent)
    : QWidget(Parent), FMaterials(Materials), FSetType(new TSvkComboBox(this)),
      FGroupOrder(new TSvkComboBox(this)), FMaterialsTree(new TMaterialsTree(Materials, this))
{
    FSetType->setObjectName("cbSetType");
    FGroupOrder->setObjectName("cbGroupOrder");
    FMaterialsTree->setSelectionMode(QAbstractItemView::ExtendedSelection);
    for (const char* Order : GroupingOrderTexts)
        FGroupOrder->addItem(TranslateText(Order));

    auto* Choices = new QFormLayout;
    Choices->addRow(TranslateText("Set type"), FSetType);
    Choices->addRow(TranslateText("Group order"), FGroupOrder);
    auto* Layout = new QVBoxLayout(this);
    Layout->setContentsMargins({});
    Layout->addLayout(Choices);
    Layout->addWidget(FMaterialsTree);

    FillSetTypes();
    if (!FClasses.empty() && FClasses.front() == &TMatSoil::StaticClass())
        FGroupingOrder = goNone;
    ApplySetType();

    connect(FSetType, &QComboBox::currentIndexChanged, this, &TfrmMaterialSelection::ApplySetType);
    connect(FGroupOrder, &QComboBox::currentIndexChanged, this, &TfrmMaterialSelection::ApplyGroupOrder);
    connect(FMaterialsTree->selectionModel(), &QItemSelectionModel::currentChanged, this,
            &TfrmMaterialSelection::MaterialSelectionUpdate);
}

// Keeps the chosen type if the list still has it.
void TfrmMaterialSelection::FillSetTypes()
{
    // Clearing the box and adding its first item change the current index, which would run
    // ApplySetType while FClasses is still being built.
    const QSignalBlocker Blocker(FSetType);
    const QString Chosen = FSetType->currentText();
    FSetType->clear();
    FClasses.clear();
    const auto Sets = MaterialsOfType<TSvkMaterial>(FMaterials);
    for (const char* Type : SetTypes)
        if (const auto First = std::ranges::find(Sets, QString(Type), &TSvkMaterial::MaterialGroupName);
            First != Sets.end()) {
            // The class of the first set found stands for the type. FClasses gets one entry for
            // each item of the box, so the box's index also works for FClasses.
            FClasses.push_back(&(*First)->Class());
            FSetType->addItem(TranslateText(Type));
        }
    FSetType->setCurrentText(Chosen);
}

TMaterialChoice TfrmMaterialSelection::Choice() const
{
    // Starts from the saved choice, so that the wanted set is not forgotten while nothing is
    // selected.
    TMaterialChoice Choice = FChoice;
    Choice.SetType = FSetType->currentText();
    Choice.GroupingOrder = FGroupingOrder;
    // Only their addresses are compared.
    if (const auto& Sets = FMaterialsTree->MaterialsFilter(); SelectedMaterial()) {
        Choice.Wanted = std::size_t(std::ranges::find(Sets, SelectedMaterial()) - Sets.begin());
        Choice.Sets = FShown;
    }
    return Choice;
}

void TfrmMaterialSelection::Choose(const TMaterialChoice& Choice)
{
    FChoice = Choice;
    FGroupingOrder = Choice.GroupingOrder;
    {
        // Refill applies the type itself; without the blocker the tree would be filled twice.
        const QSignalBlocker Blocker(FSetType);
        FSetType->setCurrentText(Choice.SetType);
    }
    Refill();
}

void TfrmMaterialSelection::Clear()
{
    // Choice has to come first, because it needs the selection and the filter that the tree is
    // about to drop.
    FChoice = Choice();
    FMaterialsTree->Clear();
}

// Sets of material cases, and all of files without GUIDs, get new ones whenever they are read. Then the name
// counts, and the order of those that share it; or the place of a set that was renamed.
const TSvkMaterial* TfrmMaterialSelection::FindWanted() const
{
    using TSet = TMaterialChoice::TSet;
    const auto& Sets = FMaterialsTree->MaterialsFilter();
    const auto Wanted = FChoice.Sets.begin() + std::ptrdiff_t(*FChoice.Wanted);
    if (const auto Found = std::ranges::find(Sets, Wanted->ID, &TSvkMaterial::UniqueID); Found != Sets.end())
        return *Found;
    // A set whose ID was in the old list is known to be a different one, so an equal name or place
    // must not make it the wanted set.
    const auto IsAnother = [&](const TSvkMaterial* Set) {
        return std::ranges::find(FChoice.Sets, Set->UniqueID(), &TSet::ID) != FChoice.Sets.end();
    };
    // Counts the sets of the same name before the wanted one. With Clay, Sand, Clay and the last
    // one wanted, Turn is 1: the first Clay in the new list lowers it to 0 and the second is
    // taken.
    auto Turn = std::ranges::count(FChoice.Sets.begin(), Wanted, Wanted->Name, &TSet::Name);
    for (const TSvkMaterial* Set : Sets)
        if (Set->Identification() == Wanted->Name && Turn-- == 0)
            return IsAnother(Set) ? nullptr : Set;
    // The place counts only if the list is as long as before and holds none of the old IDs, so
    // that it was replaced as a whole.
    return Sets.size() == FChoice.Sets.size() && std::ranges::none_of(Sets, IsAnother) ? Sets[*FChoice.Wanted]
                                                                                       : nullptr;
}

void TfrmMaterialSelection::Refill()
{
    FillSetTypes();
    ApplySetType();
    if (!FChoice.Wanted)
        return;
    if (const TSvkMaterial* Found = FindWanted()) {
        SelectMaterial(Found);
    } else {
        // ApplySetType has made the first row current. That is undone here, or a set would be
        // shown that the user did not pick.
        FMaterialsTree->selectionModel()->clear();
        Q_EMIT MaterialSelectionUpdate();
    }
}

bool TfrmMaterialSelection::SelectMaterial(const TSvkMaterial* Material)
{
    return Material && FMaterialsTree->SelectMaterial(Material->UniqueID());
}

const TClassInfo* TfrmMaterialSelection::SelectedMaterialClass() const
{
    return FSetType->currentIndex() < 0 ? nullptr : FClasses[std::size_t(FSetType->currentIndex())];
}

void TfrmMaterialSelection::SetSelectedMaterialClass(const TClassInfo* Value)
{
    const auto Found = std::ranges::find(FClasses, Value);
    FSetType->setCurrentIndex(Found == FClasses.end() ? -1 : int(Found - FClasses.begin()));
}

TGroupingOrder TfrmMaterialSelection::SelectedGroupingOrder() const
{
    return TGroupingOrder(FGroupOrder->currentIndex());
}

void TfrmMaterialSelection::ApplySetType()
{
    const bool IsSoil = SelectedMaterialClass() == &TMatSoil::StaticClass();
    FGroupOrder->setEnabled(IsSoil);
    {
        // Other types show goNone in the disabled box, while FGroupingOrder keeps the order for
        // the next time soils are chosen. The blocker prevents a second filling by
        // ApplyGroupOrder.
        const QSignalBlocker Blocker(FGroupOrder);
        FGroupOrder->setCurrentIndex(IsSoil ? FGroupingOrder : goNone);
    }
    FMaterialsTree->SetViewCriteria(SelectedMaterialClass(), SelectedGroupingOrder());
    FShown.clear();
    for (const TSvkMaterial* Set : FMaterialsTree->MaterialsFilter())
        FShown.push_back({Set->UniqueID(), Set->Identification()});
    FMaterialsTree->setCurrentIndex(FMaterialsTree->model()->index(0, 0));
    Q_EMIT MaterialSelectionUpdate();
    Q_EMIT SetTypeChange();
}

void TfrmMaterialSelection::ApplyGroupOrder()
{
    if (SelectedMaterialClass() == &TMatSoil::StaticClass())
        FGroupingOrder = SelectedGroupingOrder();
    // Regrouping rebuilds the nodes but not the sets, so the pointer stays good and leads back to
    // the same set.
    const TSvkMaterial* Selected = SelectedMaterial();
    FMaterialsTree->SetViewCriteria(SelectedMaterialClass(), SelectedGroupingOrder());
    SelectMaterial(Selected);
    Q_EMIT MaterialSelectionUpdate();
}
