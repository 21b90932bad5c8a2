/*
 * Checks the kernel's log, an INI file with a General section and one section per step, from both
 * sides: text written by hand is read through the log classes, and what these classes save is read
 * back as a plain INI file or by a second object. Much of it pins what happens to odd input, such
 * as bad numbers and dates, missing files, quoted parameters and unknown names.
 */
#include "loading/projects/KernelLogFile.h"
#include "platform/IniFile.h"
#include "support/ProjectFolder.h"

#include <gtest/gtest.h>

TEST(KernelLogFile, ReadsWhatTheKernelHasWrittenSoFar)
{
    const TProjectFolder Folder;
    // The huge StepsCount stands beside just two step sections, 1 and 1000, so the number of steps
    // says nothing about which sections exist. The section name in lower case must still be found.
    Folder.Write("a.LOG", "[general]\r\nStepsCount=2147483647\r\nCalcMode=\"Flow\"\r\nErrorCode=x\r\n"
                          "DateTime=02-03-2011 14:05\r\n[Step001]\r\nLeadNumber=7\r\nLeadFinished=1\r\n"
                          "[Step1000]\r\nLeadFinished=yes\r\nLeadNumber=8\r\nDateTime=never\r\n");
    TKernelLogFile Log(Folder("a.LOG"));
    EXPECT_EQ(Log.CalcMode(), kcmFlow);
    EXPECT_EQ(Log.General.ErrorCode, -1);
    // The day comes first: 02-03-2011 is 2 March.
    EXPECT_EQ(Log.General.DateTime, QDateTime({2011, 3, 2}, {14, 5}));
    EXPECT_EQ(Log.GetStepLeadNr(1), -1) << "Steps are read on request only.";
    // "1" counts as finished and "yes" does not. Step 1000 still gives its lead number despite its
    // unreadable date, and -1 stands for a step that has no section.
    for (const auto& [Step, Lead, IsDone] : {std::tuple{1, 7, true}, {1000, 8, false}, {-1, -1, false}}) {
        Log.RefreshStep(Step);
        EXPECT_EQ(Log.GetStepLeadNr(Step), Lead);
        EXPECT_EQ(Log.GetStepDoneWithLead(Step), IsDone) << Step;
    }

    // A date without a time is accepted. The same Log object must notice the new file without
    // being told to refresh.
    Folder.Write("a.LOG", "[General]\r\nStepsCount=4\r\nDateTime=02-03-2011\r\n");
    EXPECT_EQ(Log.GetStepsCount(), 4);
    // 13 would be the month here, so the count of 4 from the previous text stays.
    Folder.Write("a.LOG", "[General]\r\nStepsCount=5\r\nDateTime=02-13-2011\r\n");
    EXPECT_EQ(Log.GetStepsCount(), 4) << "A section with a bad date is not read.";
    EXPECT_EQ(TKernelLogFile(Folder("missing.LOG")).GetStepsCount(), 0);
}

TEST(KernelLogFile, CountsEachStepOnceAndReportsAFailedWrite)
{
    const TProjectFolder Folder;
    TKernelLogFile Log(Folder("a.LOG"));
    // Step 1 is added twice: the second call replaces lead 1 by lead 2 in the same section, so the
    // count ends at 2, not 3.
    ASSERT_TRUE(Log.SaveGeneral() && Log.AddStep(0, 1, false) && Log.AddStep(1, 1, false) &&
                Log.AddStep(1, 2, true));
    const TIniFile File = TIniFile::Load(Folder("a.LOG"));
    EXPECT_EQ(File.Sections().join(' '), "General Step000 Step001");
    EXPECT_EQ(File.Keys("General").join(' '),
              "Version CalcMode CalcType ErrorCode ErrorMsg StepsCount ErrorParams DateTime");
    EXPECT_EQ(File.ReadString("Step001", "LeadNumber") + File.ReadString("Step001", "LeadFinished"), "2True");
    EXPECT_EQ(TKernelLogFile(Folder("a.LOG")).GetStepsCount(), 2);

    ASSERT_TRUE(Log.RemoveAllSteps());
    EXPECT_EQ(TIniFile::Load(Folder("a.LOG")).Sections().join(' '), "General");
    EXPECT_EQ(Log.GetStepsCount(), 0);
    EXPECT_FALSE(TKernelLogFile(Folder("no folder/a.LOG")).AddStep(0, 1, true));
}

TEST(KernelLogFile, ErrorParametersSurviveTheFile)
{
    const TProjectFolder Folder;
    // Quotes are needed where a parameter holds a blank, a bar or a quote, and a quote inside is
    // doubled: d"| is written as "d""|".
    const std::pair<const char*, QStringList> Cases[] = {{"", {}},
                                                         {R"("")", {""}},
                                                         {"a|", {"a", ""}},
                                                         {"|a", {"", "a"}},
                                                         {R"("a b"|c|"d""|")", {"a b", "c", "d\"|"}}};
    for (const auto& [Text, Params] : Cases) {
        TGeneralLogSection Written, Read;
        for (const QString& Param : Params)
            Written.AddErrorParam(Param);
        EXPECT_EQ(Written.GetErrorParams(), Text);
        ASSERT_TRUE(Written.SaveToLog(Folder("a.LOG")) && Read.LoadFromLog(Folder("a.LOG")));
        // Starts one before the first parameter and ends one past the last, so both ends must give
        // NO_PARAM.
        for (int Index = -1; Index <= Params.size(); ++Index)
            EXPECT_EQ(Read.GetErrorParam(Index), Params.value(Index, "NO_PARAM")) << Text << ", " << Index;
    }
    // Outside quotes a blank separates like a bar, and a quote left open ends with the text, which
    // gives A, b and c. Adding "a" is then refused with -1 and the list stays as it was.
    Folder.Write("a.LOG", "[General]\r\nErrorParams=A b | \"c\r\n");
    TGeneralLogSection General;
    ASSERT_TRUE(General.LoadFromLog(Folder("a.LOG")));
    EXPECT_EQ(General.AddErrorParam("a"), -1);
    EXPECT_EQ(General.GetErrorParams(), "A|b|c");
}

TEST(KernelLogFile, NamesAreCaseSensitive)
{
    EXPECT_EQ(TKernelLogFile::StrToCalcMode("flow"), kcmClassic);
    EXPECT_EQ(TKernelLogFile::CalcModeToStr(3), "");
    EXPECT_EQ(TKernelLogFile::StrToCalcType("GWF Transient"), 150);
    EXPECT_EQ(TKernelLogFile::StrToCalcType("GWF Transient "), 0);
    // 65536 + 80 is 65616, whose low 16 bits are 80; the higher bit must not hide the name.
    EXPECT_EQ(TKernelLogFile::CalcTypeToStr(65536 + 80), "Plastic");
}
