/*
 * Shows the settings of a display manager as lists, radio buttons and check boxes, and writes them
 * back when Update is pressed. SetDisplayMan must be called before the form is used, because the
 * other steps work on the manager that it stores. Choosing another display type only tries it on a
 * temporary copy, to see which plot types it offers; the manager itself changes in WriteBack,
 * which then calls DoDraw if the owner has set it. The check boxes follow the Switches table, and
 * the two are matched by index.
 */
#include "devtools/windows/DisplayManForm.h"

#include "catalogue/ReportCatalogue.h"
#include "core/text/MarkupText.h"
#include "visualization/settings/DisplayManagerModel.h"
#include "visualization/settings/DisplayManagerStructures.h"
#include "widgets/CommandButton.h"

#include <QAction>
#include <QButtonGroup>
#include <QCheckBox>
#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QListWidget>
#include <QRadioButton>

namespace {

using TManager = TDisplayManager;

// A check box with the functions that read and write its setting. The lambdas capture nothing, so
// they convert to plain function pointers and the table can be constexpr.
struct TSwitch
{
    const char *Name, *Caption;
    bool (*Get)(const TManager&);
    void (*Set)(TManager&, bool); // none: the loaded step decides
};
constexpr TSwitch Switches[] = {
    {"cbZebra", "Zebra", [](const TManager& M) { return M.LegendData().Zebra(); },
     [](TManager& M, bool IsOn) { M.LegendData().SetZebra(IsOn); }},
    {"cbSoilTransparent", "Soil Transparent", [](const TManager& M) { return M.SoilTransparent(); },
     [](TManager& M, bool IsOn) { M.SetSoilTransparent(IsOn); }},
    {"cbContoursTransparent", "Contours Transparent",
     [](const TManager& M) { return M.ContourTransparent(); },
     [](TManager& M, bool IsOn) { M.SetContourTransparent(IsOn); }},
    {"cbSmoothing", "Smoothing", [](const TManager& M) { return M.SmoothMode; },
     [](TManager& M, bool IsOn) { M.SmoothMode = IsOn; }},
    {"cbDeformedRes", "Deformed Results", [](const TManager& M) { return M.DeformedResultView(); }, nullptr},
    {"cbScalinePos", "Postion scanline", [](const TManager& M) { return M.ScanLineType == sltPosition; },
     [](TManager& M, bool IsOn) {
         if (IsOn != (M.ScanLineType == sltPosition)) // another kind of scan line stays
             M.ScanLineType = IsOn ? sltPosition : sltOFF;
     }},
    {"cbScanLineLabels", "scanlineLabels", [](const TManager& M) { return M.ScanlineLabel; },
     [](TManager& M, bool IsOn) { M.ScanlineLabel = IsOn; }}};

// Of a flag or plot type; empty for an unused ordinal, which gets no control.
QString TextOf(auto Enumerator)
{
    // A value without a caption is still shown, under its identifier; it counts as unused only if
    // that is empty too.
    const QString Caption = StripAccelerators(CaptionOf(Enumerator));
    return Caption.isEmpty() ? IdentifierOf(Enumerator) : Caption;
}

template <typename TFlag, std::size_t Count>
void ShowFlags(QListWidget& List, const TEnumSet<TFlag, Count>& Flags)
{
    List.clear();
    for (std::size_t Ordinal = 0; Ordinal < Count; ++Ordinal)
        if (const auto Flag = TFlag(Ordinal); !TextOf(Flag).isEmpty()) {
            // Passing the list to the constructor also appends the item.
            auto* Item = new QListWidgetItem(TextOf(Flag), &List);
            // Unused ordinals get no row, so a row number does not tell the flag: if ordinal 3 is
            // unused, ordinal 4 stands in row 3.
            Item->setData(Qt::UserRole, int(Flag));
            Item->setToolTip(IdentifierOf(Flag));
            Item->setCheckState(Flags.Has(Flag) ? Qt::Checked : Qt::Unchecked);
        }
}

// Starts from the flags passed in and changes those that have a row, so a flag that the list does
// not show keeps its state.
template <typename TFlag, std::size_t Count>
TEnumSet<TFlag, Count> TakenFlags(const QListWidget& List, TEnumSet<TFlag, Count> Flags)
{
    for (int Row = 0; Row < List.count(); ++Row) {
        const auto Flag = TFlag(List.item(Row)->data(Qt::UserRole).toInt());
        List.item(Row)->checkState() == Qt::Checked ? Flags.Include(Flag) : Flags.Exclude(Flag);
    }
    return Flags;
}

// A manager that offers the same plot types.
std::unique_ptr<TManager> CopyOf(const TManager& Source, const TDisplayManProjectData& Data)
{
    // The class of the manager decides which plot types it offers, so the copy must be of the
    // matching class. Whatever is not recognized becomes a TDisplayManagerModel; a new class with
    // plot types of its own needs a case here.
    if (dynamic_cast<const TDisplayManagerStructures*>(&Source))
        return std::make_unique<TDisplayManagerStructures>(&Source, Data, Source.StructureTypes);
    if (dynamic_cast<const TDisplayManagerCSStructures*>(&Source))
        return std::make_unique<TDisplayManagerCSStructures>(&Source, Data, Source.StructureTypes);
    if (dynamic_cast<const TDisplayManagerForces*>(&Source))
        return std::make_unique<TDisplayManagerForces>(nullptr, &Source, Data);
    return std::make_unique<TDisplayManagerModel>(nullptr, &Source, Data);
}

} // namespace

