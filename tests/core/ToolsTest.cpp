#include "core/Colours.h"
#include "core/FileTools.h"
#include "platform/SvkException.h"

#include <QFile>
#include <QTemporaryDir>

namespace {

TEST(Colours, ConvertToLightnessAndBack)
{
    const std::pair<QColor, THSL> Rows[] = {{{255, 0, 0}, {0, 100, 50}},
                                            {{0, 0, 255}, {240, 100, 50}},
                                            {{128, 128, 128}, {0, 0, 50}},
                                            {{0, 0, 0}, {0, 0, 0}}};
    for (const auto& [Color, HSL] : Rows) {
        EXPECT_TRUE(RGBToHSL(Color) == HSL) << Color.name().toStdString();
        EXPECT_EQ(HSLToRGB(HSL), Color);
    }
    EXPECT_EQ(AdjustColorLightness(QColor(255, 0, 0), 0), HSLToRGB({0, 100, 70}));
    EXPECT_EQ(AdjustColorLightness(Qt::white, 2), HSLToRGB({0, 0, 95}));
    EXPECT_EQ(AdjustColorLightness(Qt::black, 9), HSLToRGB({0, 0, 5}));
}

TEST(FileTools, ReplaceAndDeleteOnlyWhatTheyMay)
{
    const QTemporaryDir Folder;
    const auto Write = [&](const char* Name, const char* Text) {
        QFile File(Folder.filePath(Name));
        EXPECT_TRUE(File.open(QIODevice::WriteOnly));
        File.write(Text);
        return Folder.filePath(Name);
    };
    const QString A = Write("a", "new"), B = Write("b", "old"), Puffer = Write("c.puf", "");
    EXPECT_FALSE(CopyFileTo(A, B, true));
    EXPECT_FALSE(CopyFileTo(Folder.filePath("missing"), B, false));
    EXPECT_FALSE(CopyFileTo(A, A, false));
    EXPECT_TRUE(CopyFileTo(A, B, false));
    QFile Copy(B);
    EXPECT_TRUE(Copy.open(QIODevice::ReadOnly));
    EXPECT_EQ(Copy.readAll(), "new");
    EXPECT_TRUE(SafeDeleteFile(B));
    EXPECT_FALSE(SafeDeleteFile(B));
    EXPECT_THROW(SafeDeleteFile(Puffer), ESvkException);
}

} // namespace
