/*
 * Tabulates the forces on a body of soil by kind. The constructor takes over the numbers in
 * storage units, and CreateColumns applies the unit factors when it makes the cells. The data
 * therefore exists before the tables are created.
 */
#include "tables/model/ForcesTable.h"

#include "core/text/Translate.h"
#include "project/OutputProjectManager.h"

TTableDataForces::TTableDataForces(TOutputProjectManager& ProjectManager, const TBodyForces& Forces)
    : TTabelDataModel(ProjectManager), FCentroid(Forces.Centroid)
{
    using enum TForceKind;
    FRows = {{TranslateText("Gravity force"), Forces[Weight]},
             {TranslateText("Water pressure"), Forces[Water]},
             {TranslateText("Normal soil stress"), Forces[SoilNormal]},
             {TranslateText("Shear soil stress"), Forces[SoilShear]},
             {TranslateText("Structures"), Forces[Structure]},
             {TranslateText("Loads"), Forces[Load]},
             {TranslateText("Fixities and prescribed displacements"), Forces[Fixity]}};
    // Hoop stress gets a row in an axisymmetric model alone.
    if (DataModel().GenInfo.IsAxisymmetric())
        FRows.push_back({TranslateText("Hoop stress"), Forces[Hoop]});
    // Stays last in the list: CreateTables declares one result row, and this is the sum it is
    // meant for.
    FRows.push_back({TranslateText("Out of balance"), Forces.OutOfBalance()});
}

void TTableDataForces::CreateTables()
{
    AddTable(TranslateFormat("Forces on the visible soil, %s", ProjectManager().GetPhaseStepDescription()))
        .ResultRows = 1;
}

void TTableDataForces::CreateColumns()
{
    const TGenInfo& Info = DataModel().GenInfo;
    // Two member pointers pick the number: first the force or the moment of the resultant, then
    // its axis. The cell function captures them and the factor by value, since the parameters are
    // gone once Add returns.
    const auto Add = [&](const QString& Header, TUnitType Unit, TSvkPoint TResultant::*Vector,
                         double TSvkPoint::*Axis) {
        AddValueColumn(0, Header, Info.UnitTypeToString(Unit), FRows.size(),
                       DoubleCells(FRows, [=, Factor = Info.GetConversionFactor(Unit)](const TRow& Row) {
                           return Factor * (Row.Resultant.*Vector).*Axis;
                       }));
    };
    AddFixedColumn(0, TranslateText("Force"), FRows.size(), TextCells(FRows, &TRow::Caption));
    Add(TranslateText("F_x#"), utPointForce, &TResultant::Force, &TSvkPoint::X);
    Add(TranslateText("F_y#"), utPointForce, &TResultant::Force, &TSvkPoint::Y);
    // The last column depends on the model. 3D has the force along z, a plane model has the moment
    // about the centroid, and an axisymmetric model has neither.
    if (Info.Is3D)
        Add(TranslateText("F_z#"), utPointForce, &TResultant::Force, &TSvkPoint::Z);
    else if (!Info.IsAxisymmetric())
        Add(CaptionOfMoment(DataModel(), FCentroid), utPlaneMoment, &TResultant::Moment, &TSvkPoint::Z);
}
