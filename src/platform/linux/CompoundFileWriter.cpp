#include "platform/CompoundFileWriter.h"

#include "platform/SaveFile.h"

#include <QFileInfo>
#include <QStringEncoder>
#include <QtEndian>

#include <gsf/gsf.h>

#include <algorithm>
#include <vector>

namespace {
// A storage with what is in it, or a stream.
struct TElement
{
    QString Name;
    bool IsStorage = true;
    QByteArray Bytes;
    std::vector<TElement> Children;

    auto Find(const QString& ChildName)
    {
        return std::ranges::find_if(Children, [&](const TElement& Child) {
            return Child.Name.compare(ChildName, Qt::CaseInsensitive) == 0;
        });
    }
    void Remove(const QString& ChildName)
    {
        if (const auto Found = Find(ChildName); Found != Children.end())
            Children.erase(Found);
    }
};

void ReadElements(const TCompoundFile& File, const QString& Path, TElement& Storage)
{
    for (const QString& Name : File.Elements(Path)) {
        const QString ChildPath = Path + '/' + Name;
        TElement& Child = Storage.Children.emplace_back(TElement{Name, File.HasStorage(ChildPath), {}, {}});
        if (Child.IsStorage)
            ReadElements(File, ChildPath, Child);
        else if (const auto Bytes = File.ReadStream(ChildPath))
            Child.Bytes = *Bytes;
        else
            throw ECompoundFile(QString("The stream %1 is damaged").arg(ChildPath));
    }
}

void WriteElements(GsfOutfile* Target, const TElement& Storage)
{
    for (const TElement& Child : Storage.Children) {
        GsfOutput* Output = gsf_outfile_new_child(Target, Child.Name.toUtf8().constData(), Child.IsStorage);
        if (Child.IsStorage)
            WriteElements(GSF_OUTFILE(Output), Child);
        else
            gsf_output_write(Output, Child.Bytes.size(),
                             reinterpret_cast<const guint8*>(Child.Bytes.constData()));
        gsf_output_close(Output);
        g_object_unref(Output);
    }
}
} // namespace

void WriteCompoundStream(const QString& FileName, const QString& Path, const QByteArray& Bytes)
{
    TElement Root;
    if (QFileInfo::exists(FileName))
        ReadElements(TCompoundFile(FileName), {}, Root);

    TElement* Storage = &Root;
    QStringList Names = Path.split('/', Qt::SkipEmptyParts);
    const QString StreamName = Names.takeLast();
    for (const QString& Name : std::as_const(Names)) {
        auto Found = Storage->Find(Name);
        if (Found == Storage->Children.end())
            Found = Storage->Children.insert(Found, TElement{Name, true, {}, {}});
        if (!Found->IsStorage)
            throw ECompoundFile(QString("%1: %2 is no storage").arg(FileName, Name));
        Storage = &*Found;
    }
    Storage->Remove(StreamName);
    if (StreamName.startsWith("W_", Qt::CaseInsensitive))
        Storage->Remove(StreamName.mid(2));
    Storage->Children.push_back({StreamName, false, Bytes, {}});

    gsf_init();
    GsfOutput* Memory = gsf_output_memory_new();
    GsfOutfile* File = gsf_outfile_msole_new(Memory);
    WriteElements(File, Root);
    gsf_output_close(GSF_OUTPUT(File));
    QSaveFile Target(FileName);
    const qint64 Size = gsf_output_size(Memory);
    const auto* Contents =
        reinterpret_cast<const char*>(gsf_output_memory_get_bytes(GSF_OUTPUT_MEMORY(Memory)));
    const bool IsDone =
        Target.open(QIODevice::WriteOnly) && Target.write(Contents, Size) == Size && CommitFile(Target);
    g_object_unref(File);
    g_object_unref(Memory);
    if (!IsDone)
        throw ECompoundFile(QString("%1: %2").arg(FileName, Target.errorString()));
}

void WriteStreamString(QIODevice& Stream, const QString& Text)
{
    const qint32 Count = qToLittleEndian(qint32(Text.size()));
    Stream.write(reinterpret_cast<const char*>(&Count), sizeof Count);
    Stream.write(QStringEncoder(QStringEncoder::Utf16LE)(Text));
}
