#include "support/OwnUser.h"

#include <QAbstractItemView>
#include <QAccessible>
#include <QApplication>
#include <QBuffer>
#include <QClipboard>
#include <QDataStream>
#include <QGenericPlugin>
#include <QLocalSocket>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QPointer>
#include <QScreen>
#include <QTest>
#include <QTimer>
#include <QWindow>

#include <algorithm>

// Loaded into the unmodified program, it tells a test what is on the screen and passes on mouse and keys: see
// ProgramUser.h. Requests and replies are QVariantLists; only those that ask for something get a reply.

namespace {

using TRequest = QVariantList;

class TRemoteUser : public QObject
{
public:
    explicit TRemoteUser(const QString& Server)
    {
        connect(&FTest, &QLocalSocket::readyRead, this, &TRemoteUser::Read);
        connect(&FTest, &QLocalSocket::disconnected, qApp, [] { std::_Exit(3); }); // the test has ended
        QTimer::singleShot(0, this, [this, Server] { FTest.connectToServer(Server); });
    }

private:
    void Read()
    {
        QDataStream Stream(&FTest);
        while (true) {
            TRequest Request;
            Stream.startTransaction();
            Stream >> Request;
            if (!Stream.commitTransaction())
                return;
            // Queued, because a click may open a dialog with an event loop of its own.
            QTimer::singleShot(0, this, [this, Request] { Do(Request); });
        }
    }

    void Do(const TRequest& Request)
    {
        const QString What = Request[0].toString();
        if (What == "look")
            return Reply(Look());
        if (What == "picture")
            return Reply({Picture()});
        if (What == "clipboard")
            return Reply({QGuiApplication::clipboard()->text()});
        if (What == "key")
            return PressKey(Qt::Key(Request[1].toInt()), Qt::KeyboardModifiers(Request[2].toInt()));
        if (What == "text")
            return Type(Request[1].toString());
        UseMouse(What, Request[1].toPoint());
    }

    void Reply(const TRequest& Answer)
    {
        QDataStream Stream(&FTest);
        Stream << Answer;
        FTest.flush();
    }

    // --- What there is to see

    // The window that takes the keys.
    static QWidget* FrontWindow()
    {
        for (QWidget* Window : {QApplication::activePopupWidget(), QApplication::activeModalWidget(),
                                QApplication::activeWindow()})
            if (Window)
                return Window;
        // Without a window manager, nobody activates the main window when a dialog has closed.
        for (QWidget* Window : QApplication::topLevelWidgets())
            if (Window->isVisible() && Window->windowType() == Qt::Window) {
                QApplication::setActiveWindow(Window);
                return Window;
            }
        return nullptr;
    }

    // Begins with the front window, and leaves out those that a menu or a dialog makes inaccessible.
    static TRequest Look()
    {
        TRequest Seen;
        const QWidget* Front = FrontWindow();
        QWidgetList Windows = QApplication::topLevelWidgets();
        std::ranges::stable_partition(Windows, [=](const QWidget* Window) { return Window == Front; });
        const bool IsAlone = QApplication::activePopupWidget() || QApplication::activeModalWidget();
        for (QWidget* Window : Windows)
            if (Window->isVisible() && (Window == Front || !IsAlone))
                Collect(QAccessible::queryAccessibleInterface(Window), Seen);
        return Seen;
    }

    // Behind a maximized one of the same area.
    static bool IsCoveredView(const QObject* Object)
    {
        const auto* View = qobject_cast<const QMdiSubWindow*>(Object);
        const QMdiSubWindow* Current = View ? View->mdiArea()->currentSubWindow() : nullptr;
        return Current && Current != View && Current->isMaximized();
    }

    static void Collect(QAccessibleInterface* Item, TRequest& Seen)
    {
        if (!Item || !Item->isValid() || Item->state().invisible || IsCoveredView(Item->object()))
            return;
        const QObject* Object = Item->object();
        const auto* Widget = qobject_cast<const QWidget*>(Object);
        const QAccessible::State State = Item->state();
        const bool IsWindow = Widget && Widget->isWindow(); // its title often names a button in it, too
        Seen += QVariant(TRequest{
            Object ? Object->objectName() : QString(), IsWindow ? QString() : Item->text(QAccessible::Name),
            IsWindow ? Widget->windowTitle() : Item->text(QAccessible::Value), Item->rect(), !State.disabled,
            bool(State.checked), Object ? QString(Object->metaObject()->className()) : QString()});
        if (const auto* View = qobject_cast<const QAbstractItemView*>(Object))
            return CollectCells(*View, Seen); // QAccessible lists what is scrolled away, too
        for (int Child = 0; Child < Item->childCount(); ++Child)
            Collect(Item->child(Child), Seen);
    }

