#pragma once

#include "app/MainWindow.h"
#include "platform/SettingsStore.h"
#include "samples/SampleProject.h"
#include "support/ModalUser.h"
#include "support/ProjectFolder.h"

#include <gmock/gmock.h>

#include <QDir>
#include <QTest>

// A main window on the screen, with somebody to answer its dialogs.
class TMainWindowFixture : public testing::Test
{
protected:
    explicit TMainWindowFixture(std::span<const TViewKindRow> Kinds = ViewKinds()) : Form(Kinds)
    {
        Form.show();
        Form.activateWindow(); // for shortcuts
        EXPECT_TRUE(QTest::qWaitForWindowActive(&Form));
    }
    void TearDown() override
    {
        Form.Projects().Clear(); // without a question
        EXPECT_EQ(User.TakeMessages(), "");
    }

    QString Write(TSampleKind Kind, const QString& Name) const
    {
        return WriteSampleProject(Folder(Name), {.Kind = Kind});
    }
    TOpenProject* Open(const QString& File)
    {
        return Form.Opener().LoadProject(TProjectRequest::FromFile(File).value());
    }
    TOpenProject* Open(TSampleKind Kind, const QString& Name) { return Open(Write(Kind, Name)); }
    // The same size, another time.
    static void Rewrite(const QString& FileName)
    {
        QFile File(FileName);
        ASSERT_TRUE(File.open(QIODevice::ReadWrite));
        ASSERT_TRUE(File.setFileTime(File.fileTime(QFileDevice::FileModificationTime).addSecs(60),
                                     QFileDevice::FileModificationTime));
    }
    // As messages name it.
    static std::string AsShown(const QString& Path) { return QDir::toNativeSeparators(Path).toStdString(); }
    // The command, wherever in the main window or its dialogs it is declared.
    void Run(const char* Command) const
    {
        auto* Action = Form.findChild<QAction*>(Command);
        ASSERT_TRUE(Action && Action->isEnabled()) << Command;
        Action->trigger();
    }
    bool WaitForProjects(int Count)
    {
        return QTest::qWaitFor([&] { return Form.Projects().Count() == Count; });
    }

    const TProjectFolder Folder;
    TModalUser User;
    // No test finds what an earlier one has chosen.
    const struct TFirstStart
    {
        TFirstStart()
        {
            TSettingsStore::User().DeleteGroup("Output");
            QTestPrivate::qtestMouseButtons = Qt::NoButton; // QTest holds that of a double click
        }
    } FirstStart;
    TKnvOutMainForm Form;
};
