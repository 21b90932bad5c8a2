/*
 * Provides the pages of the filter dialog, which copy a filter's settings into controls and back.
 * CreateFilterFrame picks the page from the filter's dynamic type. After that, FillFrame and
 * ReadFrame cast without a check, so a frame must only be given filters of the type it was created
 * for. The column and coordinates pages extend the value page, while the enumeration page stands
 * apart and shares only the handling of the start position.
 */
#include "widgets/grid/FilterFrames.h"

#include "core/text/PlaceText.h"
#include "core/text/Translate.h"
#include "platform/SvkException.h"
#include "tablekit/filters/ColumnFilters.h"
#include "widgets/SvkLabel.h"
#include "widgets/ValueEdit.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QFormLayout>
#include <QGroupBox>
#include <QListWidget>
#include <QRadioButton>

// A framed row of radio buttons.
class TRadioGroup : public QGroupBox
{
public:
    TRadioGroup(const char* Name, const QString& Title, const QStringList& Items) : QGroupBox(Title)
    {
        setObjectName(Name);
        auto* Layout = new QHBoxLayout(this);
        for (const QString& Item : Items) {
            auto* Button = new QRadioButton(Item);
            // The count is taken before the button is added, so the ids run from 0 in the order of
            // Items. ItemIndex and SetItemIndex rely on this.
            FButtons.addButton(Button, Layout->count());
            Layout->addWidget(Button, 1);
        }
    }
    // Gives -1 as long as no button is checked.
    int ItemIndex() const { return FButtons.checkedId(); }
    // Index must be that of an existing item, since button() returns null for any other id.
    void SetItemIndex(int Index) { FButtons.button(Index)->setChecked(true); }

private:
    QButtonGroup FButtons;
};

namespace {

constexpr std::pair<const char*, TFilterCompareType> CompareTypes[] = {
    {"<", fctLess}, {"=", fctEqual}, {"<>", fctUnEqual}, {">", fctLarger}};
// In the order of the entries in the coordinates combo box, whose index selects from this array.
constexpr TContourType Axes[] = {ctX, ctY, ctZ};

// Returns the widget itself, so that it can be named within an initializer list.
template <typename T> T* Named(T* Widget, const char* Name)
{
    Widget->setObjectName(Name);
    return Widget;
}

void FillStartPos(TRadioGroup& Group, const TValueFilter& Filter)
{
    // A filter without the question hides the group, but a button is checked all the same.
    Group.setHidden(Filter.StartPos == fspNoStartQuestion);
    // The comparison serves as the index: 1 for a new selection, 0 for everything else. Both
    // frames must therefore list the new selection second.
    Group.SetItemIndex(Filter.StartPos == fspNewSelection);
}

void ReadStartPos(const TRadioGroup& Group, TValueFilter& Filter)
{
    // The value for "no question" is kept, as it also tells the next FillFrame to hide the group.
    if (Filter.StartPos != fspNoStartQuestion)
        Filter.StartPos = Group.ItemIndex() == 1 ? fspNewSelection : fspKeepOldResults;
}

} // namespace

std::unique_ptr<TFilterBaseFrame> CreateFilterFrame(const TBaseFilter& Filter)
{
    if (const auto* Enum = dynamic_cast<const TEnumColumnFilter*>(&Filter))
        return std::make_unique<TFilterEnumFrame>(Enum->FilterTypeText);
    if (const auto* Column = dynamic_cast<const TColumnFilter*>(&Filter))
        return std::make_unique<TFilterColumnFrame>(Column->FilterTypeText);
    if (dynamic_cast<const TCoordinatesFilter*>(&Filter))
        return std::make_unique<TFilterCoordinatesFrame>();
    // Enumeration and coordinates filters are value filters too, so this general test has to come
    // last; earlier it would give them the plain page.
    if (dynamic_cast<const TValueFilter*>(&Filter))
        return std::make_unique<TFilterValueFrame>(TranslateText("Values"));
    // The filter is polymorphic, so typeid names its actual class and not TBaseFilter.
    throw ESvkException(QString("Unknown filter: ") + typeid(Filter).name());
}

// --- Values

