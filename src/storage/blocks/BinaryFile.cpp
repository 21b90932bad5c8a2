/*
 * Reads, changes and writes a tree of named, typed blocks, stored as tagged binary or as lines of
 * text. TBinaryFile is itself the outermost container: its constructor locks the file, tries the
 * binary form and falls back on text. Binary blocks are indexed by their tags, at once or as far
 * as a search needs, so even const calls may read through the shared FFileSource. Changes need
 * contents in memory and complete the index first, because positions and the name table must
 * agree. Problems in a text are collected while reading goes on, and CheckProblems turns them into
 * an error.
 */
#include "storage/blocks/BinaryFile.h"

#include "core/program/VersionInfo.h"
#include "core/text/Blanks.h"
#include "core/text/NumberText.h"
#include "core/text/TextFile.h"
#include "core/text/Translate.h"
#include "platform/FileLock.h"
#include "platform/HeldFiles.h"
#include "platform/RandomAccessFile.h"
#include "storage/blocks/BlockFormat.h"
#include "storage/blocks/BlockWriter.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <QRegularExpression>
#include <QtEndian>

#include <bit>
#include <cstring>

namespace {

// Limits the recursion for containers within containers in both forms, so that a damaged file
// cannot exhaust the stack.
constexpr int MaxDepth = 32;
// Files up to this size are read whole at opening, which is as fast as reading their names.
constexpr qint64 SmallFile = 1 << 20;
// The same for files of which little may be needed: a distant server sends as much in the time that it takes
// to answer.
constexpr qint64 SmallFileOnDemand = 1 << 16;

constexpr QLatin1String Signature("*** SORVIK BINARY FILE - HUMANE REPRESENTATION ***");
const QString ApplicationBlock = "_APPINF";
// WriteApplicationRecord adds this many lines at each call, and ReadFirstApplicationBlock relies
// on their number and order. Change all three together.
constexpr int LinesPerRecord = 5;

std::unique_ptr<TVirtualBlock> MakeBlock(const QString& Name, TBlockType BlockType)
{
    switch (BlockType) {
    case btByte:
        return std::make_unique<TByteBlock>(Name);
    case btInteger:
        return std::make_unique<TIntegerBlock>(Name);
    case btDouble:
        return std::make_unique<TDoubleBlock>(Name);
    case btText:
        return std::make_unique<TTextBlock>(Name);
    case btContainer:
        return std::make_unique<TContainerBlock>(Name);
    }
    // Reached for a value outside the listed types, which a switch over an enum does not rule out.
    throw EBinaryFile(TranslateFormat("Unrecognized block type [%d] for block \"%s\"", BlockType, Name));
}

std::uint64_t KeyNumber(const TBlockKey& Key)
{
    // bit_cast compiles only while a key has exactly the eight bytes of the number. Keys are equal
    // when their numbers are.
    return std::bit_cast<std::uint64_t>(Key);
}

QString Printable(QByteArrayView Bytes)
{
    // Latin-1 makes one character of each byte, so damaged bytes can be shown in a message without
    // being dropped or joined.
    QString Text = QString::fromLatin1(Bytes);
    for (QChar& Char : Text)
        if (!Char.isPrint())
            Char = u'.';
    return Text;
}

} // namespace

// Containers

TBlocksContainer::~TBlocksContainer() = default;

// Ties the container to the bytes from Start up to Start + Size. It keeps a pointer to Source,
// which must therefore outlive it. Without imFullIndex nothing is read yet.
void TBlocksContainer::ReadContentsFromBinary(const TBlockSource& Source, qint64 Start, qint64 Size,
                                              TIndexMode IndexMode, int Depth)
{
    FSource = &Source;
    FIndexingPos = Start;
    FEndPos = Start + Size;
    FIndexMode = IndexMode;
    FDepth = Depth;
    if (IndexMode == imFullIndex)
        IndexAll();
}

