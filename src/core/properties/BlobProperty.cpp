#include "core/properties/BlobProperty.h"

#include "core/Picture.h"
#include "core/objects/CoreErrors.h"

#include <QBuffer>
#include <QtEndian>

namespace {
// By the number that files have for them.
constexpr std::array<const char*, 4> Formats = {"BMP", nullptr, "JPG", "PNG"};
constexpr qint32 MetafileFormat = 1, PngFormat = 3;
constexpr qsizetype FormatSize = sizeof(qint32);
} // namespace

void TIPImage::SetImage(const QImage& Image)
{
    QByteArray Data;
    if (!Image.isNull()) {
        Data.resize(FormatSize);
        qToLittleEndian(PngFormat, Data.data());
        QBuffer Buffer(&Data);
        Buffer.open(QIODevice::Append);
        if (!Image.save(&Buffer, Formats[PngFormat]))
            throw EObjectModel("The picture cannot be stored.");
    }
    SetValue(Data);
}

QImage TIPImage::GetImage() const
{
    const QByteArray Data = Value();
    if (Data.isEmpty())
        return {};
    const qint32 Format = Data.size() < FormatSize ? -1 : qFromLittleEndian<qint32>(Data.data());
    if (Format == MetafileFormat)
        return ReadPicture(Data.sliced(FormatSize));
    QImage Result;
    if (Format < 0 || Format >= qint32(Formats.size()) ||
        !Result.loadFromData(Data.sliced(FormatSize), Formats[Format]))
        throw EObjectModel("Image data cannot be converted to a graphic. The binary data is invalid.");
    return Result;
}
