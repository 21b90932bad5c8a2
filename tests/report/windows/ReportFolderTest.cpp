/*
 * Expects CreateReportFolder to return false for a path on an absent drive.
 */
#include "report/ReportFolder.h"

#include <gtest/gtest.h>

#include <QDir>

TEST(ReportFolder, OnADriveThatIsNotThereIsRefused)
{
    const QString Drive = "Q:/";
    ASSERT_FALSE(QDir(Drive).exists());
    EXPECT_FALSE(CreateReportFolder(Drive + "Dam/Report", true));
}
