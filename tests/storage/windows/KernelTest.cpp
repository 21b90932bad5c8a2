/*
 * Reads a step file over and over while another process replaces it with one of two prepared
 * steps. Each step carries its number in every value, so a mixture of two would show at once. The
 * pairs of number and size that were seen prove at the end that both steps were met.
 */
#include "storage/blocks/BinaryFile.h"

#include <QCoreApplication>
#include <QProcess>
#include <QTemporaryDir>

#include <gtest/gtest.h>

#include <set>

// The kernel writes a step again and again. Neither ever fails, and no reader sees half of one.
TEST(KernelAtWork, WritesStepsThatAreReadWhole)
{
    const QTemporaryDir Folder;
    const auto WriteStep = [&](const char* Name, int Step, int Count) {
        TBinaryFile File;
        File.Add<TIntegerBlock>("GENERAL").Append(std::vector<std::int32_t>(10, Step));
        File.Add<TDoubleBlock>("STRESS_").Append(std::vector<double>(Count, Step));
        File.SaveAsBinary(Folder.filePath(Name));
        return Folder.filePath(Name);
    };
    // The first content has only 10 stresses, which tells it from the step 1 with 400000 that the
    // other process writes.
    const QString File = WriteStep("Dam (old) İzmir Äẞ.x003", 1, 10);
    QProcess Kernel;
    Kernel.start(QCoreApplication::applicationDirPath() + "/peers/Kernel.exe",
                 {QDir::toNativeSeparators(File), "20", WriteStep("first", 1, 400'000),
                  WriteStep("second", 2, 300'000)});
    ASSERT_TRUE(Kernel.waitForStarted());

    std::set<std::pair<int, std::size_t>> Seen;
    // Waits 0 to 39 milliseconds, a different time in each round, so that the readings fall on
    // different moments of the writing.
    for (int Reading = 0; !Kernel.waitForFinished(Reading % 40); ++Reading) {
        // Takes turns between the two ways to read, since one loads values only when they are
        // asked for.
        const TBinaryFile Step(File, Reading % 2 ? cmCacheOnDemand : cmInMemory);
        const int Number = Step.GetIntValue("GENERAL", 0);
        const auto Stresses = Step.Find<TDoubleBlock>("STRESS_")->Values();
        ASSERT_TRUE(std::ranges::all_of(Stresses, [&](double Stress) { return Stress == Number; }));
        Seen.emplace(Number, Stresses.size());
    }
    EXPECT_EQ(Kernel.readAll().trimmed(), "done");
    // The content from the start may account for one pair, so a second one must have come from the
    // other process.
    EXPECT_GT(Seen.size(), 1u) << "nothing was read meanwhile";
    EXPECT_TRUE(Seen.contains({1, 400'000}) && Seen.contains({2, 300'000}));
}
