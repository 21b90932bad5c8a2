/*
 * Fills three tables of model input: the nodes at drawn points, the fixed nodes and the volume
 * strains of clusters. Each class names its table, copies the data into FRows and then describes
 * the columns over those rows, so FillRows has to come before CreateColumns. Lengths and areas are
 * already in display units in the rows.
 */
#include "tables/model/InputTables.h"

#include "core/text/Translate.h"
#include "project/OutputProjectManager.h"

// --- Input nodes

void TTableDataInputNodes::CreateTables()
{
    AddTable(TranslateText("Input nodes"));
}

void TTableDataInputNodes::FillRows()
{
    const TDataModel& Model = DataModel();
    const double Length = Model.GenInfo.GetConversionFactor(utDistance);
    // A point without a node in the mesh is skipped. Index keeps its place in the model's list, so
    // a gap in that column shows which point is missing. Node numbers are shown from 1, while the
    // mesh counts from 0.
    for (int Index = 0; Index < std::ssize(Model.InputNodes); ++Index)
        if (const int Node = Model.Mesh.FindNode(Model.InputNodes[Index]); Node >= 0)
            FRows.push_back({Index, Node + 1, Length * Model.Mesh.Coords()[Node]});
}

void TTableDataInputNodes::CreateColumns()
{
    AddFixedColumn(0, TranslateText("Index"), FRows.size(), IntegerCells(FRows, &TInputNodes::Index));
    AddFixedColumn(0, TranslateText("Node"), FRows.size(), IntegerCells(FRows, &TInputNodes::Number));
    // No factor here, because FillRows has converted the coordinates.
    const auto AddCoordinate = [&](const QString& Header, double TSvkPoint::*Axis) {
        AddValueColumn(0, Header, DataModel().GenInfo.UnitTypeToString(utDistance), FRows.size(),
                       DoubleCells(FRows, [Axis](const TInputNodes& Row) { return Row.Coord.*Axis; }));
    };
    AddCoordinate(TranslateText("X"), &TSvkPoint::X);
    AddCoordinate(TranslateText("Y"), &TSvkPoint::Y);
    if (Is3D())
        AddCoordinate(TranslateText("Z"), &TSvkPoint::Z);
}

// --- Node fixities

void TTableDataNodeFixities::CreateTables()
{
    AddTable(TranslateFormat("Node fixities, %s", ProjectManager().GetPhaseStepDescription()));
}

void TTableDataNodeFixities::FillRows()
{
    const TMesh& Mesh = DataModel().Mesh;
    // Turns a list of node numbers into one flag per mesh node. Numbers that the mesh does not
    // know are passed over, and a number that occurs twice sets the same flag again.
    const auto FlagsOf = [&](const std::vector<int>& Numbers) {
        std::vector<bool> IsFixed(Mesh.NodeCount());
        for (const int Number : Numbers)
            if (const int Node = Mesh.FindNode(Number); Node >= 0)
                IsFixed[Node] = true;
        return IsFixed;
    };
    const TNodeFixities& Fixities = DataModel().Fixities;
    const auto X = FlagsOf(Fixities.X), Y = FlagsOf(Fixities.Y), Z = FlagsOf(Fixities.Z),
               R = FlagsOf(Fixities.Rotation);
    // Going through the nodes, not the lists, gives one row per node in mesh order, also when it
    // is fixed in several directions.
    for (int Node = 0; Node < Mesh.NodeCount(); ++Node)
        if (X[Node] || Y[Node] || Z[Node] || R[Node])
            FRows.push_back({Node + 1, X[Node], Y[Node], Z[Node], R[Node]});
}

void TTableDataNodeFixities::CreateColumns()
{
    AddFixedColumn(0, TranslateText("Node"), FRows.size(), IntegerCells(FRows, &TNodeFixData::Number));
    const auto AddFixity = [&](const QString& Header, bool TNodeFixData::*Flag) {
        AddValueColumn(0, Header, {}, FRows.size(), MarkCells(FRows, Flag));
    };
    AddFixity(TranslateText("Fixity_x#"), &TNodeFixData::FixX);
    AddFixity(TranslateText("Fixity_y#"), &TNodeFixData::FixY);
    if (Is3D())
        AddFixity(TranslateText("Fixity_z#"), &TNodeFixData::FixZ);
    // The rotation column appears when at least one row has such a fixity; otherwise it would be
    // empty from top to bottom.
    if (std::ranges::any_of(FRows, &TNodeFixData::FixR))
        AddFixity(TranslateText("Rotation fixity"), &TNodeFixData::FixR);
}

// --- Cluster volumes

void TTableDataClusterVolumes::CreateTables()
{
    NameStep();
    AddTable(TranslateText("Applied volume strain"));
}

void TTableDataClusterVolumes::FillRows()
{
    const double Area = DataModel().GenInfo.GetConversionFactor(utArea);
    // The volume is converted with the area unit, as the model is 2D. The two strains are ratios
    // and stay as stored.
    for (const TCluster& Cluster : DataModel().Clusters)
        FRows.push_back({Cluster.ID, Area * Cluster.Volume, Cluster.dVolume, Cluster.ddVolume});
}

void TTableDataClusterVolumes::CreateColumns()
{
    const QString Area = DataModel().GenInfo.UnitTypeToString(utArea);
    AddFixedColumn(0, TranslateText("ID"), FRows.size(), IntegerCells(FRows, &TClusterRow::ID));
    AddValueColumn(0, TranslateText("Volume_init"), Area, FRows.size(),
                   DoubleCells(FRows, &TClusterRow::Volume));
    // Gives a strain two columns under the same header, as a percentage and as a change of area. A
    // volume of 200 with a strain of 0.01 shows 1 % and 2. The second needs no factor, because
    // Volume is in display units already.
    const auto AddChange = [&](const QString& Header, double TClusterRow::*Strain) {
        AddValueColumn(0, Header, "%", FRows.size(),
                       DoubleCells(FRows, [Strain](const TClusterRow& Row) { return 100 * Row.*Strain; }));
        AddValueColumn(0, Header, Area, FRows.size(), DoubleCells(FRows, [Strain](const TClusterRow& Row) {
                           return Row.Volume * Row.*Strain;
                       }));
    };
    AddChange(TranslateText("@D#Volume_tot#"), &TClusterRow::TotalStrain);
    AddChange(TranslateText("@D#Volume_phase#"), &TClusterRow::PhaseStrain);
}
