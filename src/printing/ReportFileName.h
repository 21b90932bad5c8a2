#pragma once

#include <QString>

// The title of a report chapter (markup) as the name of its file: it cannot lead into another folder.
QString SanitizeReportFileName(QString Name);
