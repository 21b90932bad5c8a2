/*
 * Turns tables, information trees and curves of an open project into text and numbers for the
 * answers. DumpInformation runs the three groups one after the other; the lists of types that it
 * passes as template arguments decide what is written. DumpTable is the common end of all tables
 * and also serves the result tables of the views. For the charts, PointsOf picks a few places in
 * the model, and DumpCharts reads the curves of all of them in one go.
 */
#include "DumpTables.h"

#include "curves/CurveQuantities.h"
#include "curves/CurveReader.h"
#include "curves/CurveVariables.h"
#include "entities/selection/SelectionManager.h"
#include "project/OutputProjectManager.h"
#include "tablekit/TableText.h"
#include "tables/info/InfoBuilders.h"
#include "tables/model/ActiveStructuresTable.h"
#include "tables/model/InputTables.h"
#include "tables/model/LoadTables.h"
#include "tables/model/StepTables.h"

// The full number of rows is written even when only the first are shown, so a change further down
// shows at least if it adds or removes rows. RowEnd is an index: a RowCount of 3 passes 2.
void DumpTable(const TTableManager& Table, const QString& Name, int RowCount, TAnswerWriter& Answers)
{
    QString Text = QString::number(Table.RowCount()) + " rows";
    // Runs of blanks become one, so the width to which columns are padded does not count.
    for (const QString& Line : GetContentAsFormattedText(Table, {.RowEnd = RowCount - 1}))
        Text += '\n' + Line.simplified();
    Answers.Add("table|" + Name, Text);
}

namespace {

template <typename... TDocuments> void DumpModelTables(TOutputProjectManager& Project, TAnswerWriter& Answers)
{
    // The fold below builds, dumps and destroys one document after the other. The index in the
    // name keeps tables with the same caption apart.
    const auto Dump = [&](TTabelDataModel&& Document) {
        Document.Initialize();
        for (int Index = 0; Index < Document.NrTabels(); ++Index)
            DumpTable(Document.TableManager(Index),
                      Document.TableManager(Index).Caption + ' ' + QString::number(Index), 100, Answers);
    };
    (Dump(TDocuments(Project)), ...);
}

template <typename... TBuilders> void DumpTrees(TOutputProjectManager& Project, TAnswerWriter& Answers)
{
    const auto Dump = [&](const TRootTreeNodeInfo& Tree) {
        Answers.Add("information|" + Tree.Title(), Tree.ToString());
    };
    (Dump(*TBuilders::Build(Project)), ...);
}

// A node and a stress point in the middle of the soil, and a node of each kind of structure.
// Older revisions know a structure by type and number.
template <typename T> T NodeOf(const TNode& Node, const auto& Structure, TStructureType Type)
{
    // Decided at compile time, so only the constructor that this revision has needs to exist.
    if constexpr (std::is_constructible_v<T, const TNode&, decltype(Structure)>)
        return T(Node, Structure);
    else
        return T(Node, Type, Structure.ID);
}

std::vector<TNodeStressPoint> PointsOf(const TDataModel& Model)
{
    const TMesh& Mesh = Model.Mesh;
    // With 1000 elements of 12 stress points this is element 500, and its first stress point is
    // number 500 * 12 = 6000.
    const int Element = Mesh.ElementCount() / 2;
    std::vector<TNodeStressPoint> Points{Mesh.Node(Mesh.ElementNodes(Element)[0]),
                                         Mesh.StressPoint(Element * Mesh.ElementType().NrStressPoints)};
    CurvePointStructureTypes.ForEach([&](TStructureType Type) {
        // The first node of the first structure stands for its type; a type that the model lacks
        // adds no point.
        if (const auto Items = Model.Structures.Items(Type); !Items.empty())
            Points.push_back(NodeOf<TNodeStressPoint>(Mesh.Node(Items[0].Nodes[0]), Items[0], Type));
    });
    return Points;
}

// Curves are collected first, those of the project's variables and then those of the points, and
// read together. The result keeps their order, so one index serves both lists.
void DumpCharts(TOutputProjectManager& Project, TAnswerWriter& Answers)
{
    const TDataModel& Model = Project.DataModel();
    std::vector<TCurve> Curves;
    for (const TCurveVariable* Variable : CurveVariablesOf(Project.ProjectType()))
        Curves.push_back({.Y = TCurveSource::Of(*Variable)});
    for (const TNodeStressPoint& Point : PointsOf(Model))
        for (const TOfferedQuantity& Offered : OfferedQuantities(Project, Point.ToCurvePoint()))
            Curves.push_back(
                {.Y = TCurveSource::Of(Point.ToCurvePoint(), Offered.Quantity, Offered.Parameter)});
    const TCurveValues Values = TCurveReader(Project).Read(Curves);
    for (std::size_t Index = 0; Index < Curves.size(); ++Index) {
        const TCurveSource& Source = Curves[Index].Y;
        const QString Name = NameOf(Model, Source);
        Answers.Add("chart|" + Name, 1, Values.Curves[Index].Y);
        Answers.Add("chart|" + Name, UnitOf(Model, Source));
    }
}

} // namespace

void DumpInformation(TOutputProjectManager& Project, TAnswerWriter& Answers)
{
    // A further table needs only its name here, provided that it derives from TTabelDataModel and
    // can be made from the project alone.
    DumpModelTables<TTableDataInputNodes, TTableDataNodeFixities, TTableDataClusterVolumes,
                    TTableDataPhaseResultsAll, TTableDataStepResultsAll, TTableDataStepInfo, TTableDataLoads,
                    TTableDataWaterLoads, TTableDataDisplacements, TTableDataActiveStructures>(Project,
                                                                                               Answers);
    DumpTrees<TProjectInfoBuilder, TCalcInfoBuilder, TAreaVolumeInfoBuilder, TConnectionsInfoBuilder>(
        Project, Answers);
    DumpCharts(Project, Answers);
}
