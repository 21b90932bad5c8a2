/*
 * Holds the contents of blocks, which stay in the file until they are needed. AttachSource notes
 * where a block lies; the first access to its values reads them through TBlockSource and keeps
 * them in memory. A change first loads the values and then cuts the tie to the file by setting
 * FSource to null, after which memory holds the only copy. With cmNoCache, SetValue of a numerical
 * block writes straight to the file instead. Numerical blocks are plain arrays that are read
 * without conversion, whereas text blocks are taken apart and checked on loading.
 */
#include "storage/blocks/DataBlocks.h"

#include "core/tasks/Tasks.h"
#include "core/text/FormatText.h"
#include "core/text/NumberText.h"
#include "core/text/TextCodecs.h"
#include "core/text/Translate.h"
#include "platform/RandomAccessFile.h"
#include "storage/blocks/BlockWriter.h"

#include <QtEndian>

#include <algorithm>
#include <atomic>
#include <bit>
#include <cmath>
#include <cstring>

static_assert(std::endian::native == std::endian::little, "block data files are read straight into memory");

namespace {

// The place of a letter is the numeric value of its TBlockType, so the order here must follow that
// enum.
constexpr std::string_view TypeLetters = "BIRTH";

// What the text form may have for values that are no numbers. NaN as the kernel writes it.
constexpr std::pair<const char*, std::uint64_t> SpecialDoubles[] = {
    {"NAN", 0xFFF8000000000000}, {"INF", 0x7FF0000000000000}, {"-INF", 0xFFF0000000000000}};

bool ValueOfText(const QString& Text, std::int32_t& Value)
{
    return TryStrToInt(Text, Value);
}

bool ValueOfText(const QString& Text, std::uint8_t& Value)
{
    int Number = 0;
    // Parsed as an int first, so that 256 or -1 is rejected rather than wrapped into a byte.
    if (!TryStrToInt(Text, Number) || Number < 0 || Number > 255)
        return false;
    Value = static_cast<std::uint8_t>(Number);
    return true;
}

bool ValueOfText(const QString& Text, double& Value)
{
    // Files saved on a machine with a decimal comma exist.
    if (TryStrToFloatDot(Text, Value) || TryStrToFloatDot(QString(Text).replace(',', '.'), Value))
        return true;
    const QString Name = Text.trimmed().toUpper();
    for (const auto& [Special, Bits] : SpecialDoubles)
        if (Name == QLatin1String(Special)) {
            Value = std::bit_cast<double>(Bits);
            return true;
        }
    return false;
}

template <typename T> std::span<std::byte> BytesOf(std::span<T> Values)
{
    return std::as_writable_bytes(Values);
}

} // namespace

char BlockTypeToLetter(TBlockType BlockType)
{
    if (BlockType >= TypeLetters.size())
        throw EBinaryFile(TranslateFormat("Unknown block type: %d", BlockType));
    return TypeLetters[BlockType];
}

TBlockType LetterToBlockType(char Letter)
{
    // Clearing bit 0x20 makes a lower-case letter upper-case: i (0x69) becomes I (0x49).
    const auto Type = TypeLetters.find(Letter & ~0x20);
    if (Type == TypeLetters.npos)
        throw EBinaryFile(TranslateFormat("Unknown block type: %s", QString(QLatin1Char(Letter))));
    return static_cast<TBlockType>(Type);
}

// Copying a large block from the system's cache keeps one processor busy for longer than a good disk. The
// pieces are taken in their order, so that a slow disk still reads one after the other.
void TBlockSource::Read(qint64 Position, std::span<std::byte> Target) const
{
    // Start holds the first bytes of the file, so a read that ends within it needs no file access.
    // One that reaches beyond it is read from the file as a whole.
    if (Position + std::ssize(Target) <= std::ssize(Start)) {
        std::ranges::copy(std::span(Start).subspan(std::size_t(Position), Target.size()), Target.begin());
        return;
    }
    constexpr std::size_t PieceSize = std::size_t(2) << 20;
    // Rounded up: 5 MiB make three pieces of 2, 2 and 1 MiB. An empty target has no pieces and
    // reads nothing.
    const std::size_t PieceCount = (Target.size() + PieceSize - 1) / PieceSize;
    std::atomic<std::size_t> Next = 0;
    try {
        ParallelFor(qint64(PieceCount), [&](std::int64_t, std::int64_t) {
            // The index range given by ParallelFor is ignored. The shared counter hands each piece
            // to exactly one worker, and a worker that finds none left simply ends.
            for (std::size_t Piece; (Piece = Next++) < PieceCount;) {
                const std::size_t First = Piece * PieceSize;
                File->Read(Position + qint64(First),
                           Target.subspan(First, std::min(PieceSize, Target.size() - First)));
            }
        });
    } catch (const EFileAccess& Error) {
        throw EBinaryFile(Error.Message());
    }
}

