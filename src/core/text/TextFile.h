#pragma once

#include "platform/SvkException.h"

#include <QIODevice>
#include <QString>
#include <QStringList>
#include <QVariant>

#include <memory>

class QFileDevice;

class ETextFile : public ESvkException
{
    using ESvkException::ESvkException;
};

enum TTntTextFileEncoding : std::uint8_t { encUTF8, encUTF16, encASCII };

// A text file read or written by lines, words and numbers; the encoding is detected from its first bytes. A
// new file is written atomically: call Close to detect a failure.
class TSvkTextFile
{
public:
    explicit TSvkTextFile(const QString& FileName);
    // Uses the caller's device, from its beginning.
    explicit TSvkTextFile(QIODevice& Device);
    // Closes the file; during stack unwinding a half-written file is discarded.
    ~TSvkTextFile();

    void OpenRead();
    void OpenWrite(TTntTextFileEncoding Encoding = encUTF8);
    // Appends to the file, in its encoding.
    void OpenAppend();
    void Close();

    const QString& FileName() const { return FFileName; }
    TTntTextFileEncoding Encoding() const { return FEncoding; }

    // Reading. The Read functions throw ETextFile at the end of the file.
    bool EndOf() const;
    QChar ReadChar();
    QString ReadWord();
    int ReadInteger();
    double ReadFloat();
    void SkipWords(int NrWords);
    QString ReadLine();
    QStringList ReadLineAsWords();
    // Consumes the next line if it equals Line.
    bool SkipLine(QStringView Line);

    // Writing; lines end with carriage return and line feed.
    void Write(QStringView Text);
    void Write(double Value);
    void WriteLine(QStringView Text = {});
    void WriteLine(const QVariantList& Values, const QString& Separator);

private:
    void CheckClosed() const;
    void CheckReading() const;
    void CheckMore() const;
    void OpenDevice(std::unique_ptr<QFileDevice> File, QIODevice::OpenMode Mode);
    void WriteBytes(const QByteArray& Bytes);

    QString FFileName;
    std::unique_ptr<QFileDevice> FOwnDevice;
    QIODevice* FDevice = nullptr; // the caller's, or FOwnDevice while open
    bool FExternal = false;
    enum { mClosed, mReading, mWriting } FMode = mClosed;
    TTntTextFileEncoding FEncoding = encUTF8;
    QString FFileText;
    qsizetype FFileTextPos = 0;
    int FExceptionsAtOpen = 0;
};