// Reads the tag at FIndexingPos, appends its block and moves on behind the contents. Returns false
// at the end of the range or at the end tag. The position changes last, so after an error the same
// tag is met again.
bool TBlocksContainer::IndexNextBlock() const
{
    if (FIndexingPos >= FEndPos)
        return false;
    const QString& FileName = FSource->File->FileName();
    char Tag[TagSize] = {};
    const auto Length = static_cast<std::size_t>(std::min(TagSize, FEndPos - FIndexingPos));
    FSource->Read(FIndexingPos, std::as_writable_bytes(std::span(Tag, Length)));
    // A tag is "$$", seven characters of name, a type letter, "##" and the size. The array starts
    // as zeros, so a tail that is too short can still be printed, with dots for what is missing.
    if (Length < TagSize || std::memcmp(Tag, "$$", 2) != 0 || std::memcmp(Tag + 10, "##", 2) != 0)
        throw EBinaryFile(
            TranslateFormat("File \"%s\" is damaged: Invalid header found in binary file: \"%s\"", FileName,
                            Printable(QByteArrayView(Tag, 12))));
    const QString Name = QString::fromLatin1(Tag + 2, 7);
    if (Name.compare(EndName, Qt::CaseInsensitive) == 0) {
        // Moving to the end makes later calls stop at once, even if bytes follow the end tag.
        FIndexingPos = FEndPos;
        return false;
    }
    const auto ThrowDamaged = [&](const QString& Reason) {
        throw EBinaryFile(TranslateFormat("File \"%s\" is damaged in block \"%s\": %s", FileName,
                                          Printable(Name.toLatin1()), Reason));
    };
    const qint64 Start = FIndexingPos + TagSize;
    const qint64 Size = qFromLittleEndian<std::uint32_t>(Tag + 12);
    // The size is widened to 64 bits, and the comparison subtracts instead of adding, so a huge
    // size cannot wrap around. With Start 900 and FEndPos 1000, 100 bytes pass and 101 are
    // refused.
    if (Size > FEndPos - Start)
        ThrowDamaged(
            TranslateFormat("it has a size of %d bytes, of which %d are there.", Size, FEndPos - Start));
    std::unique_ptr<TVirtualBlock> Block;
    try {
        Block = MakeBlock(Name, LetterToBlockType(Tag[9]));
    } catch (const EBinaryFile& Error) {
        // MakeBlock does not know the file; the message is wrapped to name it. ThrowDamaged does
        // not return, so Block is set from here on.
        ThrowDamaged(Error.Message());
    }
    Block->AttachSource(*FSource, Start, Size);
    if (auto* Container = dynamic_cast<TContainerBlock*>(Block.get())) {
        if (FDepth == MaxDepth)
            ThrowDamaged(TranslateText("blocks lie in blocks without end."));
        // The inner container indexes its own range in the same mode. On demand its blocks stay
        // unread until someone asks for them, while this container already steps over all of its
        // bytes.
        Container->ReadContentsFromBinary(*FSource, Start, Size, FIndexMode, FDepth + 1);
    }
    Append(std::move(Block));
    FIndexingPos = Start + Size;
    return true;
}

void TBlocksContainer::IndexAll() const
{
    while (IndexNextBlock()) {
    }
}

TVirtualBlock& TBlocksContainer::Append(std::unique_ptr<TVirtualBlock> Block) const
{
    // emplace keeps an existing entry, so of several blocks with the same key the first is found
    // by name and the others only by number. The index is taken before the block is added, which
    // makes it the block's own position.
    if (const auto Key = MakeBlockKey(Block->Name(), Block->BlockType()))
        FBlocksByName.emplace(KeyNumber(*Key), FBlocks.size());
    return *FBlocks.emplace_back(std::move(Block));
}

void TBlocksContainer::CheckWritable() const
{
    // A container without a source was built in memory and may be changed. One that still reads
    // from a file may be changed only in the in-memory mode.
    if (FSource && FSource->CacheMode != cmInMemory)
        throw EBinaryFile(TranslateText("File can not be written to!"));
    // A new block has to come after those of the file, and numbers given by a caller refer to the
    // whole list, so the index must be complete before a change.
    IndexAll();
}

// Needed after blocks were moved or erased, as the table stores positions. Appending them again in
// the new order also decides anew which of several equal names comes first.
void TBlocksContainer::RebuildNames()
{
    std::vector<std::unique_ptr<TVirtualBlock>> Blocks = std::move(FBlocks);
    FBlocks.clear();
    FBlocksByName.clear();
    for (auto& Block : Blocks)
        Append(std::move(Block));
}