void TBlockSource::Write(qint64 Position, std::span<const std::byte> Bytes) const
{
    try {
        File->Write(Position, Bytes);
    } catch (const EFileAccess& Error) {
        throw EBinaryFile(Error.Message());
    }
}

QString TVirtualBlock::FullName() const
{
    return FName + QLatin1Char(BlockTypeToLetter(FBlockType));
}

void TVirtualBlock::CheckWritable() const
{
    if (ReadOnly())
        throw EBinaryFile(TranslateFormat("Block \"%s\" can not be written to!", FullName()));
}

// Only for a block that is attached to a file, since the message takes the file name from FSource.
void TVirtualBlock::ThrowDamaged(const QString& Reason) const
{
    throw EBinaryFile(TranslateFormat("File \"%s\" is damaged in block \"%s\": %s", FSource->File->FileName(),
                                      FullName(), Reason));
}

void TVirtualBlock::ReadContents(qint64 Offset, std::span<std::byte> Target) const
{
    FSource->Read(FStart + Offset, Target);
}

// Keeps the address of Source, not a copy, so Source must stay in place for as long as the block
// is attached.
void TVirtualBlock::AttachSource(const TBlockSource& Source, qint64 Start, qint64 Size)
{
    FSource = &Source;
    FStart = Start;
    FSize = Size;
}

// Numerical blocks

template <typename T, TBlockType Type>
void TNumericalBlock<T, Type>::AttachSource(const TBlockSource& Source, qint64 Start, qint64 Size)
{
    // Attached before the check because ThrowDamaged needs FSource. A block of doubles with 12
    // bytes fails here, as 12 % 8 is 4.
    TVirtualBlock::AttachSource(Source, Start, Size);
    if (Size % qint64(sizeof(T)) != 0)
        ThrowDamaged(TranslateFormat("%d bytes are no whole number of values.", Size));
}

template <typename T, TBlockType Type> qint64 TNumericalBlock<T, Type>::Count() const
{
    // Taken from the size while the values are in the file, so that counting reads nothing.
    return InFile() ? FSize / qint64(sizeof(T)) : qint64(FValues.size());
}

template <typename T, TBlockType Type> std::span<const T> TNumericalBlock<T, Type>::Values() const
{
    // Reads into a local array first: if reading throws, the block is still marked as being in the
    // file and the next call tries again. The span returned is valid until the values are released
    // or the block is changed.
    if (InFile()) {
        TRawVector<T> Values(static_cast<std::size_t>(Count()));
        ReadContents(0, BytesOf(std::span(Values)));
        FValues = std::move(Values);
        FInMemory = true;
    }
    return FValues;
}

template <typename T, TBlockType Type> void TNumericalBlock<T, Type>::ReleaseValues() const
{
    // Values are dropped only if the file can supply them again. A changed block has no source and
    // keeps its only copy.
    if (FSource && FSource->File) {
        FValues = {};
        FInMemory = false;
    }
}

template <typename T, TBlockType Type>
void TNumericalBlock<T, Type>::CheckRange(qint64 Pos, qint64 ValueCount) const
{
    // Comparing with Count() - Pos avoids an overflow of Pos + ValueCount. For 3 values from 8 in
    // a block of 10, 3 > 2 fails and the message names index 10. A count of 0 at Pos == Count()
    // passes, which Insert uses.
    if (Pos < 0 || ValueCount > Count() - Pos)
        throw EBinaryFile(TranslateFormat("Block \"%s\": index out of bounds: %d", FName,
                                          Pos < 0 || Pos >= Count() ? Pos : Pos + ValueCount - 1));
}

template <typename T, TBlockType Type>
void TNumericalBlock<T, Type>::CopyValuesToBuffer(std::span<T> Target, qint64 Pos) const
{
    CheckRange(Pos, qint64(Target.size()));
    // Reads just the requested part and leaves the rest of the block in the file.
    if (InFile())
        ReadContents(Pos * qint64(sizeof(T)), BytesOf(Target));
    else
        std::copy_n(FValues.begin() + Pos, Target.size(), Target.begin());
}

