/*
 * Stores and finds the formula or state parameter that a quantity refers to. The tag depends on
 * the kind of quantity and the element holds the name, so saving and loading agree as long as both
 * use TagOf.
 */
#include "model/FormulasText.h"

#include "core/text/Xml.h"
#include "model/DataModel.h"

namespace {

// Empty for a quantity that has no parameter.
QString TagOf(TContourType Quantity)
{
    return Quantity == ctCalcParameter    ? QStringLiteral("UserFormula")
           : Quantity == ctStateParameter ? QStringLiteral("StateParameter")
                                          : QString();
}

} // namespace

int PositionOf(const TDataModel& Model, const TExtendedContourType& Quantity)
{
    // Anything but ctCalcParameter is looked up among the state parameters.
    return Quantity.ContourType == ctCalcParameter ? Model.CalculatedResults.PositionOf(Quantity.Parameter)
                                                   : Model.StateParameters.PositionOf(Quantity.Parameter);
}

void SaveParameterToXML(QXmlStreamWriter& Writer, const TExtendedContourType& Quantity)
{
    if (const QString Tag = TagOf(Quantity.ContourType); !Tag.isEmpty())
        WriteXmlString(Writer, Tag, Quantity.Parameter.Name());
}

TResultParameter LoadParameterFromXML(const TXmlNode& Node, const TDataModel& Model, TContourType Quantity,
                                      int Position)
{
    const QString Tag = TagOf(Quantity);
    // Position counts only for a state parameter without its element. If the element is there, its
    // name wins, and a formula is identified by name alone.
    return Quantity != ctStateParameter || Node.FindNode(Tag) ? TResultParameter(Node.String(Tag))
                                                              : Model.StateParameters.At(Position);
}
