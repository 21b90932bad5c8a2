#include "curves/CurvesManager.h"

#include "core/program/FileTools.h"
#include "core/text/LocalNumber.h"
#include "core/text/Translate.h"
#include "curves/CurveQuantities.h"
#include "curves/CurveReader.h"
#include "curves/GraphList.h"
#include "entities/selection/SelectionManager.h"
#include "loading/projects/ProjectManager.h"
#include "loading/projects/UserFilePlaces.h"
#include "platform/ProjectFs.h"

#include <QCryptographicHash>
#include <QFile>

#include <ranges>

namespace {

QByteArray ItemOf(const TNodeStressPoint& Point, const TModelPlaces& Places)
{
    return WriteXmlItem([&](QXmlStreamWriter& Writer) { Point.SaveToXML(Writer, Places); },
                        Places.UnitOfLength());
}

// A point that is not in the model, as its mesh had it.
QString NameOfLost(const TXmlNode& Point)
{
    const int Node = Point.Integer(u"NodeID", 0);
    const TSvkPoint At = TPlaceInModel::FromXML(Point).At;
    return FormatText(u"%s %d (%s / %s / %s)", TranslateText(Node > 0 ? "Node" : "Stress point"),
                      Node > 0 ? Node : Point.Integer(u"StressPointID", 0), FormatFixed(At.X, 2),
                      FormatFixed(At.Y, 2), FormatFixed(At.Z, 2));
}

// Tells one choice of points before the calculation from another. Empty without any.
QString ChoiceBeforeCalculation(const TProjectDir& ProjectDir)
{
    constexpr qint64 MaxLength = 1 << 16; // of either file; 40 lines in all are enough
    QByteArray Text;
    for (const QString& Name : {ProjectDir.HIS(), ProjectDir.SIS()})
        if (QFile File(ProjectFs::Find(Name)); !File.fileName().isEmpty() && File.open(QIODevice::ReadOnly))
            Text += File.read(MaxLength);
    return Text.isEmpty() ? QString()
                          : QCryptographicHash::hash(Text, QCryptographicHash::Sha1).toHex().first(16);
}

// Stands among the points in their file.
constexpr QStringView TakenOver = u"TakenOver";

QByteArray TakenOverItem(const QString& Choice)
{
    return WriteXmlItem([&](QXmlStreamWriter& Writer) {
        Writer.writeEmptyElement(TakenOver.toString());
        Writer.writeAttribute("choice", Choice);
    });
}

} // namespace

TCurvesManager::TCurvesManager(const TProjectManager& Project) : FProject(Project) {}

TCurvesManager::~TCurvesManager() = default;

bool TCurvesManager::InitializeProject()
{
    const TModelPlaces Places = FProject.Places();
    const bool IsIntact = FFile.Load(
        FProject.ProjectDir().PlaceOf(".NSL"), [&](const QByteArray& Item) -> std::optional<QByteArray> {
            QString Error;
            const TXmlNode Node = TXmlNode::ParseLeniently(WithLengthsIn(Places.UnitOfLength(), Item), Error);
            if (Node.IsNamed(TakenOver)) {
                FTakenOver = Node.Attribute(u"choice");
                return TakenOverItem(FTakenOver);
            }
            const int LostBefore = Places.LostCount();
            TNodeStressPoint Point;
            Point.LoadFromXML(Node, Places);
            if (Places.LostCount() > LostBefore) {
                FLostPoints.Add(NameOfLost(Node), Item);
                return Item;
            }
            if (!Point.Valid()) {
                FWaitingPoints.push_back(Item);
                return Item;
            }
            if (!FNodeStressPointList.Add(Point))
                return {};
            return ItemOf(Point, Places);
        });
    if (FProject.CallType() == catMeshPointSelection)
        return IsIntact;
    if (const QString Choice = ChoiceBeforeCalculation(FProject.ProjectDir());
        std::exchange(FTakenOver, Choice) != Choice) {
        TSelectionManager BeforeCalculation(FProject.DataModel());
        std::ignore = BeforeCalculation.ReadHISAndSIS(FProject.ProjectDir()); // what is intact will do
        const int Stored = FNodeStressPointList.Count();
        for (const TNode& Node : BeforeCalculation.Nodes())
            FNodeStressPointList.Add(Node);
        for (const TStressPoint& Point : BeforeCalculation.StressPoints())
            FNodeStressPointList.Add(Point);
        std::vector<QByteArray> Offered;
        for (const TNodeStressPoint& Point : FNodeStressPointList | std::views::drop(Stored))
            Offered.push_back(ItemOf(Point, Places));
        FFile.Offer(TakenOverItem(Choice), Offered);
    }
    return IsIntact;
}

void TCurvesManager::StepChanged()
{
    const TModelPlaces Places = FProject.Places();
    std::erase_if(FWaitingPoints, [&](const QByteArray& Item) {
        QString Error;
        TNodeStressPoint Point;
        Point.LoadFromXML(TXmlNode::ParseLeniently(Item, Error), Places);
        if (!Point.Valid())
            return false;
        FNodeStressPointList.Add(Point);
        return true;
    });
}

std::function<void()> TCurvesManager::PrepareSave(const QString& Folder)
{
    const TModelPlaces Places = FProject.Places();
    std::vector<QByteArray> Items = FLostPoints.Items;
    Items.insert(Items.end(), FWaitingPoints.begin(), FWaitingPoints.end());
    for (const TNodeStressPoint& Point : FNodeStressPointList)
        Items.push_back(ItemOf(Point, Places));
    if (!FTakenOver.isEmpty())
        Items.push_back(TakenOverItem(FTakenOver));
    return FFile.PrepareSave(PlaceToSave(FProject, ".NSL", Folder), Items, Folder);
}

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
    FNodeStressPointList.Add(Point);
    TGraph Graph;
    Graph.Settings.ChartTitle = NameOf(Point.ToCurvePoint());
    Graph.Curves.push_back({.Y = TCurveSource::Of(Point.ToCurvePoint(), Quantity, Parameter, IsSmoothed)});
    OnChartCreated.Notify(Graph);
}

TGraphList& TCurvesManager::PrepareGraphs()
{
    if (FGraphList)
        return *FGraphList;
    FGraphList = std::make_unique<TGraphList>(FProject);
    FGraphsChanged = FGraphList->OnChanged.AddHandler([this] { OnGraphsChanged.Notify(); });
    FAreGraphsWaiting = FProject.Watch().StateOfModel() == TProjectState::Unreachable;
    if (FAreGraphsWaiting)
        OnProblem.Notify(FProject.Refuse(TProjectState::Unreachable));
    else
        LoadGraphs();
    return *FGraphList;
}

void TCurvesManager::LoadWaitingGraphs()
{
    if (!std::exchange(FAreGraphsWaiting, false))
        return;
    LoadGraphs();
    FGraphList->OnChanged.Notify();
}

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

TCurveReader& TCurvesManager::Reader()
{
    if (!FReader)
        FReader = std::make_unique<TCurveReader>(FProject);
    return *FReader;
}
