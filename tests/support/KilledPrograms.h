#pragma once

#include "support/FolderHashes.h"

#include <QDeadlineTimer>

#include <array>
#include <functional>
#include <random>
#include <set>

#include <csignal>
#include <sys/wait.h>
#include <unistd.h>

// What programs have stored under names of their own until they were killed, and were told to be saved.
struct TConfirmedWork
{
    std::set<QByteArray> Stored, Deleted;
};

// Notes each step of one program's work. Names are of one word.
class TWorkLog
{
public:
    explicit TWorkLog(const QString& FileName) : FFile(FileName)
    {
        if (!FFile.open(QIODevice::WriteOnly | QIODevice::Append | QIODevice::Unbuffered))
            _exit(1);
    }
    void Stored(const QByteArray& Name) { Note("stored", Name); }
    void Deleting(const QByteArray& Name) { Note("deleting", Name); } // from now on it may be there or not
    void Deleted(const QByteArray& Name) { Note("deleted", Name); }

private:
    void Note(const QByteArray& Step, const QByteArray& Name) { FFile.write(Step + ' ' + Name + '\n'); }

    QFile FFile;
};

// Runs Work in three programs at a time, which never end by themselves. Kills one after the other at random
// and starts the next.
inline TConfirmedWork WorkOfKilledPrograms(const QString& LogName, int Kills,
                                           const std::function<void(int Program, TWorkLog& Log)>& Work)
{
    constexpr int LongestWork = 300, LongestSave = 5000; // bytes of the log, microseconds
    int Started = 0;
    const auto Start = [&] {
        ++Started;
        const pid_t Program = fork();
        if (Program == 0) {
            TWorkLog Log(LogName);
            Work(Started, Log);
            _exit(0);
        }
        return Program;
    };
    const auto Kill = [](pid_t Program) {
        kill(Program, SIGKILL);
        waitpid(Program, nullptr, 0);
    };
    std::array Programs{Start(), Start(), Start()};
    std::mt19937 Random(1);
    for (int Killed = 0; Killed < Kills; ++Killed) {
        // As long as it takes on a busy machine, but then at any moment of a save.
        const qint64 Until = QFileInfo(LogName).size() + Random() % LongestWork;
        for (const QDeadlineTimer Limit(60'000); QFileInfo(LogName).size() < Until && !Limit.hasExpired();)
            usleep(200);
        usleep(Random() % LongestSave);
        pid_t& Program = Programs[Random() % Programs.size()];
        Kill(Program);
        Program = Start();
    }
    std::ranges::for_each(Programs, Kill);

    TConfirmedWork Confirmed;
    for (const QByteArray& Line : BytesOfFile(LogName).split('\n')) {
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
