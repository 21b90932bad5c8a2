/*
 * Builds the fixed-size keys and headers of the binary form and takes write locks; MakeBlockKey
 * reports a bad name as nullopt, which suits lookups, and KeyOfNewBlock turns that into an
 * exception for callers about to create a block.
 */
#include "storage/blocks/BlockFormat.h"

#include "core/text/Translate.h"
#include "platform/FileLock.h"

std::optional<TBlockKey> MakeBlockKey(QAnyStringView Name, TBlockType BlockType)
{
    const QByteArray Bytes = Name.toString().toLatin1();
    TBlockKey Key;
    if (Bytes.size() != qsizetype(Key.size()) - 1)
        return {};
    std::ranges::transform(Bytes, Key.begin(),
                           [](char C) { return C >= 'a' && C <= 'z' ? char(C - 32) : C; });
    Key.back() = BlockTypeToLetter(BlockType);
    // The comparison covers the seven name characters only, so the end name is refused with each
    // type letter.
    return QByteArrayView(Key).startsWith(EndName) ? std::nullopt : std::optional(Key);
}

TBlockKey KeyOfNewBlock(QAnyStringView Name, TBlockType BlockType)
{
    const auto Key = MakeBlockKey(Name, BlockType);
    if (!Key)
        throw EBinaryFile(
            TranslateFormat("\"%s\" cannot name a block: a name has seven characters and is not %s.",
                            Name.toString(), EndName));
    return *Key;
}

QByteArray MakeHeader(const QByteArray& Text)
{
    // At most 79 bytes of text are kept, so at least one 0x1A follows them.
    return Text.first(std::min(Text.size(), qsizetype(HeaderSize - 1))).leftJustified(HeaderSize, 0x1A);
}

std::unique_ptr<TGlobalMultiReadExclusiveWriteLock> LockForWriting(const QString& FileName)
{
    auto Lock = MakeFileLock(FileName);
    if (!Lock->AcquireWrite())
        throw EBinaryFile(TranslateFormat(
            "The process cannot write to file %s because it is being used by another process.", FileName));
    return Lock;
}
