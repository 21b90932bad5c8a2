/*
 * Finds out which language the program is to use and keeps the answer. GetLanguage returns the
 * stored code if it may; otherwise it takes the only available language or runs the dialog, with
 * the stored language or that of the desktop preselected, and stores the result. In the dialog,
 * the radio buttons set FChoice and enable OK, and GetLanguage reads the choice after exec.
 * ResetLanguage deletes the stored code.
 */
#include "widgets/LanguageDialog.h"

#include "core/text/Translate.h"
#include "widgets/MessageBoxes.h"

#include <QDialogButtonBox>
#include <QGridLayout>
#include <QLabel>
#include <QLocale>
#include <QPainter>
#include <QPushButton>
#include <QRadioButton>
#include <QToolButton>

namespace {

QPixmap EarthPicture(int Size, double PixelRatio)
{
    // The pixmap is measured in device pixels, but the painter works in units of Size: 64 at a
    // ratio of 2 gives 128 pixels, drawn on as 64.
    QPixmap Picture(QSize(Size, Size) * PixelRatio);
    Picture.setDevicePixelRatio(PixelRatio);
    Picture.fill(Qt::transparent);
    QPainter Painter(&Picture);
    Painter.setRenderHint(QPainter::Antialiasing);
    Painter.setPen(QPen(QColor(0x1F, 0x5F, 0x99), 1.5));
    Painter.setBrush(QColor(0xBF, 0xDD, 0xF5));
    const QRectF Globe(2, 2, Size - 4, Size - 4);
    Painter.drawEllipse(Globe);
    Painter.setBrush(Qt::NoBrush);
    // Meridians, as ellipses of full height and Part of the width: for a globe 60 wide, 0.35 gives
    // an inset of 19.5 and a width of 21.
    for (const double Part : {0.35, 0.75}) {
        const double Inset = Globe.width() * (1 - Part) / 2;
        Painter.drawEllipse(Globe.adjusted(Inset, 0, -Inset, 0));
    }
    // Parallels, shortened to the width of the circle at their height: with a Size of 64, a Part
    // of 0.5 gives a Half of about 26 and a Y of 48.
    for (const double Part : {-0.5, 0.0, 0.5}) {
        const double Half = Globe.width() / 2 * std::sqrt(1 - Part * Part), Y = Size / 2.0 * (1 + Part);
        Painter.drawLine(QPointF(Size / 2.0 - Half, Y), QPointF(Size / 2.0 + Half, Y));
    }
    return Picture;
}

QString Capitalized(QString Name)
{
    // Many languages write their own name in lower case, as "français".
    return Name.isEmpty() ? Name : Name.left(1).toUpper() + Name.mid(1);
}

// "Spanish (Español)": who speaks it need not know English.
QString CaptionOf(const QString& Language)
{
    const QLocale Locale(Language);
    // Of the Spanish of Spain, which is the default, the name would say so.
    const QString Own =
        (Locale.language() == QLocale::Spanish ? QLocale("es_AR") : Locale).nativeLanguageName();
    const QString English = Capitalized(EnglishLanguageName(Language));
    // QLocale turns a code it does not know into C, whose own name would say nothing; for English
    // the name would appear twice.
    const bool IsKnown = Locale.language() != QLocale::C && Locale.language() != QLocale::English;
    return IsKnown && !Own.isEmpty() ? English + " (" + Capitalized(Own) + ')' : English;
}

// Empty if the program does not speak it.
QString LanguageOfDesktop(const QStringList& Langs)
{
    // The user's order of preference counts before the order of Langs. Only the language is
    // compared, so a desktop set to de_AT finds "de", and the program's own code is returned.
    for (const QString& Preferred : QLocale::system().uiLanguages())
        for (const QString& Language : Langs)
            if (QLocale(Preferred).language() == QLocale(Language).language())
                return Language;
    return {};
}

} // namespace

TFrmChooseLanguage::TFrmChooseLanguage(const QStringList& Langs, const QString& Default, QWidget* Parent)
    : QDialog(Parent)
{
    setWindowTitle(TranslateText("Choose language"));
    auto* Buttons = new QDialogButtonBox;
    QPushButton* Ok = Buttons->addButton(TranslateText("&OK"), QDialogButtonBox::AcceptRole);
    Ok->setObjectName("btOK");
    Ok->setEnabled(false);
    connect(Buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);

    auto* Earth = new QToolButton;
    Earth->setObjectName("imgEarth");
    Earth->setAutoRaise(true);
    Earth->setFocusPolicy(Qt::NoFocus);
    Earth->setIconSize({64, 64});
    Earth->setIcon(EarthPicture(64, devicePixelRatioF()));
    connect(Earth, &QToolButton::clicked, this,
            [] { ShowInfoMessage(TranslateText("Picture: see About."), TranslateText("Choose language")); });

    auto* Text = new QLabel(
        TranslateText("Your Sorvik version supports multiple languages. Select which one you wish to use."));
    Text->setWordWrap(true);

    auto* Layout = new QGridLayout(this);
    Layout->addWidget(Earth, 0, 0, 2, 1, Qt::AlignTop);
    Layout->addWidget(Text, 0, 1);
    auto* Languages = new QVBoxLayout;
    Layout->addLayout(Languages, 1, 1);
    Layout->addWidget(Buttons, 2, 0, 1, 2);
    Layout->setRowStretch(1, 1);
    for (int I = 0; I < std::min<int>(10, Langs.size()); ++I) {
        auto* Button = new QRadioButton(CaptionOf(Langs[I]));
        Button->setObjectName(FormatText(u"rbLang%.2d", I));
        Languages->addWidget(Button);
        // Code is copied because Langs need not outlive the constructor. The signal also comes
        // from the button that is switched off, which must not set the choice.
        connect(Button, &QRadioButton::toggled, this, [this, Ok, Code = Langs[I]](bool Checked) {
            if (Checked)
                FChoice = Code;
            Ok->setEnabled(true);
        });
        // Must follow the connection: checking the default sets FChoice and enables OK through it.
        // If no code matches, OK stays disabled until the user picks one.
        Button->setChecked(Langs[I].compare(Default.trimmed(), Qt::CaseInsensitive) == 0);
    }
}

QString TFrmChooseLanguage::GetLanguage(bool ForceSelection)
{
    const QString Stored = StoredLanguage();
    if (!Stored.isEmpty() && !ForceSelection)
        return Stored;
    const QStringList Langs = AvailableLanguages();
    // Unlike an index, value(0) allows an empty list and then gives an empty string.
    QString Choice = Langs.value(0);
    if (Langs.size() > 1) {
        TFrmChooseLanguage Dialog(Langs, Stored.isEmpty() ? LanguageOfDesktop(Langs) : Stored,
                                  TopAppWindow());
        Choice = Dialog.exec() == QDialog::Accepted ? Dialog.Choice() : QString();
    }
    StoreLanguage(Choice);
    return Choice;
}

void TFrmChooseLanguage::ResetLanguage(bool NotifyUser)
{
    DeleteStoredLanguage();
    if (!NotifyUser)
        return;
    const QString English = "The language has been reset. Restart the application to apply this change.";
    QString Text = TranslateText(English);
    // Where the translation is the English text itself, it is not shown twice.
    if (Text != English)
        Text += "\n\n" + English;
    ShowInfoMessage(Text, TranslateText("Language reset"));
}
