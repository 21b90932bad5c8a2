#include "model/FormulasText.h"

#include "model/CalculatedResults.h"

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
