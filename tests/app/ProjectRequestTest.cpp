#include "app/opening/ProjectRequest.h"
#include "support/ProjectFolder.h"

#include <gtest/gtest.h>

namespace {

TEST(ProjectRequest, UnderstandsTheCommandLine)
{
    const TProjectFolder Folder({"Dam.Q3D", "Dam.Q3DAT/data.zms", "notes.txt"});
    const QString Dam = Folder("Dam.Q3D");
    const auto Request = TProjectRequest::FromArguments({Folder("dam.q3d")});
    ASSERT_TRUE(Request);
    EXPECT_EQ(Request->FileName, Dam);
    EXPECT_EQ(Request->CallType, catCalculationResultsPhase);
    EXPECT_EQ(Request->OpenMode, smStandalone);

    // The data folder stands for the project, whatever digits its name has.
    EXPECT_EQ(TProjectRequest::FromFile(Folder("Dam.Q3DAT")), Request);

    const auto Full = TProjectRequest::FromArguments({Dam, "7", "5", "Link1"});
    ASSERT_TRUE(Full);
    EXPECT_EQ(Full->Step, 7);
    EXPECT_EQ(Full->CallType, catCalculationResults);
    EXPECT_EQ(Full->OpenMode, smAutomation);
    EXPECT_EQ(Full->InputLink, "Link1");

    for (const QStringList& Arguments :
         {QStringList(), {Dam, "7"}, {Folder("notes.txt")}, {Folder("gone.Q3D")}, {""}})
        EXPECT_FALSE(TProjectRequest::FromArguments(Arguments)) << Arguments.join(' ').toStdString();
}

TEST(ProjectRequest, TranslatesTheInputProgramsCodes)
{
    const TProjectFolder Folder({"Dam.Q3D", "Dam.Q3DAT/data.zms"});
    const struct
    {
        int Code;
        TCallType CallType;
        int Step;
    } Rows[] = {
        {1, catGeneratedMeshKNV2D, 0}, {2, catCalculationResults, 4},
        {7, catGeneratedMesh, 0},      {8, catPreview, 4},
        {10, catGenerateLines, 4},     {13, catPreviewIntermediateResults, 0},
    };
    TIOCommunicationData Data;
    Data.ProjectName = Folder("Dam.Q3D");
    Data.Step = 4;
    for (const auto& [Code, CallType, Step] : Rows) {
        Data.CallType = std::uint8_t(Code);
        const auto Request = TProjectRequest::FromInputProgram(Data);
        ASSERT_TRUE(Request) << Code;
        EXPECT_EQ(Request->CallType, CallType) << Code;
        EXPECT_EQ(Request->Step, Step) << Code;
    }
    for (const int Code : {0, 3, 4, 5, 12, 14, 255}) {
        Data.CallType = std::uint8_t(Code);
        EXPECT_EQ(TProjectRequest::FromInputProgram(Data)->CallType, catUndefined) << Code;
    }
    Data.ProjectName = Folder("gone.Q3D");
    EXPECT_FALSE(TProjectRequest::FromInputProgram(Data));
}

} // namespace
