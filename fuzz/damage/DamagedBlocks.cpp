#include "fuzz/damage/Damage.h"

#include "platform/CompoundFileWriter.h"
#include "storage/blocks/BinaryFile.h"

#include <QtEndian>

#include <algorithm>
#include <limits>

std::int32_t Damaged(TRandom& Random, std::int32_t Value)
{
    using TLimits = std::numeric_limits<std::int32_t>;
    return OneOf<std::int64_t>(Random, {0, 1, -1, Value ^ (1 << Random() % 31), Value + 1LL, Value - 1LL,
                                        -std::int64_t(Value), 10000000, TLimits::max(), TLimits::min(),
                                        std::int64_t(Random() % 64)});
}

double Damaged(TRandom& Random, double Value)
{
    using TLimits = std::numeric_limits<double>;
    return OneOf(Random, {0., -Value, Value + 1, 3e9, 1e300, TLimits::quiet_NaN(), -TLimits::infinity()});
}

QString DamageBytes(QByteArray& Bytes, TRandom& Random)
{
    if (Bytes.isEmpty())
        return "unharmed";
    const qsizetype At = Random() % Bytes.size(),
                    Length = std::min<qsizetype>(Random() % 512, Bytes.size() - At);
    const int Kind = Random() % 4;
    if (Kind == 0)
        Bytes.truncate(At);
    else if (Kind == 1)
        Bytes.replace(At, Length, QByteArray(Length, 0));
    else if (Kind == 2)
        Bytes.remove(At, Length);
    else
        Bytes[At] = char(Bytes[At] ^ (1 << Random() % 8));
    return QString(std::array{"cut off", "zeros", "bytes lost", "bit flipped"}[Kind]) + " at " +
           QString::number(At);
}

// --- Block files

namespace {

template <typename TBlock> QString DamageBlock(TBlock& Block, TRandom& Random)
{
    const int Kind = Random() % 12;
    if (Kind == 0) {
        Block.Delete(Block.Count() - 1);
        return "one value short";
    }
    if (Kind == 1) {
        Block.Add(0);
        return "one value more";
    }
    // Counts mostly stand at the start.
    const qint64 Pos = Random() % (Random() % 2 ? std::min<qint64>(Block.Count(), 8) : Block.Count());
    const auto Old = Block.GetValue(Pos), New = Damaged(Random, Old);
    if (Kind < 5) {
        for (qint64 Each = 0; Each < Block.Count(); ++Each)
            Block.SetValue(Each, New);
        return QString("all values: %1").arg(New);
    }
    Block.SetValue(Pos, New);
    return QString("value %1: %2 -> %3").arg(Pos).arg(Old).arg(New);
}

QString DamageOneBlock(TBinaryFile& File, TRandom& Random)
{
    const TBlockType Type = Random() % 4 ? btInteger : btDouble;
    std::vector<TVirtualBlock*> Blocks;
    for (qint64 Index = 0; Index < File.Count(); ++Index)
        if (TVirtualBlock& Block = File.Get(Index); Block.Count() > 0 && Block.BlockType() == Type)
            Blocks.push_back(&Block);
    if (Blocks.empty())
        return "unharmed";
    TVirtualBlock& Block = *Blocks[Random() % Blocks.size()];
    const QString Name = Block.FullName() + ' ';
    if (Random() % 20 == 0) {
        File.Delete(Block.Name(), Type);
        return Name + "missing";
    }
    return Name + (Type == btInteger ? DamageBlock(static_cast<TIntegerBlock&>(Block), Random)
                                     : DamageBlock(static_cast<TDoubleBlock&>(Block), Random));
}

// Samples have few of the blocks that there are. Others get a size that may fit, and plausible numbers.
QString AddBlock(TBinaryFile& File, const QStringList& Names, TRandom& Random)
{
    const QString Name = Names.value(Random() % std::max<qsizetype>(Names.size(), 1));
    if (Name.isEmpty() || File.Find<TIntegerBlock>(Name) || File.Find<TDoubleBlock>(Name))
        return {};
    qint64 Count = (1 + Random() % 10) * (1 + Random() % 10);
    if (const qint64 Other = File.Get(Random() % File.Count()).Count(); Random() % 2 && Other < 100000)
        Count = Other * OneOf(Random, {1, 1, 2, 3, 5, 6}) / OneOf(Random, {1, 1, 2, 3, 5});
    if (Random() % 3 == 0) {
        TDoubleBlock& Block = File.Add<TDoubleBlock>(Name);
        while (Block.Count() < Count)
            Block.Add(Random() % 50 ? double(Random() % 1000) / 10 - 20 : Damaged(Random, 1.));
    } else {
        TIntegerBlock& Block = File.Add<TIntegerBlock>(Name);
        const int Largest = OneOf(Random, {2, 4, 100}), PerElement = OneOf(Random, {2, 3, 4, 6, 8});
        const bool HasGroups = Random() % 4 == 0; // -2, then the nodes of two elements
        while (Block.Count() < Count)
            Block.Add(HasGroups && Block.Count() % (2 * PerElement + 1) == 0 ? -2
                      : Random() % 200 ? std::int32_t(Random() % Largest)
                                       : Damaged(Random, 5));
    }
    return QString(" %1 added with %2 values").arg(Name).arg(Count);
}

} // namespace

QString DamageBlockFile(const QString& FileName, const QStringList& NewBlocks, TRandom& Random)
{
    TBinaryFile File(FileName);
    QString What;
    if (Random() % 34 < 18)
        What = DamageOneBlock(File, Random);
    else
        for (int Left = 1 + Random() % 8; Left > 0; --Left)
            What += AddBlock(File, NewBlocks, Random);
    File.Save();
    return What;
}

// --- Compound files

namespace {

void ListStreams(const TCompoundFile& File, const QString& Storage, QStringList& Paths)
{
    for (const QString& Name : File.Elements(Storage))
        if (const QString Path = Storage + '/' + Name; File.HasStorage(Path))
            ListStreams(File, Path, Paths);
        else
            Paths += Path;
}

} // namespace

QString DamageCompoundFile(const QString& FileName, TRandom& Random)
{
    QStringList Paths;
    ListStreams(TCompoundFile(FileName), {}, Paths);
    const QString Path = Paths[Random() % Paths.size()];
    QByteArray Bytes = *TCompoundFile(FileName).ReadStream(Path);
    const int Kind = Random() % 4;
    const qsizetype At = Random() % 2 || Bytes.isEmpty() ? 0 : Random() % Bytes.size();
    if (Kind == 0) {
        Bytes.truncate(At);
    } else if (Kind == 1) {
        std::generate(Bytes.begin() + At, Bytes.end(), [&] { return char(Random()); });
    } else {
        Bytes = Bytes.leftJustified(At + 8, '\0');
        if (Kind == 2)
            qToLittleEndian(Damaged(Random, 5), Bytes.data() + At);
        else
            qToLittleEndian(Damaged(Random, 1e-9), Bytes.data() + At);
    }
    WriteCompoundStream(FileName, Path, Bytes);
    return QString("%1 %2 at %3")
        .arg(Path, std::array{"cut off", "noise", "bad integer", "bad double"}[Kind])
        .arg(At);
}
