#pragma once

#include <QProcess>
#include <QStringList>

#include <gtest/gtest.h>

// The text of each page of a PDF file, as an independent reader (pdftotext) finds it. Runs of blanks are one.
inline QStringList PdfPages(const QString& FileName)
{
    QProcess Reader;
    Reader.start("pdftotext", {"-layout", FileName, "-"});
    EXPECT_TRUE(Reader.waitForFinished() && Reader.exitCode() == 0) << "pdftotext could not read the file";
    QStringList Pages = QString::fromUtf8(Reader.readAllStandardOutput()).split('\f');
    Pages.removeLast();
    for (QString& Page : Pages)
        Page = Page.simplified().replace(QChar(0xFB01), "fi").replace(QChar(0xFB02), "fl"); // ligatures
    return Pages;
}