qint64 TBlocksContainer::IndexOf(QAnyStringView Name, TBlockType BlockType) const
{
    const auto Key = MakeBlockKey(Name, BlockType);
    if (!Key)
        return -1;
    // Looks among the known blocks first and then indexes one block at a time, so a search stops
    // at the block it needs. A name that does not occur costs a pass over all remaining tags. The
    // result is -1 for a missing block or an impossible name.
    do {
        if (const auto Found = FBlocksByName.find(KeyNumber(*Key)); Found != FBlocksByName.end())
            return qint64(Found->second);
    } while (IndexNextBlock());
    return -1;
}

TVirtualBlock* TBlocksContainer::GetByName(QAnyStringView Name, TBlockType BlockType) const
{
    const qint64 Index = IndexOf(Name, BlockType);
    return Index < 0 ? nullptr : FBlocks[std::size_t(Index)].get();
}

qint64 TBlocksContainer::Count() const
{
    IndexAll();
    return qint64(FBlocks.size());
}

TVirtualBlock& TBlocksContainer::Get(qint64 BlockNr) const
{
    // Indexes no further than the number asked for. A negative number skips the loop and is
    // refused below.
    while (BlockNr >= qint64(FBlocks.size()) && IndexNextBlock()) {
    }
    if (BlockNr < 0 || BlockNr >= qint64(FBlocks.size()))
        throw EBinaryFile(TranslateFormat("There is no block %d.", BlockNr));
    return *FBlocks[std::size_t(BlockNr)];
}

TVirtualBlock& TBlocksContainer::Add(QAnyStringView Name, TBlockType BlockType)
{
    CheckWritable();
    const TBlockKey Key = KeyOfNewBlock(Name, BlockType);
    // The name is taken from the key, without its last character, so that the block and its entry
    // in the table agree.
    return Append(MakeBlock(QString::fromLatin1(Key.data(), Key.size() - 1), BlockType));
}

void TBlocksContainer::Move(qint64 OldPos, qint64 NewPos)
{
    CheckWritable();
    // Get is called for its range check: both positions are tested before anything moves.
    Get(OldPos);
    Get(NewPos);
    const auto Old = FBlocks.begin() + OldPos, New = FBlocks.begin() + NewPos;
    // With blocks A B C D, moving 0 to 2 gives B C A D and moving 2 to 0 gives C A B D. The blocks
    // between the positions shift by one and keep their order.
    if (OldPos < NewPos)
        std::rotate(Old, Old + 1, New + 1);
    else
        std::rotate(New, Old, Old + 1);
    RebuildNames();
}

void TBlocksContainer::Delete(qint64 BlockNr)
{
    CheckWritable();
    Get(BlockNr);
    FBlocks.erase(FBlocks.begin() + BlockNr);
    RebuildNames();
}

void TBlocksContainer::Delete(QAnyStringView Name, TBlockType BlockType)
{
    CheckWritable();
    // A missing name is no error. Of several blocks with this name the first one goes.
    if (const qint64 Index = IndexOf(Name, BlockType); Index >= 0)
        Delete(Index);
}

void TBlocksContainer::KeepInMemory() const
{
    for (const auto& Block : FBlocks)
        Block->KeepInMemory();
}

void TBlocksContainer::WriteContentsToBinary(TBlockWriter& Writer) const
{
    // Blocks that were not asked for yet belong to the contents too and must not be left out.
    IndexAll();
    for (const auto& Block : FBlocks)
        Block->Save(Writer);
}

qint64 TContainerBlock::SizeOfContentsInBytes() const
{
    qint64 Size = 0;
    // Inner blocks count with their tags: two blocks of 8 and 24 bytes give 32 bytes plus two
    // tags.
    for (qint64 I = 0; I < Count(); ++I)
        Size += TagSize + Get(I).SizeOfContentsInBytes();
    return Size;
}

// Order matters: the blocks are compared in pairs by position, and containers within do the same
// in turn.
bool TContainerBlock::Equals(const TVirtualBlock& Other) const
{
    const auto* Same = dynamic_cast<const TContainerBlock*>(&Other);
    if (!Same || Count() != Same->Count())
        return false;
    for (qint64 I = 0; I < Count(); ++I)
        if (!Get(I).Equals(Same->Get(I)))
            return false;
    return true;
}

void TContainerBlock::Save(TBlockWriter& Writer) const
{
    Writer.BeginContainer(Name());
    WriteContentsToBinary(Writer);
    Writer.EndContainer();
}

