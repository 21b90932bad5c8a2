#pragma once

#include <QAbstractButton>
#include <QApplication>
#include <QMessageBox>
#include <QProgressDialog>
#include <QTimer>

#include <gtest/gtest.h>

#include <deque>
#include <functional>

// Answers the modal dialogs that come up while it exists. One that is not expected next is closed, and if it
// is a message box, noted.
class TModalUser
{
public:
    TModalUser()
    {
        FTimer.callOnTimeout([this] { Look(); });
        FTimer.start(10);
    }
    ~TModalUser() { EXPECT_TRUE(FExpected.empty()) << FExpected.size() << " expected dialogs did not come."; }

    // Act must end the dialog.
    template <typename TDialog> void Expect(std::function<void(TDialog&)> Act)
    {
        FExpected.push_back({[](QWidget* Window) { return dynamic_cast<TDialog*>(Window) != nullptr; },
                             [Act](QWidget* Window) { Act(*static_cast<TDialog*>(Window)); }});
    }
    // Clicks the button with this text, without its "&".
    template <typename TDialog = QMessageBox> void ExpectAndClick(const QString& Button)
    {
        Expect<TDialog>([Button](TDialog& Dialog) { Click(Dialog, Button); });
    }
    static void Click(QWidget& Dialog, const QString& Text)
    {
        for (QAbstractButton* Button : Dialog.findChildren<QAbstractButton*>())
            if (Button->text().remove('&') == Text)
                return Button->click();
        ADD_FAILURE() << "No button " << Text.toStdString();
    }

    // "Caption: text" of the unexpected message boxes since the last call, one per line.
    std::string TakeMessages() { return std::exchange(FMessages, {}).join('\n').toStdString(); }

private:
    struct TExpected
    {
        std::function<bool(QWidget*)> Matches;
        std::function<void(QWidget*)> Act;
    };

    void Look()
    {
        QWidget* Window = QApplication::activeModalWidget();
        if (!Window || qobject_cast<QProgressDialog*>(Window) || Window->property("IsAnswered").toBool())
            return;
        Window->setProperty("IsAnswered", true);
        if (!FExpected.empty() && FExpected.front().Matches(Window)) {
            // Not inside this timer's event, so that the action may bring up further dialogs.
            QTimer::singleShot(0, Window, [Window, Act = FExpected.front().Act] { Act(Window); });
            FExpected.pop_front();
            return;
        }
        const auto* Box = qobject_cast<QMessageBox*>(Window);
        FMessages += Window->windowTitle() + ": " + (Box ? Box->text() : QString());
        static_cast<QDialog*>(Window)->reject();
    }

    QTimer FTimer;
    std::deque<TExpected> FExpected;
    QStringList FMessages;
};

// Cancels loading. The dialog would appear only after half a second.
class TCanceller : public QObject
{
public:
    TCanceller() { qApp->installEventFilter(this); }
    bool eventFilter(QObject* Object, QEvent* Event) override
    {
        if (auto* Dialog = qobject_cast<QProgressDialog*>(Object);
            Dialog && Event->type() == QEvent::WindowTitleChange)
            Dialog->cancel();
        return false;
    }
};
