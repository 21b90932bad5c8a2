/*
 * Supplies the logos of printed pages, painted on white. The built-in ones are rendered from
 * resources at first use and kept; the user's own is read from and written to a bitmap file in the
 * user folder.
 */
#include "printing/Logos.h"

#include "platform/SaveFile.h"
#include "platform/UserFolders.h"

#include <QCoreApplication>
#include <QDir>
#include <QImageReader>
#include <QPainter>

// Links the resources of this static library. Must stand outside of namespaces.
static void InitLogos()
{
    Q_INIT_RESOURCE(Logos);
}

namespace {

// The widest logo, 6.5 cm, has 1535 pixels at 600 dpi.
constexpr int MaxLogoSize = 2048;

// Bitmap files have no transparency, which would come out black.
QImage OnWhite(QImage Picture)
{
    if (Picture.isNull())
        return {};
    // With a ratio of 2, the picture would be drawn at half its width and height and leave the
    // rest of Result white.
    Picture.setDevicePixelRatio(1);
    QImage Result(Picture.size(), QImage::Format_RGB32);
    Result.fill(Qt::white);
    QPainter(&Result).drawImage(0, 0, Picture);
    return Result;
}

QImage ReadResource(const QString& Name, const QSize& Size)
{
    // The resources must be registered before the reader looks for the name.
    InitLogos();
    QImageReader Reader(":/logos/" + Name);
    // Set before reading, so that the vector drawing is rendered at this size instead of being
    // enlarged afterwards.
    Reader.setScaledSize(Size);
    return OnWhite(Reader.read());
}

} // namespace

const QImage& SvkLogo()
{
    static const QImage Logo = ReadResource("logo-name.svg", {800, 288});
    return Logo;
}

const QImage& SvkTableLogoL()
{
    return SvkLogo();
}

const QImage& SvkTableLogoR()
{
    static const QImage Logo = ReadResource("logo.svg", {192, 192});
    return Logo;
}

QString GetCompanyBitmapFileName()
{
    const QString Folder = UserFolder() + "/Output";
    return (QDir().mkpath(Folder) ? Folder : QCoreApplication::applicationDirPath()) + "/companylogo.bmp";
}

QImage ReadLogo(const QString& FileName)
{
    QImageReader Reader(FileName);
    Reader.setDecideFormatFromContent(true);
    Reader.setAutoTransform(true);
    // An unknown size is negative and passes unscaled. A picture of 10000 by 3 pixels would shrink
    // to 2048 by 0, hence the least size of 1.
    if (const QSize Size = Reader.size(); std::max(Size.width(), Size.height()) > MaxLogoSize)
        Reader.setScaledSize(Size.scaled(MaxLogoSize, MaxLogoSize, Qt::KeepAspectRatio).expandedTo({1, 1}));
    return OnWhite(Reader.read());
}

bool WriteCompanyLogo(const QImage& Logo)
{
    TSaveFile File(GetCompanyBitmapFileName());
    // The old file is replaced only after opening, encoding and flushing have all succeeded.
    return File.open(QIODevice::WriteOnly) && OnWhite(Logo).save(&File, "BMP") && File.flush() &&
           CommitFile(File);
}
