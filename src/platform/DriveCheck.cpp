#include "platform/DriveCheck.h"

#include <QFileInfo>
#include <QHash>

#include <chrono>
#include <filesystem>
#include <future>
#include <mutex>
#include <thread>
#include <tuple>

using namespace std::chrono_literals;

namespace {

using TClock = std::chrono::steady_clock;

constexpr auto Patience = 3s;
constexpr auto Validity = 1s; // of an answer
constexpr auto TimeToWake = 20s;
constexpr int MaxQuestions = 64;

struct TQuestion
{
    TClock::time_point Asked;
    std::shared_future<void> Answer;
};

bool IsAnsweredWithin(std::chrono::seconds Time, const TQuestion& Question)
{
    return !Question.Answer.valid() || Question.Answer.wait_for(Time) == std::future_status::ready;
}

// The free space is what no file system answers from a cache. Without the "/", Windows would be asked about
// the folder around this one, which may be on another drive. No detached thread asks: the compiler's library
// for Windows takes one that ends at that moment for the next one, which then never runs.
std::shared_future<void> Ask(const QString& Folder)
{
    return std::async(std::launch::async, [Path = QFileInfo(Folder + '/').filesystemFilePath()] {
        std::error_code Error;
        std::ignore = std::filesystem::space(Path, Error);
    });
}

} // namespace

bool IsDriveResponding(const QString& Folder)
{
    static std::mutex Lock;
    // Stays when the program ends, which would otherwise wait for the answers.
    static auto& Questions = *new QHash<QString, TQuestion>;
    if (Folder.isEmpty())
        return true;
    const std::scoped_lock Guard(Lock);
    bool IsAnyOpen = false;
    for (auto Asked = Questions.cbegin(); Asked != Questions.cend(); ++Asked) {
        const bool IsOpen = !IsAnsweredWithin(0s, *Asked);
        if (IsOpen && Folder.startsWith(Asked.key())) // in that folder, too
            return false;
        IsAnyOpen = IsAnyOpen || IsOpen;
    }
    if (!IsAnyOpen && Questions.size() > MaxQuestions)
        Questions.clear();
    TQuestion& Question = Questions[Folder];
    if (Question.Answer.valid() && TClock::now() - Question.Asked < Validity)
        return true;
    try {
        Question = {TClock::now(), Ask(Folder)};
    } catch (const std::system_error&) { // no thread to be had
        return true;
    }
    return IsAnsweredWithin(Patience, Question);
}

bool WakeDrive(const QString& Folder)
{
    const TClock::time_point End = TClock::now() + TimeToWake;
    while (!IsDriveResponding(Folder)) {
        if (TClock::now() > End)
            return false;
        std::this_thread::sleep_for(50ms);
    }
    return true;
}
