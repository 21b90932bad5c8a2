/*
 * Starts a copy of a helper program that writes its command line to a file, and compares that with
 * the expected text. The name of the copy contains a space, so the program path needs quotes as
 * well.
 */
#include "core/program/ProgramLaunch.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QTemporaryDir>
#include <QThread>

#include <gtest/gtest.h>

TEST(ProgramLaunch, GivesEachSwitchItsValueInQuotes)
{
    const QTemporaryDir Folder;
    const QString Program = Folder.filePath("Report Generator.exe");
    ASSERT_TRUE(QFile::copy(QCoreApplication::applicationDirPath() + "/peers/ReportGenerator.exe", Program));
    // Straight quotes inside a value become curly ones; otherwise the value would end early and
    // its /outputdir would pass for a switch.
    ASSERT_TRUE(ExecuteWithSwitches(Program, {{"/outputdir", "C:\\Däm\\Report\\"},
                                              {"/projectfilename", "Dam.Q3D"},
                                              {"/desc", "A \"big\" dam\" /outputdir \""}}));
    QFile Written(Program + ".txt");
    // The program runs on its own, so its file is awaited for up to 30 seconds.
    for (int Try = 0; Try < 3000 && Written.size() == 0; ++Try)
        QThread::msleep(10);
    ASSERT_TRUE(Written.open(QIODevice::ReadOnly));
    const QByteArray Bytes = Written.readAll();
    const QString CommandLine(reinterpret_cast<const QChar*>(Bytes.constData()), Bytes.size() / 2);
    EXPECT_EQ(CommandLine.toStdString(), ('"' + QDir::toNativeSeparators(Program) +
                                          "\" /outputdir \"C:\\Däm\\Report\\\" /projectfilename \"Dam.Q3D\" "
                                          "/desc \"A ”big” dam” /outputdir ”\"")
                                             .toStdString());
}
