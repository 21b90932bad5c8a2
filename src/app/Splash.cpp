#include "app/Splash.h"

#include "app/Disclaimer.h"
#include "core/text/Translate.h"
#include "widgets/Clipboard.h"
#include "widgets/Pictures.h"
#include "widgets/PushButtons.h"

#include <QApplication>
#include <QLabel>
#include <QPainter>
#include <QPlainTextEdit>
#include <QPointer>
#include <QShortcut>
#include <QSplashScreen>
#include <QTimer>
#include <QVBoxLayout>

namespace {

constexpr QColor BetaColor(0xE9, 0x83, 0x00);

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
    if (Info.IsBeta) {
        Painter.setPen(BetaColor);
        Write(98, 14, true, TranslateText("Beta version"));
    }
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

QLabel* MakeBetaLabel()
{
    return new QLabel(QString("<b style='color:%1'>%2</b>")
                          .arg(BetaColor.name(), TranslateText("Beta version").toHtmlEscaped()));
}

TFrmAbout::TFrmAbout(const TProgramInfo& Info, QWidget* Parent) : QDialog(Parent)
{
    setWindowTitle(FormatText(u"%s - %s", Info.Package, Info.Program));
    auto* Picture = new QLabel;
    Picture->setPixmap(TitlePicture(Info, devicePixelRatio()));
    auto* Version =
        new QLabel("<b>" + TranslateText("Version").toHtmlEscaped() + ' ' + Info.ShortVersion() + "</b>");
    auto* Build = new QLabel(TranslateFormat("%s (Build %d)", QString(), Info.Version.Build).trimmed());

    auto* Buttons = new QHBoxLayout;
    Buttons->addStretch();
    QPushButton* Copy = AddPushButton(*Buttons, "btnCopy", TranslateText("Co&py"), [Info, Build] {
        PutOnClipboard("Version: " + Info.ShortVersion() + "\nUpdate pack: " + Build->text() + "\nAbout: ");
    });
    QPushButton* Ok = AddPushButton(*Buttons, "btnOK", TranslateText("OK"), [this] { accept(); });
    connect(new QShortcut(QKeySequence::Copy, this), &QShortcut::activated, Copy, &QPushButton::click);

    auto* Layout = new QVBoxLayout(this);
    Layout->setSizeConstraint(QLayout::SetFixedSize);
    Layout->addWidget(Picture);
    auto* VersionRow = new QHBoxLayout;
    VersionRow->addWidget(Version);
    if (Info.IsBeta)
        VersionRow->addWidget(MakeBetaLabel());
    VersionRow->addStretch();
    Layout->addLayout(VersionRow);
    Layout->addWidget(Build);
    if (Info.Revision > 0)
        Layout->addWidget(new QLabel(TranslateFormat("Rev. %d", Info.Revision)));
    auto* Notices = new QPlainTextEdit(ReadText("notices"));
    Notices->setReadOnly(true);
    Notices->setFixedHeight(fontMetrics().lineSpacing() * 7);
    Layout->addWidget(Notices);
    Layout->addLayout(Buttons);
    Ok->setDefault(true);
    Ok->setFocus();
}
