#pragma once

#include <QByteArray>
#include <QLocalServer>
#include <QLocalSocket>
#include <QString>

#include <functional>
#include <optional>

// Receives messages that other programs of the same user send to a name, and replies to each with a number.
// It takes the place of Windows' window messages.
class TMessageChannel
{
public:
    // Called on the thread of the event loop. The sender blocks until the reply, so defer long work.
    using TOnMessage = std::function<int(int Message, const QByteArray& Data)>;
    static constexpr qsizetype MaxDataSize = 64 * 1024;

    // Listens until destroyed. If another program already listens on the name, this one follows when that
    // ends.
    TMessageChannel(const QString& Name, TOnMessage OnMessage);
    bool IsListening() const { return FServer.isListening(); }

    // Returns the receiver's reply; nullopt if there is no listener, or on timeout.
    static std::optional<int> Send(const QString& Name, int Message, const QByteArray& Data = {},
                                   int TimeOutMilliSeconds = 5000);

private:
    void TakeName();
    void Serve(QLocalSocket& Socket) const;

    const QString FSocketName;
    TOnMessage FOnMessage;
    QLocalServer FServer;
    QLocalSocket FListener; // to the program that listens meanwhile
};