TDisplayManForm::TDisplayManForm(QWidget* Owner)
    : TPlacedDialog(Owner), FDisplayType(new QComboBox), FGeometryFlags(new QListWidget),
      FViewFlags(new QListWidget), FPlotTypes(new QButtonGroup(this))
{
    setWindowTitle("DisplayManForm");
    FDisplayType->setObjectName("cbDisplayType");
    FGeometryFlags->setObjectName("clBGeometryFlag");
    FViewFlags->setObjectName("clbViewFlag");

    // Keeps long descriptions from setting the width of the dialog.
    FDisplayType->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    const auto Entries = ReportCatalogue().Entries();
    // Only images are offered, so the position in the box differs from the index in the catalogue.
    // The index is stored with the item, and ChosenEntry reads it back.
    for (std::size_t Index = 0; Index < Entries.size(); ++Index)
        if (Entries[Index].OutputType == otImage)
            FDisplayType->addItem(MarkupToPlainText(Entries[Index].DescriptionWithUnits()), int(Index));
    // The activated signal comes from a choice by the user and not from setCurrentIndex, so
    // SetDisplayMan can fill the box without starting a trial.
    connect(FDisplayType, &QComboBox::activated,
            FCommands.Add({.Name = "DisplayTypeChange", .Run = [this] { DisplayTypeChanged(); }}),
            &QAction::trigger);
    FGeometryFlags->setMinimumWidth(48 * fontMetrics().averageCharWidth());
    FViewFlags->setMaximumHeight((ViewFlagCount + 2) * fontMetrics().lineSpacing());

    auto* Layout = new QGridLayout(this);
    Layout->addWidget(FDisplayType, 0, 0, 1, 2);
    Layout->addWidget(FGeometryFlags, 1, 0);
    Layout->addWidget(CreatePlotTypeBox(), 1, 1);
    Layout->addWidget(FViewFlags, 2, 0, 2, 1);
    Layout->addLayout(CreateSwitches(), 2, 1);
    Layout->addWidget(new TCommandButton(*FCommands.Add(
                          {.Name = "btnUpdate", .Text = "Update", .Run = [this] { WriteBack(); }})),
                      3, 1, Qt::AlignRight);
    Layout->setRowStretch(1, 1);
    FinishConstruction();
}

QWidget* TDisplayManForm::CreatePlotTypeBox()
{
    // Half the number of types, rounded up, for two columns: 7 types give 4 rows, and place 5 is
    // then row 1 of the second column.
    constexpr int Rows = (PlotTypeCount + 1) / 2;
    auto* Box = new QGroupBox("PlotTypes");
    Box->setObjectName("rgbPlotTypes");
    auto* Grid = new QGridLayout(Box);
    Grid->setVerticalSpacing(0);
    // Place advances only for a type that gets a button, so unused ordinals leave no gaps in the
    // grid.
    for (int Ordinal = 0, Place = 0; Ordinal < PlotTypeCount; ++Ordinal) {
        const auto Type = TPlotType(Ordinal);
        if (TextOf(Type).isEmpty())
            continue;
        auto* Button = new QRadioButton(TextOf(Type));
        Button->setObjectName(IdentifierOf(Type));
        Button->setToolTip(IdentifierOf(Type));
        // The ordinal is the button's id, so checkedId gives the plot type directly.
        FPlotTypes->addButton(Button, Ordinal);
        Grid->addWidget(Button, Place % Rows, Place / Rows);
        ++Place;
    }
    return Box;
}