template <typename T, TBlockType Type> T TNumericalBlock<T, Type>::GetValue(qint64 Pos) const
{
    CheckRange(Pos, 1);
    T Value;
    // Without a cache one value is read from the file on each call; otherwise the first call loads
    // the whole block.
    if (InFile() && FSource->CacheMode == cmNoCache)
        CopyValuesToBuffer({&Value, 1}, Pos);
    else
        Value = Values()[static_cast<std::size_t>(Pos)];
    return Value;
}

template <typename T, TBlockType Type> TRawVector<T>& TNumericalBlock<T, Type>::ChangeableValues()
{
    CheckWritable();
    // Must come before FSource is reset: without a source the values in the file could no longer
    // be reached.
    Values();
    FSource = nullptr;
    return FValues;
}

template <typename T, TBlockType Type> void TNumericalBlock<T, Type>::SetValue(qint64 Pos, T Value)
{
    CheckRange(Pos, 1);
    // One value can be replaced in place because the block keeps its size. Index 3 of a block of
    // doubles lies 24 bytes behind FStart. A copy in memory is updated too, so that both agree.
    if (FSource && FSource->CacheMode == cmNoCache) {
        FSource->Write(FStart + Pos * qint64(sizeof(T)), BytesOf(std::span(&Value, 1)));
        if (FInMemory)
            FValues[static_cast<std::size_t>(Pos)] = Value;
    } else {
        ChangeableValues()[static_cast<std::size_t>(Pos)] = Value;
    }
}

template <typename T, TBlockType Type> void TNumericalBlock<T, Type>::Insert(qint64 Pos, T Value)
{
    // Pos may equal Count(), which appends.
    CheckRange(Pos, 0);
    TRawVector<T>& All = ChangeableValues();
    All.insert(All.begin() + Pos, Value);
}

// Values must not point into this block, because the vector may move its elements as it grows.
template <typename T, TBlockType Type> void TNumericalBlock<T, Type>::Append(std::span<const T> Values)
{
    TRawVector<T>& All = ChangeableValues();
    All.insert(All.end(), Values.begin(), Values.end());
}

template <typename T, TBlockType Type> void TNumericalBlock<T, Type>::Assign(TRawVector<T> Values)
{
    // Checks that the block is writable and detaches it without reading the old values, which are
    // replaced anyway.
    Clear();
    FValues = std::move(Values);
}

template <typename T, TBlockType Type> void TNumericalBlock<T, Type>::ZeroOut()
{
    std::ranges::fill(ChangeableValues(), T{});
}

template <typename T, TBlockType Type> void TNumericalBlock<T, Type>::Clear()
{
    CheckWritable();
    FSource = nullptr;
    FValues = {};
}

template <typename T, TBlockType Type> void TNumericalBlock<T, Type>::Delete(qint64 Pos)
{
    CheckRange(Pos, 1);
    TRawVector<T>& All = ChangeableValues();
    All.erase(All.begin() + Pos);
}

template <typename T, TBlockType Type>
void TNumericalBlock<T, Type>::AddFromBlock(const TDataBlock& Block, qint64 Pos, qint64 Count)
{
    // The cast succeeds only for the same value type, so integers are never converted to doubles
    // or the reverse.
    const auto* Same = dynamic_cast<const TNumericalBlock*>(&Block);
    if (!Same)
        throw EBinaryFile(
            TranslateFormat("Block \"%s\" takes no values of block \"%s\".", FullName(), Block.FullName()));
    Same->CheckRange(Pos, Count);
    // A copy, because a block may be appended to itself.
    const std::span<const T> Source = Same->Values().subspan(std::size_t(Pos), std::size_t(Count));
    Append(std::vector<T>(Source.begin(), Source.end()));
}

template <typename T, TBlockType Type> bool TNumericalBlock<T, Type>::Equals(const TVirtualBlock& Other) const
{
    const auto* Same = dynamic_cast<const TNumericalBlock*>(&Other);
    // Compares bytes, not numbers: NaNs with the same bits are equal, while 0 and -0 differ. Empty
    // blocks are settled before memcmp, as their data pointers may be null.
    return Same && Count() == Same->Count() &&
           (Count() == 0 || std::memcmp(Values().data(), Same->Values().data(), Values().size_bytes()) == 0);
}

template <typename T, TBlockType Type> void TNumericalBlock<T, Type>::Save(TBlockWriter& Writer) const
{
    // Noted before Values() loads the block. Values loaded just for saving are released again, so
    // that saving a large file does not gather all its blocks in memory; values that were loaded
    // before stay.
    const bool WasInFile = InFile();
    Writer.Write(FName, Values());
    if (WasInFile)
        ReleaseValues();
}

