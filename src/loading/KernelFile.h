#pragma once

#include "storage/blocks/BinaryFile.h"

#include <initializer_list>
#include <memory>
#include <span>

// An unreadable or inconsistent kernel file. The first line of the message names the file, the others list
// the problems.
class EKernelFile : public ESvkException
{
    using ESvkException::ESvkException;
};

// The required presence and size of a block; Size counts values.
struct TBlockRule
{
    enum TSizeRule : std::uint8_t { Exactly, Multiple, AtLeast };
    // MayBeEmpty treats an empty block as missing; with Optional an empty block must satisfy the size rule
    // too.
    enum TPresence : std::uint8_t { Needed, Optional, MayBeEmpty };

    const char* Name;
    TBlockType Type;
    TPresence Presence = Needed;
    TSizeRule SizeRule = AtLeast;
    qint64 Size = 0;
    const char* Label = nullptr; // for messages; by default made of file code, name and type
};

// One open block data file of a project, with the code that names it in messages: "MSH".
class TKernelFile
{
public:
    template <typename T>
    static constexpr TBlockType TypeOf = std::is_same_v<T, double> ? btDouble : btInteger;

    TKernelFile() = default; // an absent file
    // A missing file is not an error. Throws EKernelFile for one that exists but cannot be opened.
    TKernelFile(const QString& Code, const QString& FileName);

    bool IsPresent() const { return FFile != nullptr; }
    const QString& FileName() const { return FFileName; }
    // The 80 bytes of free text at the start of the file, and their first line.
    QByteArray Header() const;
    QByteArray HeaderLine() const;

    // True also for an empty block.
    template <typename T> bool Has(const char* Name) const { return Find<T>(Name) != nullptr; }
    // All values; empty without file or block. Valid until Release or the file closes.
    template <typename T> std::span<const T> Values(const char* Name) const
    {
        const auto* Block = Find<T>(Name);
        return Block ? Block->Values() : std::span<const T>();
    }
    template <typename T> qint64 Count(const char* Name) const
    {
        const auto* Block = Find<T>(Name);
        return Block ? Block->Count() : 0;
    }
    // An optional block of exactly Count records with Width values each. Empty when it is missing or empty,
    // or when there are no records to read; throws EKernelFile for any other size.
    template <typename T>
    std::span<const T> Records(const char* Name, std::size_t Count, int Width,
                               const char* Label = nullptr) const
    {
        if (Count == 0)
            return {};
        Check({{Name, TypeOf<T>, TBlockRule::MayBeEmpty, TBlockRule::Exactly, qint64(Count) * Width, Label}});
        return Values<T>(Name);
    }
    // Reads values of a block, from position First on, directly into the caller's array.
    template <typename T> void ReadInto(const char* Name, std::span<T> Target, qint64 First = 0) const
    {
        if (const auto* Block = Find<T>(Name); Block && !Target.empty())
            Block->CopyValuesToBuffer(Target, First);
    }
    template <typename T> void Release(const char* Name) const
    {
        if (const auto* Block = Find<T>(Name))
            Block->ReleaseValues();
    }
    QStringList Texts(const char* Name) const;
    // Equal for files that have the same blocks, with the same ones empty.
    QString Layout() const;

    // Throws EKernelFile with a line for every block that breaks its rule.
    void Check(std::initializer_list<TBlockRule> Rules) const;
    // How messages name a block: "XXX.SOILSETI".
    QString LabelOf(const char* Name, TBlockType Type) const;
    [[noreturn]] void ThrowWrongSize(const QString& Label) const;
    [[noreturn]] void Throw(const QString& Problem) const;

private:
    template <typename T>
    using TBlockOf = std::conditional_t<std::is_same_v<T, double>, TDoubleBlock, TIntegerBlock>;
    template <typename T> const TBlockOf<T>* Find(const char* Name) const
    {
        return FFile ? FFile->Find<TBlockOf<T>>(Name) : nullptr;
    }

    QString FCode;
    QString FFileName;
    std::unique_ptr<TBinaryFile> FFile;
};