// The text form

namespace {

constexpr QLatin1StringView EndPrefix("# End of ");

QString EndLine(const TVirtualBlock& Block)
{
    // The line starts with '#', so a reader that is not waiting for this very end passes over it
    // like a comment.
    return EndPrefix + Block.FullName();
}

QString LineNumber(qint64 Index)
{
    // Counts from 1 with at least six digits: index 0 gives "000001: ".
    return FormatText(u"%.6d: ", Index + 1);
}

// Lines that were added or removed by hand leave wrong numbers before values, which hold no colon themselves.
// A text may well begin with digits and a colon: there only the number that belongs to the line is one.
QString WithoutLineNumber(const QString& Line, const TDataBlock& Block, qint64 LineNr)
{
    // For a text at index 11, "000012: abc" becomes "abc", but "000013: abc" stays whole. For a
    // number, "17: 3.5" loses its "17:" wherever it stands.
    if (Block.BlockType() == btText) {
        const QString Number = LineNumber(LineNr);
        return Line.startsWith(Number) ? Line.sliced(Number.size()) : Line;
    }
    const qsizetype Colon = Line.indexOf(':');
    int Number = 0;
    return Colon > 0 && TryStrToInt(QStringView(Line).first(Colon), Number) ? Line.sliced(Colon + 1) : Line;
}

void AddProblem(QStringList& Problems, const TVirtualBlock& Block, const QString& Step,
                const QString& Message)
{
    Problems += TranslateFormat("The following error occurred%s for block %s:\\n\\n%s",
                                TranslateFormat(" while executing %s", Step), Block.FullName(), Message);
}

// The count of a block's third line, "12  values".
qint64 ReadBlockSize(TSvkTextFile& TextFile, const TVirtualBlock& Block, QStringList& Problems)
{
    const QString Line = TextFile.EndOf() ? QString() : TextFile.ReadLine();
    const QString Text = Line.trimmed().toUpper();
    QString Message;
    bool Ok = false;
    const qint64 Count = Text.section(' ', 0, 0).toLongLong(&Ok);
    // "12  values" gives 12. The word must not stand at the start, since the count would then be
    // missing. Either fault is noted and gives -1, which tells the caller to leave the block
    // without values.
    if (Text.indexOf("VALUES") < 1)
        Message = TranslateFormat("Found \"%s\" instead of block size specification.", Line.left(80));
    else if (!Ok || Count < 0)
        Message = TranslateFormat("Found invalid block size \"%s\".", Text.section(' ', 0, 0));
    else
        return Count;
    AddProblem(Problems, Block, "ReadBlockSizeFromText", Message);
    return -1;
}

// Returns the number of values read, at most Count.
qint64 ReadValues(TSvkTextFile& TextFile, TDataBlock& Block, qint64 Count, QStringList& Problems)
{
    const QString End = EndLine(Block);
    bool AllValid = true;
    for (qint64 LineNr = 0; Block.Count() < Count && !TextFile.EndOf();) {
        QString Line = TextFile.ReadLine();
        if (Line == End)
            break;
        if (Line.startsWith('#'))
            continue;
        // LineNr counts lines of values, valid or not, but no comments. That keeps it in step with
        // the numbers that WriteValues put there.
        Line = WithoutLineNumber(Line, Block, LineNr++);
        if (Block.IsValid(Line))
            Block.AddStringValue(Line);
        else if (std::exchange(AllValid, false))
            AddProblem(Problems, Block, "LoadFromText",
                       TranslateFormat("Found invalid value \"%s\".", Line.left(80)));
    }
    TextFile.SkipLine(End);
    return Block.Count();
}

void WriteValues(TSvkTextFile& TextFile, const TDataBlock& Block, bool IncludeLineNumbers)
{
    const qint64 Count = Block.Count();
    // Texts that look like a comment or a line number come back only behind a line number.
    if (Block.BlockType() == btText)
        for (qint64 I = 0; I < Count; ++I) {
            const QString Text = Block.GetStringValue(I);
            // Checked for all texts before the first one is written, as a break would turn one
            // value into two lines.
            if (Text.contains('\n') || Text.contains('\r'))
                throw EBinaryFile(TranslateFormat(
                    "Block \"%s\" holds a text with a line break, which a text file cannot keep.",
                    Block.FullName()));
            // One such text switches on numbers for the whole block. The parameter is a copy, so
            // other blocks keep the caller's choice.
            IncludeLineNumbers |= Text.startsWith('#') || Text.startsWith(LineNumber(I));
        }
    for (qint64 I = 0; I < Count; ++I)
        TextFile.WriteLine((IncludeLineNumbers ? LineNumber(I) : QString()) +
                           Block.GetAccurateStringValue(I));
}

} // namespace

