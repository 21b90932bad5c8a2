#include "widgets/FormPosition.h"
#include "platform/SettingsStore.h"

#include <QWidget>

#include <gtest/gtest.h>

#include <windows.h>

namespace {

QRect StoredPlace()
{
    const auto Edge = [](const char* Name) {
        return TSettingsStore::User().ReadInteger("FormPos\\QWidget#shared", Name);
    };
    return {QPoint(Edge("Left"), Edge("Top")), QPoint(Edge("Right") - 1, Edge("Bottom") - 1)};
}

QRect PlaceInWindows(const QWidget& Form)
{
    WINDOWPLACEMENT Placement = {};
    Placement.length = sizeof Placement;
    GetWindowPlacement(HWND(Form.winId()), &Placement);
    const RECT& Place = Placement.rcNormalPosition;
    return {QPoint(Place.left, Place.top), QPoint(Place.right - 1, Place.bottom - 1)};
}

// Older versions hand the stored place to Windows, and store what it says.
TEST(FormPosition, IsThatOfTheWindowWithItsFrame)
{
    for (const auto Type : {Qt::Window, Qt::Tool}) {
        SCOPED_TRACE(Type);
        QWidget First(nullptr, Type);
        First.setGeometry(100, 120, 333, 222);
        First.show();
        SaveFormPosition(First, "shared");
        const QRect Place = PlaceInWindows(First);
        EXPECT_GT(Place.height(), 222);
        EXPECT_EQ(StoredPlace(), Place);

        QWidget Second(nullptr, Type);
        EXPECT_TRUE(RestoreFormPosition(Second, "shared"));
        Second.show();
        EXPECT_EQ(PlaceInWindows(Second), Place);
        Second.showMaximized();
        SaveFormPosition(Second, "shared");
        EXPECT_EQ(StoredPlace(), Place);
    }
}

// A view that had one keeps it among the other views, and Qt does not always draw such plots anew.
TEST(FormPosition, GivesNoWindowToAnOwnerThatIsNotShownYet)
{
    QWidget View;
    QWidget Tool(&View, Qt::Tool);
    SaveFormPosition(Tool, "owned");
    EXPECT_TRUE(RestoreFormPosition(Tool, "owned"));
    EXPECT_EQ(View.internalWinId(), 0u);
}

} // namespace
