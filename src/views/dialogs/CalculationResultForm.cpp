/*
 * Edits one formula on copies of its texts and variables, and writes them back together in accept.
 * The tree of quantities is built from the result menus, and a node that can be chosen stores its
 * position in FOffers. AddVariable uses that position to append the quantity to FVariables, and
 * FillValues then rebuilds the list of values with a letter for each variable. Tree and FOffers
 * must stay in step, and so must the rows of the list and FVariables, because both are linked by
 * position alone.
 */
#include "views/dialogs/CalculationResultForm.h"

#include "core/ValidIndex.h"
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

constexpr int OfferRole = Qt::UserRole; // the position of what the node offers

// Whether the entry is one number at the nodes or stress points of the soil.
bool CanBeVariable(const TReportInformation& Entry)
{
    // Principal stresses and strains have several values at one point, so they cannot stand for a
    // single number. They are listed by type, in addition to the test for vectors.
    constexpr TContourType Tensors[] = {ctPhasePrincipalStrain, ctPrincipalTotalStress, ctTotPrincipalStrain,
                                        ctIncPrincipalStrain, ctPrincipalEffectiveStress};
    return Entry.IsStepDependent && Entry.NSPTypeSet.Intersects({nspNode, nspStressPoint}) &&
           !Entry.HasVector && !Entry.HasPlasticPoints() &&
           std::ranges::count(Tensors, Entry.PrimaryContourType()) == 0;
}

using TOffers = std::vector<TExtendedContourType>;

void AddNode(QTreeWidgetItem& Parent, const QString& Caption, const TExtendedContourType& Offer,
             TOffers& Offers)
{
    auto* Node = new QTreeWidgetItem(&Parent, {StripAccelerators(Caption)});
    // The size before the push is the index the offer is about to get: with three offers stored,
    // the node gets 3 and the offer lands at index 3. Swapping the two lines would make each node
    // point one too far.
    Node->setData(0, OfferRole, int(Offers.size()));
    Offers.push_back(Offer);
}

void AddMenuItems(QTreeWidgetItem& Parent, const std::vector<TResultMenuItem>& Items, TOffers& Offers)
{
    for (const TResultMenuItem& Item : Items) {
        // An item without an entry is a category. Its children are added first, and it is deleted
        // again if none could be a variable, so nested empty categories vanish from the inside
        // out. Deleting the node also takes it out of its parent.
        if (!Item.Entry) {
            auto* Category = new QTreeWidgetItem(&Parent, {StripAccelerators(Item.Caption)});
            AddMenuItems(*Category, Item.Items, Offers);
            if (Category->childCount() == 0)
                delete Category;
        } else if (CanBeVariable(*Item.Entry)) {
            AddNode(Parent, Item.Caption, {Item.Entry->PrimaryContourType(), Item.Parameter}, Offers);
        }
    }
}

// The result menus of a model view, whatever the loaded step holds.
TOffers FillQuantities(QTreeWidgetItem& Root, const TProjectManager& Project,
                       const TCalculatedResults& Formulas)
{
    TOffers Offers;
    TMenuVisibiltyData Offer = ResultMenuDataOf(Project);
    // The formulas come from the list given to the dialog and replace those in the project's menu
    // data.
    Offer.CalcParameters.clear();
    for (int Position = 0; Position < Formulas.Count(); ++Position)
        Offer.CalcParameters.push_back({Formulas.At(Position).Name(), Formulas.At(Position)});
    // A preview of intermediate results keeps its call type; any other is treated as calculation
    // results.
    if (Offer.CallType != catPreviewIntermediateResults)
        Offer.CallType = catCalculationResults;
    Offer.StructureTypeSet = {fsSoil};
    Offer.OutputTypes = {otImage};
    Offer.IsContourTypePresent = [](TContourType) { return true; };
    AddMenuItems(Root, BuildResultMenus(Offer), Offers);
    // These quantities bypass CanBeVariable and stand directly under the root, after the menus.
    // The first pair is spelled out because the element type of the list is deduced from it alone.
    if (IsToggleOn("OUTPUT_FORMULA_EDITOR_EXPERIMENTAL"))
        for (const auto& [Caption, Quantity] :
             {std::pair("Material ID", ctMaterialID), {"X", ctX}, {"Y", ctY}, {"Z", ctZ}})
            AddNode(Root, TranslateText(Caption), {Quantity}, Offers);
    return Offers;
}

QString VariableCaption(const TDataModel& Model, const TCalculatedResults& Formulas,
                        const TExtendedContourType& Variable)
{
    // Names of state parameters and formulas are escaped because the tree draws its texts as
    // markup. A variable whose formula is not in the list still gets a row, under a general
    // caption.
    if (Variable.ContourType == ctStateParameter)
        return EscapeMarkupText(GetStateParameterData(Model, Variable.Parameter).Name);
    if (Variable.ContourType != ctCalcParameter)
        return CaptionOf(Variable.ContourType);
    return Formulas.Find(Variable.Parameter) ? EscapeMarkupText(Variable.Parameter.Name())
                                             : TranslateText("Calculated result");
}

