/*
 * Plays the user of the language dialog: a timer is queued first, then the call that opens a modal
 * window blocks, and the timer's action presses buttons from within that window's event loop. The
 * chosen language is stored outside the tests, so the second test deletes it before it starts, and
 * at its end deletes it again and loads the translation anew.
 */
#include "widgets/LanguageDialog.h"

#include "core/text/Translate.h"
#include "widgets/MessageBoxes.h"
#include "widgets/TranslateComponent.h"

#include <QApplication>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>
#include <QRadioButton>
#include <QTimer>

namespace {

// Runs Action as soon as a modal window is there.
template <typename F> void WithNextModalWindow(F Action)
{
    // The action is copied because this function has returned by the time it runs. What the action
    // itself captures by reference must live until the modal call ends.
    QTimer::singleShot(0, [Action] { Action(*QApplication::activeModalWidget()); });
}

TEST(LanguageDialog, OffersTheFirstTenLanguages)
{
    const QStringList Langs = {"cs", "da", "de", "en", "es", "fi", "fr", "it", "ja", "nl", "zh"};
    TFrmChooseLanguage Dialog(Langs, "");
    // Eleven languages are given, so "zh" at index 10 gets no button.
    EXPECT_EQ(Dialog.findChildren<QRadioButton*>().size(), 10);
    EXPECT_FALSE(Dialog.findChild<QPushButton*>("btOK")->isEnabled());
    auto* Japanese = Dialog.findChild<QRadioButton*>("rbLang08");
    EXPECT_EQ(Japanese->text(), "Japanese (\u65E5\u672C\u8A9E)");
    EXPECT_EQ(Dialog.findChild<QRadioButton*>("rbLang04")->text(), "Spanish (Espa\u00F1ol)");
    Japanese->click();
    EXPECT_EQ(Dialog.Choice(), "ja");
    EXPECT_TRUE(Dialog.findChild<QPushButton*>("btOK")->isEnabled());
    // Blanks and case don't matter in the preselected language.
    EXPECT_EQ(TFrmChooseLanguage(Langs, " ES ").Choice(), "es");
}

TEST(LanguageDialog, AsksOnceAndAfterAReset)
{
    DeleteStoredLanguage();
    const auto Choose = [](const QString& Name, const QString& Result) {
        WithNextModalWindow([Name](QWidget& Dialog) {
            for (auto* Button : Dialog.findChildren<QRadioButton*>())
                if (Button->text().startsWith(Name))
                    Button->click();
            Dialog.findChild<QPushButton*>("btOK")->click();
        });
        EXPECT_EQ(TFrmChooseLanguage::GetLanguage(), Result);
    };
    Choose("Spanish", "es");
    // No action is queued here, so a dialog would block the test: the answer has to come from what
    // was stored.
    EXPECT_EQ(TFrmChooseLanguage::GetLanguage(), "es");

    InitTranslation();
    QGroupBox Box("Language reset");
    // The same words as the title, but as typed content they must stay untranslated.
    QLineEdit Typed("Language reset", &Box);
    // A backslash before an n mustn't turn into a line break.
    QLabel Path("C:\\new", &Box);
    TranslateComponentTexts(Box);
    EXPECT_EQ(Box.title(), QString::fromUtf8("Idioma restablecido"));
    EXPECT_EQ(Typed.text(), "Language reset");
    EXPECT_EQ(Path.text(), "C:\\new");

    QString Message;
    WithNextModalWindow([&](QWidget& Window) {
        Message = dynamic_cast<QMessageBox&>(Window).text();
        Window.close();
    });
    TFrmChooseLanguage::ResetLanguage(true);
    // The message comes in the language in use and then in English.
    EXPECT_TRUE(Message.startsWith("El idioma") &&
                Message.endsWith("\n\nThe language has been reset. Restart the "
                                 "application to apply this change."));
    Choose("Japanese", "ja");
    DeleteStoredLanguage();
    InitTranslation();
}

TEST(MessageBoxes, BelongToTheDialogThatIsOpen)
{
    QDialog Dialog;
    bool Answer = false;
    QTimer::singleShot(0, [&] {
        WithNextModalWindow([&](QWidget& Box) {
            EXPECT_EQ(Box.parentWidget(), &Dialog);
            dynamic_cast<QMessageBox&>(Box).button(QMessageBox::Yes)->click();
        });
        Answer = AskYesNo("Continue with <b>?", "Question");
        Dialog.close();
    });
    Dialog.exec();
    EXPECT_TRUE(Answer);
}

} // namespace
