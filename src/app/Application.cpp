#include "app/Application.h"

#include "app/Busy.h"
#include "app/CrashReportWindow.h"
#include "core/text/Translate.h"
#include "platform/CrashReport.h"
#include "platform/Desktop.h"
#include "render/gl/OpenGLErrors.h"
#include "widgets/MessageBoxes.h"

#include <QDebug>
#include <QDropEvent>
#include <QFileDialog>
#include <QMimeData>

#include <new>

namespace {

// File managers delete what was "moved" here. Text fields and lists of folders take files, too.
void LeaveFilesInPlace(QDropEvent& Event)
{
    if (!Event.mimeData()->hasUrls() || Event.source())
        return;
    // Nothing but moving is offered by the recycle bin. It leaves the file alone if that is done already.
    Event.setDropAction(Event.possibleActions() & Qt::CopyAction ? Qt::CopyAction : Qt::TargetMoveAction);
}

// In a text field, a character that AltGr types is no shortcut, such as "µ" on the German M. Keys without one
// come with their own letter.
bool IsTypedWithAltGr(const QObject& Receiver, const QKeyEvent& Key)
{
    const auto* Field = qobject_cast<const QWidget*>(&Receiver);
    const QChar Typed = Key.text().isEmpty() ? QChar() : Key.text()[0];
    return IsAltGrCtrlAlt() && Field && Field->testAttribute(Qt::WA_InputMethodEnabled) &&
           Key.modifiers().testFlags(Qt::ControlModifier | Qt::AltModifier) && Typed.isPrint() &&
           Typed.unicode() != Key.nativeVirtualKey();
}

} // namespace

TSvkApplication::TSvkApplication(int& ArgumentCount, char** Arguments)
    : QApplication(ArgumentCount, Arguments)
{
    // Else Qt moves the pixels of a view's panels, and paints them over the views in front.
    qputenv("QT_NO_FAST_MOVE", "1");
    if (!HasReliableFileDialogs())
        setAttribute(Qt::AA_DontUseNativeDialogs);
    setAttribute(Qt::AA_DontUseNativeMenuBar); // shows raw markup
}

int TSvkApplication::exec()
{
    IdleLoopLevel = 1;
    return QApplication::exec();
}

bool TSvkApplication::Deliver(QObject* Receiver, QEvent* Event)
{
    switch (Event->type()) {
    case QEvent::DragEnter:
    case QEvent::DragMove:
    case QEvent::Drop: {
        const bool IsHandled = QApplication::notify(Receiver, Event);
        LeaveFilesInPlace(static_cast<QDropEvent&>(*Event));
        return IsHandled;
    }
    case QEvent::ShortcutOverride:
        if (IsTypedWithAltGr(*Receiver, static_cast<QKeyEvent&>(*Event))) {
            Event->accept();
            return true;
        }
        break;
    case QEvent::Hide:
        if (qobject_cast<QFileDialog*>(Receiver))
            LeaveCurrentFolder();
        break;
    default:
        break;
    }
    return QApplication::notify(Receiver, Event);
}

bool TSvkApplication::notify(QObject* Receiver, QEvent* Event)
{
    // The event may be gone when its handler has failed.
    const QEvent::Type Type = Event->type();
    try {
        return Deliver(Receiver, Event);
    } catch (const std::exception& Exception) {
        const bool IsUserInput = Type == QEvent::MouseButtonPress || Type == QEvent::MouseButtonRelease ||
                                 Type == QEvent::MouseButtonDblClick || Type == QEvent::KeyPress ||
                                 Type == QEvent::KeyRelease || Type == QEvent::Shortcut;
        const QString Message = dynamic_cast<const std::bad_alloc*>(&Exception)
                                    ? TranslateText("Not enough memory.")
                                    : QString::fromUtf8(Exception.what());
        const QString Consequence = dynamic_cast<const ELostContext*>(&Exception)
                                        ? QString()
                                        : TranslateText("You can go on working.");
        // Later, and in the main thread: this may be the middle of painting.
        QMetaObject::invokeMethod(
            this,
            [=, this, Report = CrashReport(Exception)] {
                ShowReport(Message, Consequence, Report, IsUserInput);
            },
            Qt::QueuedConnection);
        return false;
    }
}

// A failure while painting recurs when the report window closes, so it is reported once. A failure caused by
// user input is reported every time.
void TSvkApplication::ShowReport(const QString& Message, const QString& Consequence, const QString& Report,
                                 bool IsUserInput)
{
    if (FWindow || (FReported.contains(Message) && !IsUserInput))
        return;
    FReported.insert(Message);
    qCritical().noquote() << Report;
    FWindow = new TFrmCrashReport(Message, Consequence, Report, TopAppWindow());
    FWindow->setAttribute(Qt::WA_DeleteOnClose);
    FWindow->open();
}
