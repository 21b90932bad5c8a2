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

// The text, cut or filled up to a header.
QByteArray MakeHeader(const QByteArray& Text);

// Name and type letter of a block as they stand in its tag: GENERALI. Nothing, or EBinaryFile for a new
// block, when no block can have that name.
using TBlockKey = std::array<char, 8>;
std::optional<TBlockKey> MakeBlockKey(QAnyStringView Name, TBlockType BlockType);
TBlockKey KeyOfNewBlock(QAnyStringView Name, TBlockType BlockType);

// Keeps others out of a file that is to be written; raises EBinaryFile when somebody uses it.
std::unique_ptr<TGlobalMultiReadExclusiveWriteLock> LockForWriting(const QString& FileName);
