/*
 * Lists the forces N, Q and M along centre lines through the soil, computed from the soil that is
 * both active and visible. TakeFrom copies the soil and lines of a plot and reports the table as
 * outdated if either changed; ShowsSame tells whether a plot would give the same table.
 * CreateConstructor brings the lines up to date with the mesh, computes the forces of every
 * segment into FForces and hands these to a point table. FForces is a member because that table
 * keeps referring to its stations.
 */
#include "tables/cuts/TableDataSoilStructureForces.h"

#include "catalogue/ReportCatalogue.h"
#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "project/OutputProjectManager.h"
#include "tables/cuts/TableConstructorCrossSection.h"

namespace {

class TTableConstructorSoilStructure final : public TTableConstructorCrossSection
{
public:
    TTableConstructorSoilStructure(const TResultData& Results, const TSectionForces& Forces,
                                   const QString& Caption)
        : TTableConstructorCrossSection(Results, Forces.Stations, Caption,
                                        ColumnsOf(Results.Model().GenInfo, Forces))
    {
    }

private:
    // Static, since it runs while the arguments of the base class are prepared, before there is an
    // object. The columns are copies, so converting them to display units leaves Forces unchanged.
    static std::vector<TValueColumn> ColumnsOf(const TGenInfo& Info, const TSectionForces& Forces)
    {
        std::vector<TValueColumn> Columns;
        for (const TSectionForce Force : SectionForces) {
            // The value of the force picks its letter, so the enumerators must run from 0 in the
            // order N, Q, M: 1 gives Q.
            Columns.push_back(
                {QChar("NQM"[int(Force)]), Info.UnitTypeToString(UnitTypeOf(Force)), Forces[Force]});
            for (double& Value : Columns.back().Values)
                Value *= Info.GetConversionFactor(UnitTypeOf(Force));
        }
        return Columns;
    }
};

} // namespace

TTableDataSoilStructureForces::TTableDataSoilStructureForces(TOutputProjectManager& ProjectManager)
    : TTableDataBase(ProjectManager)
{
    FTableType = ReportCatalogue()[riTableOfCalculatedResults];
    FElementType = esSoil_Tr_Front;
    SetDisplayType(tdElementNodes);
    FVisibilityManager.Initialize(&ProjectManager.Model());
}

std::unique_ptr<TTableDataSoilStructureForces>
TTableDataSoilStructureForces::CreateEmpty(TOutputProjectManager& ProjectManager)
{
    return std::make_unique<TTableDataSoilStructureForces>(ProjectManager);
}

void TTableDataSoilStructureForces::TakeFrom(const TVisibilityManager& Soil, const TCenterLines& CenterLines)
{
    const std::uint64_t Revision = Soil.Leaves(TEntityKind::SoilElem).Revision();
    // Only if both are unchanged is there nothing to do. Otherwise both are taken over before the
    // notification, so that listeners find the new state.
    if (Revision == FSoilRevision && CenterLines == FCenterLines)
        return;
    FSoilRevision = Revision;
    FVisibilityManager.Assign(Soil);
    FCenterLines = CenterLines;
    OnOutdated.Notify();
}

TElementChoice TTableDataSoilStructureForces::ShownIn(const TVisibilityManager& Soil) const
{
    // The choice refers to Soil and does not copy it: Soil must outlive the choice, and later
    // changes to it show through.
    return [&Mesh = ProjectManager().DataModel().Mesh, &Soil](int Element) {
        return Mesh.IsActive(Element) && Soil.Visibilities.GetState(Mesh.Element(Element));
    };
}

// CenterLines comes by value because FollowMesh changes it; the caller's lines stay as they are.
// The table's own lines are brought up to date in place.
bool TTableDataSoilStructureForces::ShowsSame(const TVisibilityManager& Soil, TCenterLines CenterLines)
{
    const TDataModel& Model = ProjectManager().DataModel();
    FVisibilityManager.OnStepChanged();
    const TElementChoice IsShown = ShownIn(FVisibilityManager), IsShownThere = ShownIn(Soil);
    for (int Element = 0; Element < Model.Mesh.ElementCount(); ++Element)
        if (IsShown(Element) != IsShownThere(Element))
            return false;
    // At this point both choices agree on every element, so one of them serves both sets of lines.
    // Following the same mesh first leaves only real differences between the lines to be compared.
    FCenterLines.FollowMesh(Model, IsShown);
    CenterLines.FollowMesh(Model, IsShown);
    return CenterLines == FCenterLines;
}

std::unique_ptr<TTableConstructor> TTableDataSoilStructureForces::CreateConstructor()
{
    const TOutputProjectManager& Project = ProjectManager();
    FVisibilityManager.OnStepChanged();
    const TElementChoice IsShown = ShownIn(FVisibilityManager);
    FCenterLines.FollowMesh(Project.DataModel(), IsShown);
    // Append adds to what is there, so without this reset a second build would list the old
    // stations again. The reset also clears the mesh, which is therefore set afterwards. A table
    // built earlier refers to these same stations and must be out of use by now.
    FForces = {};
    FForces.Stations.Mesh = &Project.DataModel().Mesh;
    for (const TCenterLineSegment& Segment : FCenterLines.Segments())
        FForces.Append(ComputeSectionForces(Project.ResultData(), IsShown, Segment, Smoothed()));

    return std::make_unique<TTableConstructorSoilStructure>(Project.ResultData(), FForces, Caption());
}

QString TTableDataSoilStructureForces::Caption() const
{
    QStringList Caption{TranslateText("Structural forces in volumes"),
                        EscapeMarkupText(ProjectManager().GetPhaseStepDescription()),
                        Smoothed() ? TranslateText("smoothed") : TranslateText("not smoothed")};
    // Without a step description this gives "Structural forces in volumes, smoothed", with no
    // empty part between commas.
    Caption.removeAll(QString());
    return Caption.join(", ");
}

void TTableDataSoilStructureForces::SaveToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeAttribute("Hint", "Structural forces in volumes Table");
    SaveSettingsToXML(Writer);
    FVisibilityManager.SaveToXML(Writer);
    FCenterLines.SaveToXML(Writer, ProjectManager().Places());
}

void TTableDataSoilStructureForces::LoadFromXML(const TXmlNode& Root)
{
    LoadSettingsFromXML(Root);
    // One set of places serves both the soil and the lines, so the count taken at the end covers
    // the losses of both.
    const TModelPlaces Places = ProjectManager().Places();
    FVisibilityManager.LoadFromXML(Root, Places);
    FCenterLines.LoadFromXML(Root, Places);
    FLostPlaces += Places.LostCount();
}
