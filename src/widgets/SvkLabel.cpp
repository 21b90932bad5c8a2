#include "widgets/SvkLabel.h"

#include "core/text/MarkupText.h"

#include <QPainter>

TSvkLabel::TSvkLabel(const QString& Caption, QWidget* Parent) : QWidget(Parent)
{
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Preferred);
    SetCaption(Caption);
}

void TSvkLabel::SetCaption(const QString& Caption)
{
    FCaption = Caption;
    setAccessibleName(MarkupToPlainText(Caption));
    updateGeometry();
    update();
}

void TSvkLabel::SetAlignment(Qt::Alignment Alignment)
{
    FAlignment = Alignment;
    update();
}

QSize TSvkLabel::sizeHint() const
{
    ensurePolished();
    // As high as any caption in this font, so that labels side by side stand on one line.
    return {MarkupTextSize(FCaption, font()).width() + 2,
            MarkupTextSize(QStringLiteral("W^g#_g#"), font()).height()};
}

void TSvkLabel::paintEvent(QPaintEvent*)
{
    QPainter Painter(this);
    Painter.setPen(palette().color(foregroundRole()));
    DrawMarkupTextInRect(Painter, rect(), FCaption, FAlignment);
}
