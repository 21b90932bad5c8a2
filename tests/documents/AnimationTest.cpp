/*
 * Records animations of project views to AVI files and checks them frame by frame. The AviWriter
 * tests read the written bytes back, and the Animation tests compare recorded frames with still
 * pictures of the same document, mostly pixel for pixel. Their fixture holds one job that each
 * test fills with steps and elements before it calls Record. The later tests change the project or
 * the disk during or before a recording, and check that a failure leaves the previous file as it
 * was.
 */
#include "documents/animation/Animation.h"
#include "project/OpenCuts.h"

#include "ModelView.h"
#include "core/program/Toggles.h"
#include "documents/PlotOutput.h"
#include "documents/cuts/VisualizationDataCrossSection.h"
#include "documents/structures/VisualizationDataCSStructures.h"
#include "project/views/VisualizationDataManager.h"
#include "support/AviFile.h"
#include "support/FullDisk.h"
#include "support/KeptFileTime.h"
#include "support/KernelAtWork.h"
#include "support/Printers.h"
#include "support/ProjectFolder.h"
#include "visualization/drawers/PanelPainting.h"

#include <gmock/gmock.h>

#include <numbers>
#include <random>

namespace {

// Three frames differ in colour, so that a wrong order or a wrong offset in the index shows up in
// the decoded pictures.
TEST(AviWriter, HeadersIndexAndFramesAreWhatAReaderExpects)
{
    const TProjectFolder Folder;
    const QRgb Colors[] = {qRgb(250, 10, 10), qRgb(10, 250, 10), qRgb(10, 10, 250)};
    ASSERT_EQ(AvailableAviCodecs().size(), 2u);
    for (const TAviCodec Codec : AvailableAviCodecs()) {
        const bool IsJpeg = Codec == TAviCodec::MotionJpeg;
        TAviWriter Writer(Folder("a.avi"), {33, 32, FrameTimeOf(30), Codec}); // rows need padding
        for (const QRgb Color : Colors) {
            QImage Image(33, 32, QImage::Format_RGB32);
            Image.fill(Color);
            // Halves of different colour reveal a picture that is stored upside down.
            std::fill_n(Image.bits(), 16 * Image.bytesPerLine(), 0xFF); // the upper half is white
            Writer.AddFrame(Image);
        }
        Writer.Finish();

        const TAviFile File(Folder("a.avi"));
        const auto Numbers = [&](const char* Chunk, std::vector<int> Positions) {
            for (int& Position : Positions)
                Position = File.Number(Chunk, Position);
            return Positions;
        };
        // The positions count 32-bit numbers within a chunk. Here they are the microseconds per
        // frame (1000 / 30 gives 33 whole milliseconds, so 33000), the frame count, the stream
        // count, the width and the height.
        EXPECT_EQ(Numbers("avih", {0, 4, 6, 8, 9}), (std::vector{33000, 3, 1, 33, 32}));
        // Rate over scale is the frame rate, 1000 / 33 or about 30 per second. The length is 3
        // frames, and the last two numbers hold the frame rectangle as pairs of 16-bit values,
        // right and bottom being 33 and 32.
        EXPECT_EQ(Numbers("strh", {5, 6, 8, 12, 13}), (std::vector{33, 1000, 3, 0, 33 | 32 << 16}));
        // One plane and 24 bits per pixel share a number. A row of 33 x 3 = 99 bytes is padded to
        // 100, which gives 100 * 32 bytes for the image.
        EXPECT_EQ(Numbers("strf", {0, 1, 2, 3, 5}), (std::vector{40, 33, 32, 1 | 24 << 16, 100 * 32}));
        EXPECT_EQ(File.Chunks["strh"].left(8), "vids" + (IsJpeg ? "MJPG" : QByteArray(4, 0)));
        ASSERT_EQ(File.Frames.size(), 3);
        for (int Index = 0; Index < 3; ++Index) {
            const QByteArray& Frame = File.Frames[Index];
            // An index entry has four numbers: identifier, flags, offset and size, so those of
            // frame Index start at 4 * Index.
            EXPECT_EQ(File.Number("idx1", 4 * Index + 1), 0x10) << "a key frame";
            // Offsets count from the start of the movie list and point at the header of a frame.
            // The 8 skips its identifier and length to reach the data.
            EXPECT_TRUE(Frame == File.Bytes.mid(File.Movi + File.Number("idx1", 4 * Index + 2) + 8,
                                                File.Number("idx1", 4 * Index + 3)));
            // Uncompressed rows are stored from the bottom up in blue, green, red order, hence the
            // explicit row length of 100 and the mirroring.
            const QImage Image = IsJpeg ? QImage::fromData(Frame, "jpeg")
                                        : QImage(reinterpret_cast<const uchar*>(Frame.constData()), 33, 32,
                                                 100, QImage::Format_BGR888)
                                              .mirrored();
            // Row 2 lies in the white half and row 29 in the coloured one, both away from the
            // border between them. The margins allow for the losses of JPEG.
            EXPECT_GT(qGray(Image.pixel(30, 2)), 250);
            EXPECT_NEAR(qRed(Image.pixel(30, 29)), qRed(Colors[Index]), 3);
            EXPECT_NEAR(qBlue(Image.pixel(30, 29)), qBlue(Colors[Index]), 3);
        }
    }
    // The frame time stays within 1 to 1000 milliseconds, whatever rate is asked for.
    EXPECT_EQ(FrameTimeOf(0), 1000);
    EXPECT_EQ(FrameTimeOf(999'999), 1);
}

TEST(AviWriter, TheFirstFramesTellWhetherTheVideoIsTooLarge)
{
    const TProjectFolder Folder;
    TAviWriter Writer(Folder("a.avi"), {100, 100, 33, TAviCodec::MotionJpeg});
    // Without a frame there is no size to go by yet, so even a large number of frames is accepted
    // here.
    Writer.CheckRoomFor(100'000);
    QImage Noise(100, 100, QImage::Format_RGB32);
    // Random pixels hardly compress, which makes the frame large, and the fixed seed gives the
    // same pixels in each run.
    std::mt19937 Random(1);
    std::generate_n(reinterpret_cast<QRgb*>(Noise.bits()), 100 * 100, std::ref(Random));
    Writer.AddFrame(Noise); // of about 15 kB
    // At about 15 kB a frame, 50,000 frames take some 750 MB and fit, while 150,000 would take
    // over 2 GB and are refused.
    Writer.CheckRoomFor(50'000);
    EXPECT_THAT([&] { Writer.CheckRoomFor(150'000); },
                testing::ThrowsMessage<EAviWriter>(testing::HasSubstr("larger than 1 GB")));
}

TEST(AviWriter, SaysWhyItsLastBytesDoNotFit)
{
    const TProjectFolder Folder;
    const auto Write = [&] {
        TAviWriter Writer(Folder("a.avi"), {40, 40});
        for (int Frame = 0; Frame < 10; ++Frame)
            Writer.AddFrame(QImage(40, 40, QImage::Format_RGB32));
        Writer.Finish();
    };
    Write();
    // A first complete run tells how large the file gets. The disk is then made too small by a few
    // bytes up to 2000, so that the writing fails near its end, where the error is easily lost.
    const qint64 Size = QFileInfo(Folder("a.avi")).size();
    for (const int Missing : {1, 100, 2000}) {
        const TFullDisk Full(Size - Missing);
        EXPECT_THAT(Write,
                    testing::ThrowsMessage<EAviWriter>(testing::EndsWith(TFullDisk::Reason.toStdString())))
            << Missing;
    }
}

// Shared ground for the recording tests. googletest makes a new object for each test, so changes
// to Job and files in Folder do not reach the next one.
class Animation : public testing::Test
{
protected:
    // Runs once, before the first test of this fixture, and ties each kind of view to the document
    // class that shows it.
    static void SetUpTestSuite()
    {
        using TClass = TVisualizationDataBaseClass;
        for (const auto& [Kind, Class] :
             {std::pair(TViewKind::Model, TClass::Of<TVisualizationDataModel>()),
              {TViewKind::CrossSection, TClass::Of<TVisualizationDataCrossSection>()},
              {TViewKind::Structures, TClass::Of<TVisualizationDataStructures>()},
              {TViewKind::CSStructures, TClass::Of<TVisualizationDataCSStructures>()}})
            TVisualizationDataManager::Register(Kind, Class);
    }
    // Collects the frames as they are reported and also reads the file back, so that each
    // recording is checked for having as many frames in the file as were reported.
    std::vector<QImage> Record(const TVisualizationData& Document)
    {
        std::vector<QImage> Frames;
        RecordAnimation(Document, Job, {.OnFrame = [&](const QImage& Frame) { Frames.push_back(Frame); }});
        EXPECT_EQ(TAviFile(Job.AnimationFilename).Frames.size(), std::ssize(Frames));
        return Frames;
    }
    // Draws the document in the size and with the title, legend and rulers of the job, so the
    // result can be compared directly with a recorded frame. It switches the document to animation
    // mode and does not switch it back, which is why the document cannot be const.
    QImage Still(TVisualizationData& Document) const
    {
        Document.SetAnimation(true);
        return PlotToBitmap(Document, {Job.Format.Width, Job.Format.Height},
                            {.PrintFrame = false,
                             .PrintTitle = Job.Elements.Title,
                             .PrintLegend = Job.Elements.Legend,
                             .PrintRulers = Job.Elements.Rulers,
                             .FontScaling = 96});
    }
    // The legend takes up a strip of fixed width at the right side, over the full height.
    QImage LegendOf(const QImage& Frame) const
    {
        return Frame.copy(Job.Format.Width - LegendPanelWidth, 0, LegendPanelWidth, Job.Format.Height);
    }

    // Folder has to be declared before Job, whose initializer asks it for the path. It starts with
    // a small out.avi, which stands for the result of an earlier recording.
    const TProjectFolder Folder{{"out.avi"}};
    TAnimationJob Job{.AnimationFilename = Folder("out.avi"), .Format = TAviFormat{420, 300}};
};

TEST_F(Animation, OneLegendSpansAllStepsAndTheViewStaysAsItWas)
{
    TView View(skFooting);
    View.Show(ctUtot);
    Job.StepList = View.Project->ExistingSteps();
    Job.Elements.Legend = true;
    double Largest = 0;
    QImage LargestLegend;
    // Going from the last step to the first leaves the view at the first step, on which the
    // comparisons below rely.
    for (const TStep& Step : std::vector(Job.StepList.rbegin(), Job.StepList.rend())) {
        ASSERT_EQ(View.Project->SetStep(Step.Step), ceNone);
        View.Document.ReInitialize();
        const QImage Picture = Still(View.Document);
        if (std::exchange(Largest, std::max(Largest, View.Display.DisplayedRange().MaxValue)) < Largest)
            LargestLegend = LegendOf(Picture);
    }
    const QImage Before = Still(View.Document); // of the first step
    // If the first step had this legend by itself, equal legends in the frames would prove
    // nothing.
    ASSERT_TRUE(LegendOf(Before) != LargestLegend);

    const std::vector<QImage> Frames = Record(View.Document);
    ASSERT_EQ(Frames.size(), Job.StepList.size());
    for (const QImage& Frame : Frames)
        EXPECT_TRUE(LegendOf(Frame) == LargestLegend);
    EXPECT_TRUE(Frames.front() != Frames.back());
    // Recording goes through all steps, yet both the picture and the open step of the view have to
    // be the same afterwards.
    EXPECT_TRUE(Still(View.Document) == Before);
    EXPECT_EQ(View.Project->Step(), Job.StepList.front().Step);

    // The view's own legend is kept on request, and whenever the user typed its range.
    ASSERT_EQ(View.Project->SetStep(Job.StepList[1].Step), ceNone);
    View.Document.ReInitialize();
    // The first pass asks for the current legend with an automatic range. The second does not ask
    // for it, but a range typed by hand must be kept all the same.
    for (const bool IsTyped : {false, true}) {
        Job.UseCurrent = !IsTyped;
        if (IsTyped)
            View.Display.LegendData().SetManual(0, 7, 10);
        const QImage Own = LegendOf(Still(View.Document));
        ASSERT_TRUE(Own != LargestLegend);
        for (const QImage& Frame : Record(View.Document))
            EXPECT_TRUE(LegendOf(Frame) == Own) << IsTyped;
    }

    // One without results has none to keep.
    View.Display.LegendData().SetAutomatic();
    ASSERT_EQ(View.Project->SetStep(Job.StepList.front().Step), ceNone);
    View.Document.ReInitialize();
    View.Document.UpdateScene();
    ASSERT_EQ(View.Display.DisplayedRange().MaxValue, 0);
    // The first step has a maximum of 0, so even a request for the current legend must give the
    // one that spans all steps.
    Job.UseCurrent = true;
    for (const QImage& Frame : Record(View.Document))
        EXPECT_TRUE(LegendOf(Frame) == LargestLegend);
}

// Their nodes are added to the mesh in the phases that have them.
TEST_F(Animation, RecordsThePhasesBeforeAndAfterVolumePilesAreMade)
{
    TView View(skPiles);
    View.Show(ctUtot);
    const int NodeCount = View.Mesh.NodeCount();
    Job.StepList = {View.Project->ExistingSteps().front(), View.Project->ExistingSteps().back()};
    EXPECT_EQ(Record(View.Document).size(), 2u);
    // The view may move to the first step only after the recording, which has to start from the
    // larger mesh. The lower node count then shows that the two recorded steps really differ in
    // their nodes.
    ASSERT_EQ(View.Project->SetStep(Job.StepList.front().Step), ceNone);
    EXPECT_LT(View.Mesh.NodeCount(), NodeCount) << "the sample must add nodes";
}

TEST_F(Animation, ADeformedMeshKeepsItsScaleAndItsPlace)
{
    TView View(skFooting);
    View.Show(ReportCatalogue()[riDeformedMesh], ptDeformation);
    Job.StepList = View.Project->ExistingSteps();
    Job.Elements = {.Legend = true, .Rulers = true};
    const std::vector<QImage> Frames = Record(View.Document);
    // The horizontal ruler shows both scale and position, so an equal strip in each frame means
    // that the view neither zoomed nor shifted while the mesh deformed.
    const QRect Ruler(0, 0, Job.Format.Width, HorizontalRulerHeight);
    for (const QImage& Frame : Frames) {
        EXPECT_TRUE(Frame.copy(Ruler) == Frames[0].copy(Ruler));
        EXPECT_TRUE(LegendOf(Frame) == LegendOf(Frames[0])) << "the length scale";
    }
    // Guards against frames that are equal throughout, which would pass the checks in the loop as
    // well.
    EXPECT_TRUE(Frames.front() != Frames.back());
}

TEST_F(Animation, AFrameShowsTheUnitsColorsAndAnnotationsOfTheProject)
{
    TView View(skFooting);
    // The label exists only in the open project and not in its files, so a frame can show it only
    // if the recording takes annotations from memory.
    auto Label = std::make_unique<TLabelAnnotation>();
    Label->Caption = "Not saved yet";
    Label->Position = TStaticAnnotationPoint{View.Mesh.Bounds().CenterPoint()};
    View.Project->GlobalPlotAnnotations().Add(std::move(Label));
    // This number is reserved but never gets points. The published cut therefore follows a number
    // without a cut, and the recording has to cope with both.
    const auto Unpublished = View.Project->OpenCuts().ReserveCrossSectionNumber();
    const auto Cut = View.Project->OpenCuts().ReserveCrossSectionNumber();
    Cut->Publish(CrossSectionPoints2D(View.Mesh.Bounds().Min, View.Mesh.Bounds().Max, false));
    View.Project->ColorManager().SetColor(clHintBoxBg, 0x00FF00);
    View.Show(ctUy);
    View.ShowInMillimetres();
    // With a single step the recording has one frame, which must equal the still picture in every
    // pixel.
    Job.StepList = {{View.Project->Step(), View.Project->Phase()}};
    Job.Elements = {true, true, true};
    EXPECT_TRUE(Record(View.Document) == std::vector{Still(View.Document)});
    View.Project->GlobalPlotAnnotations().Clear(); // closing the project would store it in the shared sample
}

TEST_F(Animation, HasNoTitleUnlessTheUserWantsOneAlsoWhenSoilIsHidden)
{
    TView View(skFooting);
    View.Show(ctUtot);
    // One hidden soil element is enough to make the visible soil incomplete. The recorded frame
    // must show the same selection and still have no title.
    View.Document.VisibilityManager().Visibilities.SetState(
        TEntityKind::SoilElem, View.Document.GetVisibleSoilElements(false).front(), false);
    Job.StepList = {{View.Project->Step(), View.Project->Phase()}};
    Job.Elements.Title = false;
    EXPECT_TRUE(Record(View.Document) == std::vector{Still(View.Document)});
}

TEST_F(Animation, CutsAndStructuresFollowTheStepsToo)
{
    // Runs once in 2D and once in 3D, as the cut, the plate type and the set of documents depend
    // on it.
    for (const TSampleKind Kind : {skFooting, skBlock}) {
        TView View(Kind);
        View.Show(ctUtot);
        TOutputProjectManager& Project = *View.Project;
        const TBox Box = View.Mesh.Bounds();
        // The cut runs over the full width of the model at the middle of its Y range.
        const TSvkPoint From{Box.Min.X, Box.CenterPoint().Y, 0}, To{Box.Max.X, Box.CenterPoint().Y, 0};
        const TCrossSectionPoints Cut = Project.Is3D() ? CrossSectionPointsVertical(From, To, false, true)
                                                       : CrossSectionPoints2D(From, To, true);
        const TStructureType Type = Project.Is3D() ? fsPlate : fsPlate2D;
        std::vector<int> Plates;
        for (const TStructure& Plate : Project.DataModel().Structures.Items(Type))
            Plates.push_back(Plate.GlobalID);
        ASSERT_FALSE(Plates.empty());
        const TModelComponentSet Types{StructureTypeToElementType(Type)};

        std::vector<std::unique_ptr<TVisualizationData>> Documents;
        // All documents share the display settings of the view, but each has its own visibilities
        // and its own plot area.
        Documents.push_back(std::make_unique<TVisualizationDataCrossSection>(Project, &View.Display, Cut));
        Documents.push_back(
            std::make_unique<TVisualizationDataStructures>(Project, &View.Display, Types, Plates));
        if (Project.Is3D())
            Documents.push_back(std::make_unique<TVisualizationDataCSStructures>(Project, &View.Display,
                                                                                 Types, Plates, 0, Cut));

        // In the first step there are no structures yet.
        const std::vector<TStep> Steps = Project.ExistingSteps();
        Job.StepList = {Steps.front(), Steps[Steps.size() / 2], Steps.back()};
        Job.Elements = {.Title = true, .Legend = true};
        for (const auto& Document : Documents) {
            SCOPED_TRACE(Document->GetDescription().toStdString());
            // Hides the plates at places 0, 2, 4 and so on in the list, so that a recording that
            // ignores the visibilities of its document differs from the still picture.
            for (std::size_t Hidden = 0; Hidden < Plates.size(); Hidden += 2)
                Document->VisibilityManager().Visibilities.SetState(TEntityKind::Structure, Plates[Hidden],
                                                                    false);
            Document->Initialize();
            Document->UpdateScene();
            Document->PlotWorld().Zoom(1.01); // keeps its bounding box
            const std::vector<QImage> Frames = Record(*Document);
            ASSERT_EQ(Frames.size(), 3u);
            EXPECT_TRUE(Frames[2] == Still(*Document)) << "the last step has the largest values";
            // The middle step must look different, otherwise the documents would not be following
            // the steps.
            EXPECT_TRUE(Frames[1] != Frames[2]);
        }
    }
}

TEST_F(Animation, AFullTurnEndsAtTheStillPicture)
{
    for (const TSampleKind Kind : {skBlock, skWedges}) {
        TView View(Kind);
        View.Show(ctUy);
        Job.StepList = {{View.Project->Step(), View.Project->Phase()}};
        Job.RotateCamera = true;
        // One step with four camera positions gives four frames, each a quarter turn after the one
        // before. The last frame completes the turn and so shows the unrotated view.
        Job.RotateSteps = 4;
        const std::vector<QImage> Frames = Record(View.Document);
        ASSERT_EQ(Frames.size(), 4u);
        EXPECT_TRUE(Frames[3] == Still(View.Document));
        for (int Quarter = 0; Quarter < 2; ++Quarter) {
            // The turns add up over the passes: after the first the view matches frame 0, after
            // the second frame 1.
            View.Document.PlotWorld().Rotate(0.5, 0);
            const QImage Turned = Still(View.Document);
            int Differing = 0; // by the rounding of the angles
            for (int Y = 0; Y < Turned.height(); ++Y)
                for (int X = 0; X < Turned.width(); ++X)
                    Differing += Turned.pixel(X, Y) != Frames[Quarter].pixel(X, Y);
            // A picture has 420 x 300 = 126,000 pixels, so fewer than 50 differing ones leave no
            // room for a wrong angle.
            EXPECT_LT(Differing, 50) << Quarter;
        }
    }
}

TEST_F(Animation, StepsRunInTheOrderOfTheirPhasesAndImagesAreKeptOnRequest)
{
    TView View(skDewatering); // a phase was inserted later
    View.Show(ctUy);
    Job.StepList = View.Project->ExistingSteps();
    // The sample must have step numbers that do not follow the phases, or sorting by number below
    // would change nothing.
    ASSERT_FALSE(std::ranges::is_sorted(Job.StepList, {}, &TStep::Step));
    const std::vector<QImage> InOrder = Record(View.Document);
    // The job now lists its steps by number, but the frames have to come out as in the first
    // recording, in the order of the phases.
    std::ranges::sort(Job.StepList, {}, &TStep::Step);
    OverrideToggle("OUTPUT_ANIMATION_KEEP_IMAGES", true);
    const QString Kept = RecordAnimation(View.Document, Job).ImageFolder;
    // The override is taken back right after the recording, before an assertion can end the test,
    // so that later tests do not keep their images.
    OverrideToggle("OUTPUT_ANIMATION_KEEP_IMAGES", {});
    ASSERT_FALSE(Kept.isEmpty());
    QDir Images(Kept);
    // Sorting by name must give the order of the frames, as the images are compared with them by
    // index.
    const QStringList Files = Images.entryList(QDir::Files, QDir::Name);
    ASSERT_EQ(Files.size(), std::ssize(InOrder));
    for (int Index = 0; Index < Files.size(); ++Index)
        EXPECT_TRUE(QImage(Images.filePath(Files[Index])) == InOrder[Index]) << Index;
    // Kept images are left to the caller, so the test removes their folder itself.
    Images.removeRecursively();
}

TEST_F(Animation, IsRefusedWhenItsPhaseLosesItsResultsMeanwhile)
{
    // The results of the phase are changed in two ways, and each pass works on a project written
    // for it alone, because the kernel changes the files.
    for (const auto Change : {&TKernelAtWork::Calculate, &TKernelAtWork::Empty}) {
        const TProjectFolder Home;
        TView View(skFooting, WriteSampleProject(Home("p"), {.Kind = skFooting}));
        View.Show(ctSigyyE);
        const TKernelAtWork Kernel(View.Project->FileName(), View.Project->Phase());
        Job.StepList = {{View.Project->Step(), View.Project->Phase()}};
        // The status callback serves as a hook into the middle of the recording. It returns true
        // throughout, as false would cancel the recording and hide the error that is expected
        // here.
        const auto OnStatus = [&](const QString&, int Percent) {
            if (Percent == 50) // the step is loaded, its stresses are not
                (Kernel.*Change)();
            return true;
        };
        EXPECT_THROW(RecordAnimation(View.Document, Job, {OnStatus}), EAnimationStep);
    }
}

TEST_F(Animation, EveryFailureLeavesTheOldFileAndNothingElse)
{
    const TProjectFolder Home;
    TOutputProjectManager Project(WriteSampleProject(Home("p"), {.Kind = skBlock}), catCalculationResults);
    ASSERT_TRUE(Project.InitializeProject(TSampleModel(skBlock).LastStep()));
    TVisualizationDataModel Document(Project, nullptr, nullptr);
    Document.Initialize();
    // Three steps are enough to have one before and one after the step that is damaged further
    // down.
    Job.StepList = Project.ExistingSteps();
    Job.StepList.resize(3);

    // Runs a changed copy of the job, so that one case does not affect the next, and expects an
    // error with the given text. Afterwards the folder must hold just the old out.avi with its
    // single byte, so neither a partial video nor a temporary file may remain.
    const auto Fails = [&](const char* Message, const std::function<void(TAnimationJob&)>& Change,
                           const TAnimationProgress& Progress = {}) {
        TAnimationJob Changed = Job;
        Change(Changed);
        EXPECT_THAT([&] { RecordAnimation(Document, Changed, Progress); },
                    testing::ThrowsMessage<ESvkException>(testing::HasSubstr(Message)));
        EXPECT_EQ(Folder.Contents(), QStringList{"out.avi"}) << Message;
        EXPECT_EQ(QFileInfo(Folder("out.avi")).size(), 1) << Message;
    };
    const auto AsItIs = [](TAnimationJob&) {};
    // Returning false for the first status that starts with Stage cancels the recording there. The
    // four texts cover the start, the prerun, the drawing of frames and the saving.
    for (const char* Stage : {"Initializing", "Prerun 2/", "2/", "Saving"})
        Fails("was cancelled", AsItIs,
              {[=](const QString& Status, int) { return !Status.startsWith(Stage); }});
    Fails("between 1 and", [](TAnimationJob& Job) { Job.Format.Width = 0; });
    // Three steps with 9999 camera positions each ask for 29,997 frames.
    Fails("larger than 1 GB", [](TAnimationJob& Job) {
        Job.RotateCamera = true;
        Job.RotateSteps = 9999;
    });
    // No camera positions for any of the three steps means 3 x 0 = 0 frames.
    Fails("No bitmaps", [](TAnimationJob& Job) {
        Job.RotateCamera = true;
        Job.RotateSteps = 0;
    });
    // The path becomes out.avi/a.avi, and a folder cannot be made where a file of that name
    // exists.
    Fails("Could not create the folder", [](TAnimationJob& Job) { Job.AnimationFilename += "/a.avi"; });
    Fails("step 999. The step could not be found.", [](TAnimationJob& Job) {
        Job.StepList.push_back({999, Job.StepList.back().Phase});
    });
    {
        // The optional delays the full disk until the first frame is reported, so that the
        // recording starts normally. Leaving the block ends the limit before the next case.
        std::optional<TFullDisk> Full;
        const std::string Message = "Error writing files!\n" + TFullDisk::Reason.toStdString();
        Fails(Message.c_str(), AsItIs, {.OnFrame = [&](const QImage&) { Full.emplace(500'000); }});
    }
    {
        const QString Step = Project.ProjectDir().StepFile(Job.StepList[1].Step);
        // File is declared after Kept and therefore closed first, with all its bytes written, when
        // the block ends. The expected message is that the step cannot be read, not that the
        // project has changed.
        const TKeptFileTime Kept(Step);
        QFile File(Step);
        ASSERT_TRUE(File.open(QIODevice::ReadWrite) && File.write(QByteArray(5000, 'x')) > 0);
    }
    Fails("The step could not be read. Creating the animation will be aborted.", AsItIs);

    // Another phase may be calculated meanwhile.
    Job.StepList = {Project.ExistingSteps()[0], Project.ExistingSteps()[4]};
    const TKernelAtWork Kernel(Project.FileName(), 5);
    Kernel.Rename("Renamed");
    Kernel.Replace(0, 2);
    EXPECT_EQ(Record(Document).size(), 2);
    // The successful recording has replaced the old file. Fails compares with a file of one byte,
    // so that has to be put back first.
    ASSERT_TRUE(QFile::remove(Folder("out.avi")));
    Folder.Write("out.avi");
    // The phase of the kernel now joins the job while only part of its steps have been replaced,
    // and the error must name the first of them.
    for (const int Step : Kernel.Steps)
        Job.StepList.push_back({Step, 5});
    Fails(qPrintable(QString("step %1. The project has been changed/recalculated.").arg(Kernel.Steps[0])),
          AsItIs);
    // Once the remaining steps are replaced too, the same job succeeds.
    Kernel.Replace(2, Kernel.Steps.size());
    EXPECT_EQ(Record(Document).size(), Job.StepList.size());

    ASSERT_TRUE(QFile::remove(Folder("out.avi")));
    Folder.Write("out.avi");
    TOutputProjectInformation Information;
    ASSERT_TRUE(Information.Load(Project.ProjectDir().OPI()));
    // Changes the saved project information while the open project keeps its own unit. The steps
    // are untouched, so the refusal has to come from comparing the information.
    Information.ProjectInformation.UnitForce = "N";
    Information.Save(Project.ProjectDir().OPI());
    Fails("The project has been changed/recalculated.", AsItIs);
}

} // namespace
