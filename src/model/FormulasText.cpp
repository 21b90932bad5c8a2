#include "model/FormulasText.h"

#include "core/text/Xml.h"
#include "model/DataModel.h"

namespace {

constexpr char16_t FormulaTag[] = u"UserFormula", StateTag[] = u"StateParameter";

} // namespace

QString FormulasText(const TCalculatedResults& Formulas)
{
    QString Text;
    for (int Position = 0; Position < Formulas.Count(); ++Position)
        Text += '\n' + Formulas.DefinitionOf(Formulas.IndexAt(Position));
    return Text;
}

int AppendFormula(TCalculatedResults& To, const TCalculatedResults& From, int Position)
{
    TCalculatedResult Copy = From[Position];
    for (TExtendedContourType& Variable : Copy.Variables) {
        if (Variable.ContourType != ctCalcParameter)
            continue;
        const int Used = From.ProblemOf(Position).isEmpty() ? Variable.Parameter.FormulaIndex() : -1;
        const int Index = To.IndexOf(From.DefinitionOf(Used));
        if (From.Find(Used) && !To.Find(Index))
            AppendFormula(To, From, From.PositionOf(Used));
        Variable.Parameter = TResultParameter::Formula(Index);
    }
    To.Put(std::move(Copy), To.Count());
    return To.Count() - 1;
}

int PositionOf(const TDataModel& Model, TResultParameter Parameter)
{
    return Parameter.StateName().isEmpty() ? Model.CalculatedResults.PositionOf(Parameter.FormulaIndex())
                                           : Model.StateParameters.PositionOf(Parameter);
}

void SaveParameterToXML(QXmlStreamWriter& Writer, const TDataModel& Model,
                        const TExtendedContourType& Quantity)
{
    if (Quantity.ContourType == ctCalcParameter)
        WriteXmlString(Writer, QString::fromUtf16(FormulaTag),
                       Model.CalculatedResults.DefinitionOf(Quantity.Parameter.FormulaIndex()));
    else if (Quantity.ContourType == ctStateParameter)
        WriteXmlString(Writer, QString::fromUtf16(StateTag), Quantity.Parameter.StateName());
}

TResultParameter LoadParameterFromXML(const TXmlNode& Node, const TDataModel& Model, TContourType Quantity,
                                      int Position)
{
    if (Quantity == ctCalcParameter)
        return TResultParameter::Formula(Model.CalculatedResults.IndexOf(Node.String(FormulaTag)));
    if (Quantity != ctStateParameter)
        return {};
    return Node.FindNode(StateTag) ? TResultParameter::State(Node.String(StateTag))
                                   : Model.StateParameters.At(Position);
}

QString NameOfMissingFormula(const TDataModel& Model, TResultParameter Formula)
{
    const TCalculatedResults& All = Model.CalculatedResults;
    const int Index = Formula.FormulaIndex();
    return All.Find(Index) ? QString() : All.DefinitionOf(Index).section('\n', 0, 0);
}
