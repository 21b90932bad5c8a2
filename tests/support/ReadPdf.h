#pragma once

#include <QByteArray>
#include <QString>

// What pdftotext writes about a file.
QByteArray ReadPdf(const QString& FileName);
