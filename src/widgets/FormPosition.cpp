#include "widgets/FormPosition.h"

#include "platform/SettingsStore.h"
#include "platform/WindowFrame.h"

#include <QGuiApplication>
#include <QLayout>
#include <QScreen>
#include <QStyle>
#include <QWidget>

#include <optional>

namespace {

QString FormPositionRoot = QStringLiteral("FormPos\\");

// So much of a window, or all of a smaller one, must lie on a screen for the user to get hold of it.
constexpr int MinVisible = 150;

QString GroupOf(const QWidget& Form, const QString& Suffix)
{
    const QString Name = QString::fromLatin1(Form.metaObject()->className());
    return FormPositionRoot + (Suffix.isEmpty() ? Name : Name + u'#' + Suffix);
}

// What is incomplete or can't be a window counts as nothing.
std::optional<QRect> ReadPlace(const QString& Group)
{
    const TSettingsStore& Store = TSettingsStore::User();
    constexpr int Missing = std::numeric_limits<int>::min(), Far = 100000;
    std::array<int, 4> Edges;
    for (std::size_t Edge = 0; const char* Name : {"Left", "Top", "Right", "Bottom"}) {
        const int Value = Store.ReadInteger(Group, QString::fromLatin1(Name), Missing);
        if (Value < -Far || Value > Far)
            return {};
        Edges[Edge++] = Value;
    }
    const auto [Left, Top, Right, Bottom] = Edges;
    const QRect Place(Left, Top, Right - Left, Bottom - Top);
    return Place.width() > 0 && Place.height() > 0 ? std::optional(Place) : std::nullopt;
}

// ---- Older versions know the outer rectangle of a window in pixels of the screen, whose corner is the same
// in Qt's units.

// Not asked of the window itself: creating it before its owner is shown would give windows of their own to
// the owner and all widgets around it, and Qt does not always draw such plots anew.
QMargins FrameOf(const QWidget& Form, double Scale)
{
    return WindowFrame(Form.windowType() == Qt::Tool, Scale);
}

QRect ToPixels(const QWidget& Form, const QRect& Place)
{
    const double Scale = Form.screen()->devicePixelRatio();
    const QPoint Corner = Form.screen()->geometry().topLeft();
    return QRect(Corner + (Place.topLeft() - Corner) * Scale, Place.size() * Scale) + FrameOf(Form, Scale);
}

QRect FromPixels(const QWidget& Form, const QRect& Outside)
{
    const auto Holds = [&](const QScreen* Screen) {
        const QRect Area = Screen->geometry();
        return QRect(Area.topLeft(), Area.size() * Screen->devicePixelRatio()).contains(Outside.center());
    };
    const QList<QScreen*> Screens = QGuiApplication::screens();
    const auto Found = std::ranges::find_if(Screens, Holds);
    const QScreen& Screen = Found == Screens.end() ? *QGuiApplication::primaryScreen() : **Found;
    const double Scale = Screen.devicePixelRatio();
    const QPoint Corner = Screen.geometry().topLeft();
    const QRect Pixels = Outside - FrameOf(Form, Scale);
    return {Corner + (Pixels.topLeft() - Corner) / Scale, Pixels.size() / Scale};
}

// ----

bool IsWithinReach(const QRect& Place)
{
    return std::ranges::any_of(QGuiApplication::screens(), [&](const QScreen* Screen) {
        const QRect Area = Screen->availableGeometry(), Shown = Area & Place;
        return Shown.width() >= std::min(MinVisible, Place.width()) &&
               Shown.height() >= std::min(MinVisible, Place.height()) && Place.top() >= Area.top();
    });
}

// What a window can fill: its title bar is above it.
QRect RoomOn(const QRect& Screen, const QWidget& Form)
{
    return Screen.adjusted(0, Form.style()->pixelMetric(QStyle::PM_TitleBarHeight), 0, 0);
}

// What was left on a larger screen goes to the one that shows most of it.
QRect MovedIntoView(const QWidget& Form, const QRect& Place)
{
    QRegion Outside(Place);
    QRect Best;
    const auto Shown = [&](const QRect& Area) {
        const QRect Common = Area & Place;
        return Common.width() * Common.height();
    };
    for (const QScreen* Screen : QGuiApplication::screens()) {
        const QRect Area = Screen->availableGeometry();
        Outside -= Area;
        if (Best.isNull() || Shown(Area) > Shown(Best))
            Best = Area;
    }
    return Outside.isEmpty() ? Place : MovedInto(RoomOn(Best, Form), Place);
}

bool HasFixedSize(const QWidget& Form)
{
    return Form.minimumSize() == Form.maximumSize() ||
           (Form.layout() && Form.layout()->sizeConstraint() == QLayout::SetFixedSize);
}

// In the middle of its owner, else of the screen.
QRect Centred(const QWidget& Form, QSize Size)
{
    const QRect Screen = Form.screen()->availableGeometry();
    const QWidget* Owner = Form.parentWidget() ? Form.parentWidget()->window() : nullptr;
    QRect Place({}, Size);
    Place.moveCenter(Owner && Owner->isVisible() ? Owner->geometry().center() : Screen.center());
    return MovedInto(RoomOn(Screen, Form), Place);
}

bool Restore(QWidget& Form, const QString& Suffix, bool KeepsSize)
{
    const QString Group = GroupOf(Form, Suffix);
    Form.ensurePolished();
    if (!Form.testAttribute(Qt::WA_Resized))
        Form.adjustSize();
    const std::optional<QRect> Stored = ReadPlace(Group);
    if (!Stored) {
        Form.setGeometry(Centred(Form, Form.size()));
        return false;
    }
    QRect Place = TSettingsStore::AreSharedWithOlderVersions() ? FromPixels(Form, *Stored) : *Stored;
    if (KeepsSize)
        Place.setSize(Form.size());
    Place.setSize(Place.size().boundedTo(Form.screen()->virtualSize()).expandedTo(Form.minimumSizeHint()));
    Form.setGeometry(IsWithinReach(Place) ? MovedIntoView(Form, Place) : Centred(Form, Place.size()));
    if (TSettingsStore::User().ReadBool(Group, "Maximized"))
        Form.setWindowState(Form.windowState() | Qt::WindowMaximized);
    return true;
}

} // namespace

