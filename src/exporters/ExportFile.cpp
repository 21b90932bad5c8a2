/*
 * Collects text in FText and passes it to FFile in large encoded pieces. WriteBytes, Flush and
 * Commit encode the pending text first, so that text and bytes reach the file in the order of the
 * calls. Write errors end in Fail, which throws.
 */
#include "exporters/ExportFile.h"

#include "core/text/TextCodecs.h"
#include "core/text/Translate.h"
#include "platform/SaveFile.h"

TSvkPoint ColorFractions(TColor Color)
{
    const QColor Parts = ToQColor(Color);
    return {Parts.red() / 255.0, Parts.green() / 255.0, Parts.blue() / 255.0};
}

QString ColorText(TColor Color)
{
    return ToQColor(Color).name().toUpper();
}

TExportFile::TExportFile(const QString& Filename) : FFile(Filename)
{
    if (!FFile.open(QIODevice::WriteOnly))
        Fail();
}

void TExportFile::WriteText(QStringView Text)
{
    // In UTF-16 units, so the buffer holds about half a megabyte.
    constexpr qsizetype BufferSize = 1 << 18;
    FText += Text;
    if (FText.size() >= BufferSize)
        EncodeText();
}

void TExportFile::WriteLine(QStringView Line)
{
    WriteText(Line);
    WriteText(u"\r\n");
}

void TExportFile::WriteLines(std::initializer_list<QStringView> Lines)
{
    for (const QStringView Line : Lines)
        WriteLine(Line);
}

void TExportFile::WriteBytes(QByteArrayView Bytes)
{
    EncodeText();
    if (!WriteAll(FFile, Bytes))
        Fail();
}

void TExportFile::EncodeText()
{
    // FText must be empty before WriteBytes runs, because that calls EncodeText again; otherwise
    // the two would recurse without end.
    if (!FText.isEmpty())
        WriteBytes(EncodeCodePage(std::exchange(FText, {})));
}

void TExportFile::Flush()
{
    EncodeText();
    if (!FFile.flush())
        Fail();
}

void TExportFile::Commit()
{
    EncodeText();
    if (!CommitFile(FFile))
        Fail();
}

void TExportFile::Fail() const
{
    throw EExport(TranslateFormat("Could not write %s", FFile.fileName()) + '\n' + FFile.errorString());
}
