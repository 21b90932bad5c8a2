/*
 * Fills the tables of loads, prescribed displacements and water loads, one row per node of a load.
 * The derived classes add tables through AddLoadTable, choose their loads and pass them to
 * AddRows, and then compose columns from the shared helpers. The rows hold storage units, and the
 * factors are applied in the cells. The helpers keep references into FRows, so tables and rows
 * must be complete before the columns are made.
 */
#include "tables/model/LoadTables.h"

#include "core/text/Translate.h"
#include "model/DataModel.h"

namespace {

// Stands for a value that is missing. NaN survives the multiplication by a unit factor, so it
// reaches the cell as missing and not as zero.
constexpr double NoValue = std::numeric_limits<double>::quiet_NaN();
// Lets a loop over 0, 1 and 2 reach X, Y and Z.
constexpr double TSvkPoint::*Axes[] = {&TSvkPoint::X, &TSvkPoint::Y, &TSvkPoint::Z};

struct TLoadKind
{
    TStructureType Type;
    TUnitType Unit;
};
// The order must match the AddLoadTable calls in TTableDataLoads::CreateTables, as the table index
// picks the entry here.
constexpr TLoadKind LoadKinds[] = {
    {fsPointLoad, utPointForce}, {fsLineLoad, utGlobalLinearForce}, {fsDistLoad, utStress}};

std::array<QString, 3> DistributedLoadHeaders()
{
    return {TranslateText("q_x#"), TranslateText("q_y#"), TranslateText("q_z#")};
}

} // namespace

// --- What the tables share

void TTableDataLoadInfo::AddLoadTable(const QString& TableCaption)
{
    AddTable(TableCaption);
    // One list of rows per table, added in step with it, so that FRows[Index] belongs to table
    // Index.
    FRows.emplace_back();
}

// Appends a row for each node of one load. The rows share an ID, which later groups them in the
// columns.
void TTableDataLoadInfo::AddRows(int Index, const TStructure& Load)
{
    const TDataModel& Model = DataModel();
    const TStructureForces& Forces = Model.Structures.Kind(Load.StructureType()).Forces;
    std::vector<TRow>& Rows = FRows[Index];
    // IDs are counted per table, from the last row: two line loads of three nodes give 1, 1, 1, 2,
    // 2, 2. They number the loads shown and are not the numbers of the structures in the model.
    const int ID = Rows.empty() ? 1 : Rows.back().ID + 1;
    // Checks the records of the whole load at once: with FirstForces 6 and three nodes, nine
    // records are needed. If they are not there, the load keeps its rows, but the vectors and the
    // moment become NoValue.
    const bool HasForces = Load.FirstForces + Load.NodeCount <= Forces.RecordCount();
    const TSvkPoint None{NoValue, NoValue, NoValue};

    for (int Local = 0; Local < Load.NodeCount; ++Local) {
        const int Node = Load.Nodes[Local], Record = Load.FirstForces + Local;
        const auto VectorOf = [&](TForceField Field) {
            return HasForces ? Forces.GetVector(Record, Field) : None;
        };
        const bool HasNode = IsValidIndex(Node, Model.Mesh.NodeCount());
        // The level is taken from the original coordinates, while the coordinates shown in the row
        // are the updated ones. A deformed mesh would otherwise move the node off its work plane.
        const double Level = HasNode ? Model.Mesh.Coords()[Node].Y : NoValue;
        TRow& Row =
            Rows.emplace_back(TRow{.ID = ID,
                                   .NodeNumber = Node + 1,
                                   .LocalEnumeration = Local + 1,
                                   .WorkplaneLevel = Model.Workplanes.FindAt(Level) >= 0 ? Level : NoValue,
                                   .NodeCoordinates = HasNode ? Model.Mesh.UpdatedCoords()[Node] : None,
                                   .Load = VectorOf(ffExternalForce),
                                   .AppliedLoad = VectorOf(ffAppliedLoad),
                                   .DynamicLoad = VectorOf(ffDynamicLoad),
                                   .BendingMoment = HasForces ? Forces.Get(Record, ffM11) : NoValue});
        // For a prescribed displacement the Load member holds the displacement, so the same
        // columns can show it. Free records per axis which directions are not prescribed.
        if (HasForces && Load.StructureType() == fsPrediscDispl) {
            // The files mark a free direction with a huge number, which must not set the column's factor.
            Row.Load = Model.Structures.PrescribedDisplacement(Load, Local);
            Row.Free = Model.Structures.FreeDirections(Load);
        }
    }
}

