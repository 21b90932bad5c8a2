#pragma once

#include <QString>

#include <memory>

class TReportResultData;
class TTemporaryFolder;

// The separate program that turns chapter files into one document.

// The program "ReportGenerator" beside this one; empty if there is none.
QString FindReportGenerator();

// A new private folder for the chapters. The generator reads it after this program has gone on: keep it then,
// and a run on a later day removes it.
std::unique_ptr<TTemporaryFolder> CreateGeneratorFolder();

// Writes the list of chapters and starts the program, without waiting for it. Throws EReportFile, also if the
// program does not start.
void StartReportGenerator(const QString& Program, TReportResultData& Report, const QString& ProjectName,
                          const QString& Title);
