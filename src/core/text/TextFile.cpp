/*
 * Reads and writes text files through an object that is closed, reading or writing. OpenRead loads
 * and decodes the whole file into FFileText, and the reading methods only move FFileTextPos
 * through it. Writing has no such buffer: each call encodes its text and passes the bytes to the
 * device. OpenDevice sets the mode for every way of opening, and Close must come before the next
 * opening; for a new file, Close is also what puts it in place.
 */
#include "core/text/TextFile.h"

#include "core/text/Blanks.h"
#include "core/text/FormatText.h"
#include "core/text/NumberText.h"
#include "core/text/TextCodecs.h"
#include "platform/HeldFiles.h"
#include "platform/SaveFile.h"

#include <QFile>
#include <QStringConverter>

namespace {

constexpr QByteArrayView BomUTF8("\xEF\xBB\xBF", 3);
constexpr QByteArrayView BomUTF16("\xFF\xFE", 2);

TTntTextFileEncoding EncodingOf(QByteArrayView Start)
{
    // A file without a byte order mark counts as encASCII, which here means the code page of old
    // files.
    return Start.startsWith(BomUTF16) ? encUTF16 : Start.startsWith(BomUTF8) ? encUTF8 : encASCII;
}

} // namespace

TSvkTextFile::TSvkTextFile(const QString& FileName) : FFileName(FileName) {}

TSvkTextFile::TSvkTextFile(QIODevice& Device) : FDevice(&Device), FExternal(true) {}

TSvkTextFile::~TSvkTextFile()
{
    // More exceptions in flight than at opening means that this object is being destroyed by one
    // of them. Returning skips the commit, so a QSaveFile is dropped and the former file stays as
    // it was. Comparing counts, rather than testing for any exception, lets a file that is opened
    // and closed during unwinding still be saved.
    if (std::uncaught_exceptions() > FExceptionsAtOpen)
        return;
    try {
        Close();
    } catch (const ETextFile&) {
        // Who needs to know closes the file.
    }
}

void TSvkTextFile::CheckClosed() const
{
    if (FMode != mClosed)
        throw ETextFile(FormatText(u"File \"%s\" is already open.", FFileName));
}

void TSvkTextFile::CheckReading() const
{
    if (FMode != mReading)
        throw ETextFile(FormatText(u"File \"%s\" is not open for reading.", FFileName));
}

void TSvkTextFile::CheckMore() const
{
    CheckReading();
    if (EndOf())
        throw ETextFile(FormatText(u"No more data in file \"%s\".", FFileName));
}

void TSvkTextFile::OpenDevice(std::unique_ptr<QFileDevice> File, QIODevice::OpenMode Mode)
{
    // The caller's device must already be open in a suitable mode: it is only rewound, and File
    // goes unused.
    if (FExternal) {
        FDevice->seek(0);
    } else {
        auto* const ToRead = Mode == QIODevice::ReadOnly ? qobject_cast<QFile*>(File.get()) : nullptr;
        // A failure throws before FOwnDevice and FMode are set, so the object stays closed and can
        // be opened again.
        if (!(ToRead ? OpenToRead(*ToRead) : File->open(Mode)))
            throw ETextFile(FormatText(u"File \"%s\" cannot be opened: %s.", FFileName, File->errorString()));
        FOwnDevice = std::move(File);
        FDevice = FOwnDevice.get();
    }
    // QIODevice::Append does not include the ReadOnly bit, so appending counts as writing.
    FMode = Mode & QIODevice::ReadOnly ? mReading : mWriting;
    FExceptionsAtOpen = std::uncaught_exceptions();
}

void TSvkTextFile::OpenRead()
{
    CheckClosed();
    OpenDevice(std::make_unique<QFile>(FFileName), QIODevice::ReadOnly);
    const QByteArray Bytes = FDevice->readAll();
    if (FOwnDevice && FOwnDevice->error() != QFileDevice::NoError) // the rest is not there
        throw ETextFile(FormatText(u"File \"%s\" cannot be read: %s.", FFileName, FOwnDevice->errorString()));
    FEncoding = EncodingOf(Bytes);
    switch (FEncoding) {
    case encUTF8:
        FFileText = QString::fromUtf8(QByteArrayView(Bytes).sliced(BomUTF8.size()));
        break;
    case encUTF16:
        FFileText =
            QStringDecoder(QStringConverter::Utf16LE).decode(QByteArrayView(Bytes).sliced(BomUTF16.size()));
        break;
    case encASCII:
        FFileText = DecodeCodePage(Bytes);
    }
    // One Ctrl+Z at the end, the end-of-file mark of old DOS programs, is not part of the text.
    if (FFileText.endsWith(u'\x1A'))
        FFileText.chop(1);
    FFileTextPos = 0;
}

void TSvkTextFile::OpenWrite(TTntTextFileEncoding Encoding)
{
    CheckClosed();
    // QSaveFile writes to a temporary file, so nothing changes under FFileName until Close commits
    // it.
    OpenDevice(std::make_unique<QSaveFile>(FFileName), QIODevice::WriteOnly);
    FEncoding = Encoding;
    // The mark is already encoded and so bypasses Write. encASCII gets none, and is recognised by
    // that when the file is read again.
    if (Encoding != encASCII)
        WriteBytes((Encoding == encUTF8 ? BomUTF8 : BomUTF16).toByteArray());
}

