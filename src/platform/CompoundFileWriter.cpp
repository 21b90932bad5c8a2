/*
 * Changes one stream by rebuilding the whole container. The existing file is read into a tree of
 * TCompoundElement, the tree is changed in memory, and CompoundFileOf turns it into new contents,
 * which go out through a QSaveFile. The target keeps its old contents until the commit, so an
 * exception before that costs nothing. WriteStreamString makes the bytes of a string for such a
 * stream.
 */
#include "platform/CompoundFileWriter.h"

#include "platform/SaveFile.h"

#include <QFileInfo>
#include <QStringEncoder>
#include <QtEndian>

#include <algorithm>

namespace {
// Returns the end of Children if no name matches; both callers test for that.
auto Find(TCompoundElement& Storage, const QString& Name)
{
    return std::ranges::find_if(Storage.Children, [&](const TCompoundElement& Child) {
        return Child.Name.compare(Name, Qt::CaseInsensitive) == 0;
    });
}

void Remove(TCompoundElement& Storage, const QString& Name)
{
    if (const auto Found = Find(Storage, Name); Found != Storage.Children.end())
        Storage.Children.erase(Found);
}

// The root has an empty path, so the paths built here begin with a slash: "/BATCH", then
// "/BATCH/Phase 1".
void ReadElements(const TCompoundFile& File, const QString& Path, TCompoundElement& Storage)
{
    for (const QString& Name : File.Elements(Path)) {
        const QString ChildPath = Path + '/' + Name;
        // This reference outlasts the recursion, which appends to Child.Children and not to the
        // vector that holds Child.
        TCompoundElement& Child = Storage.Children.emplace_back();
        Child.Name = Name;
        Child.IsStorage = File.HasStorage(ChildPath);
        if (Child.IsStorage)
            ReadElements(File, ChildPath, Child);
        else if (const auto Bytes = File.ReadStream(ChildPath))
            Child.Bytes = *Bytes;
        else
            throw ECompoundFile(QString("The stream %1 is damaged").arg(ChildPath));
    }
}
} // namespace

void WriteCompoundStream(const QString& FileName, const QString& Path, const QByteArray& Bytes)
{
    TCompoundElement Root;
    if (QFileInfo::exists(FileName))
        ReadElements(TCompoundFile(FileName), {}, Root);

    TCompoundElement* Storage = &Root;
    QStringList Names = Path.split('/', Qt::SkipEmptyParts);
    // Path must contain at least one name. "BATCH/Phase 1" leaves "BATCH" in Names, the storages
    // to walk through.
    const QString StreamName = Names.takeLast();
    for (const QString& Name : std::as_const(Names)) {
        auto Found = Find(*Storage, Name);
        // Inserting may move the siblings, so Found is taken anew from insert.
        if (Found == Storage->Children.end())
            Found = Storage->Children.insert(Found, TCompoundElement{Name, true, {}, {}});
        if (!Found->IsStorage)
            throw ECompoundFile(QString("%1: %2 is no storage").arg(FileName, Name));
        // Stays valid because later steps change only the vectors below this element.
        Storage = &*Found;
    }
    Remove(*Storage, StreamName);
    if (StreamName.startsWith("W_", Qt::CaseInsensitive))
        Remove(*Storage, StreamName.mid(2));
    Storage->Children.push_back({StreamName, false, Bytes, {}});

    const QByteArray Contents = CompoundFileOf(Root);
    QSaveFile Target(FileName);
    if (!Target.open(QIODevice::WriteOnly) || !WriteAll(Target, Contents) || !CommitFile(Target))
        throw ECompoundFile(QString("%1: %2").arg(FileName, Target.errorString()));
}

void WriteStreamString(QIODevice& Stream, const QString& Text)
{
    // Counts UTF-16 units, not bytes: "Phase" is stored as 5, followed by 10 bytes.
    const qint32 Count = qToLittleEndian(qint32(Text.size()));
    Stream.write(reinterpret_cast<const char*>(&Count), sizeof Count);
    Stream.write(QStringEncoder(QStringEncoder::Utf16LE)(Text));
}
