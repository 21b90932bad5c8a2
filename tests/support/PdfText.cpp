/*
 * Splits the reader's output into pages at form feeds and evens out blanks and ligatures.
 */
#include "support/PdfText.h"

#include "support/ReadPdf.h"

QStringList PdfPages(const QString& FileName)
{
    QStringList Pages = QString::fromUtf8(ReadPdf(FileName)).split('\f');
    // A form feed also ends the last page: "a\fb\f" splits into "a", "b" and an empty rest.
    Pages.removeLast();
    for (QString& Page : Pages)
        Page = Page.simplified().replace(QChar(0xFB01), "fi").replace(QChar(0xFB02), "fl"); // ligatures
    return Pages;
}
