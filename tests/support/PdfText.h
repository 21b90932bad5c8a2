#pragma once

#include <QStringList>

// The text of each page of a PDF file, as an independent reader (pdftotext) finds it. Runs of blanks are one.
QStringList PdfPages(const QString& FileName);
