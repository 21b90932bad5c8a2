#pragma once

#include <QImage>
#include <QLocalServer>
#include <QPointer>
#include <QProcess>
#include <QRect>

#include <functional>
#include <stdexcept>

class QLocalSocket;

// Something on the screen: a widget, a menu item, a tab or a cell.
struct TOnScreen
{
    QString Name; // the object name
    QString Text;
    QString Value; // of an input field; the title of a window
    QRect Place;
    bool IsEnabled;
    bool IsChecked;
    QString Class;
};

// Somebody who has started the installed program and uses it with mouse and keys. Every call waits until it
// is possible, and throws what the user would say if that takes too long. SORVIK_SCREENSHOTS=folder keeps a
// picture of the screen per step there.
class TProgramUser
{
public:
    // Home is the user's own folder, where the settings are. Starter is another program with its arguments
    // that starts this one, by the arguments that follow, and ends with it.
    TProgramUser(const QString& Home, const QStringList& Arguments, const QStringList& Starter = {});
    ~TProgramUser();

    // Names what the user is about to do; failures say in which step they happened.
    void Begin(const QString& Step);
    [[noreturn]] void Fail(const QString& What);

    // --- Seeing. What is an object name, a class or the text that the user reads.
    // What the user can reach: only a menu or dialog that keeps the rest inaccessible, or all windows, the
    // active one first.
    QList<TOnScreen> Look();
    // Waits until it is there and enabled. If there are several, After skips the first of them.
    TOnScreen Find(const QString& What, int After = 0);
    // Otherwise is what the user says if it never does.
    void WaitUntil(const QString& Otherwise, const std::function<bool()>& Holds);
    QImage Picture();

    // --- Doing
    void Click(const QString& What, int After = 0);
    void Tick(const QString& What); // the check box at the start of a row
    void MoveTo(const QPoint& Place);
    void ClickAt(const QPoint& Place);
    void DoubleClickAt(const QPoint& Place);
    // Clicks one after the other, as in a menu and its submenus.
    void Choose(const QStringList& Items);
    void Press(Qt::Key Key, Qt::KeyboardModifiers Modifiers = {});
    void Write(const QString& Text); // into the field that has the focus
    QString Clipboard();
    // What the program, or its starter, has written since the last call.
    QByteArray TakeOutput();
    // Waits until the program has ended by itself.
    void WaitForEnd();

private:
    void Send(const QVariantList& Request);
    QVariantList Ask(const QVariantList& Request);
    void KeepPicture();

    QLocalServer FServer;
    QProcess FProgram;
    QPointer<QLocalSocket> FSocket;
    QString FStep = "start the program";
    bool FHasFailed = false;
};
