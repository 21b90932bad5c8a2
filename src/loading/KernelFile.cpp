/*
 * Wraps one block data file so that a missing file behaves like a file without blocks, while a
 * file that exists but fails to open throws. Readers test FFile first and return empty values
 * without it. Errors raised here pass through Throw, which puts the file name before the problem.
 */
#include "loading/KernelFile.h"

#include "core/text/Translate.h"
#include "platform/ProjectFs.h"

#include <algorithm>

TKernelFile::TKernelFile(const QString& Code, const QString& FileName) : FCode(Code), FFileName(FileName)
{
    if (FileName.isEmpty() || !ProjectFs::Exists(FileName))
        return;
    try {
        FFile = std::make_unique<TBinaryFile>(FileName, cmCacheOnDemand);
        FFile->CheckProblems();
    } catch (const EBinaryFile& Error) {
        Throw(Error.Message());
    }
}

QByteArray TKernelFile::Header() const
{
    return FFile ? FFile->Header() : QByteArray();
}

QByteArray TKernelFile::HeaderLine() const
{
    // Needs a named copy, because End points into it.
    const QByteArray Text = Header();
    // Without any of these characters End is the end of the text, so the whole header is returned.
    const auto End = std::ranges::find_if(Text, [](char C) { return C == '\x1a' || C == '\r' || C == '\0'; });
    return Text.first(End - Text.begin());
}

QStringList TKernelFile::Texts(const char* Name) const
{
    const auto* Block = FFile ? FFile->Find<TTextBlock>(Name) : nullptr;
    return Block ? Block->Strings() : QStringList();
}

QString TKernelFile::Layout() const
{
    QString Result;
    for (qint64 Index = 0; FFile && Index < FFile->Count(); ++Index) {
        const TVirtualBlock& Block = FFile->Get(Index);
        // Other block types don't affect the result, and neither does a changed size unless the
        // block becomes empty or stops being so.
        if (Block.BlockType() == btDouble || Block.BlockType() == btInteger)
            Result += Block.FullName() + (Block.Count() > 0 ? '+' : '-');
    }
    return Result;
}

QString TKernelFile::LabelOf(const char* Name, TBlockType Type) const
{
    return FCode + '.' + Name + BlockTypeToLetter(Type);
}

void TKernelFile::ThrowWrongSize(const QString& Label) const
{
    Throw(TranslateFormat("Wrong size of %s", Label));
}

void TKernelFile::Throw(const QString& Problem) const
{
    throw EKernelFile(TranslateFormat("Could not read %s", FFileName) + "\r\n" + Problem);
}

void TKernelFile::Check(std::initializer_list<TBlockRule> Rules) const
{
    // Collected over all rules, so that one exception lists every broken one.
    QStringList Problems;
    for (const TBlockRule& Rule : Rules) {
        const TVirtualBlock* Block = FFile ? FFile->GetByName(Rule.Name, Rule.Type) : nullptr;
        const QString Label = Rule.Label ? QString(Rule.Label) : LabelOf(Rule.Name, Rule.Type);
        if (!Block) {
            if (Rule.Presence == TBlockRule::Needed)
                Problems += TranslateFormat("Unable to find %s", Label);
            continue;
        }
        const qint64 Count = Block->Count();
        // Must come before the size test: 0 values would break a rule such as Exactly 6.
        if (Count == 0 && Rule.Presence == TBlockRule::MayBeEmpty)
            continue;
        // With Multiple and Size 3, 12 values fit and 13 don't. An empty block fits too, even if
        // Needed. Size 0 is tested first to avoid a division by zero, and never fits.
        const bool Fits = Rule.SizeRule == TBlockRule::Exactly    ? Count == Rule.Size
                          : Rule.SizeRule == TBlockRule::Multiple ? Rule.Size > 0 && Count % Rule.Size == 0
                                                                  : Count >= Rule.Size;
        if (!Fits)
            Problems += TranslateFormat("Wrong size of %s", Label);
    }
    if (!Problems.isEmpty())
        Throw(Problems.join("\r\n"));
}
