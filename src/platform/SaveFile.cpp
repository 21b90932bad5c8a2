#include "platform/SaveFile.h"

#include "platform/FileVersion.h"
#include "platform/HeldFiles.h"
#include "platform/Links.h"
#include "platform/OpenedFile.h"

#include <QFileInfo>

namespace {

// Only classes derived from QIODevice can set the reason of a failure.
struct TReasonOf : QIODevice
{
    static void Set(QIODevice& Device, const QString& Reason)
    {
        (Device.*&TReasonOf::setErrorString)(Reason);
    }
};

bool Flush(QFileDevice& File, bool (*IsTaken)(int Handle))
{
    if (File.error() != QFileDevice::NoError || !File.flush()) {
        File.flush();
        return false;
    }
    if (IsTaken(File.handle()))
        return true;
    TReasonOf::Set(File, qt_error_string());
    return false;
}

// Names the file "video 2.avi" instead of "video.avi", or with the next number that is free. Returns an empty
// name if that is refused, too.
QString GiveNameBeside(const QSaveFile& File)
{
    const QFileInfo Target(BehindLinks(File.fileName())); // Qt writes beside that, perhaps on another drive
    const QString Suffix = Target.suffix().isEmpty() ? QString() : '.' + Target.suffix();
    for (int Number = 2;; ++Number) {
        const QString Name =
            Target.path() + '/' + Target.completeBaseName() + ' ' + QString::number(Number) + Suffix;
        if (RenameOpened(File.handle(), Name, TExisting::Stays))
            return Name;
        if (!QFileInfo::exists(Name))
            return {};
    }
}

} // namespace

bool WriteAll(QFileDevice& File, QByteArrayView Bytes)
{
    while (!Bytes.isEmpty()) {
        const qint64 Written = File.write(Bytes.data(), Bytes.size());
        if (Written <= 0) {
            File.flush();
            return false;
        }
        Bytes = Bytes.sliced(Written);
    }
    return true;
}

bool FlushToDisk(QFileDevice& File)
{
    return Flush(File, HasReachedDisk);
}

bool HasTaken(QFileDevice& File)
{
    return Flush(File, CanClose);
}

// Qt tries only once to replace the target, and then deletes what was written. It gives the file its name
// here, too, to no effect, or has the reason why it can't.
bool CommitFile(QSaveFile& File)
{
    if (!FlushToDisk(File))
        return false;
    RenameOpened(File.handle(), File.fileName(), TExisting::IsReplaced);
    if (File.commit())
        return true;
    if (IsHeld(File.fileName(), {})) // for Qt, access is denied
        TReasonOf::Set(File, qt_error_string());
    return false;
}

TCommitted CommitInPlaceOf(const TFileVersion& Former, QSaveFile& File)
{
    if (!FlushToDisk(File))
        return TCommitted::No;
    if (TFileVersion(QFileInfo(File.fileName())) != Former ||
        (Former.Size < 0 && !RenameOpened(File.handle(), File.fileName(), TExisting::Stays)))
        return TCommitted::WasReplaced;
    return CommitFile(File) ? TCommitted::Yes : TCommitted::No;
}

QString CommitUnderAnyName(QSaveFile& File)
{
    if (!FlushToDisk(File))
        return {};
    if (!RenameOpened(File.handle(), File.fileName(), TExisting::IsReplaced))
        if (const QString Other = GiveNameBeside(File); !Other.isEmpty()) {
            File.cancelWriting(); // Qt closes it, and finds nothing to delete under its former name
            std::ignore = File.commit();
            return Other;
        }
    return CommitFile(File) ? File.fileName() : QString();
}

qint64 TSaveFile::writeData(const char* Data, qint64 Size)
{
    for (qint64 Written = 0, Piece = 0; Written < Size; Written += Piece) {
        Piece = QSaveFile::writeData(Data + Written, Size - Written);
        if (Piece <= 0) {
            flush();
            return -1;
        }
    }
    return Size;
}

bool MoveFileTo(const QString& Source, const QString& Destination)
{
    return RenameFile(Source, Destination, TExisting::IsReplaced) ||
           (CopyFileTo(Source, Destination, false) && RemoveFile(Source));
}
