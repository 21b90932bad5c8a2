#include "app/bars/PlotTypeBar.h"

#include "catalogue/DisplayVocabulary.h"
#include "core/text/Translate.h"
#include "widgets/Pictures.h"

#include <QAbstractItemView>
#include <QComboBox>

namespace {

// clang-format off
constexpr std::pair<TPlotType, const char*> Icons[] = {
    {ptNone, "plot-none"},
    {ptNodeArrows, "plot-arrows"},
    {ptContourLines, "plot-contour-lines"},
    {ptColorContourLines, "plot-color-contour-lines"},
    {ptShadings, "plot-shadings"},
    {ptIsoAreas, "plot-iso-surfaces"},
    {ptGradient, "plot-gradient"},
    {ptGradientWithLines, "plot-gradient-lines"},
    {ptPrincipalDirectionsNoColour, "plot-principal"},
    {ptDeformationsPlane, "plot-deformations-plane"},
    {ptDistributionPlane, "plot-distribution-plane"},
    {ptDeformation, "plot-deformation"},
    {ptDistribution, "plot-distribution"},
    {ptDistributionOpen, "plot-distribution-open"},
    {ptStressPointColoring, "plot-stress-points"},
    {ptShrinkShading, "plot-shrink-shadings"},
    {ptShrinkContourLines, "plot-shrink-lines"},
    {ptShrinkColorContourLines, "plot-shrink-color-lines"},
    {ptSoilFill, "plot-soil-fill"},
    {ptGridPrincipalBoxes, "plot-grid-color-principal"},
    {ptGridGradientBoxes, "plot-grid-boxes"},
    {ptGridArrows, "plot-grid-arrows"},
    {ptPlasticPoints, "plot-plastic-points"},
    {ptCenterPrincipalDirectionsNoColour, "plot-center-principal"},
    {ptNodeLabels, "plot-node-labels"},
    {ptStressPointLabels, "plot-stress-point-labels"},
    {ptGridGradientGlyphs, "plot-grid-glyphs"},
    {ptGridDirGlyphs, "plot-grid-direction-glyphs"},
    {ptSingleIsoArea, "plot-iso-surface"},
    {ptStressPointArrows, "plot-stress-point-arrows"},
    {ptPrincipalDirections, "plot-color-principal"},
    {ptCenterPrincipalDirections, "plot-color-center-principal"},
    {ptGridPrincipalBoxesNoColour, "plot-grid-principal"},
    {ptFilterShading, "plot-cutoff-shadings"},
    {ptDistributionEnvelope, "plot-envelope"},
    {ptDistributionEnvelopeOpen, "plot-envelope-open"},
    {ptColoredDistribution, "plot-color-distribution"},
};
// clang-format on

// Labels are in the list only.
bool HasButton(int PlotType)
{
    return PlotType != ptNodeLabels && PlotType != ptStressPointLabels;
}

} // namespace

TPlotTypeBar::TPlotTypeBar(QWidget* Parent)
    : QToolBar(TranslateText("Presentation options"), Parent), FPlotTypes(new QComboBox),
      FOfView(PlotTypeCount)
{
    setObjectName("PlotTypeBar");
    FPlotTypes->setObjectName("cbPlotType");
    FPlotTypes->setToolTip(windowTitle());
    FPlotTypes->setMaxVisibleItems(20);
    FPlotTypes->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
    FPlotTypes->setMinimumContentsLength(17);
    FPlotTypes->setFocusPolicy(Qt::TabFocus); // the keys stay with the view
    addWidget(FPlotTypes);
    connect(FPlotTypes, &QComboBox::activated, this, [this] { Choose(FPlotTypes->currentData().toInt()); });

    for (int PlotType = 0; PlotType < PlotTypeCount; ++PlotType) {
        QAction* Button =
            addAction(CaptionOf(TPlotType(PlotType)), this, [this, PlotType] { Choose(PlotType); });
        Button->setObjectName("btn" + IdentifierOf(TPlotType(PlotType)));
        Button->setCheckable(true);
        FPlotTypeButtons.push_back(Button);
    }
    for (const auto& [PlotType, Icon] : Icons)
        FPlotTypeButtons[PlotType]->setIcon(SvkIcon(Icon));
    ShowPlotTypes({});
}

void TPlotTypeBar::ShowPlotTypes(const QList<QAction*>& Actions)
{
    for (QPointer<QAction>& Action : FOfView)
        if (QAction* Former = std::exchange(Action, nullptr))
            Former->disconnect(this);
    for (QAction* Action : Actions) {
        FOfView.at(Action->data().toInt()) = Action;
        connect(Action, &QAction::toggled, this, &TPlotTypeBar::UpdateCheckMarks);
    }

    FPlotTypes->clear();
    for (int PlotType = 0; PlotType < PlotTypeCount; ++PlotType) {
        QAction* Button = FPlotTypeButtons[PlotType];
        Button->setVisible(FOfView[PlotType] && HasButton(PlotType));
        if (FOfView[PlotType])
            FPlotTypes->addItem(Button->icon(), Button->text(), PlotType);
    }
    FPlotTypes->view()->setMinimumWidth(FPlotTypes->view()->sizeHintForColumn(0));
    UpdateCheckMarks();
}

void TPlotTypeBar::UpdateCheckMarks()
{
    int Current = -1;
    for (int PlotType = 0; PlotType < PlotTypeCount; ++PlotType) {
        const bool IsChecked = FOfView[PlotType] && FOfView[PlotType]->isChecked();
        FPlotTypeButtons[PlotType]->setChecked(IsChecked);
        if (IsChecked)
            Current = PlotType;
    }
    FPlotTypes->setCurrentIndex(FPlotTypes->findData(Current));
    FPlotTypes->setEnabled(Current >= 0);
}

void TPlotTypeBar::Choose(int PlotType)
{
    if (QAction* Action = FOfView[PlotType]; Action && !Action->isChecked())
        Action->trigger();
    UpdateCheckMarks(); // a click on the pressed button has released it
    Q_EMIT PlotTypeChosen();
}
