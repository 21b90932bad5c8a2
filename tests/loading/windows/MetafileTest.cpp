#include "loading/SampleCopy.h"
#include "loading/projects/ProjectLoader.h"
#include "platform/CompoundFileWriter.h"
#include "support/ProjectFolder.h"

#include <gtest/gtest.h>

#include <windows.h>

namespace {

// Twice as wide as high, and blue in its right half.
QByteArray TwoSquares()
{
    const RECT Frame{1000, 0, 3000, 1000};
    const HDC Canvas = CreateEnhMetaFileW(nullptr, nullptr, &Frame, nullptr);
    const int PixelsPerMeter = 1000 * GetDeviceCaps(Canvas, HORZRES) / GetDeviceCaps(Canvas, HORZSIZE);
    const RECT Right{20 * PixelsPerMeter / 1000, 0, 30 * PixelsPerMeter / 1000, 10 * PixelsPerMeter / 1000};
    FillRect(Canvas, &Right, CreateSolidBrush(RGB(0, 0, 255)));
    const HENHMETAFILE Drawing = CloseEnhMetaFile(Canvas);
    QByteArray Bytes(GetEnhMetaFileBits(Drawing, 0, nullptr), 0);
    GetEnhMetaFileBits(Drawing, UINT(Bytes.size()), reinterpret_cast<BYTE*>(Bytes.data()));
    return Bytes;
}

void ExpectTwoSquares(const QImage& Picture)
{
    ASSERT_FALSE(Picture.isNull());
    EXPECT_EQ(Picture.width(), 2 * Picture.height());
    EXPECT_EQ(Picture.pixelColor(Picture.width() / 4, Picture.height() / 2), QColor(Qt::white));
    EXPECT_EQ(Picture.pixelColor(Picture.width() * 3 / 4, Picture.height() / 2), QColor(Qt::blue));
}

TEST(Metafiles, ShowProjectsAndPhases)
{
    const TSampleCopy Sample(skFooting);
    const TProjectDir ProjectDir(Sample.File);
    const auto Save = [&](const char* Ending, const QByteArray& Bytes) {
        QFile File(QString(Sample.File).replace(".Q2DX", Ending));
        ASSERT_TRUE(File.open(QIODevice::WriteOnly) && File.write(Bytes) == Bytes.size());
    };
    Save(".geometry.emf", TwoSquares());
    ExpectTwoSquares(LoadProjectPreview(ProjectDir));
    Save(".geometry.emf", TwoSquares().chopped(20));
    EXPECT_TRUE(LoadProjectPreview(ProjectDir).isNull());

    Save(".stage2.emf", TwoSquares());
    Save(".stage2.png", "not used beside a metafile");
    TPhaseDataList Phases;
    ASSERT_TRUE(TProjectLoader::Find(ProjectDir.ProjectType())->LoadPhases(ProjectDir, Phases, true));
    ExpectTwoSquares(Phases.GetPhase(2)->PreviewGraphic());
}

TEST(Metafiles, OfOlderProjectsAreInTheirFiles)
{
    const TProjectFolder Folder;
    WriteCompoundStream(Folder("a.SVK"), "GEO/METAFILE", TwoSquares());
    ExpectTwoSquares(LoadProjectPreview(TProjectDir(Folder("a.SVK"))));
}

} // namespace
