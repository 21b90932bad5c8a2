/*
 * Checks that the language dialog starts with the desktop's language, here Mexican Spanish set
 * through the environment, when no choice is stored.
 */
#include "widgets/LanguageDialog.h"

#include "core/text/Translate.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QLocale>
#include <QPushButton>
#include <QTimer>

// Here a test can choose it.
TEST(LanguageDialog, BeginsWithTheLanguageOfTheDesktop)
{
    DeleteStoredLanguage();
    const QByteArray Former = qgetenv("LC_ALL");
    qputenv("LC_ALL", "es_MX.UTF-8");
    QLocale::setDefault(QLocale::c()); // lets Qt read the environment again
    // Queued beforehand, because GetLanguage returns only after the dialog closes.
    QTimer::singleShot(0,
                       [] { QApplication::activeModalWidget()->findChild<QPushButton*>("btOK")->click(); });
    EXPECT_EQ(TFrmChooseLanguage::GetLanguage(), "es");
    qputenv("LC_ALL", Former);
    DeleteStoredLanguage();
}
