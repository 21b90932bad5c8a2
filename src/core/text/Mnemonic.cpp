/*
 * Strips menu marks in one pass; "\1" keeps the marked letter.
 */
#include "core/text/Mnemonic.h"

#include <QRegularExpression>

QString CaptionOfMenuText(QString Text)
{
    static const QRegularExpression Marks(R"( ?\(&\w\)|&(.)|\.\.\.$)");
    return Text.replace(Marks, "\\1");
}
