#pragma once

#include <QProcess>

#include <memory>

// A part of a test that runs in programs of its own: in this one, started again.
class TOtherProgram
{
public:
    // Folder and Number are those of the start. For static objects only.
    using TWork = void (*)(const QString& Folder, int Number);
    TOtherProgram(const char* Name, TWork Work);
    Q_DISABLE_COPY_MOVE(TOtherProgram)

    std::unique_ptr<QProcess> Start(const QString& Folder, int Number) const;
    QStringList Arguments(const QString& Folder, int Number) const; // to start it otherwise

    // For the main function: whether this program was started for such a part, and the run of that.
    static bool IsMeant(int ArgumentCount, char** Arguments);
    static int Run();

private:
    const char* const FName;
    const TWork FWork;
    const TOtherProgram* const FNext;
};
