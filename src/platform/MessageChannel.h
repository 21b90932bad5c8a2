#pragma once

#include <QByteArray>
#include <QLocalServer>
#include <QString>

#include <functional>
#include <optional>

// Receives messages that other programs of the same user send to a name, and answers each with a number. It
// stands for the messages between windows that Windows programs use.
class TMessageChannel
{
public:
    // Called on the thread of the event loop. The sender waits for the answer, so work that takes long starts
    // afterwards.
    using TOnMessage = std::function<int(int Message, const QByteArray& Data)>;
    static constexpr qsizetype MaxDataSize = 64 * 1024;

    // Listens until it is destroyed. When another program listens to that name already, this one hears
    // nothing.
    TMessageChannel(const QString& Name, TOnMessage OnMessage);
    bool IsListening() const { return FServer.isListening(); }

    // The receiver's answer; nothing when nobody listens, or not in time.
    static std::optional<int> Send(const QString& Name, int Message, const QByteArray& Data = {},
                                   int TimeOutMilliSeconds = 5000);

private:
    void Serve(QLocalSocket& Socket) const;

    TOnMessage FOnMessage;
    QLocalServer FServer;
};