QTreeWidget* MakeMarkupTree(const char* Name)
{
    auto* Tree = new QTreeWidget;
    Tree->setObjectName(Name);
    Tree->setHeaderHidden(true);
    // The view does not take ownership of its delegate, so the tree is also made its parent and
    // deletes it.
    Tree->setItemDelegate(new TMarkupDelegate(Tree));
    // The size follows the font: with characters 7 pixels wide and 15 high, the tree is at least
    // 315 by 240 pixels.
    Tree->setMinimumSize(Tree->fontMetrics().averageCharWidth() * 45, Tree->fontMetrics().height() * 16);
    return Tree;
}

} // namespace

TCalculationResultForm::TCalculationResultForm(QWidget* Owner, TCalculatedResult& CalculatedResult,
                                               const TCalculatedResults& Formulas,
                                               const TProjectManager& ProjectManager)
    : TPlacedDialog(Owner), FCalculatedResult(CalculatedResult), FFormulas(Formulas),
      FProjectManager(ProjectManager), FVariables(CalculatedResult.Variables),
      FDescription(new QLineEdit(CalculatedResult.Description)),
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
    // Connected before the text is set below, so that the stored units already fill the label.
    // Text that is not a known unit is shown as typed, escaped because the caption is read as
    // markup.
    connect(FUnits, &QComboBox::editTextChanged, this, [this, ProjectUnit](const QString& Text) {
        const TUnitType Type = TGenInfo::GetUnitTypeFromString(Text);
        ProjectUnit->SetCaption(Type == utUndefined
                                    ? EscapeMarkupText(Text)
                                    : FProjectManager.DataModel().GenInfo.UnitTypeToString(Type));
    });
    // Adding the items may have selected the first one. Clearing the choice keeps the stored units
    // from being tied to "L".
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

    // The nodes hold positions in the vector returned here, so it must be kept unchanged for as
    // long as the tree is in use.
    FOffers = FillQuantities(*FQuantities->invisibleRootItem(), ProjectManager, Formulas);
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
    // With no current node, or on a category, the variant is invalid, because AddNode alone sets
    // this role.
    const QVariant Offer = Node ? Node->data(0, OfferRole) : QVariant();
    if (!Offer.isValid()) // a category
        return;
    // Tested before adding, so the list can be filled up to the limit exactly. The same quantity
    // may be added twice and then has two letters.
    if (std::ssize(FVariables) >= TCalcExpress::MaxVariableCount) {
        ShowErrorMessage(
            TranslateFormat("A formula can have at most %d variables.", TCalcExpress::MaxVariableCount),
            TranslateText("Error"));
        return;
    }
    FVariables.push_back(FOffers[Offer.toInt()]);
    FillValues();
}

void TCalculationResultForm::DeleteVariable()
{
    if (!FValues->currentItem())
        return;
    // The row number serves as the index into FVariables, which holds because FillValues adds the
    // rows in that order and the list is not sorted.
    FVariables.erase(FVariables.begin() + FValues->indexOfTopLevelItem(FValues->currentItem()));
    FillValues();
}

void TCalculationResultForm::FillValues()
{
    FValues->clear();
    // Letters go by position and are dealt out anew on each call: after B is deleted from A, B and
    // C, the former C is shown as B.
    for (char16_t Letter = u'A'; const TExtendedContourType& Variable : FVariables)
        new QTreeWidgetItem(FValues, {QChar(Letter++) + (" = " + VariableCaption(FProjectManager.DataModel(),
                                                                                 FFormulas, Variable))});
}

void TCalculationResultForm::TestFormula()
{
    // Compiled from the text as it stands in the field, with the number of variables now in the
    // list rather than those last saved.
    const auto Formula = TCalcExpress::Compile(FFormula->text(), int(FVariables.size()));
    if (!Formula) {
        ShowErrorMessage(TranslateText("Error in formula."), TranslateText("Error"));
        return;
    }
    // Evaluate gets as many values as Compile was told of variables. With all of them 1, A / (B +
    // C) shows 0.5.
    const std::vector<double> Ones(FVariables.size(), 1);
    ShowInfoMessage(TranslateText("Result = ") + FormatGeneral(Formula->Evaluate(Ones)), windowTitle());
}

void TCalculationResultForm::accept()
{
    FCalculatedResult.Description = FDescription->text();
    FCalculatedResult.Units = FUnits->currentText();
    // Where the decimal separator is a comma, "1.5" typed as "1,5" is stored with a point, so the
    // text no longer depends on the local setting.
    FCalculatedResult.Formula = FFormula->text().replace(DecimalSeparator(), "."); // it may travel
    FCalculatedResult.Variables = FVariables;
    // The base class closes the dialog, so it comes last: whoever waits for the result finds all
    // four fields already written.
    TPlacedDialog::accept();
}
