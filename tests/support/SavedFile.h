/*
 * Puts a save through one fault after another and checks the same two rules each time. A failed
 * save must leave the old bytes as they were, and the change must stay pending, so that the next
 * save without the fault writes it. The caller brings the change and the save as functions; the
 * faults last for an inner scope only.
 */
#pragma once

#include "support/FullDisk.h"
#include "support/OtherDrive.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QFileInfo>

#include <functional>

// A file of the user, how he changes it, and whether the program says that the change is saved.
struct TSavedFile
{
    const char* Name;
    QString File;
    std::function<void(int Number)> Change;
    std::function<bool()> Save;

    QByteArray Bytes() const
    {
        QFile Stored(File);
        // A file that cannot be opened gives these 7 bytes, too few for the size check in
        // CheckFaults.
        return Stored.open(QIODevice::ReadOnly) ? Stored.readAll() : QByteArray("missing");
    }
};

// On a drive that has no room, and while another program has the file open.
inline void CheckFaults(const TSavedFile& Saved)
{
    SCOPED_TRACE(Saved.Name);
    // Each change gets a new number, from which Change must make other bytes than before, or the
    // checks for a forgotten change fail.
    int Number = 1;
    Saved.Change(Number);
    ASSERT_TRUE(Saved.Save());
    Saved.Change(++Number);
    ASSERT_TRUE(Saved.Save());
    const qsizetype Size = Saved.Bytes().size();
    // Keeps the limits below within the file: 21 bytes give 0, 1, 7, 11 and 20. Size is taken
    // once, so later numbers must not make the file shorter, or it would fit.
    ASSERT_GT(Size, 20);
    for (const qsizetype Free : {qsizetype(0), qsizetype(1), Size / 3, Size - 10, Size - 1}) {
        SCOPED_TRACE(Free);
        const QByteArray Old = Saved.Bytes();
        Saved.Change(++Number);
        bool IsSaved = false;
        {
            // The outcome is kept and judged after the scope, since the limit may also hit what
            // the test itself writes.
            const TFullDisk Disk(Free);
            IsSaved = Saved.Save();
        }
        EXPECT_FALSE(IsSaved) << "a cut file was reported as saved";
        EXPECT_EQ(Saved.Bytes(), Old);
        EXPECT_TRUE(Saved.Save());
        EXPECT_NE(Saved.Bytes(), Old) << "the change was forgotten";
    }
    using enum TDriveHabits::TQuota;
    for (const TDriveHabits& Habits :
         {TDriveHabits{.Quota = UsedWhenFlushed}, {.Quota = UsedWhenClosed}, {.FileInUse = Saved.File}}) {
        SCOPED_TRACE(testing::Message() << int(Habits.Quota) << Habits.FileInUse.toStdString());
        const QByteArray Old = Saved.Bytes();
        Saved.Change(++Number);
        {
            const TOtherDrive Network(QFileInfo(Saved.File).path(), Habits);
            EXPECT_FALSE(Saved.Save());
        }
        EXPECT_EQ(Saved.Bytes(), Old);
        EXPECT_TRUE(Saved.Save());
        EXPECT_NE(Saved.Bytes(), Old) << "the change was forgotten";
    }
}