TFilterValueFrame::TFilterValueFrame(QString Caption)
    : TFilterBaseFrame(std::move(Caption)), FData(new QFormLayout),
      FFilterType(Named(new TSvkLabel, "lblfilterType")), FMinValue(Named(new TSvkLabel, "lblMinValue")),
      FMaxValue(Named(new TSvkLabel, "lbMaxValue")),
      FCompareValue(Named(new TSvkValueEdit, "edtCompareValue")), FCompare(Named(new QComboBox, "cbCompare")),
      FWholeItem(Named(new QCheckBox(TranslateText("All nodes should meet criterion")), "cbWholeItem")),
      FStartFrom(new TRadioGroup("rbStartFrom", TranslateText("Filter on"),
                                 {TranslateText("Current state"), TranslateText("Whole model")})),
      FDirection(new TRadioGroup("rgDirection", TranslateText("Action"),
                                 {TranslateText("Disable items"), TranslateText("Enable items")}))
{
    auto* Data = Named(new QGroupBox(TranslateText("Data")), "gbData");
    Data->setLayout(FData);
    FData->setHorizontalSpacing(24);
    FData->addRow(TranslateText("Filter type"), FFilterType);
    FData->addRow(TranslateText("Minimum value"), FMinValue);
    FData->addRow(TranslateText("Maximum value"), FMaxValue);

    // The enum value travels as item data, so the order of the entries can change without
    // affecting FillFrame or ReadFrame.
    for (const auto& [Text, Type] : CompareTypes)
        FCompare->addItem(Text, int(Type));
    FCompareValue->SetRange(-1e200, 1e200);
    FCompareValue->SetShowSpin(false);
    FCompareValue->setMaximumWidth(160);
    auto* Test = Named(new QGroupBox(TranslateText("Filter")), "gbFilter");
    auto* TestLayout = new QGridLayout(Test);
    TestLayout->addWidget(FCompare, 0, 0);
    TestLayout->addWidget(FCompareValue, 0, 1);
    TestLayout->addWidget(FWholeItem, 1, 0, 1, 3);
    TestLayout->setColumnStretch(2, 1);

    auto* Choices = new QHBoxLayout; // Japanese texts need high lines, and small screens have few
    Choices->addWidget(FStartFrom);
    Choices->addWidget(FDirection);
    auto* Layout = new QVBoxLayout(this);
    Layout->addWidget(Data);
    Layout->addWidget(Test);
    Layout->addLayout(Choices);
    Layout->addStretch();
    FMainControl = FCompareValue;
}

void TFilterValueFrame::FillFrame(const TBaseFilter& Base)
{
    const auto& Filter = static_cast<const TValueFilter&>(Base);
    FFilterType->SetCaption(Filter.FilterTypeText);
    FMinValue->SetCaption(Filter.MinValueText);
    FMaxValue->SetCaption(Filter.MaxValueText);
    FillStartPos(*FStartFrom, Filter);
    // Anything but fedDisable selects the second button, "Enable items".
    FDirection->SetItemIndex(Filter.EnableDisable != fedDisable);
    FCompare->setCurrentIndex(FCompare->findData(int(Filter.CompareType)));
    FCompareValue->SetValue(Filter.TestValue);
    FWholeItem->setHidden(Filter.WholeorOne == fwoNoQuestion);
    FWholeItem->setChecked(Filter.WholeorOne == fwoWhole);
}

bool TFilterValueFrame::ReadFrame(TBaseFilter& Base)
{
    auto& Filter = static_cast<TValueFilter&>(Base);
    // The result decides only the return value. The settings below are stored in the filter even
    // if the text is no number, so the caller has to check the result before executing it.
    const bool IsNumber = FCompareValue->ApplyText();
    ReadStartPos(*FStartFrom, Filter);
    Filter.EnableDisable = FDirection->ItemIndex() == 1 ? fedEnable : fedDisable;
    Filter.CompareType = TFilterCompareType(FCompare->currentData().toInt());
    Filter.TestValue = FCompareValue->Value();
    // As with the start position, "no question" must survive, or the hidden check box would appear
    // at the next fill.
    if (Filter.WholeorOne != fwoNoQuestion)
        Filter.WholeorOne = FWholeItem->isChecked() ? fwoWhole : fwoOne;
    return IsNumber;
}

void TFilterColumnFrame::FillFrame(const TBaseFilter& Filter)
{
    if (dynamic_cast<const TIntegerColumnFilter*>(&Filter)) {
        // Set before the base class hands over TestValue, so that the edit already works without
        // decimals when it receives it.
        FCompareValue->SetPrecision(0);
        FCompareValue->SetRoundoffDecimals(0); // what is compared is what is shown
    }
    TFilterValueFrame::FillFrame(Filter);
}

// --- Coordinates

TFilterCoordinatesFrame::TFilterCoordinatesFrame()
    : TFilterValueFrame(TranslateText("Coordinates")), FCoordinates(Named(new QComboBox, "cbCoordinates"))
{
    FCoordinates->setFixedWidth(145);
    // replaceWidget returns the layout item of the old widget, which the caller owns. Only that
    // item is deleted: the label itself must live on, because the inherited FillFrame still sets
    // its caption.
    delete FData->replaceWidget(FFilterType, FCoordinates);
    // Outside the layout the label would otherwise remain visible at a stale position.
    FFilterType->hide();
    FFilterType->setFocusPolicy(Qt::TabFocus); // so that its place in the tab order can be taken
    setTabOrder(FFilterType, FCoordinates);
    connect(FCoordinates, &QComboBox::currentIndexChanged, this, &TFilterCoordinatesFrame::ShowAxisRange);
}

