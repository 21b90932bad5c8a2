/*
 * Rebuilds a project from generated code that is linked into the test program and checks its mesh,
 * soil and description. It then exports that project again and compares the text with the source
 * that was compiled.
 */
#include "exporters/model/CodeExporter.h"
#include "exporters/model/CodeProjectList.h"
#include "printing/PrintContext.h"
#include "project/OutputProjectManager.h"
#include "tests/exporters/ExportFolder.h"

#include <gtest/gtest.h>

// TwoTriangles.cpp is an export that is compiled into this program. After a change of the exporter, replace
// it by what this test exports.
TEST(CodeExporter, AGeneratedModuleRebuildsTheProjectThatItWasExportedFrom)
{
    ASSERT_EQ(TCodeProjectList::Projects().size(), 1u);
    const auto Project = TCodeProjectList::Projects()[0]->CreateProject();
    const TMesh& Mesh = Project->DataModel().Mesh;
    ASSERT_EQ(Mesh.ElementCount(), 2);
    EXPECT_NE(Mesh.SideTowards(0, 1), 0);
    EXPECT_EQ(Project->DataModel().FindSoilElementAt({0.1, 1}).ClusterIndex(), 1);
    // The backslash between the question marks keeps them from forming a trigraph.
    EXPECT_EQ(Project->PrintContext().Description, QString::fromUtf8("\"Dam\" \\ ?\?/\n\u00e9\U0001F30A"));

    const_cast<TProjectData&>(Project->ProjectData()).Title = Project->PrintContext().Description;
    const TExportFolder Folder;
    TCodeExporter::Export(Folder.Path("2 triangles.cpp"), *Project);
    QFile Compiled(TESTS_FOLDER "/TwoTriangles.cpp");
    // Text mode and Folder.Text both turn CR LF into a line feed, so line ends cannot cause a
    // difference.
    ASSERT_TRUE(Compiled.open(QIODevice::ReadOnly | QIODevice::Text));
    EXPECT_EQ(Folder.Text("2 triangles.cpp"), Compiled.readAll().toStdString());
}