template <typename T, TBlockType Type> QString TNumericalBlock<T, Type>::GetStringValue(qint64 Pos) const
{
    if constexpr (Type == btDouble)
        return FloatToStrGeneral(GetValue(Pos), 7);
    else
        return QString::number(GetValue(Pos));
}

template <typename T, TBlockType Type>
QString TNumericalBlock<T, Type>::GetAccurateStringValue(qint64 Pos) const
{
    if constexpr (Type == btDouble) {
        const double Value = GetValue(Pos);
        // Negative zero compares equal to 0, so the sign bit has to be asked to keep the sign in
        // the text.
        return Value == 0 && std::signbit(Value) ? "-0" : FloatToStrGeneral(Value, 18);
    } else {
        return GetStringValue(Pos);
    }
}

template <typename T, TBlockType Type> bool TNumericalBlock<T, Type>::IsValid(const QString& Text) const
{
    T Value;
    return ValueOfText(Text, Value);
}

template <typename T, TBlockType Type>
void TNumericalBlock<T, Type>::SetStringValue(qint64 Pos, const QString& Text)
{
    // Checked before the text is parsed, so a wrong position is reported even if the text is
    // invalid too.
    if (Pos < 0 || Pos >= Count())
        throw EBinaryFile(
            TranslateFormat("TNumericalBlock.SetStringValue: can not set at position %d for a block "
                            "containing %d values",
                            Pos, Count()));
    T Value;
    if (!ValueOfText(Text, Value))
        throw EConvertError(TranslateFormat("'%s' is not a valid value", Text));
    SetValue(Pos, Value);
}

template <typename T, TBlockType Type> void TNumericalBlock<T, Type>::AddStringValue(const QString& Text)
{
    T Value;
    // Thrown before anything is added, so the block is unchanged after invalid text.
    if (!ValueOfText(Text, Value))
        throw EConvertError(TranslateFormat("'%s' is not a valid value", Text));
    Add(Value);
}

// The member templates are defined in this source file, so a further value type needs its own
// instantiation here.
template class TNumericalBlock<std::uint8_t, btByte>;
template class TNumericalBlock<std::int32_t, btInteger>;
template class TNumericalBlock<double, btDouble>;

void TByteBlock::AddStringToValues(const QString& Text)
{
    // The length is stored in one byte in front of the text, hence the limit of 255. AB is stored
    // as 2, 65, 66.
    const QByteArray Bytes = EncodeUTF7Limited(Text, 255);
    Add(static_cast<std::uint8_t>(Bytes.size()));
    Append(
        {reinterpret_cast<const std::uint8_t*>(Bytes.constData()), static_cast<std::size_t>(Bytes.size())});
}

QStringList TByteBlock::StringsFromValues() const
{
    QStringList Texts;
    for (std::span<const std::uint8_t> Rest = Values(); !Rest.empty();) {
        // A length beyond the end is cut to what is left: 5, 65, 66 gives AB. A length of 0 gives
        // an empty text, and the step of 1 + Length still moves on, so the loop ends.
        const std::size_t Length = std::min<std::size_t>(Rest[0], Rest.size() - 1);
        Texts += DecodeUTF7WithFallback(QByteArrayView(Rest.data() + 1, qsizetype(Length)));
        Rest = Rest.subspan(1 + Length);
    }
    return Texts;
}

QString TByteBlock::GetStringFromValues(qint64 IndexOfString) const
{
    // Decodes all texts on each call. An index out of range gives an empty string.
    return StringsFromValues().value(IndexOfString);
}

// Text blocks: the count, the lengths, then the bytes of all texts.

