#include "platform/CompoundFile.h"

#include "platform/windows/Storage.h"

namespace {
constexpr DWORD Reading = STGM_READ | STGM_SHARE_EXCLUSIVE; // the only way to share that elements allow

const wchar_t* WideText(const QString& Text)
{
    return reinterpret_cast<const wchar_t*>(Text.utf16());
}
} // namespace

struct TCompoundFile::TData
{
    // Null when there is no such storage.
    TComPointer<IStorage> Storage(const QString& Path) const
    {
        Root->AddRef();
        TComPointer<IStorage> Storage(Root.get());
        for (const QString& Name : Path.split('/', Qt::SkipEmptyParts)) {
            IStorage* Child = nullptr;
            if (FAILED(Storage->OpenStorage(WideText(Name), nullptr, Reading, nullptr, 0, &Child)))
                return nullptr;
            Storage.reset(Child);
        }
        return Storage;
    }

    qint64 Size = 0;
    TComPointer<ILockBytes> Memory;
    TComPointer<IStorage> Root;
};

TCompoundFile::TCompoundFile(const QString& FileName) : FData(std::make_unique<TData>())
{
    const QByteArray Bytes = ReadWhole(FileName);
    FData->Size = Bytes.size();
    FData->Memory = NewMemory();
    ULONG Written = 0;
    IStorage* Root = nullptr;
    if (FAILED(FData->Memory->WriteAt({}, Bytes.constData(), ULONG(Bytes.size()), &Written)) ||
        FAILED(StgOpenStorageOnILockBytes(FData->Memory.get(), nullptr, Reading, nullptr, 0, &Root)))
        ThrowNoCompoundFile(FileName);
    FData->Root.reset(Root);
}

TCompoundFile::~TCompoundFile() = default;

bool TCompoundFile::HasStorage(const QString& Path) const
{
    return FData->Storage(Path) != nullptr;
}

QStringList TCompoundFile::Elements(const QString& Path) const
{
    QStringList Names;
    IEnumSTATSTG* Found = nullptr;
    const TComPointer<IStorage> Storage = FData->Storage(Path);
    if (!Storage || FAILED(Storage->EnumElements(0, nullptr, 0, &Found)))
        return Names;
    const TComPointer<IEnumSTATSTG> Elements(Found);
    for (STATSTG Element; Elements->Next(1, &Element, nullptr) == S_OK;) {
        Names += QString::fromWCharArray(Element.pwcsName);
        CoTaskMemFree(Element.pwcsName);
    }
    return Names;
}

std::optional<QByteArray> TCompoundFile::ReadStream(const QString& Path) const
{
    const qsizetype Slash = Path.lastIndexOf('/');
    const TComPointer<IStorage> Storage = FData->Storage(Path.left(std::max<qsizetype>(Slash, 0)));
    IStream* Found = nullptr;
    if (!Storage || FAILED(Storage->OpenStream(WideText(Path.mid(Slash + 1)), nullptr, Reading, 0, &Found)))
        return std::nullopt;
    const TComPointer<IStream> Stream(Found);
    STATSTG Facts;
    if (FAILED(Stream->Stat(&Facts, STATFLAG_NONAME)) ||
        Facts.cbSize.QuadPart > quint64(FData->Size)) // no stream is larger than its file
        return std::nullopt;
    QByteArray Bytes(qsizetype(Facts.cbSize.QuadPart), Qt::Uninitialized);
    ULONG Count = 0;
    if (FAILED(Stream->Read(Bytes.data(), ULONG(Bytes.size()), &Count)) || Count != Bytes.size())
        return std::nullopt;
    return Bytes;
}
