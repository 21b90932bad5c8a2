/*
 * Reads the storages and streams of a compound file through libgsf. The constructor loads the
 * whole file into memory and opens its root. The other methods then walk from the root along a
 * path separated by "/", ignoring case. Each element found is a counted reference that TInput
 * gives back.
 */
#include "platform/CompoundFile.h"

#include <gsf/gsf.h>

namespace {
struct TUnref
{
    void operator()(void* Object) const { g_object_unref(Object); }
};
using TInput = std::unique_ptr<GsfInput, TUnref>;

// Null when there is no such element.
TInput Child(GsfInput* Storage, const QString& Name)
{
    if (!GSF_IS_INFILE(Storage))
        return nullptr;
    GsfInfile* Folder = GSF_INFILE(Storage);
    const int Count = gsf_infile_num_children(Folder);
    for (int Index = 0; Index < Count; ++Index)
        if (Name.compare(QString::fromUtf8(gsf_infile_name_by_index(Folder, Index)), Qt::CaseInsensitive) ==
            0)
            return TInput(gsf_infile_child_by_index(Folder, Index));
    return nullptr;
}

bool PrepareLibrary()
{
    gsf_init();
    // A damaged file is reported to the user, not on the terminal.
    const auto Ignore = [](const char*, GLogLevelFlags, const char*, void*) {};
    g_log_set_handler("libgsf:msole", G_LOG_LEVEL_MASK, Ignore, nullptr);
    return true;
}
} // namespace

struct TCompoundFile::TData
{
    TInput Find(const QString& Path) const
    {
        // A reference of its own, because TInput releases what it holds and Root must stay. An
        // empty path gives the root itself.
        TInput Element(GSF_INPUT(g_object_ref(Root.get())));
        // For "A/B", Element becomes A and then its child B. Once a name is missing, it stays null
        // to the end.
        for (const QString& Name : Path.split('/', Qt::SkipEmptyParts))
            if (Element)
                Element = Child(Element.get(), Name);
        return Element;
    }

    // Must outlive Root, which reads from these bytes without a copy. Members are destroyed in
    // reverse order, so this one stays above it.
    QByteArray Bytes;
    TInput Root;
};

TCompoundFile::TCompoundFile(const QString& FileName) : FData(std::make_unique<TData>())
{
    // A static is initialized once, even if several threads open their first file together.
    static const bool IsReady = PrepareLibrary();
    Q_UNUSED(IsReady);

    FData->Bytes = ReadWhole(FileName);
    const QByteArray& Bytes = FData->Bytes;
    const TInput Memory(
        gsf_input_memory_new(reinterpret_cast<const guint8*>(Bytes.constData()), Bytes.size(), false));
    FData->Root.reset(GSF_INPUT(gsf_infile_msole_new(Memory.get(), nullptr)));
    if (!FData->Root)
        ThrowNoCompoundFile(FileName);
}

TCompoundFile::~TCompoundFile() = default;

bool TCompoundFile::HasStorage(const QString& Path) const
{
    const TInput Element = FData->Find(Path);
    // The type alone doesn't tell: a stream in such a file can be an infile, too, but has a
    // negative count of children. An empty storage has 0.
    return Element && GSF_IS_INFILE(Element.get()) && gsf_infile_num_children(GSF_INFILE(Element.get())) >= 0;
}

QStringList TCompoundFile::Elements(const QString& Path) const
{
    QStringList Names;
    if (const TInput Element = FData->Find(Path); Element && GSF_IS_INFILE(Element.get()))
        for (int Index = 0; Index < gsf_infile_num_children(GSF_INFILE(Element.get())); ++Index)
            Names += QString::fromUtf8(gsf_infile_name_by_index(GSF_INFILE(Element.get()), Index));
    return Names;
}

std::optional<QByteArray> TCompoundFile::ReadStream(const QString& Path) const
{
    const TInput Element = FData->Find(Path);
    if (!Element || HasStorage(Path))
        return std::nullopt;
    const gsf_off_t Size = gsf_input_size(Element.get());
    // Checked before the buffer is allocated, as a damaged file may claim any size.
    if (Size < 0 || Size > FData->Bytes.size()) // no stream is larger than its file
        return std::nullopt;
    QByteArray Bytes(Size, Qt::Uninitialized);
    // An empty stream needs no read and gives empty bytes, unlike a missing one, which gives
    // nullopt.
    if (Size > 0 && !gsf_input_read(Element.get(), Size, reinterpret_cast<guint8*>(Bytes.data())))
        return std::nullopt;
    return Bytes;
}
