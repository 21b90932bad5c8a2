#include "model/FormulasText.h"

#include "core/text/Xml.h"
#include "model/DataModel.h"

namespace {

constexpr char16_t FormulaTag[] = u"UserFormula", StateTag[] = u"StateParameter";

QString TextOf(const TExtendedContourType& Variable)
{
    const QString State = Variable.Parameter.StateName();
    return QString::number(Variable.ContourType) + u',' +
           (State.isEmpty() ? QString::number(Variable.Parameter.FormulaIndex() + 1) : State);
}

// All that decides on its values, with the formulas that it uses; its name is the first line.
QString DefinitionOf(const TCalculatedResults& Formulas, int Index)
{
    if (Index < 0 || Index >= Formulas.Count())
        return {};
    const TCalculatedResult& Item = Formulas[Index];
    QString Text = Item.Description.simplified() + '\n' + Item.Units + '\n' + Item.Formula;
    const bool IsValid = Formulas.ProblemOf(Index).isEmpty(); // others may use themselves
    for (const TExtendedContourType& Variable : Item.Variables)
        Text += Variable.ContourType == ctCalcParameter && IsValid
                    ? "\n(" + DefinitionOf(Formulas, Variable.Parameter.FormulaIndex()) + ')'
                    : '\n' + TextOf(Variable);
    return XmlText(Text);
}

int IndexOfDefinition(const TCalculatedResults& Formulas, const QString& Definition)
{
    for (int Index = 0; Index < Formulas.Count(); ++Index)
        if (DefinitionOf(Formulas, Index) == Definition)
            return Index;
    return -1;
}

} // namespace

QString FormulasText(const TCalculatedResults& Formulas)
{
    QString Text;
    for (const TCalculatedResult& Item : Formulas.Items()) {
        Text += '\n' + Item.Description + '\n' + Item.Units + '\n' + Item.Formula;
        for (const TExtendedContourType& Variable : Item.Variables)
            Text += u';' + TextOf(Variable);
    }
    return Text;
}

TResultParameter DefinitionOf(const TCalculatedResults& Formulas, TResultParameter Formula)
{
    const int Index = Formula.FormulaIndex();
    return Index < 0 ? Formula : TResultParameter::MissingFormula(DefinitionOf(Formulas, Index));
}

TResultParameter FindFormula(const TDataModel& Model, TResultParameter Formula)
{
    const int Index = IndexOfDefinition(Model.CalculatedResults, Formula.StateName());
    return Index < 0 ? Formula : TResultParameter::Formula(Index);
}

TResultParameter FormulaAfterDeletion(const TCalculatedResults& Formulas, TResultParameter Formula,
                                      int Deleted)
{
    const int Index = Formula.FormulaIndex();
    return Index == Deleted  ? DefinitionOf(Formulas, Formula)
           : Index > Deleted ? TResultParameter::Formula(Index - 1)
                             : Formula;
}

int AppendFormula(std::vector<TCalculatedResult>& To, const TCalculatedResults& From, int Index)
{
    TCalculatedResult Copy = From[Index];
    for (TExtendedContourType& Variable : Copy.Variables) {
        const int Used = Variable.Parameter.FormulaIndex();
        if (Variable.ContourType != ctCalcParameter)
            continue;
        if (Used < 0 || Used >= From.Count() || !From.ProblemOf(Index).isEmpty()) {
            Variable.Parameter = {};
            continue;
        }
        const int Known = IndexOfDefinition(TCalculatedResults(To), DefinitionOf(From, Used));
        Variable.Parameter = TResultParameter::Formula(Known < 0 ? AppendFormula(To, From, Used) : Known);
    }
    To.push_back(std::move(Copy));
    return int(To.size()) - 1;
}

int PositionOf(const TDataModel& Model, TResultParameter Parameter)
{
    const int Formula = Parameter.FormulaIndex();
    return Formula >= 0 ? Formula : Parameter ? Model.StateParameters.PositionOf(Parameter) : -1;
}

void SaveParameterToXML(QXmlStreamWriter& Writer, const TDataModel& Model,
                        const TExtendedContourType& Quantity)
{
    const int Formula = Quantity.Parameter.FormulaIndex();
    if (Quantity.ContourType == ctCalcParameter)
        WriteXmlString(Writer, QString::fromUtf16(FormulaTag),
                       Formula < 0 ? Quantity.Parameter.StateName()
                                   : DefinitionOf(Model.CalculatedResults, Formula));
    else if (Quantity.ContourType == ctStateParameter)
        WriteXmlString(Writer, QString::fromUtf16(StateTag), Quantity.Parameter.StateName());
}

TResultParameter LoadParameterFromXML(const TXmlNode& Node, const TDataModel& Model, TContourType Quantity,
                                      int Position)
{
    if (Quantity == ctCalcParameter)
        return FindFormula(Model, TResultParameter::MissingFormula(Node.String(FormulaTag)));
    if (Quantity != ctStateParameter)
        return {};
    return Node.FindNode(StateTag) ? TResultParameter::State(Node.String(StateTag))
                                   : Model.StateParameters.At(Position);
}

QString NameOfMissingFormula(TResultParameter Formula)
{
    return Formula.StateName().section('\n', 0, 0);
}
