/*
 * Sets up the plot of the forces on the visible soil and words its title. The constructor picks a
 * 3D or 2D builder, which owns the body forces; the document only keeps a pointer to them and
 * reads it when a title is asked for. Loading a stored view goes through the base class and then
 * makes it a forces plot again.
 */
#include "documents/forces/VisualizationDataForces.h"

#include "builders/forces/VisualizationForces.h"
#include "catalogue/ReportCatalogue.h"
#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "project/OutputProjectManager.h"
#include "visualization/settings/DisplayManagerModel.h"

#include <QXmlStreamWriter>

TVisualizationDataForces::TVisualizationDataForces(TOutputProjectManager& ProjectManager,
                                                   const TDisplayManager* Source)
    : TVisualizationDataModel(
          ProjectManager,
          std::make_unique<TDisplayManagerForces>(
              nullptr, Source, TDisplayManager::FillDisplayManProjectData(ProjectManager.ResultData())))
{
    DisplayManager().SetDisplayType(ReportCatalogue()[riForcesPlot]);
    Is3DView() ? CreateBuilder<TVisualizationForces3D>() : CreateBuilder<TVisualizationForces2D>();
}

template <typename TBuilder> void TVisualizationDataForces::CreateBuilder()
{
    auto Builder = std::make_unique<TBuilder>(ProjectManager(), BuilderParts());
    // Taken here because the concrete builder type is known only inside this template, and before
    // the move leaves Builder null. The move hands over ownership without relocating the object,
    // so the pointer holds as long as that builder lives.
    FForces = &Builder->Forces();
    SetVisualization(std::move(Builder));
}

std::unique_ptr<TVisualizationDataForces>
TVisualizationDataForces::CreateEmpty(TOutputProjectManager& ProjectManager)
{
    return std::make_unique<TVisualizationDataForces>(ProjectManager, nullptr);
}

QString TVisualizationDataForces::GetUnitText() const
{
    // The unit follows the legend: a stress when the scale group is that of the loads, otherwise a
    // force.
    return DataModel().GenInfo.UnitTypeToString(
        DisplayManager().GetScaleGroup() == sgForcesLoad ? utStress : utPointForce);
}

QString TVisualizationDataForces::OutOfBalanceText() const
{
    const TGenInfo& Info = DataModel().GenInfo;
    const auto Text = [&](const QString& Name, double Value, TUnitType Unit) {
        return FormatText(u"%s = %s %s", Name, FloatToMarkupText(4, Info.GetConversionFactor(Unit) * Value),
                          Info.UnitTypeToString(Unit).trimmed());
    };
    const auto [Force, Moment] = FForces->OutOfBalance();
    // A 3D model lists three forces and no moment, a plane model two forces and the moment, and an
    // axisymmetric model just the two forces.
    QStringList Parts{Text("F_x#", Force.X, utPointForce), Text("F_y#", Force.Y, utPointForce)};
    if (Info.Is3D)
        Parts << Text("F_z#", Force.Z, utPointForce);
    else if (!Info.IsAxisymmetric())
        Parts << Text(CaptionOfMoment(DataModel(), FForces->Centroid), Moment.Z, utPlaneMoment);
    return TranslateText("Out of balance") + ": " + Parts.join(", ");
}

QStringList TVisualizationDataForces::HiddenParts() const
{
    QStringList Texts = TVisualizationDataModel::HiddenParts();
    // Adds one line for all hidden forces together, after those of the base class.
    if (const QStringList Forces = HiddenForces(DisplayManager().FlagManager()); !Forces.isEmpty())
        Texts += TranslateFormat("Hidden: %s", Forces.join(", "));
    return Texts;
}

TTitleTextArray TVisualizationDataForces::DetermineTitleText() const
{
    // Returns before OutOfBalanceText, so no sums are worded for an empty body.
    if (FForces->IsEmpty)
        return {DisplayManager().GetTitle(), TranslateText("No results")};
    // The legend may be that of the stresses.
    return {DisplayManager().GetTitle() + GetScaleText(), OutOfBalanceText(),
            TranslateFormat("Values at the arrows in %s",
                            DataModel().GenInfo.UnitTypeToString(utPointForce).trimmed())};
}

void TVisualizationDataForces::SaveToXML(QXmlStreamWriter& Writer) const
{
    // Comes first because the XML writer takes attributes only until the first child or text of
    // the open element.
    Writer.writeAttribute("Hint", "Forces");
    TVisualizationData::SaveToXML(Writer);
}

void TVisualizationDataForces::LoadFromXML(const TXmlNode& Root)
{
    TVisualizationDataModel::LoadFromXML(Root);
    // Repeated after loading, so that the view stays a forces plot whatever display type Root
    // held.
    DisplayManager().SetDisplayType(ReportCatalogue()[riForcesPlot]);
    DisplayManager().SetPlotTypes();
}
