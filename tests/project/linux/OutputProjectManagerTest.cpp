/*
 * Saves a changed project into a folder without write permission, and checks that each list is
 * reported and no file changes. Saving happens in the destructor, which is why the rights are
 * taken away before the reset.
 */
#include "../OutputProjectFixture.h"

#include "core/program/Toggles.h"

#include <sys/fsuid.h>
#include <unistd.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// The rights are those of Linux.
TEST_F(OutputProject, ReportsEveryFileThatAReadOnlyFolderRefuses)
{
    Work(*Open(), "old", 5);
    const auto Before = Hashes();
    auto Project = Open();
    Work(*Project, "new", 6);

    const QString Data = QFileInfo(Dir.SVS()).path();
    const QFile::Permissions Writable = QFile::permissions(Data);
    const QFile::Permissions ReadOnly =
        QFile::ReadOwner | QFile::ExeOwner | QFile::ReadOther | QFile::ExeOther;
    QFile::setPermissions(Folder(""), ReadOnly | QFile::WriteOwner);
    QFile::setPermissions(Data, ReadOnly);
    constexpr uid_t Nobody = 65534;
    setfsuid(Nobody); // root may write anywhere; for other users this does nothing
    OverrideToggle("TASKS_FORCE_SINGLE_THREAD", true); // it holds for this thread
    // Work on other threads would keep the rights of root, since setfsuid changes only the calling
    // one.
    Project.reset();
    OverrideToggle("TASKS_FORCE_SINGLE_THREAD", {});
    // Comes before the permissions, which only the owner or root may change.
    setfsuid(geteuid());
    QFile::setPermissions(Data, Writable);

    EXPECT_THAT(Problems,
                ElementsAre(HasSubstr(".NSL could not be saved"), HasSubstr(".ANT could not be saved"),
                            HasSubstr(".SVS could not be saved")));
    EXPECT_EQ(Hashes(), Before);
}

} // namespace
