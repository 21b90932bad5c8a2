#pragma once

#include <QByteArray>
#include <QString>

#include <functional>
#include <memory>
#include <optional>

// Messages between programs of the same user. On Windows they are window messages, and a name is the class of
// a program's main window. On Linux local sockets take their place.
class TMessageChannel
{
public:
    // Called on the thread of the event loop. The sender blocks until the reply, so defer long work.
    using TOnMessage = std::function<int(int Message, const QByteArray& Data)>;

    // Under which the programs around this one find it.
    static QString OwnName();
    // Whether senders wait as long as their request takes, so that the reply may say how it went.
    static bool SenderWaitsForResult();

    // Its data begin with 32 bits of the sender's choice.
    static constexpr int CopyDataMessage = 0x004A;
    // The data are names of files, one a line, in UTF-8.
    static constexpr int DropFilesMessage = 0x0233;
    // The sender wants this program to end, as if the user had closed its main window.
    static constexpr int CloseMessage = 0x0010;
    // The sender wants this program to be in front of its own windows.
    static constexpr int ComeToFrontMessage = 1196;

    // Listens until destroyed. On Linux, if another program already listens on the name, this one follows
    // when that ends.
    TMessageChannel(const QString& Name, TOnMessage OnMessage);
    ~TMessageChannel();
    Q_DISABLE_COPY_MOVE(TMessageChannel)
    bool IsListening() const;

    // Returns the receiver's reply; nullopt if there is no listener, or on timeout.
    static std::optional<int> Send(const QString& Name, int Message, const QByteArray& Data = {},
                                   int TimeOutMilliSeconds = 5000);
    // Without a reply.
    static void Post(const QString& Name, int Message);
    // Returns false if there is no such program.
    static bool BringToFront(const QString& Name);

private:
    struct TReceiver;
    std::unique_ptr<TReceiver> FReceiver;
};