QLayout* TDisplayManForm::CreateSwitches()
{
    auto* Grid = new QGridLayout;
    for (int Place = 0; const TSwitch& Switch : Switches) {
        FSwitches.push_back(new QCheckBox(Switch.Caption));
        FSwitches.back()->setObjectName(Switch.Name);
        // Without a function to write the setting, the box only shows it.
        FSwitches.back()->setEnabled(Switch.Set);
        // Three in a row: place 4 is row 1, column 1, both counted from 0.
        Grid->addWidget(FSwitches.back(), Place / 3, Place % 3);
        ++Place;
    }
    return Grid;
}

// --- From and to the manager

void TDisplayManForm::SetDisplayMan(TDisplayManager& DisplayManager,
                                    const TDisplayManProjectData& ProjectData)
{
    // Only the address is kept, so the manager must live as long as the form uses it.
    FDisplayManager = &DisplayManager;
    FProjectData = ProjectData;
    // By its ID, because several entries share a quantity.
    const TReportInformation* Entry = ReportCatalogue().FindInformationOfContourTypeOrID(
        otImage, DisplayManager.Quantity(), DisplayManager.DisplayType().ID);
    // The distance from the start of the catalogue is the index stored with the items. An entry
    // that is not in the box gives -1, and the first item is selected instead.
    FDisplayType->setCurrentIndex(
        std::max(0, FDisplayType->findData(int(Entry - ReportCatalogue().Entries().data()))));
    ShowFlags(*FGeometryFlags, DisplayManager.FlagManager().GeometryFlags());
    ShowFlags(*FViewFlags, DisplayManager.FlagManager().ViewFlags());
    ShowPlotTypes(DisplayManager);
    for (std::size_t Index = 0; Index < FSwitches.size(); ++Index)
        FSwitches[Index]->setChecked(Switches[Index].Get(DisplayManager));
}

const TReportInformation& TDisplayManForm::ChosenEntry() const
{
    return ReportCatalogue().Entries()[FDisplayType->currentData().toInt()];
}

void TDisplayManForm::ShowPlotTypes(const TDisplayManager& DisplayManager)
{
    for (QAbstractButton* Button : FPlotTypes->buttons()) {
        const auto Type = TPlotType(FPlotTypes->id(Button));
        // Types that are not offered stay visible but disabled. The buttons form an exclusive
        // group, so checking one clears the one before.
        Button->setEnabled(DisplayManager.PlotTypeSet().Has(Type));
        if (Type == DisplayManager.PlotType())
            Button->setChecked(true);
    }
}

void TDisplayManForm::DisplayTypeChanged()
{
    // The trial is dropped at the end of this method; the manager keeps its display type until
    // Update is pressed.
    const auto Trial = CopyOf(*FDisplayManager, FProjectData);
    Trial->SetDisplayType(ChosenEntry());
    // Without a checked button the id is -1, which is raised to 0, the first plot type.
    Trial->SetPlotType(TPlotType(std::max(FPlotTypes->checkedId(), 0))); // it stays if it is offered
    Trial->SetPlotTypes();
    ShowPlotTypes(*Trial);
}

void TDisplayManForm::WriteBack()
{
    TDisplayManager& Manager = *FDisplayManager;
    TFlagManager& Flags = Manager.FlagManager();
    // The present flags are the starting point, so those without a row survive the update.
    Flags.SetGeometryFlags(TakenFlags(*FGeometryFlags, Flags.GeometryFlags()));
    Flags.SetViewFlags(TakenFlags(*FViewFlags, Flags.ViewFlags()));
    // The entry comes first because the plot types on offer depend on it. The chosen plot type is
    // set last, so that the two calls before cannot replace it.
    Manager.SetDisplayType(ChosenEntry());
    Manager.SetPlotTypes();
    Manager.SetPlotType(TPlotType(std::max(FPlotTypes->checkedId(), 0)));
    for (std::size_t Index = 0; Index < FSwitches.size(); ++Index)
        if (Switches[Index].Set)
            Switches[Index].Set(Manager, FSwitches[Index]->isChecked());
    // Set before DoDraw, so that the redraw already finds the settings marked as changed.
    Manager.SetChangedDisplaySettings(true);
    if (DoDraw)
        DoDraw();
}
