/*
 * Builds the tree of general facts about a project: its file, kind of model, gravity, mesh and
 * comment. Build makes a section for each subject and passes three of them to the helpers, which
 * read the data model and append rows. The texts are finished here, with quantities converted to
 * display units, so the tree holds no link to the values it came from.
 */
#include "core/text/LocalNumber.h"
#include "core/text/Translate.h"
#include "loading/projects/ProjectNames.h"
#include "project/OutputProjectManager.h"
#include "tables/info/InfoBuilders.h"
#include "tables/info/InfoText.h"

#include <QDir>

namespace {

// Fifteen nodes is tested first because it is valid in both 2D and 3D. Ten nodes counts in 3D,
// three or six in 2D. Another number gives an empty text, and the row is still shown.
QString ElementsText(const TGenInfo& Info)
{
    const int Nodes = Info.NrNodesPerElement;
    if (Nodes == 15)
        return TranslateText("15-Noded");
    if (Info.Is3D)
        return Nodes == 10 ? TranslateText("10-Noded") : QString();
    return Nodes == 3 ? TranslateText("3-Noded") : Nodes == 6 ? TranslateText("6-Noded") : QString();
}

void AddGeneral(TTreeNodeInfo& Section, const TGenInfo& Info)
{
    // A 3D model is named after its project type, a 2D model after its analysis type. An analysis
    // type other than these two leaves the name empty, and then the row is dropped.
    const QString Model = Info.Is3D                             ? CaptionOf(Info.ProjectType)
                          : Info.AnalysisType == atPlaneStrain  ? TranslateText("Plane strain")
                          : Info.AnalysisType == atAxisymmetric ? TranslateText("Axisymmetry")
                                                                : QString();
    if (!Model.isEmpty())
        Section.AddChild({TranslateText("Model"), Model});
    Section.AddChild({TranslateText("Elements"), ElementsText(Info)});
}

void AddAcceleration(TTreeNodeInfo& Section, const TGenInfo& Info)
{
    // The values go into a markup column, since MarkupNumber and the units write markup.
    const auto Add = [&](const QString& Caption, const QString& Value) {
        Section.AddChild({Caption, Value}, {1});
    };
    if (Info.Is3D) {
        // This row is fixed text apart from the axis: no stored acceleration enters it. The
        // direction is minus Y when IsYUP is set and minus Z otherwise.
        Add(TranslateText("Gravity"), FormatText(u"%s G (-%s %s)", FormatFixed(1, 1), Info.IsYUP ? "Y" : "Z",
                                                 TranslateText("direction")));
    } else {
        Add(TranslateText("Gravity angle"), MarkupNumber(Info.GravityAngle) + Info.UnitTypeToString(utAngle));
        Add(TranslateText("x-acceleration"), MarkupNumber(Info.AccelerationX) + " G");
        Add(TranslateText("y-acceleration"), MarkupNumber(Info.AccelerationY) + " G");
    }
    Add(TranslateText("Earth gravity"), MarkupQuantity(Info, Info.Gravity, utAcceleration));
}

void AddMesh(TTreeNodeInfo& Section, const TDataModel& Model)
{
    const TGenInfo& Info = Model.GenInfo;
    const int Elements = Info.Is3D ? Model.Mesh.ElementCount() : Info.NrSoilElements;
    const TSvkPoint Extent = Model.Mesh.Bounds().Max - Model.Mesh.Bounds().Min;
    // The size is the edge of a cube, or in 2D of a square, with the average share of the bounding
    // box. A box of 20 x 10 x 5 with 8 elements gives 125 each, so 5; in 2D, 20 x 10 with 50
    // elements gives 4, so 2. Parts of the box without soil count too. Without elements it is NaN,
    // not a division by zero.
    const double Size = Elements <= 0 ? std::numeric_limits<double>::quiet_NaN()
                        : Info.Is3D   ? std::cbrt(Extent.X * Extent.Y * Extent.Z / Elements)
                                      : std::sqrt(Extent.X * Extent.Y / Elements);
    Section.AddChild({TranslateText("Nr of soil elements"), QString::number(Elements)});
    Section.AddChild({TranslateText("Nr of nodes"), QString::number(Model.Mesh.FileNodeCount())});
    Section.AddChild({TranslateText("Average elem. size"), MarkupQuantity(Info, Size, utDistance)}, {1});
}

} // namespace

std::unique_ptr<TRootTreeNodeInfo> TProjectInfoBuilder::Build(TOutputProjectManager& Project)
{
    auto Root = std::make_unique<TRootTreeNodeInfo>(
        TranslateText("General information"), Project.PrintContext(),
        TTreeColumns{.Printed = {200, 350}, .Window = {200, 250}, .Stretched = 1});
    // The reference in the return type matters: with plain auto it would be dropped, and rows
    // would not be added to the node in the tree.
    const auto AddSection = [&](const QString& Caption) -> auto&
    {
        return Root->AddChild({Caption});
    };
    const TProjectDir& ProjectDir = Project.ProjectDir();

    TTreeNodeInfo& Files = AddSection(TranslateText("Project"));
    Files.AddChild({TranslateText("Filename"),
                    Project.ProjectName() +
                        InfoOf(ProjectDir.ProjectType()).ProjectExtension[ProjectDir.ProjectMode()]});
    Files.AddChild({TranslateText("Directory"), QDir::toNativeSeparators(ProjectFolder(ProjectDir))});
    Files.AddChild({TranslateText("Title"), Project.ProjectData().Title});

    AddGeneral(AddSection(TranslateText("General")), Project.DataModel().GenInfo);
    AddAcceleration(AddSection(TranslateText("Acceleration")), Project.DataModel().GenInfo);
    AddMesh(AddSection(TranslateText("Mesh")), Project.DataModel());
    // The empty first cell puts the comment in the second column, the wide one that stretches.
    AddSection(TranslateText("Comments"))
        .AddChild(std::make_unique<TCommentTreeNodeInfo>(QStringList{"", Project.ProjectData().Comment}));
    return Root;
}
