#pragma once

#include "support/FolderHashes.h"
#include "support/OtherProgram.h"

#include <QDeadlineTimer>
#include <QThread>

#include <array>
#include <random>
#include <set>

// What programs have stored under names of their own until they were killed, and were told to be saved.
struct TConfirmedWork
{
    std::set<QByteArray> Stored, Deleted;
};

// Notes each step of one program's work. Names are of one word.
class TWorkLog
{
public:
    TWorkLog(const QString& Folder, int Program) : FFile(NameOf(Folder, Program))
    {
        if (!FFile.open(QIODevice::WriteOnly | QIODevice::Unbuffered))
            std::_Exit(1);
    }
    static QString NameOf(const QString& Folder, int Program)
    {
        return Folder + "/log" + QString::number(Program);
    }
    void Stored(const QByteArray& Name) { Note("stored", Name); }
    void Deleting(const QByteArray& Name) { Note("deleting", Name); } // from now on it may be there or not
    void Deleted(const QByteArray& Name) { Note("deleted", Name); }

private:
    void Note(const QByteArray& Step, const QByteArray& Name) { FFile.write(Step + ' ' + Name + '\n'); }

    QFile FFile;
};

// Runs three such programs at a time, which never end by themselves and have logs in the folder. Kills one
// after the other at random and starts the next.
inline TConfirmedWork WorkOfKilledPrograms(const TOtherProgram& Work, const QString& Folder, int Kills)
{
    constexpr int LongestWork = 300, LongestSave = 5000; // bytes of the logs, microseconds
    int Started = 0;
    const auto Start = [&] { return Work.Start(Folder, ++Started); };
    const auto LogSize = [&] {
        qint64 Size = 0;
        for (int Program = 1; Program <= Started; ++Program)
            Size += QFileInfo(TWorkLog::NameOf(Folder, Program)).size();
        return Size;
    };
    std::array Programs{Start(), Start(), Start()};
    const auto Kill = [](const std::unique_ptr<QProcess>& Program) {
        Program->kill();
        Program->waitForFinished();
    };
    std::mt19937 Random(1);
    for (int Killed = 0; Killed < Kills; ++Killed) {
        // As long as it takes on a busy machine, but then at any moment of a save.
        const qint64 Until = LogSize() + Random() % LongestWork;
        for (const QDeadlineTimer Limit(60'000); LogSize() < Until && !Limit.hasExpired();)
            QThread::usleep(200);
        QThread::usleep(Random() % LongestSave);
        auto& Program = Programs[Random() % Programs.size()];
        Kill(Program);
        Program = Start();
    }
    std::ranges::for_each(Programs, Kill);

    TConfirmedWork Confirmed;
    for (int Program = 1; Program <= Started; ++Program)
        for (const QByteArray& Line : BytesOfFile(TWorkLog::NameOf(Folder, Program)).split('\n')) {
            const QByteArray Name = Line.mid(Line.indexOf(' ') + 1);
            if (Line.startsWith("stored"))
                Confirmed.Stored.insert(Name);
            else if (Line.startsWith("deleting"))
                Confirmed.Stored.erase(Name);
            else if (Line.startsWith("deleted"))
                Confirmed.Deleted.insert(Name);
        }
    return Confirmed;
}
