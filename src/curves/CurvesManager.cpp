/*
 * Keeps the points chosen for curves and creates the graph list and the curve reader when they are
 * first asked for. InitializeProject sorts the stored points into usable, lost and unknown ones,
 * and Items puts all three together again, so that saving does not drop a point merely because it
 * could not be placed. Graphs are loaded by PrepareGraphs or, if the project is unreachable then,
 * later by LoadWaitingGraphs.
 */
#include "curves/CurvesManager.h"

#include "core/program/FileTools.h"
#include "core/text/Translate.h"
#include "curves/CurveQuantities.h"
#include "curves/CurveReader.h"
#include "curves/GraphList.h"
#include "entities/selection/SelectionManager.h"
#include "loading/projects/ProjectManager.h"
#include "loading/projects/UserFilePlaces.h"

namespace {

// A point that is not in the model, as its mesh had it.
QString NameOfLost(const TXmlNode& Point, const TDataModel& Model)
{
    // A node ID of 0 or none means a stress point, whose own ID is used instead.
    const int Node = Point.Integer(u"NodeID", 0);
    const TSvkPoint At = TPlaceInModel::FromXML(Point).At;
    const TCurvePoint Stored{.NodeType = Point.Ordinal(u"NSPType", nspNode),
                             .ID = Node > 0 ? Node : Point.Integer(u"StressPointID", 0),
                             .StructureType = Point.Ordinal(u"StructureType", fsNone),
                             .StructureNr = Point.Integer(u"StructureNr", 0),
                             .X = At.X,
                             .Y = At.Y,
                             .Z = At.Z};
    return WithUnit(DescriptionOf(Model, Stored), Model.GenInfo.UnitTypeToString(utDistance));
}

} // namespace

TCurvesManager::TCurvesManager(const TProjectManager& Project) : FProject(Project) {}

TCurvesManager::~TCurvesManager() = default;

bool TCurvesManager::InitializeProject()
{
    const TModelPlaces Places = FProject.Places();
    const TUserFilePlace Place = FProject.ProjectDir().PlaceOf(".NSL");
    // Yields the stored bytes for a point that cannot be used, nothing for a duplicate, and a
    // newly written item for the rest.
    const bool IsIntact = FFile.Load(Place, [&](const QByteArray& Item) -> std::optional<QByteArray> {
        QString Error;
        const TXmlNode Node = TXmlNode::ParseLeniently(WithLengthsIn(Places.UnitOfLength(), Item), Error);
        // Loading reports a lost place only through this count, so it is compared before and after
        // each point.
        const int LostBefore = Places.LostCount();
        TNodeStressPoint Point;
        Point.LoadFromXML(Node, Places);
        if (Places.LostCount() > LostBefore) {
            FLostPoints.Add(NameOfLost(Node, Places.Model()), Item);
            return Item;
        }
        if (!Point.Valid()) {
            FUnknownPoints.push_back(Item);
            return Item;
        }
        if (FNodeStressPointList.Find(Point) >= 0)
            return {};
        FNodeStressPointList.Add(Point);
        // Items writes a point with the same call, so a point that has not changed has the same
        // form in both.
        return Point.ToXmlItem(Places);
    });
    const auto TimeOf = [](const QString& Name) {
        return QFileInfo(TUserFilePlace::Find(Name)).lastModified(); // the earliest without a file
    };
    const TProjectDir& Dir = FProject.ProjectDir();
    // Takes in the points selected for the calculation when either of their files is newer than
    // the stored list, but not while mesh points are being selected.
    if (FProject.CallType() != catMeshPointSelection &&
        std::max(TimeOf(Dir.HIS()), TimeOf(Dir.SIS())) > TimeOf(Place.Home)) {
        const int Stored = FNodeStressPointList.Count();
        TSelectionManager BeforeCalculation(FProject.DataModel());
        std::ignore = BeforeCalculation.ReadHISAndSIS(FProject.ProjectDir()); // what is intact will do
        for (const TNode& Node : BeforeCalculation.Nodes())
            FNodeStressPointList.Add(Node);
        for (const TStressPoint& Point : BeforeCalculation.StressPoints())
            FNodeStressPointList.Add(Point);
        const std::vector<QByteArray> All = Items();
        // Relies on Items putting the listed points last and on new ones being at the end of the
        // list: with 3 stored and 5 now, the last 2 items are handed over.
        FFile.BeginWith({All.end() - (FNodeStressPointList.Count() - Stored), All.end()});
    }
    return IsIntact;
}

