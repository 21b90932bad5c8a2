/*
 * Makes a title usable as a file name: "A/B: #1" becomes "A_B_ 1".
 */
#include "printing/ReportFileName.h"

QString SanitizeReportFileName(QString Name)
{
    Name.remove('@').remove('#').replace('"', ' ');
    for (QChar& Character : Name)
        if (QStringView(u":/\\,<>|*?").contains(Character))
            Character = '_';
    return Name;
}
