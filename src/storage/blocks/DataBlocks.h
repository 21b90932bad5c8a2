#pragma once

#include "core/RawVector.h"
#include "platform/SvkException.h"

#include <QByteArray>
#include <QStringList>

#include <memory>
#include <optional>
#include <span>

class TRandomAccessFile;
class TBlockWriter;

// A block data file that cannot be opened, read or written.
class EBinaryFile : public ESvkException
{
    using ESvkException::ESvkException;
};

enum TBlockType : std::uint8_t { btByte, btInteger, btDouble, btText, btContainer };

// B, I, R, T or H, as in the files. Throws EBinaryFile for an invalid type.
char BlockTypeToLetter(TBlockType BlockType);
TBlockType LetterToBlockType(char Letter);

// How much of a file is read, and when.
enum TCacheMode : std::uint8_t {
    cmInMemory,      // independent of the file after opening; can be changed and saved
    cmCacheOnDemand, // a block is read whole on first use; other readers are allowed, writers wait
    cmNoCache,       // single values are read and written in the file, which is locked exclusively
    cmIndexOnDemand, // cmNoCache with imIndexOnDemand
    cmFullIndex      // cmNoCache with imFullIndex
};

// The file that holds the blocks' contents. Owned by a TBinaryFile and shared by all its blocks.
struct TBlockSource
{
    std::unique_ptr<TRandomAccessFile> File;
    TCacheMode CacheMode = cmInMemory;
    TRawVector<std::byte> Start; // what was read at opening: all of a small file

    // Both throw EBinaryFile on an I/O error.
    void Read(qint64 Position, std::span<std::byte> Target) const;
    void Write(qint64 Position, std::span<const std::byte> Bytes) const;
};

// One named block of a block data file. Different blocks may be read from several threads at once.
class TVirtualBlock
{
public:
    virtual ~TVirtualBlock() = default;

    const QString& Name() const { return FName; }
    TBlockType BlockType() const { return FBlockType; }
    // The name followed by the letter of the type: GENERALI.
    QString FullName() const;

    virtual qint64 Count() const = 0;
    // The size of the contents in the binary form.
    virtual qint64 SizeOfContentsInBytes() const = 0;
    virtual bool Equals(const TVirtualBlock& Other) const = 0;
    virtual void Save(TBlockWriter& Writer) const = 0;

    bool ReadOnly() const { return FSource && FSource->CacheMode != cmInMemory; }

protected:
    TVirtualBlock(const QString& Name, TBlockType BlockType) : FName(Name), FBlockType(BlockType) {}

    void CheckWritable() const;
    [[noreturn]] void ThrowDamaged(const QString& Reason) const;
    // The block's bytes in the file from Offset on.
    void ReadContents(qint64 Offset, std::span<std::byte> Target) const;

    friend class TBlocksContainer;
    virtual void AttachSource(const TBlockSource& Source, qint64 Start, qint64 Size);
    // Makes the block independent of its file.
    virtual void KeepInMemory() const = 0;

    QString FName;
    TBlockType FBlockType;
    const TBlockSource* FSource = nullptr; // null for a block created in memory
    qint64 FStart = 0, FSize = 0;          // the contents in the source
};

// A block of values, which can also be read and written as text.
class TDataBlock : public TVirtualBlock
{
public:
    // Formatted for display, and with full precision.
    virtual QString GetStringValue(qint64 Pos) const = 0;
    virtual QString GetAccurateStringValue(qint64 Pos) const { return GetStringValue(Pos); }
    // Whether the text parses as a value of this block's type.
    virtual bool IsValid(const QString& Text) const = 0;
    virtual void SetStringValue(qint64 Pos, const QString& Text) = 0;
    virtual void AddStringValue(const QString& Text) = 0;

    virtual void Clear() = 0;
    virtual void Delete(qint64 Pos) = 0;
    virtual void AddZero() = 0;
    // Appends values of a block of the same type.
    virtual void AddFromBlock(const TDataBlock& Block, qint64 Pos, qint64 Count) = 0;

protected:
    using TVirtualBlock::TVirtualBlock;
};

