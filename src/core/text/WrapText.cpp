/*
 * Lets QTextLayout break each paragraph to the given width and returns the pieces as strings,
 * trimmed, so that indentation is lost too.
 */
#include "core/text/WrapText.h"

#include <QTextLayout>

QStringList WrapText(const QString& Text, const QFont& Font, double Width, const QPaintDevice* Device)
{
    QTextOption Option;
    Option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    QStringList Lines;
    for (const QString& Paragraph : Text.split(u'\n')) {
        QTextLayout Layout(Paragraph, Font, Device);
        Layout.setTextOption(Option);
        Layout.beginLayout();
        for (QTextLine Line = Layout.createLine(); Line.isValid(); Line = Layout.createLine()) {
            // The width decides how much text the line takes, so it must be set before textLength
            // is read.
            Line.setLineWidth(Width);
            Lines << Paragraph.mid(Line.textStart(), Line.textLength()).trimmed();
        }
        Layout.endLayout();
    }
    return Lines;
}
