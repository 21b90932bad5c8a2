#include "app/Application.h"

#include "app/CrashReportWindow.h"
#include "core/text/Translate.h"
#include "platform/CrashReport.h"
#include "widgets/MessageBoxes.h"

#include <QDebug>
#include <QEvent>

#include <new>

bool TSvkApplication::notify(QObject* Receiver, QEvent* Event)
{
    // The event may be gone when its handler has failed.
    const QEvent::Type Type = Event->type();
    try {
        return QApplication::notify(Receiver, Event);
    } catch (const std::exception& Exception) {
        const bool IsAnswer = Type == QEvent::MouseButtonPress || Type == QEvent::MouseButtonRelease ||
                              Type == QEvent::MouseButtonDblClick || Type == QEvent::KeyPress ||
                              Type == QEvent::KeyRelease || Type == QEvent::Shortcut;
        const QString Message = dynamic_cast<const std::bad_alloc*>(&Exception)
                                    ? TranslateText("Not enough memory.")
                                    : QString::fromUtf8(Exception.what());
        // Later, and in the main thread: this may be the middle of painting.
        QMetaObject::invokeMethod(
            this, [=, this, Report = CrashReport(Exception)] { ShowReport(Message, Report, IsAnswer); },
            Qt::QueuedConnection);
        return false;
    }
}

// What fails while it paints fails again when the window that told it closes, so it is told once. Who clicks
// again gets an answer again.
void TSvkApplication::ShowReport(const QString& Message, const QString& Report, bool IsAnswer)
{
    if (FWindow || (FReported.contains(Message) && !IsAnswer))
        return;
    FReported.insert(Message);
    qCritical().noquote() << Report;
    FWindow = new TFrmCrashReport(Message, TranslateText("You can go on working."), Report, TopAppWindow());
    FWindow->setAttribute(Qt::WA_DeleteOnClose);
    FWindow->open();
}
