#include "platform/ShownPath.h"

QString ShownPath(const QString& Text)
{
    return Text;
}
