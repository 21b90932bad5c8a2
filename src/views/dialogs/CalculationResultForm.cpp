#include "views/dialogs/CalculationResultForm.h"

#include "core/program/Toggles.h"
#include "core/text/LocalNumber.h"
#include "core/text/MarkupText.h"
#include "core/text/NumberText.h"
#include "core/text/Translate.h"
#include "loading/projects/ProjectManager.h"
#include "project/ResultMenuData.h"
#include "results/ResultInfo.h"
#include "widgets/MessageBoxes.h"
#include "widgets/PushButtons.h"
#include "widgets/SvkComboBox.h"
#include "widgets/SvkLabel.h"

#include <QFormLayout>
#include <QLineEdit>
#include <QTreeWidget>

namespace {

constexpr int QuantityRole = Qt::UserRole, IndexRole = Qt::UserRole + 1;

// Whether the entry is one number at the nodes or stress points of the soil.
bool CanBeVariable(const TReportInformation& Entry)
{
    constexpr TContourType Tensors[] = {ctPhasePrincipalStrain, ctPrincipalTotalStress, ctTotPrincipalStrain,
                                        ctIncPrincipalStrain, ctPrincipalEffectiveStress};
    return Entry.IsStepDependent && Entry.NSPTypeSet.Intersects({nspNode, nspStressPoint}) &&
           !Entry.HasVector && !Entry.HasPlasticPoints() &&
           std::ranges::count(Tensors, Entry.PrimaryContourType()) == 0;
}

// A category has the quantity ctNone.
QTreeWidgetItem* AddNode(QTreeWidgetItem& Parent, const QString& Caption, TContourType Quantity,
                         int Index = 0)
{
    auto* Node = new QTreeWidgetItem(&Parent, {StripAccelerators(Caption)});
    Node->setData(0, QuantityRole, int(Quantity));
    Node->setData(0, IndexRole, Index);
    return Node;
}

void AddMenuItems(QTreeWidgetItem& Parent, const std::vector<TResultMenuItem>& Items)
{
    for (const TResultMenuItem& Item : Items) {
        if (!Item.Entry) {
            QTreeWidgetItem* Category = AddNode(Parent, Item.Caption, ctNone);
            AddMenuItems(*Category, Item.Items);
            if (Category->childCount() == 0)
                delete Category;
        } else if (CanBeVariable(*Item.Entry)) {
            AddNode(Parent, Item.Caption, Item.Entry->PrimaryContourType(), Item.ParameterIndex);
        }
    }
}

// The result menus of a model view, whatever the loaded step holds.
void FillQuantities(QTreeWidgetItem& Root, const TProjectManager& Project)
{
    TMenuVisibiltyData Offer = ResultMenuDataOf(Project);
    if (Offer.CallType != catPreviewIntermediateResults)
        Offer.CallType = catCalculationResults;
    Offer.StructureTypeSet = {fsSoil};
    Offer.OutputTypes = {otImage};
    Offer.IsContourTypePresent = [](TContourType) { return true; };
    AddMenuItems(Root, BuildResultMenus(Offer));
    if (IsToggleOn("OUTPUT_FORMULA_EDITOR_EXPERIMENTAL"))
        for (const auto& [Caption, Quantity] :
             {std::pair("Material ID", ctMaterialID), {"X", ctX}, {"Y", ctY}, {"Z", ctZ}})
            AddNode(Root, TranslateText(Caption), Quantity);
}

QString VariableCaption(const TDataModel& Model, const TExtendedContourType& Variable)
{
    if (Variable.ContourType == ctStateParameter)
        return EscapeMarkupText(GetStateParameterData(Model, Variable.ParamIndex).Name);
    if (Variable.ContourType == ctCalcParameter)
        return EscapeMarkupText(GetCalcParameterData(Model, Variable.ParamIndex).Name);
    return CaptionOf(Variable.ContourType);
}

QTreeWidget* MakeMarkupTree(const char* Name)
{
    auto* Tree = new QTreeWidget;
    Tree->setObjectName(Name);
    Tree->setHeaderHidden(true);
    Tree->setItemDelegate(new TMarkupDelegate(Tree));
    Tree->setMinimumSize(Tree->fontMetrics().averageCharWidth() * 45, Tree->fontMetrics().height() * 16);
    return Tree;
}

} // namespace

