#include "curves/CurvesManager.h"

#include "core/program/FileTools.h"
#include "curves/CurveQuantities.h"
#include "curves/CurveReader.h"
#include "curves/GraphList.h"
#include "entities/selection/SelectionManager.h"
#include "loading/projects/ProjectManager.h"

namespace {

QByteArray ItemOf(const TNodeStressPoint& Point, const TModelPlaces& Places)
{
    return WriteXmlItem([&](QXmlStreamWriter& Writer) { Point.SaveToXML(Writer, Places); });
}

} // namespace

TCurvesManager::TCurvesManager(const TProjectManager& Project) : FProject(Project) {}

TCurvesManager::~TCurvesManager() = default;

bool TCurvesManager::InitializeProject()
{
    const TModelPlaces Places = FProject.Places();
    const bool IsIntact =
        FFile.Load(FProject.ProjectDir().NSL(), [&](const QByteArray& Item) -> std::optional<QByteArray> {
            QString Error;
            TNodeStressPoint Point;
            Point.LoadFromXML(TXmlNode::ParseLeniently(Item, Error), Places);
            if (!Point.Valid() || !FNodeStressPointList.Add(Point))
                return {};
            return ItemOf(Point, Places);
        });
    if (FProject.CallType() != catMeshPointSelection) { // those chosen before the calculation
        TSelectionManager BeforeCalculation(FProject.DataModel());
        std::ignore = BeforeCalculation.ReadHISAndSIS(FProject.ProjectDir()); // what is intact will do
        for (const TNode& Node : BeforeCalculation.Nodes())
            FNodeStressPointList.Add(Node);
        for (const TStressPoint& Point : BeforeCalculation.StressPoints())
            FNodeStressPointList.Add(Point);
    }
    return IsIntact;
}

std::function<void()> TCurvesManager::PrepareSave(const QString& Folder)
{
    const TModelPlaces Places = FProject.Places();
    std::vector<QByteArray> Items;
    for (const TNodeStressPoint& Point : FNodeStressPointList)
        Items.push_back(ItemOf(Point, Places));
    const TProjectDir& ProjectDir = FProject.ProjectDir();
    return FFile.PrepareSave(ProjectDir.NSL(), ProjectDir.NSL(TProjectDir::fuWrite), Items, Folder);
}

bool TCurvesManager::CanCreateChartForDisplayType(TContourType Quantity, TNSPType Kind) const
{
    return IsCurveQuantity(Quantity, Kind);
}

void TCurvesManager::CreateChartFromDisplaytype(const TNodeStressPoint& Point, TContourType Quantity,
                                                int Parameter)
{
    if (!Point.Valid())
        return;
    FNodeStressPointList.Add(Point);
    TGraph Graph;
    Graph.Settings.ChartTitle = NameOf(Point.ToCurvePoint());
    Graph.Curves.push_back({.Y = TCurveSource::Of(Point.ToCurvePoint(), Quantity, Parameter)});
    OnChartCreated.Notify(Graph);
}

TGraphList& TCurvesManager::PrepareGraphs()
{
    if (FGraphList)
        return *FGraphList;
    FGraphList = std::make_unique<TGraphList>(FProject);
    const TLostPlaces Lost;
    if (!FGraphList->Load())
        OnProblem.Notify(DamagedFileMessage(FGraphList->FileName()));
    FGraphsChanged = FGraphList->OnChanged.AddHandler([this] { OnGraphsChanged.Notify(); });
    if (const QString Message = Lost.Message(); !Message.isEmpty())
        OnProblem.Notify(Message);
    return *FGraphList;
}

TCurveReader& TCurvesManager::Reader()
{
    if (!FReader)
        FReader = std::make_unique<TCurveReader>(FProject);
    return *FReader;
}
