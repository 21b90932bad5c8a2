/*
 * Carries small messages between programs over a local socket. A request is a qint32 message, a
 * quint32 size and that many bytes; the answer is one qint32, after which the receiver
 * disconnects. One receiver listens under a name, while others stay connected to it and try to
 * take the name over when that connection breaks. Receiving runs on Qt signals and needs an event
 * loop; sending blocks until its time is up.
 */
#include "platform/MessageChannel.h"

#include "platform/RuntimeFolder.h"

#include <QDataStream>
#include <QDeadlineTimer>
#include <QLocalServer>
#include <QLocalSocket>
#include <QRandomGenerator>
#include <QTimer>

namespace {
constexpr qsizetype MaxDataSize = 64 * 1024;

QString SocketName(const QString& Name)
{
    // Without slashes the name stays a single file in the folder: "a/b" gives "Sorvik_ab".
    return RuntimeFolder() + "/Sorvik_" + QString(Name).remove('/');
}

// Returns false if there is no listener.
bool Write(QLocalSocket& Socket, const QString& Name, int Message, const QByteArray& Data, int TimeOut)
{
    Socket.connectToServer(SocketName(Name));
    if (!Socket.waitForConnected(TimeOut))
        return false;
    QDataStream Stream(&Socket);
    Stream << qint32(Message) << quint32(Data.size());
    Stream.writeRawData(Data.constData(), Data.size());
    Socket.flush();
    return true;
}
} // namespace

struct TMessageChannel::TReceiver
{
    TReceiver(const QString& Name, TOnMessage OnMessage);
    void TakeName();
    void Serve(QLocalSocket& Socket) const;

    const QString FSocketName;
    TOnMessage FOnMessage;
    // Declared before FListener, so it is destroyed after it and outlives the signals that use it
    // as their context.
    QLocalServer FServer;
    QLocalSocket FListener; // to the program that listens meanwhile
};

TMessageChannel::TReceiver::TReceiver(const QString& Name, TOnMessage OnMessage)
    : FSocketName(SocketName(Name)), FOnMessage(std::move(OnMessage))
{
    FServer.setSocketOptions(QLocalServer::UserAccessOption);
    QObject::connect(&FServer, &QLocalServer::newConnection, &FServer, [this] {
        while (QLocalSocket* Socket = FServer.nextPendingConnection()) {
            QObject::connect(Socket, &QLocalSocket::disconnected, Socket, &QObject::deleteLater);
            QObject::connect(Socket, &QLocalSocket::readyRead, Socket, [this, Socket] { Serve(*Socket); });
            // Data may have arrived before readyRead was connected, and would then raise no
            // signal.
            Serve(*Socket);
        }
    });

    QObject::connect(&FListener, &QLocalSocket::disconnected, &FServer, [this] {
        // Not at the same moment as others that have waited.
        constexpr int LongestDelay = 300; // ms
        // The delay is 0 to 299 ms. Whoever listens first is found by the others, which connect to
        // it and wait again.
        QTimer::singleShot(QRandomGenerator::global()->bounded(LongestDelay), &FServer,
                           [this] { TakeName(); });
    });
    TakeName();
}

// Listening would take the name from its current owner. A crashed program leaves its socket behind, but
// nothing accepts connections on it.
void TMessageChannel::TReceiver::TakeName()
{
    // A connection that succeeds is kept open without sending anything: its end is the sign that
    // the name is free.
    FListener.connectToServer(FSocketName);
    if (!FListener.waitForConnected(1000))
        FServer.listen(FSocketName);
}

void TMessageChannel::TReceiver::Serve(QLocalSocket& Socket) const
{
    QDataStream Stream(&Socket);
    // A request may come in pieces. Until it is complete, the transaction puts back what was read,
    // and the next readyRead starts again from the message number.
    Stream.startTransaction();
    qint32 Message = 0;
    quint32 Size = 0;
    Stream >> Message >> Size;
    // Checked before the array is made, so that a wrong size cannot claim up to 4 GB.
    if (Stream.status() == QDataStream::Ok && Size > MaxDataSize)
        return Socket.abort();
    QByteArray Data(Size, '\0');
    // If 4 of 10 bytes are there, this makes the commit below fail and roll back.
    if (Stream.readRawData(Data.data(), Size) != qint64(Size))
        Stream.setStatus(QDataStream::ReadPastEnd);
    if (!Stream.commitTransaction())
        return;
    // The handler runs right here, and the sender waits for it. Disconnecting afterwards still
    // sends the pending answer first.
    Stream << qint32(FOnMessage(Message, Data));
    Socket.disconnectFromServer();
}

QString TMessageChannel::OwnName()
{
    return "Output";
}

bool TMessageChannel::SenderWaitsForResult()
{
    return false;
}

TMessageChannel::TMessageChannel(const QString& Name, TOnMessage OnMessage)
    : FReceiver(std::make_unique<TReceiver>(Name, std::move(OnMessage)))
{
}

TMessageChannel::~TMessageChannel() = default;

bool TMessageChannel::IsListening() const
{
    // False while another program has the name; it can become true later.
    return FReceiver->FServer.isListening();
}

std::optional<int> TMessageChannel::Send(const QString& Name, int Message, const QByteArray& Data,
                                         int TimeOutMilliSeconds)
{
    // One deadline covers both steps: of 1000 ms, connecting may use 300, which leaves 700 for the
    // answer.
    const QDeadlineTimer End(TimeOutMilliSeconds);
    QLocalSocket Socket;
    if (Data.size() > MaxDataSize || !Write(Socket, Name, Message, Data, TimeOutMilliSeconds))
        return std::nullopt;
    // No answer in time does not mean that the message was not handled.
    while (Socket.bytesAvailable() < qint64(sizeof(qint32)))
        if (!Socket.waitForReadyRead(End.remainingTime()))
            return std::nullopt;
    qint32 Answer = 0;
    QDataStream(&Socket) >> Answer;
    return Answer;
}

void TMessageChannel::Post(const QString& Name, int Message)
{
    // This waits up to 200 ms for the answer, then drops it.
    Send(Name, Message, {}, 200);
}

bool TMessageChannel::BringToFront(const QString& Name)
{
    QLocalSocket Socket; // without a reply: a busy program is there, too
    return Write(Socket, Name, ComeToFrontMessage, {}, 200);
}
