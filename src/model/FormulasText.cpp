#include "model/FormulasText.h"

#include "core/text/Xml.h"
#include "model/CalculatedResults.h"

namespace {

constexpr char16_t FormulaTag[] = u"UserFormula";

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
                    ? "\n(" + DefinitionOf(Formulas, Variable.ParamIndex) + ')'
                    : QString("\n%1,%2").arg(int(Variable.ContourType)).arg(Variable.ParamIndex);
    return XmlText(Text);
}

} // namespace

QString FormulasText(const TCalculatedResults& Formulas)
{
    QString Text;
    for (const TCalculatedResult& Item : Formulas.Items()) {
        Text += '\n' + Item.Description + '\n' + Item.Units + '\n' + Item.Formula;
        for (const TExtendedContourType& Variable : Item.Variables)
            Text += QString(";%1,%2").arg(int(Variable.ContourType)).arg(Variable.ParamIndex);
    }
    return Text;
}

int FormulaAfterDeletion(int Index, int Deleted)
{
    return Index == Deleted ? -1 : Index - (Index > Deleted);
}

void SaveFormulaToXML(QXmlStreamWriter& Writer, const TCalculatedResults& Formulas, int Index)
{
    WriteXmlString(Writer, QString::fromUtf16(FormulaTag), DefinitionOf(Formulas, Index));
}

int LoadFormulaFromXML(const TXmlNode& Node, const TCalculatedResults& Formulas)
{
    const QString Definition = Node.String(FormulaTag);
    for (int Index = 0; Index < Formulas.Count(); ++Index)
        if (DefinitionOf(Formulas, Index) == Definition)
            return Index;
    return -1;
}

QString StoredFormulaName(const TXmlNode& Node)
{
    return Node.String(FormulaTag).section('\n', 0, 0);
}
