#include "support/LeakSearch.h"
#include "support/OtherProgram.h"
#include "support/OwnUser.h"

#include <gtest/gtest.h>

// Each test program gets the least application object that its folder needs.
#if defined(QT_WIDGETS_LIB)
#include <QApplication>
using TTestApplication = QApplication;
#elif defined(QT_GUI_LIB)
#include <QGuiApplication>
using TTestApplication = QGuiApplication;
#else
#include <QCoreApplication>
using TTestApplication = QCoreApplication;
#endif

#include <QLocale>
#include <QTemporaryDir>

#include <clocale>
#include <memory>

// A folder with an application object of its own defines this.
[[gnu::weak]] std::unique_ptr<QCoreApplication> MakeApplication(int& ArgumentCount, char** Arguments)
{
    return std::make_unique<TTestApplication>(ArgumentCount, Arguments);
}

int main(int argc, char** argv)
{
    testing::InitGoogleTest(&argc, argv);
    // Tests neither see nor change the user's settings. Their other programs share those of the test, and so
    // does this one when it runs again to crash, as on Windows.
    const bool IsOther = TOtherProgram::IsMeant(argc, argv);
    static const auto Home = IsOther || testing::internal::InDeathTestChild()
                                 ? nullptr
                                 : std::make_unique<QTemporaryDir>(); // goes after the settings
    if (Home) {
        qputenv("XDG_RUNTIME_DIR", Home->path().toLocal8Bit());
        for (const char* Folder : UserVariables())
            qputenv(Folder, Home->path().toLocal8Bit());
    }
    UseOwnSettings();
    QLocale::setDefault(QLocale::c());                           // and numbers have a point, wherever that is
    QCoreApplication::setAttribute(Qt::AA_DontUseNativeDialogs); // tests can't use those of Windows
    const auto Application = MakeApplication(argc, argv);
    std::setlocale(LC_NUMERIC, "C");
    return IsOther ? TOtherProgram::Run() : RUN_ALL_TESTS();
}
