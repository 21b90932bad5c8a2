/*
 * Streams blocks to a locked file in the order of the calls: the constructor writes the header,
 * each Write puts a tag and then the contents, and Commit adds the end tag and finishes the file.
 * Sizes must be known when a tag is written, except for containers, whose tags are filled in
 * afterwards by seeking back. Failed writes, seeks and commits throw EBinaryFile with the device's
 * error text.
 */
#include "storage/blocks/BlockWriter.h"

#include "core/text/TextCodecs.h"
#include "core/text/Translate.h"
#include "platform/FileLock.h"
#include "platform/SaveFile.h"
#include "storage/blocks/BlockFormat.h"

#include <QFile>
#include <QtEndian>

#include <limits>

namespace {

[[noreturn]] void ThrowNotWritten(const QFileDevice& File)
{
    throw EBinaryFile(
        TranslateFormat("File \"%s\" cannot be written: %s.", File.fileName(), File.errorString()));
}

// Keeps the low 32 bits, so 258 becomes the bytes 02 01 00 00.
QByteArray LittleEndian(qint64 Value)
{
    QByteArray Bytes(4, '\0');
    qToLittleEndian(static_cast<std::uint32_t>(Value), Bytes.data());
    return Bytes;
}

} // namespace

TBlockWriter::TBlockWriter(const QString& FileName, const QByteArray& Header, bool IsLasting)
    : FLock(LockForWriting(FileName))
{
    // The lock is already held here, because opening a plain QFile with WriteOnly empties it at
    // once.
    if (IsLasting)
        FFile = std::make_unique<QSaveFile>(FileName);
    else
        FFile = std::make_unique<QFile>(FileName);
    if (!FFile->open(QIODevice::WriteOnly))
        ThrowNotWritten(*FFile);
    const QByteArray Whole = MakeHeader(Header);
    WriteBytes(Whole.constData(), Whole.size());
}

TBlockWriter::~TBlockWriter() = default;

void TBlockWriter::WriteBytes(const void* Bytes, qint64 Size)
{
    if (!WriteAll(*FFile, {static_cast<const char*>(Bytes), Size}))
        ThrowNotWritten(*FFile);
}

void TBlockWriter::WriteTag(QAnyStringView Name, TBlockType BlockType, qint64 Size)
{
    const TBlockKey Key = KeyOfNewBlock(Name, BlockType);
    if (Size > std::numeric_limits<std::uint32_t>::max())
        throw EBinaryFile(TranslateFormat("Block \"%s\" is too large for a data file.", Name.toString()));
    // 2 + 8 + 2 + 4 bytes give the 16 of TagSize, by which EndContainer steps back.
    const QByteArray Tag = "$$" + QByteArray(Key.data(), Key.size()) + "##" + LittleEndian(Size);
    WriteBytes(Tag.constData(), Tag.size());
}

void TBlockWriter::Write(QAnyStringView Name, std::span<const std::uint8_t> Values)
{
    WriteTag(Name, btByte, qint64(Values.size_bytes()));
    WriteBytes(Values.data(), qint64(Values.size_bytes()));
}

void TBlockWriter::Write(QAnyStringView Name, std::span<const std::int32_t> Values)
{
    WriteTag(Name, btInteger, qint64(Values.size_bytes()));
    WriteBytes(Values.data(), qint64(Values.size_bytes()));
}

void TBlockWriter::Write(QAnyStringView Name, std::span<const double> Values)
{
    WriteTag(Name, btDouble, qint64(Values.size_bytes()));
    WriteBytes(Values.data(), qint64(Values.size_bytes()));
}

void TBlockWriter::Write(QAnyStringView Name, const QStringList& Texts)
{
    std::vector<QByteArray> Encoded;
    for (const QString& Text : Texts)
        Encoded.push_back(EncodeUTF7(Text));
    WriteEncodedTexts(Name, Encoded);
}

void TBlockWriter::WriteEncodedTexts(QAnyStringView Name, std::span<const QByteArray> Texts)
{
    // The texts AB and C give the count 2, the lengths 2 and 1 and then ABC: 4 + 8 + 3 = 15 bytes.
    QByteArray Contents = LittleEndian(qint64(Texts.size()));
    for (const QByteArray& Text : Texts)
        Contents += LittleEndian(Text.size());
    for (const QByteArray& Text : Texts)
        Contents += Text;
    WriteTag(Name, btText, Contents.size());
    WriteBytes(Contents.constData(), Contents.size());
}

void TBlockWriter::BeginContainer(QAnyStringView Name)
{
    // The size is not known yet; EndContainer overwrites this 0.
    WriteTag(Name, btContainer, 0);
    FOpenContainers.emplace_back(Name.toString(), FFile->pos());
}

void TBlockWriter::EndContainer()
{
    // Needs a matching BeginContainer. The entry is copied because pop_back destroys it.
    const auto [Name, Start] = FOpenContainers.back();
    FOpenContainers.pop_back();
    const qint64 End = FFile->pos();
    const auto GoTo = [&](qint64 Position) {
        if (!FFile->seek(Position)) // writes what is buffered
            ThrowNotWritten(*FFile);
    };
    // With contents from 96 to 196 the tag at 80 is rewritten with size 100. Going back to the end
    // afterwards keeps the next block from overwriting the contents.
    GoTo(Start - TagSize);
    WriteTag(Name, btContainer, End - Start);
    GoTo(End);
}

void TBlockWriter::Commit()
{
    // Written directly because WriteTag refuses this name. The explicit length is needed for the
    // four zero bytes of the size.
    WriteBytes("$$ENDOFFII##\0\0\0\0", TagSize);
    auto* const Lasting = qobject_cast<QSaveFile*>(FFile.get());
    if (Lasting ? !CommitFile(*Lasting) : !FFile->flush())
        ThrowNotWritten(*FFile);
    FLock->Release();
}
