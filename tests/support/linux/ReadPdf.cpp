/*
 * Runs pdftotext on the file and returns what it prints, since "-" sends the text to standard
 * output.
 */
#include "support/ReadPdf.h"

#include <QProcess>

#include <gtest/gtest.h>

QByteArray ReadPdf(const QString& FileName)
{
    QProcess Reader;
    Reader.start("pdftotext", {"-layout", FileName, "-"});
    EXPECT_TRUE(Reader.waitForFinished() && Reader.exitCode() == 0) << "pdftotext could not read the file";
    return Reader.readAllStandardOutput();
}
