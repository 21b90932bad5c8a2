#include "app/bars/PlotTypeBar.h"

#include "catalogue/PlotTypeFacts.h"
#include "core/text/Translate.h"
#include "widgets/Pictures.h"

#include <QAbstractItemView>
#include <QComboBox>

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
        if (const char* Picture = FactsOf(TPlotType(PlotType)).Picture; *Picture)
            Button->setIcon(SvkIcon(Picture));
        FPlotTypeButtons.push_back(Button);
    }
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
        Button->setVisible(FOfView[PlotType] && !Is(TPlotType(PlotType), TPlotTrait::OnlyInList));
        if (FOfView[PlotType])
            FPlotTypes->addItem(Button->icon(), Button->text(), PlotType);
    }
    FPlotTypes->view()->setMinimumWidth(FPlotTypes->view()->sizeHintForColumn(0));
    UpdateCheckMarks();
    setVisible(!Actions.isEmpty()); // an empty list would take the room of the steps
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