TContourType TFilterCoordinatesFrame::Axis() const
{
    // The index is -1 while the combo box is empty, for instance when clear() signals a change
    // during FillFrame. X is used then.
    return Axes[std::max(0, FCoordinates->currentIndex())];
}

void TFilterCoordinatesFrame::ShowAxisRange()
{
    const auto TextOf = [this](const TSvkPoint& Corner) {
        return PlaceToMarkupText(TCoordinatesFilter::Coordinate(Corner, Axis()), FModelbounds.Diagonal()) +
               " " + FUnitText;
    };
    FMinValue->SetCaption(TextOf(FModelbounds.Min));
    FMaxValue->SetCaption(TextOf(FModelbounds.Max));
}

void TFilterCoordinatesFrame::FillFrame(const TBaseFilter& Base)
{
    const auto& Filter = static_cast<const TCoordinatesFilter&>(Base);
    // This puts the unit text into the minimum label, because MinValueText holds the unit for this
    // filter. ShowAxisRange replaces it with a coordinate below.
    TFilterValueFrame::FillFrame(Filter);
    // Bounds and unit come before the combo box is touched, since clear() and addItems() can
    // signal a change, and ShowAxisRange then reads both.
    FModelbounds = Filter.Modelbounds;
    FUnitText = Filter.MinValueText;
    FCoordinates->clear();
    // A flat model offers only X and Y. If its filter still says ctZ, the selection below falls
    // back to X.
    FCoordinates->addItems(QStringList{"X", "Y", "Z"}.first(Filter.Is3D ? 3 : 2));
    FCoordinates->setCurrentIndex(Filter.UsedContourType == ctY                  ? 1
                                  : Filter.UsedContourType == ctZ && Filter.Is3D ? 2
                                                                                 : 0);
    // Called directly because setCurrentIndex doesn't signal when the index is already current, as
    // with X after addItems.
    ShowAxisRange();
}

bool TFilterCoordinatesFrame::ReadFrame(TBaseFilter& Filter)
{
    // The axis is stored even if the inherited part then rejects the number.
    static_cast<TCoordinatesFilter&>(Filter).UsedContourType = Axis();
    return TFilterValueFrame::ReadFrame(Filter);
}

// --- Enumerations

TFilterEnumFrame::TFilterEnumFrame(QString Caption)
    : TFilterBaseFrame(std::move(Caption)),
      FStartFrom(
          new TRadioGroup("rbStartFrom", TranslateText("Start from"),
                          {TranslateText("Keep current state"), TranslateText("Start new selection")})),
      FDirection(new TRadioGroup("rgDirection", TranslateText("Action"),
                                 {TranslateText("Only set items"), TranslateText("Only clear items"),
                                  TranslateText("Both set and clear items")})),
      FOptions(Named(new QListWidget, "clbOptions"))
{
    auto* Options = new QGroupBox(TranslateText("Options"));
    (new QVBoxLayout(Options))->addWidget(FOptions);
    auto* Layout = new QVBoxLayout(this);
    Layout->addWidget(FStartFrom);
    Layout->addWidget(FDirection);
    Layout->addWidget(Options, 1);
    FMainControl = FOptions;
}

void TFilterEnumFrame::FillFrame(const TBaseFilter& Base)
{
    const auto& Filter = static_cast<const TEnumColumnFilter&>(Base);
    FillStartPos(*FStartFrom, Filter);
    // The enum value is used directly as button id, and ReadFrame casts it back. The three texts
    // in the constructor must therefore stay in the order of the enum's values 0, 1 and 2.
    FDirection->SetItemIndex(Filter.EnableDisable);
    // Without this a second fill would append the values again.
    FOptions->clear();
    // Row n stands for value n; ReadFrame passes the row to SetChecked, so the list must not be
    // sorted or filtered.
    for (const TEnumColumnFilterValue& Value : Filter.Values())
        (new QListWidgetItem(Value.Description, FOptions))
            ->setCheckState(Value.CheckValue ? Qt::Checked : Qt::Unchecked);
}

bool TFilterEnumFrame::ReadFrame(TBaseFilter& Base)
{
    auto& Filter = static_cast<TEnumColumnFilter&>(Base);
    ReadStartPos(*FStartFrom, Filter);
    Filter.EnableDisable = TFilterEnableDisable(FDirection->ItemIndex());
    for (int Index = 0; Index < FOptions->count(); ++Index)
        Filter.SetChecked(Index, FOptions->item(Index)->checkState() == Qt::Checked);
    // There is no typed text here that could be invalid.
    return true;
}