void TSvkTextFile::OpenAppend()
{
    CheckClosed();
    QFile Old(FFileName);
    if (!Old.exists()) {
        OpenWrite(encUTF8);
        return;
    }
    if (!Old.open(QIODevice::ReadOnly))
        throw ETextFile(FormatText(u"File \"%s\" cannot be opened: %s.", FFileName, Old.errorString()));
    // Three bytes hold the longer of the two marks. An existing but empty file has none and is
    // continued as encASCII, whereas a missing one was started as UTF-8 above.
    FEncoding = EncodingOf(Old.read(3));
    OpenDevice(std::make_unique<QFile>(FFileName), QIODevice::Append);
}

void TSvkTextFile::Close()
{
    // The state is reset before anything can fail. If the commit throws, the object is closed all
    // the same, and the destructor's second Close finds nothing to do.
    const bool WasWriting = FMode == mWriting;
    FMode = mClosed;
    FFileText.clear();
    FFileTextPos = 0;
    if (FExternal || !FOwnDevice)
        return;
    // The local owner destroys the device on leaving, also when the exception below is thrown. The
    // message needs File until then.
    const std::unique_ptr<QFileDevice> File = std::move(FOwnDevice);
    FDevice = nullptr;
    auto* NewFile = qobject_cast<QSaveFile*>(File.get());
    if (WasWriting && !(NewFile ? CommitFile(*NewFile) : FlushToDisk(*File)))
        throw ETextFile(FormatText(u"File \"%s\" cannot be written: %s.", FFileName, File->errorString()));
}

bool TSvkTextFile::EndOf() const
{
    return FFileTextPos >= FFileText.size();
}

QChar TSvkTextFile::ReadChar()
{
    CheckMore();
    return FFileText[FFileTextPos++];
}

// The blank that ends the word stays unread: after ReadWord has taken "12" from "12 ab", ReadLine
// returns " ab". If only blanks are left, the result is an empty word, not an exception.
QString TSvkTextFile::ReadWord()
{
    CheckMore();
    while (!EndOf() && IsBlank(FFileText[FFileTextPos]))
        ++FFileTextPos;
    const qsizetype Start = FFileTextPos;
    while (!EndOf() && !IsBlank(FFileText[FFileTextPos]))
        ++FFileTextPos;
    return FFileText.sliced(Start, FFileTextPos - Start);
}

int TSvkTextFile::ReadInteger()
{
    const QString Word = ReadWord();
    int Value = 0;
    // A word that is no integer raises EConvertError, not ETextFile, and has been consumed by
    // then.
    if (!TryStrToInt(Word, Value))
        throw EConvertError(FormatText(u"'%s' is not a valid integer value", Word));
    return Value;
}

double TSvkTextFile::ReadFloat()
{
    return StrToFloatDot(ReadWord());
}

void TSvkTextFile::SkipWords(int NrWords)
{
    for (int I = 0; I < NrWords; ++I)
        ReadWord();
}

QString TSvkTextFile::ReadLine()
{
    CheckMore();
    const auto IsLineEnd = [](QChar Char) { return Char == u'\r' || Char == u'\n'; };
    const qsizetype Start = FFileTextPos;
    while (!EndOf() && !IsLineEnd(FFileText[FFileTextPos]))
        ++FFileTextPos;
    const QString Line = FFileText.sliced(Start, FFileTextPos - Start);
    // The text "a\r\n\r\nb" gives "a", an empty line and "b". A line end at the very end of the
    // file adds no further line.
    if (!EndOf()) {
        // "\r\n" and "\n\r" end one line, "\n\n" two.
        const QChar First = FFileText[FFileTextPos++];
        if (!EndOf() && IsLineEnd(FFileText[FFileTextPos]) && FFileText[FFileTextPos] != First)
            ++FFileTextPos;
    }
    return Line;
}

QStringList TSvkTextFile::ReadLineAsWords()
{
    return SplitWords(ReadLine());
}

// The comparison is exact. On a mismatch the position goes back, so the line can still be read; at
// the end of the file the result is false, with no exception.
bool TSvkTextFile::SkipLine(QStringView Line)
{
    const qsizetype Start = FFileTextPos;
    const bool IsThere = !EndOf() && ReadLine() == Line;
    if (!IsThere)
        FFileTextPos = Start;
    return IsThere;
}

void TSvkTextFile::WriteBytes(const QByteArray& Bytes)
{
    auto* const File = qobject_cast<QFileDevice*>(FDevice);
    // For a device that is not a file, a partial write counts as a failure.
    if (File ? !WriteAll(*File, Bytes) : FDevice->write(Bytes) != Bytes.size())
        throw ETextFile(FormatText(u"File \"%s\" cannot be written: %s.", FFileName, FDevice->errorString()));
}

void TSvkTextFile::Write(QStringView Text)
{
    if (FMode != mWriting)
        throw ETextFile(FormatText(u"File \"%s\" is not open for writing.", FFileName));
    // Each call is encoded on its own, so the two halves of a surrogate pair must be passed in the
    // same call.
    switch (FEncoding) {
    case encUTF8:
        WriteBytes(Text.toUtf8());
        break;
    case encUTF16:
        WriteBytes(QStringEncoder(QStringConverter::Utf16LE).encode(Text));
        break;
    case encASCII:
        WriteBytes(EncodeCodePage(Text.toString()));
    }
}

void TSvkTextFile::Write(double Value)
{
    Write(FloatToStrDot(Value));
}

void TSvkTextFile::WriteLine(QStringView Text)
{
    Write(Text);
    Write(u"\r\n");
}

void TSvkTextFile::WriteLine(const QVariantList& Values, const QString& Separator)
{
    WriteLine(ArrayToWStr(Values, Separator));
}
