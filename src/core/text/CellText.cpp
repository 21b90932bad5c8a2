/*
 * Prepares texts for spreadsheet cells, using patterns to tell numbers from other text.
 */
#include "core/text/CellText.h"

#include "core/text/MarkupText.h"

#include <QRegularExpression>

QString CellText(const QString& Text)
{
    static const QRegularExpression Number(R"(^[-+]?[\d.,]+(E[-+]?\d+|\*10\^-?\d+#?)?( [\w/·^#°%]+)?$)",
                                           QRegularExpression::UseUnicodePropertiesOption);
    // "-5.3 kg" matches Number and stays; "-A1" and "-2+3" don't and get the blank.
    const bool IsLikeFormula = !Text.isEmpty() && QStringView(u"=+-@").contains(Text.front());
    return IsLikeFormula && !Number.match(Text).hasMatch() ? ' ' + Text : Text;
}

QString MarkupToCellText(const QString& Text)
{
    // Anchored at both ends, so a number within a longer text is not rewritten.
    static const QRegularExpression Number(R"(^(-?[\d.,]+)\*10\^(-?\d+)#$)");
    return MarkupToPlainText(QString(Text).replace(Number, "\\1E\\2"));
}
