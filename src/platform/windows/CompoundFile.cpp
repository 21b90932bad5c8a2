#include "platform/CompoundFile.h"

#include <QStringDecoder>
#include <QtEndian>

#include <algorithm>
#include <utility>
#include <vector>

// Windows has a reader of its own, but in Wine that searches some damaged files for ever.

namespace {
quint32 NumberAt(QByteArrayView Bytes, qsizetype Offset)
{
    return qFromLittleEndian<quint32>(Bytes.sliced(Offset, 4).data());
}

// Bytes in pieces of one size. Behind each piece of a stream comes the one that Next has at its number.
struct TSectors
{
    QByteArray Bytes;
    qsizetype SectorSize = 0;
    QByteArray Next;

    // Empty if there is no such sector.
    QByteArrayView At(quint32 Sector) const
    {
        const qsizetype Start = Sector * SectorSize;
        return Start < Bytes.size()
                   ? QByteArrayView(Bytes).sliced(Start).first(std::min(SectorSize, Bytes.size() - Start))
                   : QByteArrayView();
    }
    // Shorter than Size if the stream ends before, or its sectors are damaged.
    QByteArray Read(quint32 First, qsizetype Size) const
    {
        Size = std::min(Size, Bytes.size()); // damaged sectors may lead in a circle
        QByteArray Result;
        for (quint32 Sector = First; Result.size() < Size && !At(Sector).isEmpty();) {
            Result += At(Sector);
            if (4 * qsizetype(Sector) + 4 > Next.size())
                break;
            Sector = NumberAt(Next, 4 * qsizetype(Sector));
        }
        Result.truncate(Size);
        return Result;
    }
};

struct TElement
{
    QString Name;
    bool IsStorage = false;
    quint32 FirstSector = 0, Size = 0;
    std::vector<quint32> Children;
};
} // namespace

struct TCompoundFile::TData
{
    // Returns whether there is a root.
    bool Open(const QByteArray& File)
    {
        constexpr qsizetype HeadSize = 512;
        if (File.size() < HeadSize || File[30] < 7 || File[30] > 16 || File[32] < 0 || File[32] > File[30])
            return false;
        Large.SectorSize = qsizetype(1) << File[30];
        Small.SectorSize = qsizetype(1) << File[32];
        Large.Bytes = File.sliced(std::min(Large.SectorSize, File.size()));
        ReadOrder(File.first(HeadSize));
        ReadElements(Large.Read(NumberAt(File, 48), File.size()));
        if (Elements.empty() || !Elements[0].IsStorage)
            return false;
        LeastLargeSize = NumberAt(File, 56);
        Small.Next = Large.Read(NumberAt(File, 60), File.size());
        Small.Bytes = Large.Read(Elements[0].FirstSector, Elements[0].Size);
        return true;
    }

    const TElement* Find(const QString& Path) const
    {
        const TElement* Element = &Elements[0];
        for (const QString& Name : Path.split('/', Qt::SkipEmptyParts)) {
            const auto Found = std::ranges::find_if(Element->Children, [&](quint32 Child) {
                return Elements[Child].Name.compare(Name, Qt::CaseInsensitive) == 0;
            });
            if (Found == Element->Children.end())
                return nullptr;
            Element = &Elements[*Found];
        }
        return Element;
    }

    TSectors Large, Small;
    quint32 LeastLargeSize = 0;     // smaller streams are in small sectors
    std::vector<TElement> Elements; // the root comes first

private:
    // The order of the sectors is in sectors that the head lists, and further ones if there are many.
    void ReadOrder(const QByteArray& Head)
    {
        const qsizetype Size = 4 * (Large.Bytes.size() / Large.SectorSize + 1);
        QByteArray Places = Head.sliced(76);
        for (quint32 More = NumberAt(Head, 68); Places.size() < Size;) {
            const QByteArrayView Part = Large.At(More);
            if (Part.size() < Large.SectorSize)
                break;
            Places += Part.chopped(4);
            More = NumberAt(Part, Part.size() - 4);
        }
        for (qsizetype Place = 0; Place < Places.size() && Large.Next.size() < Size; Place += 4)
            Large.Next += Large.At(NumberAt(Places, Place));
    }

    void ReadElements(QByteArrayView Directory)
    {
        constexpr qsizetype EntrySize = 128;
        enum TType : char { Storage = 1, Root = 5 };
        Elements.resize(std::size_t(Directory.size() / EntrySize));
        // Each has links to two others in its storage, and to one that it contains. Damaged ones may lead in
        // circles, so an element is found only once.
        std::vector<bool> IsFound(Elements.size());
        std::vector<std::pair<quint32, quint32>> Links = {{0, 0}}; // from a storage to an element
        while (!Links.empty()) {
            const auto [Parent, Index] = Links.back();
            Links.pop_back();
            if (Index >= Elements.size() || IsFound[Index])
                continue;
            IsFound[Index] = true;
            const QByteArrayView Entry = Directory.sliced(Index * EntrySize, EntrySize);
            TElement& Element = Elements[Index];
            const int NameSize = std::clamp<int>(qFromLittleEndian<quint16>(Entry.data() + 64), 2, 64);
            Element.Name = QStringDecoder(QStringDecoder::Utf16LE)(Entry.first(NameSize - 2));
            Element.IsStorage = Entry[66] == Storage || Entry[66] == Root;
            Element.FirstSector = NumberAt(Entry, 116);
            Element.Size = NumberAt(Entry, 120);
            if (Index != Parent) {
                Elements[Parent].Children.push_back(Index);
                Links.emplace_back(Parent, NumberAt(Entry, 68));
                Links.emplace_back(Parent, NumberAt(Entry, 72));
            }
            if (Element.IsStorage)
                Links.emplace_back(Index, NumberAt(Entry, 76));
        }
    }
};

TCompoundFile::TCompoundFile(const QString& FileName) : FData(std::make_unique<TData>())
{
    if (!FData->Open(ReadWhole(FileName)))
        ThrowNoCompoundFile(FileName);
}

TCompoundFile::~TCompoundFile() = default;

bool TCompoundFile::HasStorage(const QString& Path) const
{
    const TElement* Element = FData->Find(Path);
    return Element && Element->IsStorage;
}

QStringList TCompoundFile::Elements(const QString& Path) const
{
    QStringList Names;
    if (const TElement* Storage = FData->Find(Path))
        for (const quint32 Child : Storage->Children)
            Names += FData->Elements[Child].Name;
    // As in the file, where they are a tree.
    std::ranges::sort(Names, [](const QString& A, const QString& B) {
        return A.size() != B.size() ? A.size() < B.size() : A.compare(B, Qt::CaseInsensitive) < 0;
    });
    return Names;
}

std::optional<QByteArray> TCompoundFile::ReadStream(const QString& Path) const
{
    const TElement* Stream = FData->Find(Path);
    if (!Stream || Stream->IsStorage)
        return std::nullopt;
    const TSectors& Sectors = Stream->Size < FData->LeastLargeSize ? FData->Small : FData->Large;
    if (QByteArray Bytes = Sectors.Read(Stream->FirstSector, Stream->Size); Bytes.size() == Stream->Size)
        return Bytes;
    return std::nullopt;
}