std::vector<QByteArray>& TTextBlock::Encoded() const
{
    if (!FSource || FInMemory)
        return FStrings;
    TRawVector<char> Contents(static_cast<std::size_t>(FSize));
    ReadContents(0, BytesOf(std::span(Contents)));
    const auto Number = [&](qint64 Index) {
        return qFromLittleEndian<std::int32_t>(Contents.data() + 4 * Index);
    };
    const qint64 Texts = FSize < 4 ? -1 : Number(0);
    // Makes sure that the count and all lengths lie within the contents before they are read or
    // memory is allocated for the texts. Two texts need 12 bytes; contents too short for a count
    // are treated as -1 texts.
    if (Texts < 0 || 4 + 4 * Texts > FSize)
        ThrowDamaged(TranslateFormat("%d texts in %d bytes.", Texts, FSize));
    qint64 Place = 4 + 4 * Texts;
    std::vector<QByteArray> Strings(static_cast<std::size_t>(Texts));
    for (qint64 I = 0; I < Texts; ++I) {
        const qint64 Length = Number(1 + I);
        // Compared with the bytes left. In 15 bytes holding texts of 2 and 1 bytes, Place runs
        // from 12 over 14 to 15.
        if (Length < 0 || Length > FSize - Place)
            ThrowDamaged(TranslateFormat("text %d has a length of %d.", I, Length));
        Strings[std::size_t(I)] = QByteArray(Contents.data() + Place, Length);
        Place += Length;
    }
    // Bytes behind the last text mean nothing.
    FStrings = std::move(Strings);
    // Set only after the whole block was taken apart, so a damaged block throws again on the next
    // access instead of appearing empty.
    FInMemory = true;
    return FStrings;
}

std::vector<QByteArray>& TTextBlock::ChangeableStrings()
{
    CheckWritable();
    // Loads the texts while FSource still says where they are.
    Encoded();
    FSource = nullptr;
    return FStrings;
}

qint64 TTextBlock::Count() const
{
    return qint64(Encoded().size());
}

const QByteArray& TTextBlock::EncodedAt(qint64 Pos) const
{
    // Count() also loads the block, so FStrings can be used directly below.
    if (Pos < 0 || Pos >= Count())
        throw EBinaryFile(TranslateFormat("Block \"%s\": index out of bounds: %d", FName, Pos));
    return FStrings[std::size_t(Pos)];
}

QString TTextBlock::GetStringValue(qint64 Pos) const
{
    return DecodeUTF7WithFallback(EncodedAt(Pos));
}

QStringList TTextBlock::Strings() const
{
    QStringList Texts;
    for (const QByteArray& Text : Encoded())
        Texts += DecodeUTF7WithFallback(Text);
    return Texts;
}

void TTextBlock::SetStringValue(qint64 Pos, const QString& Text)
{
    // Called for its range check, before the block is detached from the file.
    EncodedAt(Pos);
    ChangeableStrings()[std::size_t(Pos)] = EncodeUTF7(Text);
}

void TTextBlock::Insert(qint64 Pos, const QString& Text)
{
    // The end is a valid place to insert although no text is there; other positions must be those
    // of existing texts.
    if (Pos != Count())
        EncodedAt(Pos);
    std::vector<QByteArray>& All = ChangeableStrings();
    All.insert(All.begin() + Pos, EncodeUTF7(Text));
}

void TTextBlock::Clear()
{
    CheckWritable();
    // Detached without loading, since the texts are discarded anyway.
    FSource = nullptr;
    FStrings.clear();
}

void TTextBlock::Delete(qint64 Pos)
{
    EncodedAt(Pos);
    std::vector<QByteArray>& All = ChangeableStrings();
    All.erase(All.begin() + Pos);
}

void TTextBlock::AddFromBlock(const TDataBlock& Block, qint64 Pos, qint64 Count)
{
    const auto* Same = dynamic_cast<const TTextBlock*>(&Block);
    if (!Same)
        throw EBinaryFile(
            TranslateFormat("Block \"%s\" takes no values of block \"%s\".", FullName(), Block.FullName()));
    for (qint64 I = Pos; I < Pos + Count; ++I) {
        // A copy, which stays valid while the vector grows if Block is this block.
        const QByteArray Text = Same->EncodedAt(I);
        ChangeableStrings().push_back(Text);
    }
}

qint64 TTextBlock::SizeOfContentsInBytes() const
{
    // Mirrors the layout of WriteEncodedTexts: 4 bytes for the count, then 4 for the length of
    // each text plus its bytes.
    qint64 Size = 4;
    for (const QByteArray& Text : Encoded())
        Size += 4 + Text.size();
    return Size;
}

bool TTextBlock::Equals(const TVirtualBlock& Other) const
{
    const auto* Same = dynamic_cast<const TTextBlock*>(&Other);
    // Compares the decoded texts, because UTF-7 can encode the same text in more than one way.
    return Same && Strings() == Same->Strings();
}

void TTextBlock::Save(TBlockWriter& Writer) const
{
    // Passes the encoded bytes on as they are, so texts that were not changed are saved byte for
    // byte.
    Writer.WriteEncodedTexts(FName, Encoded());
}
