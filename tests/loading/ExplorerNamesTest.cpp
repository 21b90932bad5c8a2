/*
 * Damages the JSON text of a footing sample in different ways and checks which names a project
 * still loads with. The names of the untouched sample are the yardstick: those with the prefix
 * given by the case are taken out, and the rest must match exactly, so a name moved to another
 * thing fails just as a lost one does. A last copy gains a plate in the calculation's file alone,
 * and its name must appear.
 */
#include "SampleCopy.h"
#include "loading/projects/ProjectManager.h"

#include <QDirIterator>
#include <QRegularExpression>

#include <gtest/gtest.h>

// What is stored for a thing without a name is found by its extent. With the name of another it would be
// shown there.
TEST(ExplorerNames, AreThoseOfTheirThingsOrMissing)
{
    const auto NamesIn = [](const TSampleCopy& Sample) {
        TProjectManager Project(Sample.File, catCalculationResults);
        EXPECT_TRUE(Project.InitializeProject(TSampleModel(skFooting).LastStep()));
        // Returned as a copy, since the project ends with this call.
        return Project.DataModel().Names;
    };
    const auto Names = NamesIn(TSampleCopy(skFooting));
    // Edits below look for this name or for plate number 2, so the test stops here if the sample
    // has changed.
    ASSERT_EQ(Names.at({fsPlate2D, 2}), "Plate_Footing");
    constexpr const char *None = "no name", *Every = "";
    const struct
    {
        const char* Name;
        void (*Edit)(QString& File);
        // The names that are missing begin so: if the file of the open phase is like that, or those of all.
        const char *InOne, *InAll;
    } Cases[] = {
        {"empty", [](QString& File) { File.clear(); }, None, Every},
        {"cut off", [](QString& File) { File.chop(9); }, None, Every},
        {"nested deeply", [](QString& File) { File = QString("{\"objects\": [").repeated(10000); }, None,
         Every},
        {"two of one name", [](QString& File) { File.replace("Plate_Footing", "Soil_Sand"); }, None, Every},
        {"a uid that is no text", [](QString& File) { File.replace("\"Soil_Sand\"", "{}"); }, "Soil_Sand",
         "Soil_Sand"},
        {"a number twice",
         [](QString& File) { File.replace(QRegularExpression("2(,\\s*\"type\": \"Plate\")"), "1\\1"); },
         "Plate", "Plate"},
        {"a layer added since",
         [](QString& File) {
             // \1 puts the matched head back, so the new entry lands first in the list and the old
             // ones keep their numbers.
             File.replace(QRegularExpression("(\"Soils\",\\s*\"objects\": \\[)"),
                          "\\1{\"type\": \"Soil\", \"ref\": 99, \"uid\": \"New\"},");
         },
         "Soil", "Soil"},
        {"a plate removed since",
         [](QString& File) {
             // [^{}]* keeps the match within one object. The comma after it goes too, or the list
             // would no longer parse.
             File.remove(QRegularExpression("\\{[^{}]*\"Plate_Wall\"\\s*\\},"));
             // For example, 2, "type": "Plate" becomes 1, "type": "Plate".
             File.replace(QRegularExpression("2(,\\s*\"type\": \"Plate\")"), "1\\1");
         },
         "Plate", "Plate"},
    };
    for (const auto& [Name, Edit, InOne, InAll] : Cases)
        for (const char* Missing : {InOne, InAll}) {
            const bool IsInAll = Missing == InAll;
            SCOPED_TRACE(std::string(Name) + (IsInAll ? ", all phases" : ""));
            // A fresh copy for each run, so that no edit builds on another.
            const TSampleCopy Sample(skFooting);
            for (QDirIterator Files(Sample.Folder.path(), {IsInAll ? "*.E0?" : "*.E07"}, QDir::Files,
                                    QDirIterator::Subdirectories);
                 Files.hasNext();) {
                QFile File(Files.next());
                ASSERT_TRUE(File.open(QIODevice::ReadWrite));
                QString Text = File.readAll();
                Edit(Text);
                // Reading left the position at the end, hence seek(0). write() counts bytes and
                // size() characters, which agree for ASCII text.
                ASSERT_TRUE(File.resize(0) && File.seek(0) && File.write(Text.toUtf8()) == Text.size());
            }
            auto Expected = Names;
            std::erase_if(Expected, [&](const auto& Item) { return Item.second.startsWith(Missing); });
            EXPECT_EQ(NamesIn(Sample), Expected);
        }

    // What got no elements has a number, too, and the calculation's own copy lists it.
    const TSampleCopy Calculated(skFooting);
    QFile Saved(Calculated.DataFile(".E07")), Copy(Calculated.DataFile(".CALC.E07"));
    ASSERT_TRUE(Saved.open(QIODevice::ReadOnly) && Copy.open(QIODevice::WriteOnly));
    Copy.write(QString(Saved.readAll())
                   .replace(QRegularExpression("(\"Plates\",\\s*\"objects\": \\[)"),
                            "\\1{\"type\": \"Plate\", \"ref\": 99, \"uid\": \"Without elements\"},")
                   .toUtf8());
    // Flushes the text to disk before the project reads it.
    Copy.close();
    auto Expected = Names;
    Expected[{fsPlate2D, 99}] = "Without elements";
    EXPECT_EQ(NamesIn(Calculated), Expected);
}
