/*
 * Shows the texts on responsibility and privacy, and makes agreement a condition for starting.
 * ShowDisclaimerIfNeeded looks in the settings for the current version and opens the dialog only
 * if it is not there. The same dialog serves for reading later, without the check box and the
 * Cancel button. Its links choose which text ReadText fetches from the resources.
 */
#include "app/Disclaimer.h"

#include "app/Splash.h"
#include "core/text/Translate.h"
#include "platform/SettingsStore.h"
#include "widgets/Clipboard.h"
#include "widgets/FormPosition.h"
#include "widgets/Pictures.h"
#include "widgets/PushButtons.h"

#include <QCheckBox>
#include <QFile>
#include <QLabel>
#include <QPlainTextEdit>
#include <QShortcut>
#include <QVBoxLayout>

// Must stand outside of namespaces.
static void InitTexts()
{
    // Resources linked in from a static library are not registered by themselves. Without this
    // call the files under ":/texts/" might not be found.
    Q_INIT_RESOURCE(Texts);
}

namespace {

const QString DisclaimerGroup = "Disclaimer", AgreedName = "Agreed";

} // namespace

// Tries the text in the user's language first: with "de" stored, "disclaimer" is looked up as
// "de-disclaimer.txt" and then as "disclaimer.txt". The result is empty if neither can be opened.
QString ReadText(const QString& Name)
{
    InitTexts();
    for (const QString& FileName : {StoredLanguage().left(2).toLower() + '-' + Name, Name}) {
        QFile File(":/texts/" + FileName + ".txt");
        if (File.open(QFile::ReadOnly))
            return QString::fromUtf8(File.readAll());
    }
    return {};
}

TFrmDisclaimer::TFrmDisclaimer(TPurpose Purpose, const TProgramInfo& Info, QWidget* Parent)
    : QDialog(Parent), FText(new QPlainTextEdit), FDoNotShowAgain(new QCheckBox)
{
    setWindowTitle(TranslateText("Sorvik disclaimer"));
    setWindowIcon(SvkIcon("logo"));

    // The links lie on the sky of the splash picture, which is light under any palette.
    auto* Picture = new QLabel;
    Picture->setPixmap(SvkPicture("splash", SplashSize, devicePixelRatio()));
    Picture->setAlignment(Qt::AlignTop);
    Picture->setFixedSize(SplashSize.width(), 170);
    auto* Links = new QVBoxLayout(Picture);
    Links->setAlignment(Qt::AlignTop | Qt::AlignRight);
    // The second value of each pair is both the link's target and the name of the text, so
    // linkActivated can go straight to ShowText.
    for (const auto& [Caption, Name] : {std::pair("Responsibility", "disclaimer"),
                                        {"Bug reports and your privacy", "privacybugreports"},
                                        {"Remote scripting API", "remotescriptingapi"}}) {
        auto* Link = new QLabel(QString("<a href='%1' style='color:#0067a5'>%2</a>")
                                    .arg(Name, TranslateText(Caption).toHtmlEscaped()));
        Link->setTextInteractionFlags(Qt::LinksAccessibleByMouse | Qt::LinksAccessibleByKeyboard);
        Links->addWidget(Link);
        connect(Link, &QLabel::linkActivated, this, &TFrmDisclaimer::ShowText);
    }
    if (Info.IsBeta)
        Links->addWidget(MakeBetaLabel());

    FText->setReadOnly(true);
    FDoNotShowAgain->setText(TranslateText("Do not show this message again"));
    // When the dialog is only for reading, the box stays hidden and unchecked, and DoNotShowAgain
    // returns false.
    FDoNotShowAgain->setVisible(Purpose == ToAgree);

    auto* Buttons = new QHBoxLayout;
    Buttons->addStretch();
    QPushButton* Copy = AddPushButton(*Buttons, "btnCopy", TranslateText("Co&py"),
                                      [this] { PutOnClipboard(FText->toPlainText()); });
    QPushButton* Ok = AddPushButton(*Buttons, "btnOK", TranslateText(Purpose == ToAgree ? "&I agree" : "OK"),
                                    [this] { accept(); });
    if (Purpose == ToAgree)
        AddPushButton(*Buttons, "btnCancel", TranslateText("Cancel"), [this] { reject(); });
    // The copy key clicks the button, so both put the text that is on display at that moment on
    // the clipboard.
    connect(new QShortcut(QKeySequence::Copy, this), &QShortcut::activated, Copy, &QPushButton::click);

    auto* Layout = new QVBoxLayout(this);
    Layout->addWidget(Picture);
    Layout->addWidget(FText, 1);
    Layout->addWidget(FDoNotShowAgain);
    Layout->addLayout(Buttons);
    Ok->setDefault(true);
    Ok->setFocus();
    // The hint is complete only now that everything is in the layout. It takes in the fixed width
    // of the picture, and the user can then change the height alone.
    setFixedWidth(minimumSizeHint().width());
    ShowText("disclaimer");
    SetStartSize(*this, 0, 33);
}

void TFrmDisclaimer::ShowText(const QString& Name)
{
    FText->setPlainText(ReadText(Name));
}

bool TFrmDisclaimer::DoNotShowAgain() const
{
    return FDoNotShowAgain->isChecked();
}

// Closing the dialog in any way other than agreeing counts as declining. Agreeing without the
// check box returns true but stores nothing.
bool ShowDisclaimerIfNeeded(const TProgramInfo& Info)
{
    // The versions that were agreed to stand there one after the other.
    const QString Token = FormatText(u"%s%d.%d", Info.Package, Info.Version.Major, Info.Version.Minor);
    TSettingsStore& Store = TSettingsStore::User();
    const QString Agreed = Store.ReadString(DisclaimerGroup, AgreedName);
    // The token is package, major and minor number, so a new minor version asks again. For a
    // package "Out" in version 3.2 it is "Out3.2", and a stored "Out3.1Out3.2" contains it.
    if (Agreed.contains(Token))
        return true;
    TFrmDisclaimer Dialog(TFrmDisclaimer::ToAgree, Info);
    if (Dialog.exec() != QDialog::Accepted)
        return false;
    // Appends instead of replacing, so that an older version used beside this one doesn't start to
    // ask again.
    if (Dialog.DoNotShowAgain())
        Store.WriteString(DisclaimerGroup, AgreedName, Agreed + Token);
    return true;
}
