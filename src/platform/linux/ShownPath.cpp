/*
 * Shows paths unchanged and gives the longest length without the final null: 4096 leaves 4095.
 */
#include "platform/ShownPath.h"

#include <climits>

QString ShownPath(const QString& Text)
{
    return Text;
}

int LongestCommonPath()
{
    return PATH_MAX - 1;
}
