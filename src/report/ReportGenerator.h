#pragma once

#include <QString>

class TReportResultData;

// The separate program that turns chapter files into one document.

// The program "ReportGenerator" beside this one; empty if there is none.
QString FindReportGenerator();

// A new private folder for the chapters; empty if it cannot be created. The generator reads it after this
// program has gone on, so it stays until a run on a later day removes it.
QString CreateGeneratorFolder();

// Writes the list of chapters and starts the program, without waiting for it. Throws EReportFile, also if the
// program does not start.
void StartReportGenerator(const QString& Program, TReportResultData& Report, const QString& ProjectName,
                          const QString& Title);
