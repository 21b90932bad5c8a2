#pragma once

#include "core/program/VersionInfo.h"
#include "storage/blocks/DataBlocks.h"

#include <QAnyStringView>

#include <unordered_map>

class TGlobalMultiReadExclusiveWriteLock;
class TSvkTextFile;

// Whether all blocks are indexed on opening, or only as far as a lookup needs.
enum TIndexMode : std::uint8_t { imIndexOnDemand, imFullIndex };
enum TStorageMode : std::uint8_t { smBinary, smText };

// Blocks in file order. A block is identified by name and type together: GENERAL of integers and GENERAL of
// doubles are different blocks. Names have seven characters and are case-insensitive; of two duplicates the
// first is found.
class TBlocksContainer
{
public:
    virtual ~TBlocksContainer();
    TBlocksContainer(const TBlocksContainer&) = delete;
    TBlocksContainer& operator=(const TBlocksContainer&) = delete;

    // Null when there is no such block: File.Find<TDoubleBlock>("COORDS_").
    template <typename TBlock> TBlock* Find(QAnyStringView Name) const
    {
        return static_cast<TBlock*>(GetByName(Name, TBlock::BlockTypeOfClass));
    }
    TVirtualBlock* GetByName(QAnyStringView Name, TBlockType BlockType) const;
    // -1 when there is no such block.
    qint64 IndexOf(QAnyStringView Name, TBlockType BlockType) const;

    qint64 Count() const;
    TVirtualBlock& Get(qint64 BlockNr) const;

    // Appends an empty block: File.Add<TIntegerBlock>("GENERAL").Append(Values).
    template <typename TBlock> TBlock& Add(QAnyStringView Name)
    {
        return static_cast<TBlock&>(Add(Name, TBlock::BlockTypeOfClass));
    }
    TVirtualBlock& Add(QAnyStringView Name, TBlockType BlockType);
    void Move(qint64 OldPos, qint64 NewPos);
    void Delete(qint64 BlockNr);
    // No effect when there is no such block.
    void Delete(QAnyStringView Name, TBlockType BlockType);

protected:
    TBlocksContainer() = default;

    // Reads the blocks in a byte range of a file; with imFullIndex all are indexed now.
    void ReadContentsFromBinary(const TBlockSource& Source, qint64 Start, qint64 Size, TIndexMode IndexMode,
                                int Depth);
    // Reads blocks from a text file, up to its end or MaxBlocks blocks. Errors are appended to Problems.
    void ReadContentsFromText(TSvkTextFile& TextFile, qint64 MaxBlocks, const QString& End, int Depth,
                              QStringList& Problems);
    void WriteContentsToText(TSvkTextFile& TextFile, bool IncludeLineNumbers) const;
    void WriteContentsToBinary(TBlockWriter& Writer) const;
    void KeepInMemory() const;

private:
    friend class TContainerBlock;

    // Indexes one more block of the file; returns false at the end.
    bool IndexNextBlock() const;
    void IndexAll() const;
    void CheckWritable() const;
    TVirtualBlock& Append(std::unique_ptr<TVirtualBlock> Block) const;
    void RebuildNames();

    // Mutable because a lookup may index more of the file.
    mutable std::vector<std::unique_ptr<TVirtualBlock>> FBlocks;
    mutable std::unordered_map<std::uint64_t, std::size_t> FBlocksByName;
    mutable qint64 FIndexingPos = 0;
    qint64 FEndPos = 0;
    const TBlockSource* FSource = nullptr;
    TIndexMode FIndexMode = imFullIndex;
    int FDepth = 0;
};

// A block that holds blocks.
class TContainerBlock : public TVirtualBlock, public TBlocksContainer
{
public:
    static constexpr TBlockType BlockTypeOfClass = btContainer;
    explicit TContainerBlock(const QString& Name) : TVirtualBlock(Name, btContainer) {}

    qint64 Count() const override { return TBlocksContainer::Count(); }
    qint64 SizeOfContentsInBytes() const override;
    bool Equals(const TVirtualBlock& Other) const override;
    void Save(TBlockWriter& Writer) const override;

protected:
    void KeepInMemory() const override { TBlocksContainer::KeepInMemory(); }
};

class EReadApplicationBlock : public EBinaryFile
{
    using EBinaryFile::EBinaryFile;
};

// The program that created a file.
struct TApplicationBlockRec
{
    QString WrittenBy;
    TVersionInfo VersionInfo;
    QString AppLocation;
    QString CurrentDir;
};

// A block data file as the calculation kernel writes it: an 80-byte header and named blocks, in binary or
// text form. Opening reads only names and sizes; a block's values are read in one go on first use:
//   TBinaryFile File(FileName);
//   if (const auto* Coords = File.Find<TDoubleBlock>("COORDS_"))
//       Use(Coords->Values());
// Every size in the file is checked. Damage throws EBinaryFile, naming file and block, on opening or when the
// block is read. A file is used by one thread at a time; different blocks may be read concurrently.
class TBinaryFile : public TBlocksContainer
{
public:
    // An empty file in memory.
    TBinaryFile();
    explicit TBinaryFile(const QString& FileName, TCacheMode CacheMode = cmInMemory,
                         TIndexMode IndexMode = imFullIndex);
    ~TBinaryFile() override;

    const QString& FileName() const { return FFileName; }
    TStorageMode StorageMode() const { return FStorageMode; }
    bool ReadOnly() const { return FFileSource.CacheMode != cmInMemory; }
    // The errors in a text-form file, one line each. The rest of the file was read.
    const QStringList& Problems() const { return FProblems; }
    // Throws EBinaryFile with the problems, if any: after a skipped line the values of a block are shifted.
    void CheckProblems() const;

    // 80 bytes: free text, padded with 0x1A.
    const QByteArray& Header() const { return FHeader; }
    void SetHeader(const QByteArray& Text);

    // One value of a block. Throws EBinaryFile if it does not exist.
    int GetIntValue(QAnyStringView Name, qint64 Pos) const;
    double GetDblValue(QAnyStringView Name, qint64 Pos) const;
    // Creates the block and pads it with zeros up to Pos as needed.
    void SetIntValue(QAnyStringView Name, qint64 Pos, int Value);
    void SetDblValue(QAnyStringView Name, qint64 Pos, double Value);
    // Returns the block, creating it if it does not exist.
    template <typename TBlock> TBlock& GetOrCreateDataBlock(QAnyStringView Name, bool ClearIfNotEmpty)
    {
        TBlock* Block = Find<TBlock>(Name);
        if (!Block)
            return Add<TBlock>(Name);
        if (ClearIfNotEmpty)
            Block->Clear();
        return *Block;
    }

    // Saves atomically under the file's name and in its form. Each save records program, version and time in
    // the block _APPINF.
    void Save();
    void SaveAsBinary(const QString& FileName);
    void SaveAsText(const QString& FileName, bool IncludeLineNumbers = false);

    TApplicationBlockRec ReadFirstApplicationBlock() const;

private:
    bool LoadFromBinary(TIndexMode IndexMode);
    void LoadFromTextFile();
    void WriteApplicationRecord();
    // From now on other programs may write the file.
    void LeaveFile();
    // Does so if that is the file, which this program's own lock would keep from being written.
    void LeaveToReplace(const QString& FileName);

    std::unique_ptr<TGlobalMultiReadExclusiveWriteLock> FLock; // for as long as the file is open
    TBlockSource FFileSource;
    QString FFileName;
    QByteArray FHeader;
    TStorageMode FStorageMode = smBinary;
    QStringList FProblems;
};
