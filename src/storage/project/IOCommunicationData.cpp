/*
 * Converts a request between TIOCommunicationData and a little-endian record of fixed size.
 * FromRecord and ToRecord must handle the fields in the same order: a short header, two texts, an
 * optional view and the version. The leading type byte tells which view follows, if any. Read
 * errors collect in the stream's status, which FromRecord tests once at the end.
 */
#include "storage/project/IOCommunicationData.h"

#include <QDataStream>

#include <cmath>
#include <stdexcept>

namespace {
// These values are stored in the record's first byte, so they must not be renumbered.
enum TCommDataType : quint8 { cdNoView = 1, cdViewPort2D, cdCamera3D };

// In the order of the record.
std::array<double*, 6> Numbers(T2DViewPort& View)
{
    // Pointers into View, so that reading and writing share one order. They are valid only as long
    // as View is.
    return {&View.TopLeft.X,     &View.TopLeft.Y,     &View.TopLeft.Z,
            &View.BottomRight.X, &View.BottomRight.Y, &View.BottomRight.Z};
}
std::array<double*, 10> Numbers(T3DCamera& View)
{
    return {&View.CameraPos.X,    &View.CameraPos.Y,   &View.CameraPos.Z,    &View.LookAtPoint.X,
            &View.LookAtPoint.Y,  &View.LookAtPoint.Z, &View.ViewUpVector.X, &View.ViewUpVector.Y,
            &View.ViewUpVector.Z, &View.FieldOfView};
}

QString ReadText(QDataStream& Stream)
{
    qint32 Length = 0;
    Stream >> Length;
    // Length counts 16-bit characters, so 10 remaining bytes allow at most 5. Testing it first
    // keeps a damaged length from causing a huge allocation.
    if (Length < 0 || Length > Stream.device()->bytesAvailable() / 2) {
        Stream.setStatus(QDataStream::ReadCorruptData);
        return {};
    }
    QString Text(Length, Qt::Uninitialized);
    for (QChar& Char : Text)
        Stream >> Char;
    return Text;
}

void WriteText(QDataStream& Stream, const QString& Text)
{
    Stream << qint32(Text.size());
    for (const QChar Char : Text)
        Stream << Char;
}

template <typename T> std::optional<T> ReadView(QDataStream& Stream)
{
    T View;
    for (double* Number : Numbers(View)) {
        Stream >> *Number;
        // Infinity and NaN make the whole record invalid, not just the view.
        if (!std::isfinite(*Number))
            Stream.setStatus(QDataStream::ReadCorruptData);
    }
    return View;
}

// View is taken by value because Numbers needs an object it may modify. Without a view nothing is
// written, not even a placeholder.
template <typename T> void WriteView(QDataStream& Stream, std::optional<T> View)
{
    if (View)
        for (const double* Number : Numbers(*View))
            Stream << *Number;
}
} // namespace

std::optional<TIOCommunicationData> TIOCommunicationData::FromRecord(const QByteArray& Record)
{
    QDataStream Stream(Record);
    Stream.setByteOrder(QDataStream::LittleEndian);
    TIOCommunicationData Data;
    quint8 CommDataType = 0, Product = 0;
    qint32 Reserved = 0;
    // The stream takes each field's width from the member's type, so Step must stay as wide as the
    // 32 bits ToRecord writes. Reserved is read only to move past it.
    Stream >> CommDataType >> Data.CallType >> Product >> Data.Step >> Reserved;
    Data.ProjectName = ReadText(Stream);
    Data.InputName = ReadText(Stream);
    if (CommDataType == cdViewPort2D)
        Data.ViewPort2D = ReadView<T2DViewPort>(Stream);
    if (CommDataType == cdCamera3D)
        Data.Camera3D = ReadView<T3DCamera>(Stream);
    Stream >> Data.InputCompatibilityVersion;
    // Product is tested before the cast, which keeps the table lookup in
    // TCompatibilityChecker::Check within range. Bytes after the version are ignored, so the
    // padding does no harm.
    if (Stream.status() != QDataStream::Ok || Product >= ProjectTypeCount)
        return std::nullopt;
    Data.InputProductType = TProjectType(Product);
    return Data;
}

QByteArray TIOCommunicationData::ToRecord() const
{
    constexpr qint32 Reserved = 0x7FFFFFFF;
    // If both views are set, the 2D one wins, and the writing below must make the same choice.
    const TCommDataType CommDataType = ViewPort2D ? cdViewPort2D : Camera3D ? cdCamera3D : cdNoView;

    QByteArray Record;
    QDataStream Stream(&Record, QIODevice::WriteOnly);
    Stream.setByteOrder(QDataStream::LittleEndian);
    Stream << quint8(CommDataType) << CallType << quint8(InputProductType) << qint32(Step) << Reserved;
    WriteText(Stream, ProjectName);
    WriteText(Stream, InputName);
    WriteView(Stream, ViewPort2D);
    if (!ViewPort2D)
        WriteView(Stream, Camera3D);
    Stream << qint32(InputCompatibilityVersion);
    // Has to come before the resize, which would otherwise cut off the end of a long record, where
    // the version is.
    if (Record.size() > RecordSize)
        throw std::length_error("The names are too long for a request.");
    Record.resize(RecordSize, '\0');
    return Record;
}
