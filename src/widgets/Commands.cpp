/*
 * Creates the actions of a window from declarations and keeps their visibility, enabled state and
 * check mark in step with predicates. Triggering an action runs its command and then Update, which
 * evaluates the predicates; a menu calls Update before it opens. The command and menu connections
 * hang on one helper object, so deleting it stops them all, and Update then does nothing.
 */
#include "widgets/Commands.h"

#include "core/text/Mnemonic.h"
#include "widgets/Pictures.h"

#include <QAction>
#include <QMainWindow>
#include <QMenu>

namespace {
constexpr auto ConnectionsName = "CommandConnections";

// The shortcut may change: a view takes those that it uses itself.
void ShowShortcutInToolTip(QAction& Action, const QString& Hint)
{
    const auto Update = [&Action, Hint] {
        if (!Action.toolTip().startsWith(Hint))
            return; // the owner of the command has replaced it
        const QString Keys = Action.shortcut().toString(QKeySequence::NativeText);
        // Setting the tip emits changed and so calls this again; that ends because an equal tip
        // emits nothing.
        Action.setToolTip(Keys.isEmpty() ? Hint : Hint + " (" + Keys + ')');
    };
    Action.setToolTip(Hint);
    Update();
    // Any tip starts with an empty hint, so following changes would overwrite a tip set by others.
    if (!Hint.isEmpty())
        QObject::connect(&Action, &QAction::changed, &Action, Update);
}

} // namespace

TCommands::TCommands(QWidget& Window) : FWindow(Window), FConnections(new QObject(&Window))
{
    FConnections->setObjectName(ConnectionsName);
}

TCommands::~TCommands()
{
    delete FConnections;
}

void TCommands::StopAll(QWidget& Window)
{
    // The search includes nested children, and deleting the objects nulls each FConnections.
    qDeleteAll(Window.findChildren<QObject*>(ConnectionsName));
}

QAction* TCommands::Add(TCommand Command)
{
    Q_ASSERT(FConnections && !Command.Name.isEmpty() && Command.Run && !Find(Command.Name));
    auto* Action = new QAction(Command.Text, &FWindow);
    Action->setObjectName(Command.Name);
    Action->setShortcuts(Command.Shortcuts);
    ShowShortcutInToolTip(*Action, Command.Hint.isEmpty() ? CaptionOfMenuText(Command.Text) : Command.Hint);
    Action->setCheckable(bool(Command.IsChecked));
    if (!Command.Icon.isEmpty())
        Action->setIcon(SvkIcon(Command.Icon));
    QObject::connect(Action, &QAction::triggered, FConnections.get(), [this, Run = std::move(Command.Run)] {
        // The command may close its own window.
        const QPointer<QObject> Alive = FConnections;
        Run();
        // If the command destroyed the window, this object is gone too, and Update would access
        // freed memory.
        if (Alive)
            Update();
    });
    FEntries.push_back(
        {Action, std::move(Command.IsVisible), std::move(Command.IsEnabled), std::move(Command.IsChecked)});
    return Action;
}

QAction* TCommands::Add(QMenu& Menu, TCommand Command)
{
    // Connects a menu once, however many commands it gets.
    if (std::ranges::find(FMenus, &Menu) == FMenus.end()) {
        FMenus.push_back(&Menu);
        QObject::connect(&Menu, &QMenu::aboutToShow, FConnections.get(), [this] { Update(); });
    }
    QAction* Action = Add(std::move(Command));
    Menu.addAction(Action);
    return Action;
}

QAction* TCommands::AddKey(TCommand Command)
{
    QAction* Action = Add(std::move(Command));
    // Outside a main window, the shortcut is limited to the widget and its children, so that
    // several can use the same key.
    Action->setShortcutContext(qobject_cast<QMainWindow*>(&FWindow) ? Qt::WindowShortcut
                                                                    : Qt::WidgetWithChildrenShortcut);
    FWindow.addAction(Action);
    return Action;
}

void TCommands::Update()
{
    if (!FConnections)
        return;
    for (const TEntry& Entry : FEntries) {
        if (Entry.IsVisible)
            Entry.Action->setVisible(Entry.IsVisible());
        if (Entry.IsEnabled)
            Entry.Action->setEnabled(Entry.IsEnabled());
        if (Entry.IsChecked)
            Entry.Action->setChecked(Entry.IsChecked());
    }
}

QAction* TCommands::Find(const QString& Name) const
{
    const auto Found = std::ranges::find_if(
        FEntries, [&](const TEntry& Entry) { return Entry.Action->objectName() == Name; });
    return Found == FEntries.end() ? nullptr : Found->Action;
}
