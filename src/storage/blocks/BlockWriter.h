#pragma once

#include "storage/blocks/DataBlocks.h"

#include <QFileDevice>

class TGlobalMultiReadExclusiveWriteLock;

// Writes a block data file of any size sequentially, each block in one go from the caller's array:
//   TBlockWriter Writer(FileName);
//   Writer.Write("COORDS_", std::span<const double>(Coords));
//   Writer.Commit();
// Commit syncs the file to disk and atomically replaces an older one. Without IsLasting, for files that can
// be regenerated, it is written in place instead.
class TBlockWriter
{
public:
    // Header is free text of at most 79 bytes. Throws EBinaryFile if another program uses the file.
    explicit TBlockWriter(const QString& FileName, const QByteArray& Header = {}, bool IsLasting = true);
    ~TBlockWriter();

    void Write(QAnyStringView Name, std::span<const std::uint8_t> Values);
    void Write(QAnyStringView Name, std::span<const std::int32_t> Values);
    void Write(QAnyStringView Name, std::span<const double> Values);
    void Write(QAnyStringView Name, const QStringList& Texts);

    // The blocks written in between lie in a container block.
    void BeginContainer(QAnyStringView Name);
    void EndContainer();

    void Commit();

    // The same for contents that are encoded already.
    void WriteEncodedTexts(QAnyStringView Name, std::span<const QByteArray> Texts);

private:
    void WriteTag(QAnyStringView Name, TBlockType BlockType, qint64 Size);
    void WriteBytes(const void* Bytes, qint64 Size);

    std::unique_ptr<TGlobalMultiReadExclusiveWriteLock> FLock;
    std::unique_ptr<QFileDevice> FFile;
    std::vector<std::pair<QString, qint64>> FOpenContainers; // name and offset of the contents
};
