#include "loading/LoadProgress.h"

#include "platform/OnlineFiles.h"

#include <algorithm>

void TLoadSteps::Begin(const QString& Activity, double End)
{
    FActivity = Activity;
    FStart = FDone = FEnd;
    FEnd = End;
}

void TLoadSteps::Next(double Share)
{
    if (FProgress && !FProgress(std::min(FDone, FEnd), FActivity))
        throw TLoadingStopped();
    FDone += (FEnd - FStart) * Share;
}

void TLoadSteps::Fetch(std::vector<QString> FileNames)
{
    if (FProgress)
        FetchFiles(std::move(FileNames), [this](std::size_t) { Next(0); });
}
