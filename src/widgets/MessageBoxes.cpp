/*
 * Shows modal message boxes and handles the windows around them. The public functions differ in
 * icon and buttons and share ShowAMessage, which logs the text, takes TopAppWindow as the parent
 * and blocks until the box is closed. The remaining functions bring a window forward or wait for
 * it to appear.
 */
#include "widgets/MessageBoxes.h"

#include "core/program/Log.h"
#include "core/text/FormatText.h"
#include "platform/Foreground.h"

#include <QApplication>
#include <QDeadlineTimer>
#include <QLayout>
#include <QMessageBox>
#include <QScreen>
#include <QWindow>

namespace {

// QMessageBox is at most 1000 pixels wide, and would cut off the long name of a folder.
class TMessageBox final : public QMessageBox
{
public:
    using QMessageBox::QMessageBox;

protected:
    // QMessageBox sets its own size while it handles these events, so the width is corrected
    // afterwards. A layout that needs 1400 pixels gets them on a screen 1920 wide, but 1280 on one
    // of that width.
    bool event(QEvent* Event) override
    {
        const bool IsHandled = QMessageBox::event(Event);
        if (Event->type() == QEvent::Show || Event->type() == QEvent::LayoutRequest)
            // A short text has no height for a width. A box without height is hidden, and blocks all others.
            if (const int Needed =
                    std::min(layout()->totalMinimumSize().width(), screen()->availableSize().width());
                layout()->hasHeightForWidth() && Needed > width())
                setFixedSize(Needed, layout()->totalHeightForWidth(Needed));
        return IsHandled;
    }
};

int ShowAMessage(const QString& Text, const QString& Caption, QMessageBox::Icon Icon,
                 QMessageBox::StandardButtons Buttons = QMessageBox::Ok)
{
    // Logged before exec, which does not return until the box is closed.
    LogTrace(FormatText(u"%s: %s", Caption, Text));
    TMessageBox Box(Icon, Caption, Text, Buttons, TopAppWindow());
    // Texts quote names of files and phases, which may look like markup.
    Box.setTextFormat(Qt::PlainText);
    LogTrace("  Now I'm going to show the window...");
    const int Result = Box.exec();
    LogTrace(FormatText(u"  Shown. Result = %d", Result));
    return Result;
}

} // namespace

void ShowErrorMessage(const QString& Text, const QString& Caption)
{
    ShowAMessage(Text, Caption, QMessageBox::Critical);
}

void ShowWarningMessage(const QString& Text, const QString& Caption)
{
    ShowAMessage(Text, Caption, QMessageBox::Warning);
}

void ShowInfoMessage(const QString& Text, const QString& Caption)
{
    ShowAMessage(Text, Caption, QMessageBox::Information);
}

// Any result other than Yes counts as a no.
bool AskYesNo(const QString& Text, const QString& Caption)
{
    return ShowAMessage(Text, Caption, QMessageBox::Question, QMessageBox::Yes | QMessageBox::No) ==
           QMessageBox::Yes;
}

bool AskOkCancelWarning(const QString& Text, const QString& Caption)
{
    return ShowAMessage(Text, Caption, QMessageBox::Warning, QMessageBox::Ok | QMessageBox::Cancel) ==
           QMessageBox::Ok;
}

// A modal dialog comes first, because it blocks the input of the other windows. Without an active
// window, as when another program has the focus, the first visible and enabled ordinary window is
// taken; dialogs and tool windows do not count there.
QWidget* TopAppWindow()
{
    if (QWidget* Window = QApplication::activeModalWidget())
        return Window;
    if (QWidget* Window = QApplication::activeWindow())
        return Window;
    const QWidgetList Windows = QApplication::topLevelWidgets();
    const auto Visible = std::ranges::find_if(Windows, [](const QWidget* Window) {
        return Window->isVisible() && Window->isEnabled() && Window->windowType() == Qt::Window;
    });
    return Visible == Windows.end() ? nullptr : *Visible;
}

void BringWindowToFront(QWidget& Window)
{
    // show() alone would leave a minimised window minimised.
    if (Window.isMinimized())
        Window.showNormal();
    else
        Window.show();
    Window.raise();
    Window.activateWindow();
    BringToForeground(Window.winId());
}

// Needs a top-level window. Visibility is tested first, because a window that was never shown may
// have no handle yet. A hidden or minimised window ends the wait at once, and the limit of 300 ms
// ends it if the system never exposes the window.
void LetAppear(const QWidget& Window)
{
    const QDeadlineTimer Limit(300);
    while (Window.isVisible() && !Window.isMinimized() && !Window.windowHandle()->isExposed() &&
           !Limit.hasExpired())
        QApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
}
