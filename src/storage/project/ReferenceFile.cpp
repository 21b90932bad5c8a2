/*
 * Converts a TReferenceFile to the text of its file and back. The text holds an optional version
 * line, then the project base or "*", then one deleted file per line. Read only fetches the bytes
 * for Parse, and Save writes what Text builds.
 */
#include "storage/project/ReferenceFile.h"

#include "core/text/TextCodecs.h"
#include "platform/ExclusiveFile.h"
#include "platform/HeldFiles.h"
#include "platform/SaveFile.h"
#include "platform/ShownPath.h"
#include "storage/project/ProjectTypes.h"

#include <QDir>

std::optional<QByteArray> TReferenceFile::Read(const QString& FileName, std::chrono::milliseconds Patience)
{
    QFile File(FileName);
    return OpenToRead(File, Patience) ? std::optional(File.read(TExclusiveFile::MaxSize)) : std::nullopt;
}

TReferenceFile TReferenceFile::Parse(const QByteArray& Text)
{
    TReferenceFile Note;
    QStringList Lines = DecodeUTF8WithFallback(Text).remove(QChar::ByteOrderMark).split('\n');
    Note.HasVersion = Lines.first().contains("[Version", Qt::CaseInsensitive);
    if (Note.HasVersion)
        Lines.removeFirst();
    for (QString& Line : Lines)
        Line = Line.trimmed();
    Note.ProjectBase = Lines.isEmpty() ? QString() : Lines.takeFirst();
    if (Note.ProjectBase.startsWith('*'))
        Note.ProjectBase.clear();
    Note.ProjectBase = QDir::cleanPath(Note.ProjectBase.replace('\\', '/')); // names are compared
    // Empty lines may go only after the base has been taken. Otherwise, with an empty base line,
    // the first deleted file would become the project.
    Lines.removeAll(QString());
    Note.Deleted = Lines;
    return Note;
}

QByteArray TReferenceFile::Text() const
{
    QStringList Lines = {ProjectBase.isEmpty() ? "*" : QDir::toNativeSeparators(ProjectBase)};
    if (HasVersion)
        Lines.prepend("[Version:1.0]");
    // The input program takes a text without this signature for one in the system's code page.
    return "\xEF\xBB\xBF" + (Lines + Deleted).join("\r\n").toUtf8() + "\r\n";
}

void TReferenceFile::Save(const QString& FileName) const
{
    QSaveFile File(FileName);
    // QSaveFile writes to a temporary file and replaces the old one at the commit, so a failure in
    // an earlier step leaves that untouched.
    if (!File.open(QIODevice::WriteOnly) || !WriteAll(File, Text()) || !CommitFile(File))
        throw EProjectDir(QString("%1: %2").arg(ShownPath(FileName), File.errorString()));
}
