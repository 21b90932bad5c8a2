#pragma once

#include "core/program/VersionInfo.h"
#include "storage/blocks/DataBlocks.h"

#include <QAnyStringView>

#include <unordered_map>

class TGlobalMultiReadExclusiveWriteLock;
class TSvkTextFile;

// Whether the names of all blocks are read at opening, or only as far as a question needs them.
enum TIndexMode : std::uint8_t { imIndexOnDemand, imFullIndex };
enum TStorageMode : std::uint8_t { smBinary, smText };

// Blocks in the order of the file. A block is found by name and type together: a block GENERAL of integers
// and one of doubles are two. Names have seven characters and no letter case; of two blocks alike the first
// is found.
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

    // Takes the blocks between two places of a file; with imFullIndex all are looked at now.
    void ReadContentsFromBinary(const TBlockSource& Source, qint64 Start, qint64 Size, TIndexMode IndexMode,
                                int Depth);
    // Values of blocks in a text file, until its end or until MaxBlocks have been seen; what is wrong goes to
    // Problems.
    void ReadContentsFromText(TSvkTextFile& TextFile, qint64 MaxBlocks, const QString& End, int Depth,
                              QStringList& Problems);
    void WriteContentsToText(TSvkTextFile& TextFile, bool IncludeLineNumbers) const;
    void WriteContentsToBinary(TBlockWriter& Writer) const;
    void KeepInMemory() const;

private:
    friend class TContainerBlock;

    // Looks at one more block of the file; false at the end.
    bool IndexNextBlock() const;
    void IndexAll() const;
    void CheckWritable() const;
    TVirtualBlock& Append(std::unique_ptr<TVirtualBlock> Block) const;
    void RebuildNames();

    // A question may have to look at more of the file: that changes nothing for the caller.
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

// A block data file, as the calculation kernel writes them: a header of 80 bytes and named blocks, in a
// binary form or as text. Opening reads names and sizes only; a block's values are read in one go when first
// asked:
//   TBinaryFile File(FileName);
//   if (const auto* Coords = File.Find<TDoubleBlock>("COORDS_"))
//       Use(Coords->Values());
// Every size in the file is checked: a damaged one raises EBinaryFile, which names file and block, at opening
// or when the block is read. Files are used by one thread at a time, their blocks by several.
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
    // What was wrong in a file of the text form, a line for each; the rest of it was read.
    const QStringList& Problems() const { return FProblems; }
    // Throws EBinaryFile with the problems, if any: after a skipped line the values of a block are shifted.
    void CheckProblems() const;

    // 80 bytes: free text, filled up with bytes of 1A.
    const QByteArray& Header() const { return FHeader; }
    void SetHeader(const QByteArray& Text);

    // One value of a block; raises EBinaryFile when there is none.
    int GetIntValue(QAnyStringView Name, qint64 Pos) const;
    double GetDblValue(QAnyStringView Name, qint64 Pos) const;
    // Adds block and zeros up to Pos as needed.
    void SetIntValue(QAnyStringView Name, qint64 Pos, int Value);
    void SetDblValue(QAnyStringView Name, qint64 Pos, double Value);
    // The block, made when there is none.
    template <typename TBlock> TBlock& GetOrCreateDataBlock(QAnyStringView Name, bool ClearIfNotEmpty)
    {
        TBlock* Block = Find<TBlock>(Name);
        if (!Block)
            return Add<TBlock>(Name);
        if (ClearIfNotEmpty)
            Block->Clear();
        return *Block;
    }

    // Writes the file under its name and in its form. The old file stays until the new one is complete, and
    // each save notes program, version and time in the block _APPINF.
    void Save();
    void SaveAsBinary(const QString& FileName);
    void SaveAsText(const QString& FileName, bool IncludeLineNumbers = false);

    TApplicationBlockRec ReadFirstApplicationBlock() const;

private:
    bool LoadFromBinary(TIndexMode IndexMode);
    void LoadFromTextFile();
    void WriteApplicationRecord();

    TBlockSource FFileSource;
    std::unique_ptr<TGlobalMultiReadExclusiveWriteLock> FLock;
    QString FFileName;
    QByteArray FHeader;
    TStorageMode FStorageMode = smBinary;
    QStringList FProblems;
};
