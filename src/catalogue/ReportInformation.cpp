/*
 * Supplies the texts of the catalogue's entries and categories and works out which quantities an
 * entry stands for. Texts are kept untranslated and pass through TranslateText at each call.
 * ContourTypes is a single array that OutputType and HasVector tell how to read: the accessors
 * split it into vector and scalars, and the primary quantity and the captions with a symbol build
 * on that split.
 */
#include "catalogue/ReportInformation.h"

#include "core/text/Translate.h"

#include <set>

namespace {

// "Curvature factor" adds nothing to "Curve factor".
bool EndWithSameWord(const QString& A, const QString& B)
{
    return A.section(u' ', -1).compare(B.section(u' ', -1), Qt::CaseInsensitive) == 0;
}

QString WithSymbol(const QString& Text, const TReportInformation& Entry)
{
    // Without a scalar there is no symbol, so tables and images of a vector alone keep their plain
    // text.
    const QString Symbol = Entry.HasScalar() ? CaptionOf(Entry.PrimaryContourType()) : QString();
    if (Text.isEmpty() || Symbol.isEmpty() || EndWithSameWord(Symbol, Text))
        return Text.isEmpty() ? Symbol : Text;
    return Text + " " + Symbol;
}

} // namespace

QString TReportCategory::Description() const
{
    return TranslateText(DescriptionText);
}

QString TReportCategory::MenuText() const
{
    return TranslateText(CaptionText);
}

QString TReportInformation::Description() const
{
    return TranslateText(DescriptionText);
}

QString TReportInformation::MenuText() const
{
    return TranslateText(CaptionText);
}

QString TReportInformation::DescriptionWithUnits() const
{
    return WithSymbol(Description(), *this);
}

QString TReportInformation::MenuTextWithUnits() const
{
    return WithSymbol(MenuText(), *this);
}

TContourType TReportInformation::PrimaryContourType() const
{
    if (HasScalar())
        return ScalarContours().front();
    return ContourTypes.empty() ? ctNone : ContourTypes.front();
}

std::span<const TContourType> TReportInformation::ScalarContours() const
{
    if (OutputType != otImage)
        return {};
    // The first three are the vector's components, so an image with a vector and five quantities
    // has two scalars. HasVector therefore needs at least three quantities.
    return std::span(ContourTypes).subspan(HasVector ? 3 : 0);
}

TContourVectorType TReportInformation::VectorContour() const
{
    return HasVector ? TContourVectorType{ContourTypes[0], ContourTypes[1], ContourTypes[2]}
                     : TContourVectorType{ctNone, ctNone, ctNone};
}

bool TReportInformation::HasPlasticPoints() const
{
    return EnabledGeometryFlags.Intersects(PlasticPointFlags());
}

bool TReportInformation::IsAvailable(TProjectType ProjectType, TCallType CallType) const
{
    return ProjectTypeSet.Has(ProjectType) && CallTypeSet.Has(CallType);
}

const TReportInformation*
TReportInformation::FindAlternative(const std::function<bool(const TReportInformation&)>& Suits) const
{
    // Entries of soil and of structures name each other, so the chain may be a cycle.
    std::set<const TReportInformation*> Seen;
    // insert reports false for an entry met before, so a chain A, B, A ends after both were tried
    // once.
    for (const auto* Entry = this; Entry && Seen.insert(Entry).second;
         Entry = Entry->AlternativeReportInformation)
        if (Suits(*Entry))
            return Entry;
    return nullptr;
}
