/*
 * Renders SVG pictures from the program's resources. The text of the file is read once, its
 * "currentColor" is replaced by a real colour, and Qt's image reader draws it at the wanted size.
 * An icon keeps the text and draws it anew for each request; a picture is drawn once, in black.
 */
#include "widgets/Pictures.h"

#include <QBuffer>
#include <QFile>
#include <QGuiApplication>
#include <QIconEngine>
#include <QImageReader>
#include <QPainter>
#include <QPalette>

namespace {

// An unknown name gives no bytes, and Draw then returns a null image.
QByteArray ReadPicture(const QString& Name)
{
    QFile File(":/pictures/" + Name + ".svg");
    return File.open(QFile::ReadOnly) ? File.readAll() : QByteArray();
}

QImage Draw(QByteArray Svg, const QSize& Size, const QColor& Color)
{
    Svg.replace("currentColor", Color.name().toLatin1());
    QBuffer Buffer(&Svg);
    QImageReader Reader(&Buffer, "svg");
    // Set before reading, so the shapes are drawn at this size instead of a finished bitmap being
    // stretched.
    Reader.setScaledSize(Size);
    return Reader.read();
}

class TIconEngine : public QIconEngine
{
public:
    explicit TIconEngine(QByteArray Svg) : FSvg(std::move(Svg)) {}

    QIconEngine* clone() const override { return new TIconEngine(*this); }
    void paint(QPainter* Painter, const QRect& Rect, QIcon::Mode Mode, QIcon::State State) override
    {
        // A place of 16 x 16 at a ratio of 1.5 gets a pixmap of 24 x 24, which stays sharp.
        const double Ratio = Painter->device()->devicePixelRatio();
        Painter->drawPixmap(Rect, pixmap(Rect.size() * Ratio, Mode, State));
    }
    QPixmap pixmap(const QSize& Size, QIcon::Mode Mode, QIcon::State) override
    {
        const auto Group = Mode == QIcon::Disabled ? QPalette::Disabled : QPalette::Active;
        // Read at each call, so an icon takes the new colour when it is next painted after a
        // palette change.
        const QPalette Palette = QGuiApplication::palette();
        QImage Image = Draw(FSvg, Size, Palette.color(Group, QPalette::ButtonText));
        if (Mode == QIcon::Disabled) { // coloured parts fade as well
            QPainter Painter(&Image);
            // This mode keeps the picture's colours and multiplies their opacity by that of the
            // fill, 110 / 255 or about 43 %. The black itself does not show.
            Painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
            Painter.fillRect(Image.rect(), QColor(0, 0, 0, 110));
        }
        return QPixmap::fromImage(Image);
    }

private:
    QByteArray FSvg;
};

} // namespace

QIcon SvkIcon(const QString& Name)
{
    return QIcon(new TIconEngine(ReadPicture(Name)));
}

QPixmap SvkPicture(const QString& Name, const QSize& Size, double PixelRatio)
{
    QPixmap Picture = QPixmap::fromImage(Draw(ReadPicture(Name), Size * PixelRatio, Qt::black));
    Picture.setDevicePixelRatio(PixelRatio);
    return Picture;
}