// The listed points must stay last, since InitializeProject counts the new ones from the end.
std::vector<QByteArray> TCurvesManager::Items() const
{
    const TModelPlaces Places = FProject.Places();
    std::vector<QByteArray> Items = FLostPoints.Items;
    Items.insert(Items.end(), FUnknownPoints.begin(), FUnknownPoints.end());
    for (const TNodeStressPoint& Point : FNodeStressPointList)
        Items.push_back(Point.ToXmlItem(Places));
    return Items;
}

std::function<void()> TCurvesManager::PrepareSave(const QString& Folder)
{
    // The items are collected now, not when the returned function runs, so later changes to the
    // points are not in that save.
    return FFile.PrepareSave(PlaceToSave(FProject, ".NSL", Folder), Items(), Folder);
}

// Unknown points stay and are still saved. The list itself does not change, but its listeners are
// told.
void TCurvesManager::DeleteLostPoints()
{
    FLostPoints = {};
    FNodeStressPointList.OnChanged.Notify();
}

bool TCurvesManager::CanCreateChartForDisplayType(TContourType Quantity, TNSPType Kind) const
{
    return IsCurveQuantity(Quantity, Kind);
}

void TCurvesManager::CreateChartFromDisplaytype(const TNodeStressPoint& Point, TContourType Quantity,
                                                TResultParameter Parameter, bool IsSmoothed)
{
    if (!Point.Valid())
        return;
    // The charted point joins the list and so is saved with the others. The graph is only handed
    // to the listeners, not added to the graph list here.
    FNodeStressPointList.Add(Point);
    TGraph Graph;
    Graph.Curves.push_back({.Y = TCurveSource::Of(Point.ToCurvePoint(), Quantity, Parameter, IsSmoothed)});
    Graph.Settings.ChartTitle = Graph.NameOfFirstPoint();
    OnChartCreated.Notify(Graph);
}

TGraphList& TCurvesManager::PrepareGraphs()
{
    if (FGraphList)
        return *FGraphList;
    FGraphList = std::make_unique<TGraphList>(FProject);
    FGraphsChanged = FGraphList->OnChanged.AddHandler([this] { OnGraphsChanged.Notify(); });
    // An unreachable project leaves the list empty for now, and the flag tells LoadWaitingGraphs
    // that loading is still due.
    FAreGraphsWaiting = FProject.Watch().StateOfModel() == TProjectState::Unreachable;
    if (FAreGraphsWaiting)
        OnProblem.Notify(FProject.Refuse(TProjectState::Unreachable));
    else
        LoadGraphs();
    return *FGraphList;
}

void TCurvesManager::LoadWaitingGraphs()
{
    // The flag is cleared before loading, so a handler that calls this again does not load twice.
    // It is set only after the list exists, which makes the uses below valid.
    if (!std::exchange(FAreGraphsWaiting, false))
        return;
    LoadGraphs();
    FGraphList->OnChanged.Notify();
}

// Needs FGraphList. A damaged file does not end the work: places lost from the graphs are reported
// as well, in a second message.
void TCurvesManager::LoadGraphs()
{
    if (!FGraphList->Load())
        OnProblem.Notify(DamagedFileMessage(FGraphList->FileName()));
    const QStringList& Incomplete = FGraphList->Incomplete();
    const QString Message =
        Incomplete.isEmpty()
            ? QString()
            : FirstLostPlacesMessage(FProject.HomeProjectFileName(), FProject.Places().Mesh(), Incomplete);
    if (!Message.isEmpty())
        OnProblem.Notify(Message);
}

// One reader is kept for all callers, so its mesh can be used again and its guard against nested
// reading covers them all.
TCurveReader& TCurvesManager::Reader()
{
    if (!FReader)
        FReader = std::make_unique<TCurveReader>(FProject);
    return *FReader;
}