TCalculationResultForm::TCalculationResultForm(QWidget* Owner, TCalculatedResult& CalculatedResult,
                                               const TProjectManager& ProjectManager)
    : TPlacedDialog(Owner), FCalculatedResult(CalculatedResult), FProjectManager(ProjectManager),
      FVariables(CalculatedResult.Variables), FDescription(new QLineEdit(CalculatedResult.Description)),
      FFormula(new QLineEdit(CalculatedResult.Formula)), FUnits(new QComboBox),
      FQuantities(MakeMarkupTree("treeQuantities")), FValues(MakeMarkupTree("lbValues"))
{
    setWindowTitle(TranslateText("Calculation result"));
    FDescription->setObjectName("edtDescription");
    FFormula->setObjectName("edtFormula");
    FUnits->setObjectName("cbUnits");
    FUnits->setEditable(true);
    FUnits->setCompleter(nullptr); // it would turn a typed "F" into "FL"
    FUnits->addItems({"L", "L^2", "L^3", "L/s", "L/s^2", "L/T", "L^3/T/L", "s", "T", "F", "FL", "FL/L", "F/L",
                      "F/L^2", "%", "TEMP", "DEG", "kJ"});
    auto* ProjectUnit = new TSvkLabel;
    ProjectUnit->setObjectName("lblUnits");
    connect(FUnits, &QComboBox::editTextChanged, this, [this, ProjectUnit](const QString& Text) {
        const TUnitType Type = TGenInfo::GetUnitTypeFromString(Text);
        ProjectUnit->SetCaption(Type == utUndefined
                                    ? EscapeMarkupText(Text)
                                    : FProjectManager.DataModel().GenInfo.UnitTypeToString(Type));
    });
    FUnits->setCurrentIndex(-1);
    FUnits->setEditText(CalculatedResult.Units);

    auto* Layout = new QVBoxLayout(this);
    auto* Form = new QFormLayout;
    Layout->addLayout(Form);
    Form->addRow(TranslateText("Description"), FDescription);
    auto* UnitRow = new QHBoxLayout;
    UnitRow->addWidget(FUnits);
    UnitRow->addWidget(ProjectUnit, 1);
    Form->addRow(TranslateText("Units"), UnitRow);
    auto* FormulaRow = new QHBoxLayout;
    FormulaRow->addWidget(FFormula);
    AddPushButton(*FormulaRow, "btnTest", TranslateText("Test Formula"), [this] { TestFormula(); });
    Form->addRow(TranslateText("Formula"), FormulaRow);
    Layout->addLayout(MakeVariableControls(), 1);
    auto* Buttons = new QHBoxLayout;
    Layout->addLayout(Buttons);
    Buttons->addStretch();
    AddOkAndCancel(*Buttons);

    FillQuantities(*FQuantities->invisibleRootItem(), ProjectManager);
    FillValues();
    FinishConstruction();
}

QLayout* TCalculationResultForm::MakeVariableControls()
{
    FValues->setRootIsDecorated(false);
    auto* Buttons = new QVBoxLayout;
    Buttons->addStretch();
    AddPushButton(*Buttons, "btnAdd", TranslateText("Add"), [this] { AddVariable(); });
    AddPushButton(*Buttons, "btnDelete", TranslateText("Delete"), [this] { DeleteVariable(); });
    Buttons->addStretch();
    auto* Row = new QHBoxLayout;
    Row->addWidget(FQuantities);
    Row->addLayout(Buttons);
    Row->addWidget(FValues);
    return Row;
}

void TCalculationResultForm::AddVariable()
{
    const QTreeWidgetItem* Node = FQuantities->currentItem();
    const auto Quantity = Node ? TContourType(Node->data(0, QuantityRole).toInt()) : ctNone;
    if (Quantity == ctNone)
        return;
    if (std::ssize(FVariables) >= TCalcExpress::MaxVariableCount) {
        ShowErrorMessage(
            TranslateFormat("A formula can have at most %d variables.", TCalcExpress::MaxVariableCount),
            TranslateText("Error"));
        return;
    }
    FVariables.push_back({Quantity, Node->data(0, IndexRole).toInt()});
    FillValues();
}

void TCalculationResultForm::DeleteVariable()
{
    if (!FValues->currentItem())
        return;
    FVariables.erase(FVariables.begin() + FValues->indexOfTopLevelItem(FValues->currentItem()));
    FillValues();
}

void TCalculationResultForm::FillValues()
{
    FValues->clear();
    for (char16_t Letter = u'A'; const TExtendedContourType& Variable : FVariables)
        new QTreeWidgetItem(
            FValues, {QChar(Letter++) + (" = " + VariableCaption(FProjectManager.DataModel(), Variable))});
}

void TCalculationResultForm::TestFormula()
{
    const auto Formula = TCalcExpress::Compile(FFormula->text(), int(FVariables.size()));
    if (!Formula) {
        ShowErrorMessage(TranslateText("Error in formula."), TranslateText("Error"));
        return;
    }
    const std::vector<double> Ones(FVariables.size(), 1);
    ShowInfoMessage(TranslateText("Result = ") + FormatGeneral(Formula->Evaluate(Ones)), windowTitle());
}

void TCalculationResultForm::accept()
{
    FCalculatedResult.Description = FDescription->text();
    FCalculatedResult.Units = FUnits->currentText();
    FCalculatedResult.Formula = FFormula->text().replace(DecimalSeparator(), "."); // it may travel
    FCalculatedResult.Variables = FVariables;
    TPlacedDialog::accept();
}
