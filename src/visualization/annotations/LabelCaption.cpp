// The text of a label, which may be the displayed result at its node.

#include "catalogue/ReportCatalogue.h"
#include "core/text/SignificantDigits.h"
#include "core/text/Translate.h"
#include "model/mesh/SoilElem.h"
#include "results/ResultDigits.h"
#include "results/ResultInfo.h"
#include "results/ResultQuery.h"
#include "results/SkippedResults.h"
#include "visualization/annotations/PlotAnnotations.h"
#include "visualization/settings/DisplayManager.h"

#include <QRegularExpression>

#include <algorithm>
#include <limits>

namespace {

constexpr double NoResult = std::numeric_limits<double>::quiet_NaN();

// Whether any plot or table offers the quantity for this kind of structure.
bool IsOfferedFor(const TStructure& Structure, TContourType Quantity)
{
    return std::ranges::any_of(ReportCatalogue().Entries(), [&](const TReportInformation& Entry) {
        return Entry.StructureTypeSet.Has(Structure.StructureType()) &&
               std::ranges::count(Entry.ContourTypes, Quantity) > 0;
    });
}

// The node as a node of the context element. The ID may stem from a file written for another mesh. Where the
// soil of the context is excavated, the node has the value of what is left around it.
std::optional<TResultEntity> NodeInContext(const TDataModel& Model, int Node, TContextType ContextType,
                                           int ContextID, const TExtendedContourType& Quantity)
{
    if (ContextType == ctSoilElement) {
        const TNode At = Model.Mesh.Node(Node);
        const int Context = Model.Mesh.FindElement(ContextID);
        TSoilElem Element = Context < 0 ? TSoilElem() : Model.Mesh.Element(Context);
        if (!Element || Element.LocalIndexOf(At) < 0)
            return {};
        if (!Model.Mesh.IsActive(Context))
            Element = Model.FindSoilElementAt(At.Coord(), [&](const TSoilElem& Kept, const TSoilElem& Next) {
                const bool IsBetter = !Kept || !HasNumberAt(Model, Quantity, Kept, nullptr);
                return IsBetter && Next.LocalIndexOf(At) >= 0 ? Next : Kept;
            });
        if (Element)
            return TResultEntity::SoilNode(Element.Index(), Element.LocalIndexOf(At));
    } else if (const TStructure* Structure = Model.Structures.Find(ContextID)) {
        if (const int Local = Structure->LocalNodeIndex(Node); Local >= 0)
            return TResultEntity::StructureNode(ContextID, Local);
    }
    return {};
}

// "P:\GEO_2D_014.pdf" and "smith@abc.com" can only be meant as they stand. A formula has braces or "#".
QString WithNamesEscaped(const QString& Text)
{
    static const QRegularExpression Backslash(R"((?<!\\)\\(?=[^\W_])|^\\(?=\\\w)|(?<=^\\)\\(?=\w))"),
        Underscore(R"((?<!\\)_)"), At(R"((?<=[^\W_])@(?=[A-Za-z]{2})|(?<!\\)@(?=[A-Za-z]{3}))");
    QStringList Words = Text.split(u' ');
    for (QString& Word : Words) {
        if (Word.contains(u'#') || Word.contains(u'{'))
            continue;
        if (Word.count(Underscore) > 1)
            Word.replace(Underscore, "\\_");
        Word.replace(Backslash, "\\\\").replace(At, "\\@");
    }
    return Words.join(u' ');
}

// Markup as people type it: in "3@2.5" and "#5" these can only be meant as they stand.
QString MarkupOfTyped(const QString& Typed)
{
    const QString Text = WithNamesEscaped(Typed);
    QString Result;
    int OpenCount = 0;
    for (qsizetype At = 0; At < Text.size(); ++At) {
        const QChar Code = Text[At], Next = At + 1 < Text.size() ? Text[At + 1] : QChar();
        const bool IsGreek = Code == u'@' && Next.unicode() < 128 && Next.isLetter();
        if ((Code == u'@' && !IsGreek) || (Code == u'#' && OpenCount == 0))
            Result += u'\\';
        else if (Code == u'#')
            --OpenCount;
        else if (Code == u'^' || Code == u'_' || IsGreek)
            ++OpenCount;
        Result += Code;
        if (Code == u'\\' && ++At < Text.size())
            Result += Next;
    }
    return Result;
}

} // namespace

double TLabelAnnotation::GetResultValue(const TResultData& Results,
                                        const TDisplayManager& DisplayManager) const
{
    return GetResultValue(ContextType, ContextID, Results, DisplayManager);
}

double TLabelAnnotation::GetResultValue(TContextType AContextType, int AContextID, const TResultData& Results,
                                        const TDisplayManager& DisplayManager) const
{
    const TDataModel& Model = Results.Model();
    const int Node = AnchorNodeIndex(Position, Model.Mesh);
    const TContourType Quantity = DisplayManager.Quantity();
    const TExtendedContourType Shown{Quantity, DisplayManager.Parameter};
    const auto Entity = Node < 0 ? std::nullopt : NodeInContext(Model, Node, AContextType, AContextID, Shown);
    if (!Entity || DisplayManager.IsConnectivityPlot() || !Results.IsContourTypePresent(Quantity))
        return NoResult;
    const bool IsInSoil = Entity->Kind == nspNode;
    const TSoilElem Element = IsInSoil ? Model.Mesh.Element(Entity->Element) : TSoilElem();
    const TStructure* Structure = IsInSoil ? nullptr : Model.Structures.Find(Entity->Element);
    if (!HasNumberAt(Model, Shown, Element, Structure))
        return NoResult;
    const double Value = DisplayManager.Query(Results).Value(*Entity);
    // A query returns 0 for a force that a structure does not have, such as the bending moment of an anchor.
    if (Value == 0 && Structure && !IsOfferedFor(*Structure, Quantity))
        return NoResult;
    return Value;
}

QString TLabelAnnotation::GetDisplayedCaption(const TResultData& Results,
                                              const TDisplayManager& DisplayManager) const
{
    return GetDisplayedCaption(CaptionType, ContextType, ContextID, Results, DisplayManager);
}

QString TLabelAnnotation::GetDisplayedCaption(TCaptionType ACaptionType, TContextType AContextType,
                                              int AContextID, const TResultData& Results,
                                              const TDisplayManager& DisplayManager) const
{
    if (ACaptionType == ctUserDefined)
        return MarkupOfTyped(Caption);
    if (ACaptionType == ctID) {
        const auto* AtNode = std::get_if<TNodeAnnotationPoint>(&Position);
        return AtNode ? TranslateFormat("Node %d", AtNode->NodeNumber) : TranslateText("ID n/a");
    }
    const double Value = GetResultValue(AContextType, AContextID, Results, DisplayManager);
    if (std::isnan(Value))
        return TranslateText("Result n/a");
    return FormatSignificant(DigitsOf(Results.Model(), DisplayManager.Quantity(), Value), Value) + u' ' +
           GetUnit(Results.Model(), DisplayManager.Quantity(), DisplayManager.Parameter);
}
