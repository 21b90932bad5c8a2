#pragma once

#include <QKeySequence>
#include <QList>
#include <QPointer>
#include <QString>

#include <functional>
#include <vector>

class QAction;
class QMenu;
class QWidget;

// Everything about one command. Only Name and Run are required.
struct TCommand
{
    QString Name{}; // the action's object name
    QString Text{}; // translated, with its mnemonic
    QList<QKeySequence> Shortcuts{};
    QString Icon{}; // a name for SvkIcon
    QString Hint{}; // translated tool tip, where the text is not enough
    std::function<bool()> IsVisible{};
    std::function<bool()> IsEnabled{};
    std::function<bool()> IsChecked{}; // makes the action checkable
    std::function<void()> Run{};
};

// The commands of one window, each declared once and backed by one QAction for menus, tool bars and keys:
//
//   FCommands.Add(*File, {.Name = "mnuClose", .Text = TranslateText("&Close"), .Shortcuts =
//   {QKeySequence::Close},
//                         .IsEnabled = [this] { return HasProject(); }, .Run = [this] { CloseProject(); }});
//
// The predicates are evaluated by Update, which the window calls when its state has changed. It also runs
// after every command and before one of the menus opens.
class TCommands
{
public:
    // The window owns the actions; this object is one of its members.
    explicit TCommands(QWidget& Window);
    ~TCommands();
    TCommands(const TCommands&) = delete;
    TCommands& operator=(const TCommands&) = delete;

    // The caller places the action, for example on a tool bar. Add evaluates no predicate: call Update once
    // the window is built.
    QAction* Add(TCommand Command);
    QAction* Add(QMenu& Menu, TCommand Command);
    // A shortcut without a menu item; it works while the focus is inside the window.
    QAction* AddKey(TCommand Command);

    void Update();
    // Null when no command has this name.
    QAction* Find(const QString& Name) const;

    // For a window that has lost what it shows but is deleted later: from now on, no command of it or of its
    // children runs or evaluates a predicate.
    static void StopAll(QWidget& Window);

private:
    struct TEntry
    {
        QAction* Action;
        std::function<bool()> IsVisible, IsEnabled, IsChecked;
    };

    QWidget& FWindow;
    QPointer<QObject>
        FConnections; // ends the connections before the window's other members go; null once stopped
    std::vector<TEntry> FEntries;
    std::vector<const QMenu*> FMenus;
};