void TBlocksContainer::ReadContentsFromText(TSvkTextFile& TextFile, qint64 MaxBlocks, const QString& End,
                                            int Depth, QStringList& Problems)
{
    // Lines that were read here without making a block. If the end line of a block follows, they were its
    // own.
    int StrayLines = 0;
    // Gives the next line that may be a name or a type, in capitals and without leading blanks;
    // blanks at its end stay and count towards the seven characters of a name. Nothing comes back
    // at the end of the file or at this container's own end line, which is then used up.
    const auto NextLine = [&](bool SkipEmpty) -> std::optional<QString> {
        while (!TextFile.EndOf()) {
            QString Line = TextFile.ReadLine();
            if (!End.isEmpty() && Line == End)
                break;
            // If a block's name has lost a letter, its lines are read here as failed names. When
            // its end line comes, StrayLines is above zero and the problem is reported once.
            if (Line.startsWith(EndPrefix) && std::exchange(StrayLines, 0) > 0)
                Problems +=
                    TranslateFormat("Block %s has a damaged name or type, or more values than it announces.",
                                    Line.mid(EndPrefix.size(), 80));
            if (Line.startsWith('#') || (SkipEmpty && Line.isEmpty()))
                continue;
            StrayLines += !Line.trimmed().isEmpty();
            while (Line.startsWith(' ') || Line.startsWith('\t'))
                Line.remove(0, 1);
            return Line.toUpper();
        }
        return {};
    };
    // A line that is no name, or is not followed by a type, counts for one of the announced blocks.
    for (qint64 Step = 0; Step < MaxBlocks; ++Step) {
        const std::optional<QString> Name = NextLine(true);
        if (!Name)
            return;
        if (Name->size() != 7)
            continue;
        // Empty lines are not skipped here: an empty line behind a name means that its type is
        // missing.
        const std::optional<QString> Type = NextLine(false);
        if (!Type)
            return;
        if (Type->size() != 1)
            continue;
        // Name and type did make a block, so the two lines that NextLine counted are taken back.
        StrayLines -= 2;
        TVirtualBlock& Block = Add(*Name, LetterToBlockType(Type->at(0).toLatin1()));
        const qint64 Count = ReadBlockSize(TextFile, Block, Problems);
        // The block stays in the container without contents, and reading goes on with the next
        // line.
        if (Count < 0)
            continue;
        qint64 Found = 0;
        if (auto* Container = dynamic_cast<TContainerBlock*>(&Block)) {
            if (Depth == MaxDepth)
                throw EBinaryFile(TranslateText("blocks lie in blocks without end."));
            // The count of a container is its number of direct blocks, which limits the steps of
            // the inner call.
            Container->ReadContentsFromText(TextFile, Count, EndLine(Block), Depth + 1, Problems);
            Found = Container->Count();
        } else {
            Found = ReadValues(TextFile, static_cast<TDataBlock&>(Block), Count, Problems);
        }
        // A difference is noted, but what was read is kept.
        if (Found != Count)
            AddProblem(
                Problems, Block, "LoadFromText",
                TranslateFormat("The expected number of values (%d) is different from the actual number of "
                                "values (%d).",
                                Count, Found));
    }
    // The container around this one may have the same name, and takes no other's end for its own.
    if (!End.isEmpty()) {
        // Reached when all announced steps were used, so the end line is still ahead, behind the
        // empty lines that follow inner blocks. The returns above have already met it or the end
        // of the file.
        while (TextFile.SkipLine({})) {
        }
        TextFile.SkipLine(End);
    }
}

