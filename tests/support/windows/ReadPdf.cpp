/*
 * Gets the text of a PDF file by letting Wine start a Linux shell that runs pdftotext. The shell
 * writes to a file with another name and renames it when it is complete, so the appearance of the
 * final name tells that the text can be read. Outside Wine the test fails and the result is empty.
 */
#include "support/ReadPdf.h"

#include "support/FolderHashes.h"

#include <QDeadlineTimer>
#include <QTemporaryDir>
#include <QThread>

#include <gtest/gtest.h>

#include <windows.h>

// It is a program of Linux. Wine starts it, but neither waits for it nor reads what it prints.
QByteArray ReadPdf(const QString& FileName)
{
    // Only Wine's kernel32 has this function, so looking it up also tells whether this is Wine.
    const auto LinuxName = reinterpret_cast<char*(CDECL*)(const wchar_t*)>(reinterpret_cast<void*>(
        GetProcAddress(GetModuleHandleW(L"kernel32.dll"), "wine_get_unix_file_name")));
    if (!LinuxName) {
        ADD_FAILURE() << "PDF files can only be read in Wine";
        return {};
    }
    const QTemporaryDir Folder;
    const QString Text = Folder.filePath("text");
    std::wstring Command =
        QString(R"(/bin/sh -c "pdftotext -layout \"$0\" - > \"$1\".part; mv \"$1\".part \"$1\"" "%1" "%2")")
            .arg(LinuxName(QDir::toNativeSeparators(FileName).toStdWString().c_str()),
                 LinuxName(QDir::toNativeSeparators(Text).toStdWString().c_str()))
            .toStdWString();
    STARTUPINFOW Start{};
    Start.cb = sizeof Start;
    PROCESS_INFORMATION Started{};
    // CreateProcessW may write into the command line, which therefore can't be a constant.
    EXPECT_TRUE(CreateProcessW(nullptr, Command.data(), nullptr, nullptr, FALSE, 0, nullptr, nullptr, &Start,
                               &Started));
    for (const QDeadlineTimer Patience(60'000); !QFile::exists(Text) && !Patience.hasExpired();)
        QThread::msleep(1);
    const QByteArray Read = BytesOfFile(Text);
    EXPECT_FALSE(Read.isEmpty()) << "pdftotext could not read the file";
    return Read;
}
