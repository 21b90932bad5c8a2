/*
 * Builds an OLE compound file in memory and returns its bytes. CompoundFileOf creates the root
 * storage on a block of global memory, WriteElements copies the tree of elements into it depth
 * first, and the block is then read back. Check turns a failed result into an ECompoundFile, and
 * the smart pointers release the interfaces on that path too.
 */
#include "platform/CompoundFileWriter.h"

#include <memory>

#include <objbase.h>

namespace {
struct TRelease
{
    void operator()(IUnknown* Object) const { Object->Release(); }
};
template <class T> using TComPointer = std::unique_ptr<T, TRelease>;

void Check(HRESULT Result)
{
    if (FAILED(Result))
        throw ECompoundFile(qt_error_string(Result));
}

void WriteElements(IStorage& Target, const TCompoundElement& Storage)
{
    constexpr DWORD Writing = STGM_CREATE | STGM_READWRITE | STGM_SHARE_EXCLUSIVE;
    for (const TCompoundElement& Child : Storage.Children) {
        const auto* Name = reinterpret_cast<const wchar_t*>(Child.Name.utf16());
        if (Child.IsStorage) {
            IStorage* Created = nullptr;
            Check(Target.CreateStorage(Name, Writing, 0, 0, &Created));
            // The temporary pointer lives until the end of the statement: the storage stays open
            // while its children are written and is released before the next sibling.
            WriteElements(*TComPointer<IStorage>(Created), Child);
        } else {
            IStream* Created = nullptr;
            Check(Target.CreateStream(Name, Writing, 0, 0, &Created));
            Check(TComPointer<IStream>(Created)->Write(Child.Bytes.constData(), ULONG(Child.Bytes.size()),
                                                       nullptr));
        }
    }
}
} // namespace

QByteArray CompoundFileOf(const TCompoundElement& Root)
{
    ILockBytes* Allocated = nullptr;
    Check(CreateILockBytesOnHGlobal(nullptr, true, &Allocated));
    const TComPointer<ILockBytes> Memory(Allocated);
    {
        IStorage* Created = nullptr;
        Check(StgCreateDocfileOnILockBytes(Memory.get(), STGM_CREATE | STGM_READWRITE | STGM_SHARE_EXCLUSIVE,
                                           0, &Created));
        const TComPointer<IStorage> File(Created);
        WriteElements(*File, Root);
        Check(File->Commit(STGC_DEFAULT));
    }
    STATSTG Facts;
    Check(Memory->Stat(&Facts, STATFLAG_NONAME));
    QByteArray Contents(qsizetype(Facts.cbSize.QuadPart), Qt::Uninitialized);
    ULONG Count = 0;
    Check(Memory->ReadAt({}, Contents.data(), ULONG(Contents.size()), &Count));
    // ReadAt may deliver fewer bytes than asked for, and the rest of the array is uninitialized.
    Contents.truncate(Count);
    return Contents;
}
