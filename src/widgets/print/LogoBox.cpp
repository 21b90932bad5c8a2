/*
 * Draws the company logo and lets the user replace it by mouse, Space or context menu. The label's
 * pixmap is the only copy of the logo, and ShowLogo is the one place here that sets it. ChooseLogo
 * also sets FIsChosen, which tells SaveChoice that there is something to write to the logo file.
 */
#include "widgets/print/LogoBox.h"

#include "core/text/Translate.h"
#include "printing/Logos.h"
#include "widgets/MessageBoxes.h"

#include <QDir>
#include <QFileDialog>
#include <QKeyEvent>
#include <QPainter>
#include <QStyle>

TLogoBox::TLogoBox(QWidget* Parent) : QLabel(Parent)
{
    setCursor(Qt::PointingHandCursor);
    setFocusPolicy(Qt::TabFocus);
    setContextMenuPolicy(Qt::ActionsContextMenu);
    addAction(FCommands.Add(
        {.Name = "mnuOpenLogo", .Text = TranslateText("&Open..."), .Run = [this] { OpenLogo(); }}));
    addAction(FCommands.Add({.Name = "mnuDefaultLogo", .Text = TranslateText("&Default"), .Run = [this] {
                                 ChooseLogo(SvkLogo());
                             }}));
}

void TLogoBox::ShowLogo(const QImage& Logo)
{
    // The pixmap is set before the signal, because a receiver may read it back. A null image
    // leaves a null pixmap, which paintEvent shows as the cross.
    setPixmap(QPixmap::fromImage(Logo));
    Q_EMIT LogoChanged();
}

void TLogoBox::ChooseLogo(const QImage& Logo)
{
    FIsChosen = true;
    ShowLogo(Logo);
}

bool TLogoBox::SaveChoice()
{
    // The exchange clears the mark before writing, so a second call returns true without writing
    // until ChooseLogo is called again. After a failure the former logo is shown with ShowLogo,
    // which does not set the mark.
    if (!std::exchange(FIsChosen, false) || WriteCompanyLogo(Logo()))
        return true;
    const QString File = GetCompanyBitmapFileName();
    ShowErrorMessage(
        TranslateFormat("The logo could not be saved as \"%s\".", QDir::toNativeSeparators(File)),
        TranslateText("Error"));
    ShowLogo(ReadLogo(File));
    return false;
}

void TLogoBox::OpenLogo()
{
    // Qt expects spaces between the patterns of one filter and ";;" between filters, so
    // "*.png;*.jpg" has to become "*.png *.jpg".
    const QStringList Filters{TranslateText("All (*.png;*.jpg;*.jpeg;*.bmp)").replace(';', ' '),
                              TranslateText("Portable Network Graphics (*.png)"),
                              TranslateText("JPEG Image File (*.jpg)"),
                              TranslateText("JPEG Image File (*.jpeg)"), TranslateText("Bitmaps (*.bmp)")};
    const QString FileName =
        QFileDialog::getOpenFileName(this, TranslateText("Company logo"), {}, Filters.join(";;"));
    if (FileName.isEmpty())
        return;
    if (const QImage Logo = ReadLogo(FileName); !Logo.isNull())
        ChooseLogo(Logo);
    else
        ShowErrorMessage(TranslateFormat("Could not read %s", QDir::toNativeSeparators(FileName)),
                         TranslateText("Error"));
}

void TLogoBox::keyPressEvent(QKeyEvent* Event)
{
    Event->key() == Qt::Key_Space ? OpenLogo() : QLabel::keyPressEvent(Event);
}

void TLogoBox::mouseReleaseEvent(QMouseEvent* Event)
{
    if (Event->button() == Qt::LeftButton && rect().contains(Event->pos()))
        OpenLogo();
}

void TLogoBox::paintEvent(QPaintEvent*)
{
    QPainter Painter(this);
    Painter.setRenderHint(QPainter::Antialiasing);
    // Half a pixel inwards puts the thin line on pixel centres, so antialiasing does not smear it:
    // a box 190 wide gets its sides at 0.5 and 189.5.
    const QRectF Border = QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5);
    Painter.setPen(hasFocus() ? palette().color(QPalette::Highlight) : QColor(0xC0C0C0));
    if (pixmap().isNull()) {
        const QRectF Cross = Border.adjusted(8, 8, -8, -8);
        Painter.drawLine(Cross.topLeft(), Cross.bottomRight());
        Painter.drawLine(Cross.bottomLeft(), Cross.topRight());
    } else {
        Painter.setOpacity(isEnabled() ? 1 : 0.3);
        Painter.fillRect(rect(), Qt::white); // as on paper
        // Scaled in device pixels to stay sharp: a box of 190 x 76 leaves 182 x 68, which is 364 x
        // 136 at a ratio of 2. Setting the ratio afterwards brings it back to its logical size.
        QPixmap Fitted = pixmap().scaled((size() - QSize(8, 8)) * devicePixelRatio(), Qt::KeepAspectRatio,
                                         Qt::SmoothTransformation);
        Fitted.setDevicePixelRatio(devicePixelRatio());
        style()->drawItemPixmap(&Painter, rect(), Qt::AlignCenter, Fitted);
    }
    Painter.drawRect(Border);
}