    static void CollectCells(const QAbstractItemView& View, TRequest& Seen)
    {
        const QWidget& Port = *View.viewport();
        for (int Y = 1; Y < Port.height();) {
            const QModelIndex Row = View.indexAt({Port.width() / 2, Y});
            const int Height = Row.isValid() ? View.visualRect(Row).height() : 0;
            if (Height <= 0)
                return;
            for (int Column = 0; Column < Row.model()->columnCount(Row.parent()); ++Column) {
                const QModelIndex Cell = Row.siblingAtColumn(Column);
                const QRect Place = View.visualRect(Cell);
                Seen += QVariant(TRequest{"", Cell.data().toString(), "",
                                          QRect(Port.mapToGlobal(Place.topLeft()), Place.size()),
                                          bool(Cell.flags() & Qt::ItemIsEnabled),
                                          Cell.data(Qt::CheckStateRole).toInt() == Qt::Checked, "cell"});
            }
            Y = View.visualRect(Row).bottom() + 2;
        }
    }

    static QByteArray Picture()
    {
        QByteArray Bytes;
        QBuffer Buffer(&Bytes);
        QGuiApplication::primaryScreen()->grabWindow(0).save(&Buffer, "PNG");
        return Bytes;
    }

    // --- Mouse and keys, as the window system reports them. QTest's own functions process events in between,
    // and so could handle the next request before the current one.

    void UseMouse(const QString& What, const QPoint& Place)
    {
        const QWidget* Touched = QApplication::widgetAt(Place);
        if (!Touched)
            return;
        const QPointer<QWidget> Target = Touched->window(); // a click may close it
        if (What != "move" && !QApplication::activePopupWidget())
            QApplication::setActiveWindow(Target); // as a window manager does
        const auto Send = [&](QEvent::Type Type, Qt::MouseButtons Held, Qt::MouseButton Button, int Pause) {
            FMilliseconds += Pause;
            if (QWindow* Window = Target ? Target->windowHandle() : nullptr)
                qt_handleMouseEvent(Window, Window->mapFromGlobal(Place), Place, Held, Button, Type, {},
                                    FMilliseconds);
        };
        constexpr int LongPause = 1000, ShortPause = 10; // longer and shorter than that of a double click
        if (What == "move")
            return Send(QEvent::MouseMove, {}, Qt::NoButton, LongPause);
        if (What == "press")
            return Send(QEvent::MouseButtonPress, Qt::LeftButton, Qt::LeftButton, LongPause);
        Send(QEvent::MouseButtonRelease, {}, Qt::LeftButton, ShortPause);
        if (What == "second click") {
            Send(QEvent::MouseButtonPress, Qt::LeftButton, Qt::LeftButton, ShortPause);
            Send(QEvent::MouseButtonRelease, {}, Qt::LeftButton, ShortPause);
        }
    }

    static void PressKey(Qt::Key Key, Qt::KeyboardModifiers Modifiers, const QString& Text = {})
    {
        for (const QEvent::Type Type : {QEvent::KeyPress, QEvent::KeyRelease})
            if (const QWidget* Front = FrontWindow())
                qt_handleKeyEvent(Front->windowHandle(), Type, Key, Modifiers, Text);
    }

    static void Type(const QString& Text)
    {
        for (const QChar Letter : Text)
            PressKey(Qt::Key_unknown, {}, Letter);
    }

    int FMilliseconds = 0; // the clock of the events
    QLocalSocket FTest;
};

class TRemoteUserPlugin : public QGenericPlugin
{
    Q_OBJECT
    Q_PLUGIN_METADATA(IID QGenericPluginFactoryInterface_iid FILE "RemoteUser.json")
public:
    QObject* create(const QString&, const QString& Server) override
    {
        UseOwnSettings();
        QCoreApplication::setAttribute(Qt::AA_DontUseNativeDialogs); // it can't use those of Windows
        return new TRemoteUser(Server);
    }
};

} // namespace

#include "RemoteUser.moc"