// Writes name, type letter, count, contents, end line and an empty line, in the order that
// ReadContentsFromText expects. Containers write their blocks between their own count and end
// line.
void TBlocksContainer::WriteContentsToText(TSvkTextFile& TextFile, bool IncludeLineNumbers) const
{
    IndexAll();
    for (const auto& Block : FBlocks) {
        TextFile.WriteLine(Block->Name());
        TextFile.WriteLine(QString(QLatin1Char(BlockTypeToLetter(Block->BlockType()))));
        TextFile.WriteLine(QString::number(Block->Count()) + "  values");
        if (const auto* Container = dynamic_cast<const TContainerBlock*>(Block.get()))
            Container->WriteContentsToText(TextFile, IncludeLineNumbers);
        else
            WriteValues(TextFile, static_cast<const TDataBlock&>(*Block), IncludeLineNumbers);
        TextFile.WriteLine(EndLine(*Block));
        TextFile.WriteLine();
    }
}

// The file

TBinaryFile::TBinaryFile() : FHeader(MakeHeader({})) {}

TBinaryFile::TBinaryFile(const QString& FileName, TCacheMode CacheMode, TIndexMode IndexMode) : TBinaryFile()
{
    // A folder of that name is refused as well.
    if (!QFileInfo(FileName).isFile())
        throw EBinaryFile(TranslateFormat("File not found: %s", FileName));
    FFileName = FileName;
    // These two modes stand for a way of indexing without a cache. They override the IndexMode
    // that was passed.
    if (CacheMode == cmIndexOnDemand || CacheMode == cmFullIndex) {
        IndexMode = CacheMode == cmFullIndex ? imFullIndex : imIndexOnDemand;
        CacheMode = cmNoCache;
    }
    FFileSource.CacheMode = CacheMode;
    FLock = MakeFileLock(FileName);
    // Without a cache the file is opened for reading and writing if possible, so it needs the
    // stronger lock.
    if (!(CacheMode == cmNoCache ? FLock->AcquireWrite() : FLock->AcquireRead()))
        throw EBinaryFile(TranslateFormat("File \"%s\" is being used by another process.", FileName));
    try {
        // Contents in memory are indexed completely, whatever was asked for. LoadFromBinary
        // returns false for a file of another kind, which is then tried as text.
        if (!LoadFromBinary(CacheMode == cmInMemory ? imFullIndex : IndexMode))
            LoadFromTextFile();
    } catch (const EFileAccess& Error) {
        throw EBinaryFile(Error.Message());
    }
    // With no file left to read from, as after a text, others may have it. Otherwise file and lock
    // stay for later reading.
    if (!FFileSource.File)
        FLock->Release();
}

TBinaryFile::~TBinaryFile() = default;

void TBinaryFile::CheckProblems() const
{
    constexpr qsizetype MaxListed = 5; // what a message box can hold
    // A text with problems is still loaded. Callers that cannot accept this must call here after
    // opening it.
    if (!FProblems.isEmpty())
        throw EBinaryFile(FProblems.mid(0, MaxListed).join("\r\n"));
}

bool TBinaryFile::LoadFromBinary(TIndexMode IndexMode)
{
    if (FFileSource.CacheMode == cmNoCache)
        try {
            FFileSource.File = std::make_unique<TRandomAccessFile>(FFileName, TRandomAccessFile::aReadWrite);
        } catch (const EFileAccess&) { // it is read-only, or Windows refuses it because others read it
        }
    // Also the way on if opening for writing failed above: a file that can only be read is still
    // usable.
    if (!FFileSource.File)
        FFileSource.File = std::make_unique<TRandomAccessFile>(FFileName);

    // A file of our kind has its first block behind the header; anything else is left to the text form.
    const qint64 Size = FFileSource.File->Size(), StartSize = std::min(Size, HeaderSize + 2);
    const qint64 MostAtOnce = FFileSource.CacheMode == cmInMemory        ? SmallFile
                              : FFileSource.CacheMode == cmCacheOnDemand ? SmallFileOnDemand
                                                                         : 0;
    // A file of 600 KiB is read whole for cmInMemory, but only up to the two bytes behind the
    // header for cmCacheOnDemand. One of 40 KiB is read whole in both cases.
    FFileSource.Start.resize(std::size_t(Size <= MostAtOnce ? Size : StartSize));
    FFileSource.File->Read(0, FFileSource.Start);
    const QByteArray Start(reinterpret_cast<const char*>(FFileSource.Start.data()), StartSize);
    // The size is tested first because sliced needs a complete header. A file that ends right
    // behind it passes as one without blocks, since "$$" starts with nothing. A text could have
    // "$$" at that place by chance, so the signature rules it out.
    if (Size < HeaderSize || !QByteArrayView("$$").startsWith(QByteArrayView(Start).sliced(HeaderSize)) ||
        Start.contains(Signature.latin1())) {
        // Also closes the file, so that it can be opened again as text.
        FFileSource = {};
        return false;
    }
    FHeader = MakeHeader(Start);
    ReadContentsFromBinary(FFileSource, HeaderSize, Size - HeaderSize, IndexMode, 0);
    // Such a file was read whole above, so the blocks can take their contents from those bytes and
    // the file is free again. Larger files stay open.
    if (FFileSource.CacheMode == cmInMemory && Size <= SmallFile)
        LeaveFile();
    return true;
}

