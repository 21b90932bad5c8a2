#include "report/ReportFlags.h"

#include "printing/ReportResultData.h"

#include <QDir>

#include <gtest/gtest.h>

namespace {

class ReportFlags : public testing::Test
{
protected:
    void TearDown() override
    {
        QFile::remove(FileName);
        QFile::remove(FileName + ".bak");
    }
    TReportFlagsList Load(const QByteArray& Xml = {})
    {
        if (QFile File(FileName); !Xml.isEmpty() && File.open(QIODevice::WriteOnly))
            File.write(Xml);
        TReportFlagsList List;
        IsIntact = List.Load("Test", false);
        return List;
    }

    bool IsIntact = false;
    const QString FileName = TReportFlagsList::GetFileName("Test");
};

} // namespace

TEST_F(ReportFlags, ReadsAHandWrittenFileAndWhatItSaves)
{
    TReportFlagsList List = Load(R"(<ReportFlagsList><ReportFlagsNode><Description>Dam</Description>
        <Default>Yes</Default><AdvancedSelection>1</AdvancedSelection>
        <Enabled><ID PlotType="4" StructureType="1">41</ID></Enabled>
        <Disabled><ID PlotType="4" StructureType="1">41</ID><Other>5</Other></Disabled>
        </ReportFlagsNode></ReportFlagsList>)");
    for (int Round = 0; Round < 2; ++Round) {
        ASSERT_TRUE(IsIntact);
        ASSERT_EQ(List.Count(), 3);
        const TReportFlags& Flags = List.GetReportFlags(2);
        EXPECT_TRUE(Flags.Description == "Dam" && Flags.AdvancedSelection && !Flags.ReadOnly);
        EXPECT_TRUE(Flags.IsEnabled({41, ptShadings, fsSoil}));
        EXPECT_FALSE(Flags.IsEnabled({5}));
        EXPECT_TRUE(Flags.IsEnabled({5, ptNone, fsSoil}));
        List.Save("Test");
        List = Load();
    }
}

TEST_F(ReportFlags, ADamagedFileIsKeptAndAFailedSaveIsReported)
{
    for (const QByteArray Xml :
         {"<L><N/><N><Default/></N></L>", "<L><N><Enabled><ID>x</ID></Enabled></N></L>", "<L><N></L>"}) {
        TReportFlagsList List = Load(Xml);
        EXPECT_FALSE(IsIntact);
        EXPECT_EQ(List.Count(), 2) << Xml.data();
        List.Save("Test");
        List.Save("Test");
        QFile Kept(FileName + ".bak");
        ASSERT_TRUE(Kept.open(QIODevice::ReadOnly));
        EXPECT_EQ(Kept.readAll(), Xml);
        Kept.remove();
    }
    TReportFlagsList List = Load();
    List.Add({});
    EXPECT_THROW(List.Save("no such folder/Test"), EReportFile);
}

TEST_F(ReportFlags, TwoProgramsKeepEachOthersSelections)
{
    const auto Add = [](TReportFlagsList& List, const char* Name) {
        TReportFlags Flags;
        Flags.Description = Name;
        List.Add(Flags);
        List.Save("Test");
    };
    TReportFlagsList Mine = Load("<ReportFlagsList/>");
    Add(Mine, "Dam");
    TReportFlagsList Other = Load();
    Add(Mine, "Tunnel");
    Add(Other, "Quay");
    Mine.Delete(2);
    Mine.Save("Test");
    const TReportFlagsList Present = Load();
    ASSERT_EQ(Present.Count(), 4);
    EXPECT_EQ(Present.GetReportFlags(2).Description, "Tunnel");
    EXPECT_EQ(Present.GetReportFlags(3).Description, "Quay");
}
