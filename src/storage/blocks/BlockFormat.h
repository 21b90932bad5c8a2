#pragma once

#include "storage/blocks/DataBlocks.h"

#include <QAnyStringView>

#include <array>

class TGlobalMultiReadExclusiveWriteLock;

// What readers and writers of block data files share.

// In the binary form a file is a header of 80 bytes and then its blocks: each a tag of 16 bytes,
// "$$GENERALI##" and the size, with the contents behind it. The block ENDOFFI ends the file: what follows is
// not read.
constexpr qint64 HeaderSize = 80, TagSize = 16;
constexpr char EndName[] = "ENDOFFI";

// The text, truncated or padded to a header.
QByteArray MakeHeader(const QByteArray& Text);

// The name and type letter in a block's tag: GENERALI. For an invalid name MakeBlockKey returns nullopt and
// KeyOfNewBlock throws EBinaryFile.
using TBlockKey = std::array<char, 8>;
std::optional<TBlockKey> MakeBlockKey(QAnyStringView Name, TBlockType BlockType);
TBlockKey KeyOfNewBlock(QAnyStringView Name, TBlockType BlockType);

// Takes the write lock of a file. Throws EBinaryFile if the file is in use.
std::unique_ptr<TGlobalMultiReadExclusiveWriteLock> LockForWriting(const QString& FileName);