void TBinaryFile::LeaveFile()
{
    // The blocks must take their contents before the source loses its bytes and its file.
    KeepInMemory();
    FFileSource.Start = {};
    FFileSource.File.reset();
    FLock->Release();
}

void TBinaryFile::LeaveToReplace(const QString& FileName)
{
    // Compares the names of the locks, not the paths. When saving to another file, the source
    // stays open, as blocks may still have to be read from it while they are written.
    if (FFileSource.File && MakeFileLock(FileName)->MutexName() == FLock->MutexName())
        LeaveFile();
}

void TBinaryFile::LoadFromTextFile()
{
    // A text is read completely, so its blocks can be changed. Save will write it as text again.
    FFileSource.CacheMode = cmInMemory;
    FStorageMode = smText;
    // Looks at the first line before it reads a file that may be anything, and of any size.
    QFile File(FFileName);
    if (!OpenToRead(File))
        throw EBinaryFile(
            TranslateFormat("File \"%s\" cannot be opened: %s.", FFileName, File.errorString()));
    const QString FirstLine =
        QString::fromUtf8(File.read(400).replace('\0', "")).section(QRegularExpression("[\r\n]"), 0, 0);
    if (!FirstLine.toUpper().contains(Signature))
        throw EBinaryFile(
            TranslateFormat("Expected to find header in the file, but found\\n   \"%s\"\\ninstead. "
                            "This file is not a correct Sorvik data file.",
                            Printable(FirstLine.left(80).toLatin1())));
    File.close();
    try {
        TSvkTextFile TextFile(FFileName);
        TextFile.OpenRead();
        // The first line is the signature that was just checked, the second the header. A file
        // that ends after the first gets an empty header.
        TextFile.ReadLine();
        SetHeader(TextFile.EndOf() ? QByteArray() : TextFile.ReadLine().toLatin1());
        // The outermost level has no count and no end line, so it reads to the end of the file.
        ReadContentsFromText(TextFile, std::numeric_limits<qint64>::max(), {}, 0, FProblems);
    } catch (const ESvkException& Error) {
        throw EBinaryFile(TranslateFormat("File \"%s\" is not a valid Sorvik file.", FFileName) + '\n' +
                          Error.Message());
    }
}

void TBinaryFile::SetHeader(const QByteArray& Text)
{
    FHeader = MakeHeader(Text);
}

namespace {

// The block's value, or the reason why there is none.
template <typename TBlock> auto ValueAt(const TBlock* Block, QAnyStringView Name, qint64 Pos)
{
    if (!Block)
        throw EBinaryFile(TranslateFormat("Block \"%s\" not present in file", Name.toString()));
    return Block->GetValue(Pos);
}

template <typename TBlock, typename T> void SetValueAt(TBlock& Block, qint64 Pos, T Value)
{
    // Fills a gap with zeros: with 2 values and Pos 4 three are added, and the last of them is
    // then overwritten.
    while (Block.Count() <= Pos)
        Block.AddZero();
    Block.SetValue(Pos, Value);
}

} // namespace

int TBinaryFile::GetIntValue(QAnyStringView Name, qint64 Pos) const
{
    return ValueAt(Find<TIntegerBlock>(Name), Name, Pos);
}

double TBinaryFile::GetDblValue(QAnyStringView Name, qint64 Pos) const
{
    return ValueAt(Find<TDoubleBlock>(Name), Name, Pos);
}

