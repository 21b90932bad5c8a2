/*
 * Writes small OPI files into a project folder and checks what is read from them and whether a
 * project counts as compatible. TOutputProjectInformation is loaded, changed, saved and loaded
 * again. TCompatibilityChecker is asked in two ways: CheckProductVersion judges a product and
 * version against the name of the program, while Check starts from a TProjectDir and depends on
 * the OPI file in its data folder. Both explain a refusal in the message they are given.
 */
#include "core/program/Toggles.h"
#include "storage/project/CompatibilityChecker.h"
#include "storage/project/OutputProjectInformation.h"
#include "storage/project/ProjectDir.h"
#include "support/ProjectFolder.h"

#include <QDir>

#include <gtest/gtest.h>

TEST(OutputProjectInformation, MissingKeysHaveDefaultsAndPhasesFollowEachOther)
{
    const TProjectFolder Folder;
    // Phases are read up to the first gap: there is no Phase2, so Phase3 is dropped and two
    // remain. "[phase1]" and "dam.opi" show that case does not matter for sections and file names.
    Folder.Write("Dam.OPI",
                 "[Project]\r\nVersion=6\r\nDescription=D\xC3\xA4mme\r\n[Phase0]\r\nEndStep=-7\r\n"
                 "[phase1]\r\nID=4\r\nCalcType=5\r\nLoadInput=65536\r\nCalcStatus=256\r\nLogInfo=414\r\n"
                 "[Phase3]\r\n");
    TOutputProjectInformation Information;
    ASSERT_TRUE(Information.Load(Folder("dam.opi")));
    EXPECT_EQ(Information.ProjectInformation.Title, "Dämme");
    EXPECT_EQ(Information.ProjectInformation.Version, 6);
    EXPECT_EQ(Information.ProjectInformation.GravityDirection, 2);
    EXPECT_EQ(Information.ProjectInformation.UnitForce, "kN");
    ASSERT_EQ(Information.PhaseList.size(), 2u);
    EXPECT_EQ(Information.PhaseList[0].Description, "Phase 0");
    EXPECT_EQ(Information.PhaseList[0].EndStep, -1);
    // The default name is built from the ID and not from the section number, so phase1 with ID=4
    // becomes "Phase 4".
    EXPECT_EQ(Information.PhaseList[1].Description, "Phase 4");
    EXPECT_EQ(Information.PhaseList[1].CalcType, 5);
    EXPECT_EQ(Information.PhaseList[1].LoadInput, -1) << "too large for a code";
    EXPECT_EQ(Information.PhaseList[1].CalcStatus, 255) << "too large for a code";

    Information.ProjectInformation.Comment = "new";
    Information.PhaseList[1].LogInfo = QByteArray::fromHex("00ff");
    Information.Save(Folder("Copy.OPI"));
    TOutputProjectInformation Copy;
    ASSERT_TRUE(Copy.Load(Folder("Copy.OPI")));
    EXPECT_EQ(Copy.ProjectInformation.Comment, "new");
    EXPECT_EQ(Copy.PhaseList.at(1).LogInfo, QByteArray::fromHex("00ff"));
    EXPECT_EQ(Copy.PhaseList.at(1).Description, "Phase 4");

    Folder.Write("Broken.OPI", "\x00\x01garbage");
    EXPECT_FALSE(Copy.Load(Folder("Broken.OPI")));
    EXPECT_FALSE(Copy.Load(Folder("None.OPI")));
    // A load that fails keeps the two phases of the earlier one, so callers must go by the return
    // value and not by an empty list.
    EXPECT_EQ(Copy.PhaseList.size(), 2u);
}

TEST(Compatibility, ComparesProductAndVersion)
{
    using enum TCompatibilityChecker::TProduct;
    const struct
    {
        TCompatibilityChecker::TProduct Product;
        int Version;
        // "Output2DX" clashes with p3D, whereas plain "output" names no product and leaves the
        // version to decide: for p3D, 6 fits, 5 is old and 7 is new.
        const char* Program;
        const char* Code; // empty when it is compatible
    } Cases[] = {
        {p3D, 6, "/bin/Output3D", ""},
        {p3D, 6, "/3D/output", ""},
        {p3D, 6, "Output2DX", "OTHER_PRODUCT"},
        {p3D, 5, "output", "OLD_PROJECT; CODE=5"},
        {p3D, 7, "output", "NEW_PROJECT; CODE=7"},
        {p2DX, 1, "output", ""},
        {p2D, 1, "output", "LEGACY"},
        {pUnsupported, 1, "output", "UNSUPPORTED"},
    };
    for (const auto& Case : Cases) {
        QString Message;
        EXPECT_EQ(
            TCompatibilityChecker::CheckProductVersion(Case.Product, Case.Version, Message, Case.Program),
            !*Case.Code);
        if (*Case.Code)
            EXPECT_TRUE(Message.contains(QString("(%1)").arg(Case.Code))) << Message.toStdString();
        else
            EXPECT_EQ(Message, "");
    }
}

TEST(Compatibility, ReportsWhatIsWrong)
{
    const TProjectFolder Folder({"Dam.Q3D", "Dam.Q3DAT/data.Q3D"});
    QString Message;
    EXPECT_FALSE(TCompatibilityChecker::Check(TProjectDir(Folder("Dam.Q3D")), Message));
    EXPECT_EQ(Message.toStdString(),
              "Compatibility error.\n\n"
              "This project is not supported by this version of Output.\n\n" +
                  QDir::toNativeSeparators(Folder("Dam.Q3DAT/data.OPI")).toStdString() +
                  " could not be loaded.\n\n"
                  "For more information, please check the Sorvik knowledge base article "
                  "about Output project compatibility (OPI).\n");

    Folder.Write("Dam.Q3DAT/data.OPI", "[Project]\nVersion=7");
    EXPECT_FALSE(TCompatibilityChecker::Check(TProjectDir(Folder("Dam.Q3D")), Message));
    EXPECT_TRUE(Message.contains("This project has been created using a newer version of SORVIK 3D and is "
                                 "not supported by this version of "
                                 "Output."));

    // With both toggles on, PASS wins, even over version 7 that was refused just before.
    OverrideToggle("OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_FAIL", true);
    OverrideToggle("OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_PASS", true);
    EXPECT_TRUE(TCompatibilityChecker::Check(TProjectDir(Folder("Dam.Q3D")), Message));
    OverrideToggle("OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_PASS", false);
    EXPECT_FALSE(TCompatibilityChecker::Check(TProjectDir(Folder("Dam.Q3D")), Message));
    // OverrideToggle is not tied to a scope, so both toggles are switched off by hand before other
    // tests run.
    OverrideToggle("OUTPUT_VERSION_COMPATIBILITY_CHECK_ALWAYS_FAIL", false);
}