// Bytes, 32-bit integers or doubles.
template <typename T, TBlockType Type> class TNumericalBlock : public TDataBlock
{
public:
    static constexpr TBlockType BlockTypeOfClass = Type;
    explicit TNumericalBlock(const QString& Name) : TDataBlock(Name, Type) {}

    qint64 Count() const override;

    // All values as one aligned array, read from the file in one go and kept. Valid until the block changes.
    std::span<const T> Values() const;
    // Reads values from Pos on straight into the caller's array, without keeping them.
    void CopyValuesToBuffer(std::span<T> Target, qint64 Pos = 0) const;
    // Frees the cached values, if they can be read from the file again.
    void ReleaseValues() const;

    // One value. Throws EBinaryFile for a position outside the block.
    T GetValue(qint64 Pos) const;
    void SetValue(qint64 Pos, T Value);

    void Add(T Value) { Insert(Count(), Value); }
    void Insert(qint64 Pos, T Value);
    void Append(std::span<const T> Values);
    // Takes the values over without copying them.
    void Assign(TRawVector<T> Values);
    void ZeroOut();

    qint64 SizeOfContentsInBytes() const override { return Count() * qint64(sizeof(T)); }
    bool Equals(const TVirtualBlock& Other) const override;
    void Save(TBlockWriter& Writer) const override;

    QString GetStringValue(qint64 Pos) const override;
    QString GetAccurateStringValue(qint64 Pos) const override;
    bool IsValid(const QString& Text) const override;
    void SetStringValue(qint64 Pos, const QString& Text) override;
    void AddStringValue(const QString& Text) override;
    void Clear() override;
    void Delete(qint64 Pos) override;
    void AddZero() override { Add(T{}); }
    void AddFromBlock(const TDataBlock& Block, qint64 Pos, qint64 Count) override;

protected:
    void AttachSource(const TBlockSource& Source, qint64 Start, qint64 Size) override;
    void KeepInMemory() const override { Values(); }

private:
    void CheckRange(qint64 Pos, qint64 Count) const;
    bool InFile() const { return FSource && !FInMemory; }
    // Loads the values for modification. Throws EBinaryFile for a read-only block.
    TRawVector<T>& ChangeableValues();

    mutable TRawVector<T> FValues;
    mutable bool FInMemory = false;
};

using TIntegerBlock = TNumericalBlock<std::int32_t, btInteger>;
using TDoubleBlock = TNumericalBlock<double, btDouble>;

// Bytes, or a table of short texts: the length of each in one byte, then its UTF-7 bytes.
class TByteBlock : public TNumericalBlock<std::uint8_t, btByte>
{
public:
    using TNumericalBlock::TNumericalBlock;

    // The text is truncated so that its encoding takes at most 255 bytes.
    void AddStringToValues(const QString& Text);
    // Empty when the block holds fewer texts.
    QString GetStringFromValues(qint64 IndexOfString) const;
    QStringList StringsFromValues() const;
};

class TTextBlock : public TDataBlock
{
public:
    static constexpr TBlockType BlockTypeOfClass = btText;
    explicit TTextBlock(const QString& Name) : TDataBlock(Name, btText) {}

    qint64 Count() const override;
    QString GetStringValue(qint64 Pos) const override;
    QStringList Strings() const;

    void SetStringValue(qint64 Pos, const QString& Text) override;
    void AddStringValue(const QString& Text) override { Insert(Count(), Text); }
    void Add(const QString& Text) { Insert(Count(), Text); }
    void Insert(qint64 Pos, const QString& Text);
    void Clear() override;
    void Delete(qint64 Pos) override;
    void AddZero() override { Add({}); }
    void AddFromBlock(const TDataBlock& Block, qint64 Pos, qint64 Count) override;
    bool IsValid(const QString&) const override { return true; }

    qint64 SizeOfContentsInBytes() const override;
    bool Equals(const TVirtualBlock& Other) const override;
    void Save(TBlockWriter& Writer) const override;

protected:
    void KeepInMemory() const override { Encoded(); }

private:
    // The texts in their stored encoding, read from the file on first use.
    std::vector<QByteArray>& Encoded() const;
    const QByteArray& EncodedAt(qint64 Pos) const;
    std::vector<QByteArray>& ChangeableStrings();

    mutable std::vector<QByteArray> FStrings;
    mutable bool FInMemory = false;
};