void TTableDataLoadInfo::AddLeadingColumns(int Index, TLeadingColumns Columns)
{
    const std::vector<TRow>& Rows = FRows[Index];
    TColumn& ID = AddFixedColumn(Index, TranslateText("ID"), Rows.size(), IntegerCells(Rows, &TRow::ID));
    ID.ColumnFormatter = TElementColumnFormatter();
    ID.ColumnDataAdaptor.Groups = RowValues(Rows, &TRow::ID);
    // An empty optional leaves the cell's own text, an empty string blanks it. The ID is thus
    // written in the first row of a load and not repeated below.
    ID.ColumnDataAdaptor.Text = [](const TTableCell& Cell) {
        return Cell.LocalRowIndex == 0 ? std::nullopt : std::optional(QString());
    };
    AddFixedColumn(Index, TranslateText("Node"), Rows.size(), IntegerCells(Rows, &TRow::NodeNumber));
    if (Columns.LocalNumber)
        AddFixedColumn(Index, TranslateText("Local node"), Rows.size(),
                       IntegerCells(Rows, &TRow::LocalEnumeration));
    // Work planes are shown if the caller wants them and the project type is ptSorvik3DKanvo. A
    // node that lies on no work plane has NaN here.
    if (Columns.Workplane && DataModel().GenInfo.ProjectType == ptSorvik3DKanvo) {
        const double Length = DataModel().GenInfo.GetConversionFactor(utDistance);
        AddFixedColumn(Index, TranslateText("Work plane"), Rows.size(),
                       DoubleCells(Rows, [Length](const TRow& Row) { return Length * Row.WorkplaneLevel; }));
    }
    AddVectorColumns(Index, {TranslateText("X"), TranslateText("Y"), TranslateText("Z")}, utDistance,
                     &TRow::NodeCoordinates);
}

void TTableDataLoadInfo::AddVectorColumns(int Index, const THeaders& Headers, TUnitType Unit,
                                          TSvkPoint TRow::*Vector)
{
    // In 2D the Z header is passed but not used, so callers can hand over three headers in either
    // case.
    for (int Axis = 0; Axis < (Is3D() ? 3 : 2); ++Axis) {
        TColumn& Column = AddGroupedColumn(
            Index, Headers[Axis], Unit, [Vector, Axis](const TRow& Row) { return Row.*Vector.*Axes[Axis]; });
        // Free directions belong to the Load vector, so applied loads, dynamic loads and
        // coordinates do not get this text. The function holds a reference to the rows of this
        // table; FRows must not grow after this point.
        if (Vector == &TRow::Load)
            Column.ColumnDataAdaptor.Text = [&Rows = FRows[Index], Axis,
                                             Free = TranslateText("Free")](const TTableCell& Cell) {
                return Rows[Cell.Row].Free[Axis] ? std::optional(Free) : std::nullopt;
            };
    }
}

TColumn& TTableDataLoadInfo::AddGroupedColumn(int Index, const QString& Header, TUnitType Unit,
                                              std::function<double(const TRow&)> Value)
{
    const TGenInfo& Info = DataModel().GenInfo;
    const std::vector<TRow>& Rows = FRows[Index];
    // Holds its own copies of Value and the factor, so it does not depend on the parameters of
    // this call.
    const auto Converted = [Value, Factor = Info.GetConversionFactor(Unit)](const TRow& Row) {
        return Factor * Value(Row);
    };
    TColumn& Column =
        AddValueColumn(Index, Header, Info.UnitTypeToString(Unit), Rows.size(), DoubleCells(Rows, Converted));
    Column.ColumnFormatter = TGroupedColumnFormatter();
    // Grouping by ID lets the formatter treat the nodes of one load together. The column is
    // returned so that AddVectorColumns can still set its text.
    Column.ColumnDataAdaptor.Groups = RowValues(Rows, &TRow::ID);
    return Column;
}

// --- Loads

void TTableDataLoads::CreateTables()
{
    NameStep();
    Caption = TranslateText("Load information");
    AddLoadTable(TranslateText("Point load"));
    AddLoadTable(TranslateText("Line load"));
    AddLoadTable(TranslateText("Distributed load"));
}

