#include "platform/CompoundFile.h"

#include "platform/RandomAccessFile.h"

#include <QIODevice>
#include <QStringDecoder>
#include <QtEndian>

void TCompoundFile::ThrowNoCompoundFile(const QString& FileName)
{
    throw ECompoundFile(FileName + ": no compound file");
}

// Into memory of its own: the system ends a program that reads a mapped file when another one has cut that
// short, or when its drive has gone.
QByteArray TCompoundFile::ReadWhole(const QString& FileName)
{
    constexpr qint64 LargestFile = qint64(1) << 31; // of those with the usual sectors
    const QByteArray Signature = QByteArray::fromHex("D0CF11E0A1B11AE1");
    try {
        const TRandomAccessFile File(FileName);
        QByteArray Bytes(std::min(File.Size(), Signature.size()), Qt::Uninitialized);
        const auto Read = [&] {
            File.Read(0, std::as_writable_bytes(std::span(Bytes.data(), std::size_t(Bytes.size()))));
        };
        Read();
        if (Bytes != Signature || File.Size() > LargestFile)
            ThrowNoCompoundFile(FileName);
        Bytes.resize(File.Size());
        Read();
        File.Read(0, {}); // nobody has changed it meanwhile
        return Bytes;
    } catch (const EFileAccess& Error) {
        throw ECompoundFile(Error.Message());
    }
}

std::optional<TCompoundFile::TStream> TCompoundFile::ReadNewestStream(const QString& Path) const
{
    const QString Wide = QString(Path).insert(Path.lastIndexOf('/') + 1, "W_");
    if (auto Bytes = ReadStream(Wide))
        return TStream{std::move(*Bytes), true};
    if (auto Bytes = ReadStream(Path))
        return TStream{std::move(*Bytes), false};
    return std::nullopt;
}

QString ReadStreamString(QIODevice& Stream)
{
    const QByteArray Head = Stream.read(4);
    if (Head.size() < 4)
        return {};
    const qint64 Size = 2 * qint64(qFromLittleEndian<qint32>(Head.constData()));
    if (Size <= 0 || Size > Stream.size() - Stream.pos())
        return {};
    return QStringDecoder(QStringDecoder::Utf16LE)(Stream.read(Size));
}
