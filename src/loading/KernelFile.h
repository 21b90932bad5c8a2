#pragma once

#include "storage/blocks/BinaryFile.h"

#include <initializer_list>
#include <memory>
#include <span>

// A file of the kernel that can't be read or doesn't hold what it should. The first line names the file, the
// others tell what is wrong in it.
class EKernelFile : public ESvkException
{
    using ESvkException::ESvkException;
};

// What a block must be like, in number of values.
struct TBlockRule
{
    enum TSizeRule : std::uint8_t { Exactly, Multiple, AtLeast };
    // Where a block may be missing, an empty one is like a missing one (MayBeEmpty) or must fit as well.
    enum TPresence : std::uint8_t { Needed, Optional, MayBeEmpty };

    const char* Name;
    TBlockType Type;
    TPresence Presence = Needed;
    TSizeRule SizeRule = AtLeast;
    qint64 Size = 0;
    const char* Label = nullptr; // in messages, when it isn't made of file, name and type
};

// One block data file of a project while it is read, by the code under which messages name it: "MSH".
class TKernelFile
{
public:
    template <typename T>
    static constexpr TBlockType TypeOf = std::is_same_v<T, double> ? btDouble : btInteger;

    TKernelFile() = default; // not there
    // A file that isn't there is no failure, one that can't be opened raises EKernelFile.
    TKernelFile(const QString& Code, const QString& FileName);

    bool IsPresent() const { return FFile != nullptr; }
    const QString& FileName() const { return FFileName; }
    // The 80 bytes of free text at the start of the file, and their first line.
    QByteArray Header() const;
    QByteArray HeaderLine() const;

    // An empty block counts as missing in Values, but not here.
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
    // The first values, straight into the caller's array.
    template <typename T> void ReadInto(const char* Name, std::span<T> Target) const
    {
        if (const auto* Block = Find<T>(Name); Block && !Target.empty())
            Block->CopyValuesToBuffer(Target);
    }
    template <typename T> void Release(const char* Name) const
    {
        if (const auto* Block = Find<T>(Name))
            Block->ReleaseValues();
    }
    QStringList Texts(const char* Name) const;

    // Raises EKernelFile with a line for every block that breaks its rule.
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
