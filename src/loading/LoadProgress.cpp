/*
 * Maps stages and their steps to one fraction of progress and polls the callback, whose answer
 * false ends the loading by an exception.
 */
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
    // Added after the report: in a stage from 0.2 to 0.6, a share of 0.5 adds 0.2.
    FDone += (FEnd - FStart) * Share;
}

void TLoadSteps::Fetch(QStringList FileNames)
{
    if (!FProgress)
        return;
    // Nobody might ever write to a pipe.
    erase_if(FileNames,
             [this](const QString& Name) { return FFetched.contains(Name) || !QFileInfo(Name).isFile(); });
    if (FileNames.isEmpty())
        return;
    FetchFiles({FileNames.begin(), FileNames.end()}, [this] { Next(0); });
    FFetched += FileNames;
}