void SetStartSize(QWidget& Form, int Characters, int Lines)
{
    Form.ensurePolished();
    const QFontMetrics Text = Form.fontMetrics();
    Form.resize(QSize(Characters * Text.averageCharWidth(), Lines * Text.height())
                    .expandedTo(Form.sizeHint())
                    .boundedTo(RoomOn(Form.screen()->availableGeometry(), Form).size()));
}

QRect MovedInto(const QRect& Room, QRect Place)
{
    Place.setSize(Place.size().boundedTo(Room.size()));
    Place.moveLeft(std::clamp(Place.left(), Room.left(), Room.right() + 1 - Place.width()));
    Place.moveTop(std::clamp(Place.top(), Room.top(), Room.bottom() + 1 - Place.height()));
    return Place;
}

void SetFormPositionRoot(const QString& Root)
{
    FormPositionRoot = Root;
}

void SaveFormPosition(const QWidget& Form, const QString& Suffix)
{
    const QString Group = GroupOf(Form, Suffix);
    QRect Place = Form.isMaximized() || Form.isFullScreen() ? Form.normalGeometry() : Form.geometry();
    if (TSettingsStore::AreSharedWithOlderVersions())
        Place = ToPixels(Form, Place);
    TSettingsStore& Store = TSettingsStore::User();
    Store.WriteInteger(Group, "Left", Place.x());
    Store.WriteInteger(Group, "Top", Place.y());
    Store.WriteInteger(Group, "Right", Place.x() + Place.width());
    Store.WriteInteger(Group, "Bottom", Place.y() + Place.height());
    Store.WriteBool(Group, "Maximized", Form.isMaximized());
}

bool RestoreFormPosition(QWidget& Form, const QString& Suffix)
{
    return Restore(Form, Suffix, HasFixedSize(Form));
}

void RestoreFormPlace(QWidget& Form)
{
    Restore(Form, {}, true);
}