void TBinaryFile::SetIntValue(QAnyStringView Name, qint64 Pos, int Value)
{
    SetValueAt(GetOrCreateDataBlock<TIntegerBlock>(Name, false), Pos, Value);
}

void TBinaryFile::SetDblValue(QAnyStringView Name, qint64 Pos, double Value)
{
    SetValueAt(GetOrCreateDataBlock<TDoubleBlock>(Name, false), Pos, Value);
}

// Keeps the form in which the file was last loaded or saved.
void TBinaryFile::Save()
{
    if (FFileName.isEmpty())
        throw EBinaryFile(TranslateText("TBinaryFile doesn't have a file name to save to."));
    if (FStorageMode == smText)
        SaveAsText(FFileName);
    else
        SaveAsBinary(FFileName);
}

void TBinaryFile::SaveAsBinary(const QString& FileName)
{
    LeaveToReplace(FileName);
    TBlockWriter Writer(FileName, FHeader);
    // Must come before the contents are written, or the record would be missing from the file.
    WriteApplicationRecord();
    WriteContentsToBinary(Writer);
    Writer.Commit();
    // Form and name change only after the commit. If saving fails, the next Save still goes to the
    // former file.
    FStorageMode = smBinary;
    FFileName = FileName;
}

void TBinaryFile::SaveAsText(const QString& FileName, bool IncludeLineNumbers)
{
    LeaveToReplace(FileName);
    const auto Lock = LockForWriting(FileName);
    WriteApplicationRecord();
    try {
        TSvkTextFile TextFile(FileName);
        TextFile.OpenWrite(encUTF8);
        TextFile.WriteLine(QString(Signature));
        // The reader takes exactly one line as header. A line break from a binary header would
        // push its rest among the blocks.
        const QString Header = QString::fromLatin1(FHeader).replace('\r', ' ').replace('\n', ' ');
        TextFile.WriteLine(WithoutOuterBlanks(Header));
        WriteContentsToText(TextFile, IncludeLineNumbers);
        // Closing inside the try block turns an error that shows only at that point into an
        // EBinaryFile as well.
        TextFile.Close();
    } catch (const ETextFile& Error) {
        throw EBinaryFile(Error.Message());
    }
    FStorageMode = smText;
    FFileName = FileName;
}

void TBinaryFile::WriteApplicationRecord()
{
    // Contents that cannot be changed can still be saved, just without a new record.
    if (ReadOnly())
        return;
    const QFileInfo Program(QCoreApplication::applicationFilePath());
    auto& Block = GetOrCreateDataBlock<TTextBlock>(ApplicationBlock, false);
    // Records are added behind earlier ones, so the first keeps telling who wrote the file first.
    // The reader picks lines by position, so their order is fixed.
    Block.Add("DateTime=" + QDateTime::currentDateTime().toString("yyyy-MM-ddTHH:mm:ss.zzz"));
    Block.Add("WrittenBy=" + Program.fileName());
    Block.Add("Version=" + ProgramVersion().Text());
    Block.Add("AppLocation=" + Program.absolutePath() + '/');
    Block.Add("CurrentDir=" + QDir::currentPath());
}

TApplicationBlockRec TBinaryFile::ReadFirstApplicationBlock() const
{
    const auto* Block = Find<TTextBlock>(ApplicationBlock);
    if (!Block)
        throw EReadApplicationBlock(
            TranslateFormat("Application block '%s' not found in %s!", ApplicationBlock, FFileName));
    const QStringList Lines = Block->Strings();
    if (Lines.isEmpty() || Lines.size() % LinesPerRecord != 0)
        throw EReadApplicationBlock(
            TranslateFormat("Invalid size of block '%s' in %s! (should be multiple of %d)", ApplicationBlock,
                            FFileName, LinesPerRecord));
    // Takes all that follows the first '=', so a folder name with '=' in it stays whole:
    // "CurrentDir=/a=b" gives "/a=b".
    const auto Value = [&](int Line) { return Lines[Line].section('=', 1); };
    const std::optional<TVersionInfo> Version = TVersionInfo::FromText(Value(2));
    if (!Version)
        throw EReadApplicationBlock(TranslateFormat("Corrupt version-info in application block '%s' in %s!",
                                                    ApplicationBlock, FFileName));
    return {Value(1), *Version, Value(3), Value(4)};
}
