#include "app/Splash.h"

#include "core/text/Translate.h"
#include "widgets/Pictures.h"

#include <QApplication>
#include <QClipboard>
#include <QDialogButtonBox>
#include <QLabel>
#include <QPainter>
#include <QPointer>
#include <QPushButton>
#include <QShortcut>
#include <QSplashScreen>
#include <QTimer>
#include <QVBoxLayout>

namespace {

constexpr QSize SplashSize(550, 260);

QPointer<QSplashScreen> Splash;

// The picture with the names of package and program at its right edge.
QPixmap TitlePicture(const TProgramInfo& Info, double PixelRatio)
{
    QPixmap Picture = SvkPicture("splash", SplashSize, PixelRatio);
    QPainter Painter(&Picture);
    const auto Write = [&](int Top, int PixelSize, bool Bold, const QString& Text) {
        QFont Font = QApplication::font();
        Font.setPixelSize(PixelSize);
        Font.setBold(Bold);
        Painter.setFont(Font);
        Painter.drawText(QRect(0, Top, SplashSize.width() - 24, PixelSize * 2), Qt::AlignRight, Text);
    };
    Painter.setPen(QColor(0x36, 0x40, 0x48));
    Write(20, 34, true, Info.Package);
    Write(62, 24, false, Info.Program + ' ' + Info.ShortVersion());
    Write(232, 11, false, Info.Package + ' ' + Info.Years());
    return Picture;
}

} // namespace

void ShowSplash(const TProgramInfo& Info)
{
    Splash = new QSplashScreen(TitlePicture(Info, qApp->devicePixelRatio()));
    Splash->setAttribute(Qt::WA_DeleteOnClose);
    Splash->show();
    QTimer::singleShot(2500, Splash, &QWidget::close);
}

void CloseAllSplashes()
{
    if (Splash)
        Splash->close();
}

TFrmAbout::TFrmAbout(const TProgramInfo& Info, QWidget* Parent) : QDialog(Parent)
{
    setWindowTitle(FormatText(u"%s - %s", Info.Package, Info.Program));
    auto* Picture = new QLabel;
    Picture->setPixmap(TitlePicture(Info, devicePixelRatio()));
    auto* Version =
        new QLabel("<b>" + TranslateText("Version").toHtmlEscaped() + ' ' + Info.ShortVersion() + "</b>");
    auto* Build = new QLabel(TranslateFormat("%s (Build %d)", QString(), Info.Version.Build).trimmed());

    auto* Buttons = new QDialogButtonBox(QDialogButtonBox::Ok);
    QPushButton* Copy = Buttons->addButton(TranslateText("Co&py"), QDialogButtonBox::ActionRole);
    connect(Buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(Copy, &QPushButton::clicked, this, [Info, Build] {
        QApplication::clipboard()->setText("Version: " + Info.ShortVersion() +
                                           "\nUpdate pack: " + Build->text() + "\nAbout: ");
    });
    connect(new QShortcut(QKeySequence::Copy, this), &QShortcut::activated, Copy, &QPushButton::click);

    auto* Layout = new QVBoxLayout(this);
    Layout->setSizeConstraint(QLayout::SetFixedSize);
    Layout->addWidget(Picture);
    Layout->addWidget(Version);
    Layout->addWidget(Build);
    Layout->addWidget(Buttons);
    Buttons->button(QDialogButtonBox::Ok)->setFocus();
}