void TTableDataLoads::FillRows()
{
    // The table index selects the kind of load. Disabled loads are skipped before AddRows, so they
    // take no ID.
    for (int Index = 0; Index < NrTabels(); ++Index)
        for (const TStructure& Load : DataModel().Structures.Items(LoadKinds[Index].Type))
            if (Load.Enabled)
                AddRows(Index, Load);
}

void TTableDataLoads::CreateColumns()
{
    const TGenInfo& Info = DataModel().GenInfo;
    // Given, applied and dynamic.
    const std::array<THeaders, 3> PointHeaders{
        {{TranslateText("F_x#"), TranslateText("F_y#"), TranslateText("F_z#")},
         {TranslateText("F_a,x#"), TranslateText("F_a,y#"), TranslateText("F_a,z#")},
         {TranslateText("F_d,x#"), TranslateText("F_d,y#"), TranslateText("F_d,z#")}}};
    const std::array<THeaders, 3> OtherHeaders{
        {DistributedLoadHeaders(),
         {TranslateText("q_a,x#"), TranslateText("q_a,y#"), TranslateText("q_a,z#")},
         {TranslateText("q_d,x#"), TranslateText("q_d,y#"), TranslateText("q_d,z#")}}};

    for (int Index = 0; Index < NrTabels(); ++Index) {
        const auto [Type, Unit] = LoadKinds[Index];
        const bool IsPoint = Type == fsPointLoad;
        // Binds by reference to one of the two header sets, whose three entries are the given,
        // applied and dynamic headers in that order.
        const auto& [Given, Applied, Dynamic] = IsPoint ? PointHeaders : OtherHeaders;
        // A point load needs no local node number, so that column is kept for line and distributed
        // loads.
        AddLeadingColumns(Index, {.LocalNumber = !IsPoint});
        AddVectorColumns(Index, Given, Unit, &TRow::Load);
        // These columns depend on flags of the model, not on the rows, so they are present in all
        // three tables or in none.
        if (Info.HasAppliedLoads)
            AddVectorColumns(Index, Applied, Unit, &TRow::AppliedLoad);
        if (Info.HasDynamicLoads)
            AddVectorColumns(Index, Dynamic, Unit, &TRow::DynamicLoad);
        // A moment is shown for point loads in 2D. It uses the plane moment unit, not the unit of
        // the load.
        if (IsPoint && !Is3D())
            AddGroupedColumn(Index, TranslateText("M"), utPlaneMoment, &TRow::BendingMoment);
    }
}

// --- Prescribed displacements

void TTableDataDisplacements::CreateTables()
{
    NameStep();
    Caption = TranslateText("Prescribed displacement information");
    AddLoadTable(TranslateText("Prescribed displacements"));
}

void TTableDataDisplacements::FillRows()
{
    for (const TStructure& Displacement : DataModel().Structures.Items(fsPrediscDispl))
        if (Displacement.Enabled)
            AddRows(0, Displacement);
}

void TTableDataDisplacements::CreateColumns()
{
    AddLeadingColumns(0, {});
    // Load holds displacements here, hence the unit of distance. Directions that are not
    // prescribed read "Free" in place of a number.
    AddVectorColumns(0, {TranslateText("U_x#"), TranslateText("U_y#"), TranslateText("U_z#")}, utDistance,
                     &TRow::Load);
}

// --- Water loads

void TTableDataWaterLoads::CreateTables()
{
    NameStep();
    Caption = TranslateText("Water load information");
    AddLoadTable(TranslateText("Water loads"));
}

void TTableDataWaterLoads::FillRows()
{
    const TStructureKind& Loads = DataModel().Structures.Kind(fsWDistLoad);
    for (const TStructure& Load : Loads.Items) {
        // One node with a force vector longer than zero is enough. A water load with zeros at
        // every node would add rows that say nothing, so it is left out even if it is enabled.
        bool IsLoaded = false;
        for (int Local = 0; Local < Load.NodeCount; ++Local)
            IsLoaded |= Loads.Forces.GetVector(Load.FirstForces + Local, ffExternalForce).GetLength() > 0;
        if (Load.Enabled && IsLoaded)
            AddRows(0, Load);
    }
}

void TTableDataWaterLoads::CreateColumns()
{
    // The local node number keeps its default; the work plane is switched off, also for the
    // project type that would show it.
    AddLeadingColumns(0, {.Workplane = false});
    AddVectorColumns(0, DistributedLoadHeaders(), utStress, &TRow::Load);
}
