/*
 * Puts text and a picture on the Windows clipboard and reads them back through plain system calls.
 * A second thread then keeps the clipboard open, to show that a short hold is waited out and a
 * long one ends in a message.
 */
#include "widgets/Clipboard.h"

#include "support/ModalUser.h"

#include <gmock/gmock.h>

#include <QImage>

#include <future>

#include <windows.h>

namespace {

// What other programs get.
QByteArray Pasted(UINT Format)
{
    EXPECT_TRUE(OpenClipboard(nullptr));
    const HANDLE Data = GetClipboardData(Format);
    // Copies the bytes, since the memory belongs to the clipboard and may change once it is
    // closed.
    const QByteArray Result(static_cast<const char*>(GlobalLock(Data)), qsizetype(GlobalSize(Data)));
    GlobalUnlock(Data);
    CloseClipboard();
    return Result;
}

TEST(Clipboard, GivesTextsAndPicturesToOtherPrograms)
{
    ASSERT_TRUE(PutOnClipboard(QString("X\tσ\r\n1\t2\r\n")));
    EXPECT_EQ(QString::fromWCharArray(reinterpret_cast<const wchar_t*>(Pasted(CF_UNICODETEXT).constData())),
              "X\tσ\r\n1\t2\r\n");

    QImage Picture(30, 20, QImage::Format_RGB32);
    Picture.fill(qRgb(200, 100, 50));
    ASSERT_TRUE(PutOnClipboard(Picture));
    const QByteArray Bitmap = Pasted(CF_DIB);
    const auto& Header = *reinterpret_cast<const BITMAPINFOHEADER*>(Bitmap.constData());
    EXPECT_EQ(std::pair(Header.biWidth, Header.biHeight), std::pair(30L, 20L));
    // The pixels follow the header as blue, green, red: 50, 100, 200 are 32, 64, C8 in
    // hexadecimal.
    EXPECT_EQ(Bitmap.sliced(Header.biSize, 3), QByteArray("\x32\x64\xC8"));
}

TEST(Clipboard, IsAwaitedWhileAnotherProgramHoldsIt)
{
    TModalUser User;
    ASSERT_TRUE(PutOnClipboard(QString("before")));
    for (const int Milliseconds : {300, 3000}) {
        std::promise<void> Opened;
        const auto Other = std::async(std::launch::async, [&] {
            EXPECT_TRUE(OpenClipboard(nullptr));
            Opened.set_value();
            Sleep(DWORD(Milliseconds));
            CloseClipboard();
        });
        // Makes sure that the other thread holds the clipboard before the next call tries to open
        // it.
        Opened.get_future().wait();
        EXPECT_EQ(PutOnClipboard(QString("after")), Milliseconds == 300);
    }
    EXPECT_THAT(User.TakeMessages(), testing::HasSubstr("another program uses the clipboard"));
}

} // namespace
