/*
 * Exchanges window messages with other programs, whose windows are found by their class names. An
 * unseen window receives: HandleMessage gets its TReceiver from the window's user data, Answer
 * calls the handler, and the handler's number returns to the sender. Send looks up the other
 * window and waits for such a number, while Post doesn't wait. For copied data, the first four
 * bytes of a QByteArray are the record's number in little-endian order and the rest is its
 * content.
 */
#include "platform/MessageChannel.h"

#include "platform/Foreground.h"
#include "platform/windows/WideString.h"

#include <QDir>
#include <QtEndian>

#include <exception>

#include <windows.h>

#include <shellapi.h>

namespace {

// Some programs register their windows twice, for both kinds of texts.
HWND FindMainWindow(const QString& ClassName)
{
    const HWND Window = FindWindowW(WideString(ClassName), nullptr);
    return Window ? Window : FindWindowW(WideString(ClassName + ".UnicodeClass"), nullptr);
}

QByteArray DataOf(const COPYDATASTRUCT& Sent)
{
    // A dwData of 0x01020304 becomes the bytes 04 03 02 01, before the content. The bytes are
    // copied, since the sender's record is valid only while the message is handled.
    QByteArray Data(4, '\0');
    qToLittleEndian(quint32(Sent.dwData), Data.data());
    return Data.append(static_cast<const char*>(Sent.lpData), qsizetype(Sent.cbData));
}

QByteArray TakeNames(HDROP Dropped)
{
    QStringList Names;
    // The index -1 asks for the number of files. Below, the length comes without the closing null,
    // hence the + 1.
    const UINT Count = DragQueryFileW(Dropped, UINT(-1), nullptr, 0);
    for (UINT File = 0; File < Count; ++File) {
        std::wstring Name(DragQueryFileW(Dropped, File, nullptr, 0) + 1, L'\0');
        DragQueryFileW(Dropped, File, Name.data(), UINT(Name.size()));
        Names += QDir::fromNativeSeparators(QString::fromWCharArray(Name.c_str()));
    }
    DragFinish(Dropped);
    return Names.join(u'\n').toUtf8();
}

} // namespace

// A window that is never seen, beside the main window, whose class Qt chooses.
struct TMessageChannel::TReceiver
{
    TReceiver(const QString& Name, TOnMessage OnMessage) : OnMessage(std::move(OnMessage))
    {
        WNDCLASSW Class = {};
        Class.lpfnWndProc = HandleMessage;
        Class.hInstance = GetModuleHandleW(nullptr);
        Class.lpszClassName = WideString(Name);
        RegisterClassW(&Class); // may be registered already
        Window = CreateWindowExW(WS_EX_TOOLWINDOW, WideString(Name), nullptr, WS_POPUP, 0, 0, 0, 0, nullptr,
                                 nullptr, Class.hInstance, nullptr);
        // Until this is set, HandleMessage finds no receiver and leaves the messages of the
        // window's creation to Windows. The window keeps this address, so a TReceiver must stay
        // where it is.
        if (Window)
            SetWindowLongPtrW(Window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
    }
    ~TReceiver()
    {
        // Windows lets only the thread that made a window destroy it. The messages this sends
        // still reach HandleMessage, while the members exist.
        if (Window)
            DestroyWindow(Window);
    }
    Q_DISABLE_COPY_MOVE(TReceiver)

    static LRESULT CALLBACK HandleMessage(HWND Window, UINT Message, WPARAM First, LPARAM Second)
    {
        constexpr UINT FirstOfSystem = 0xC000; // behind the messages that programs number themselves
        const auto* Receiver = reinterpret_cast<const TReceiver*>(GetWindowLongPtrW(Window, GWLP_USERDATA));
        if (Receiver && Message == WM_COPYDATA)
            return Receiver->Answer(CopyDataMessage,
                                    DataOf(*reinterpret_cast<const COPYDATASTRUCT*>(Second)));
        if (Receiver && Message == WM_DROPFILES)
            return Receiver->Answer(DropFilesMessage, TakeNames(reinterpret_cast<HDROP>(First)));
        // WM_CLOSE goes to the handler alone, as DefWindowProcW would destroy the window. Of the
        // others, 0x0400 to 0xBFFF pass, and 0xC000 doesn't.
        if (Receiver && (Message == WM_CLOSE || (Message >= WM_USER && Message < FirstOfSystem)))
            return Receiver->Answer(int(Message), {});
        // Who takes this for the main window may want to see it.
        if (Message == WM_ACTIVATE && LOWORD(First) != WA_INACTIVE)
            PostMessageW(Window, ComeToFrontMessage, 0, 0);
        return DefWindowProcW(Window, Message, First, Second);
    }
    // No exception may pass through Windows.
    int Answer(int Message, const QByteArray& Data) const
    {
        try {
            return OnMessage(Message, Data);
        } catch (const std::exception& Error) {
            qWarning("A message of another program failed: %s", Error.what());
            return 1;
        }
    }

    const TOnMessage OnMessage;
    HWND Window = nullptr;
};

// Windows of this family of programs are named after their class in the source.
QString TMessageChannel::OwnName()
{
    return "TKnvOutMainForm";
}

bool TMessageChannel::SenderWaitsForResult()
{
    return true;
}

TMessageChannel::TMessageChannel(const QString& Name, TOnMessage OnMessage)
    : FReceiver(std::make_unique<TReceiver>(Name, std::move(OnMessage)))
{
}

TMessageChannel::~TMessageChannel() = default;

bool TMessageChannel::IsListening() const
{
    return FReceiver->Window != nullptr;
}

std::optional<int> TMessageChannel::Send(const QString& Name, int Message, const QByteArray& Data,
                                         int TimeOutMilliSeconds)
{
    const HWND Window = FindMainWindow(Name);
    // Six bytes become a number from the first four and a content of two. With fewer than four,
    // the number stays 0 and the content is empty.
    QByteArray Rest = Data.sliced(std::min<qsizetype>(Data.size(), 4));
    COPYDATASTRUCT Record = {};
    if (Data.size() >= 4)
        Record.dwData = qFromLittleEndian<quint32>(Data.constData());
    Record.cbData = DWORD(Rest.size());
    Record.lpData = Rest.data();
    DWORD_PTR Reply = 0;
    const LPARAM Second = Message == CopyDataMessage ? reinterpret_cast<LPARAM>(&Record) : 0;
    // A reply of 0 is a result too, so a missing window, a hung program or a timeout gives nullopt
    // instead.
    if (!Window || !SendMessageTimeoutW(Window, UINT(Message), 0, Second, SMTO_ABORTIFHUNG,
                                        UINT(TimeOutMilliSeconds), &Reply))
        return std::nullopt;
    return int(Reply);
}

void TMessageChannel::Post(const QString& Name, int Message)
{
    if (const HWND Window = FindMainWindow(Name))
        PostMessageW(Window, UINT(Message), 0, 0);
}

bool TMessageChannel::BringToFront(const QString& Name)
{
    const HWND Window = FindMainWindow(Name);
    if (Window)
        BringToForeground(reinterpret_cast<quintptr>(Window));
    return Window != nullptr;
}
