#include "tools/selection/SelectStructureForm.h"

#include "core/text/Translate.h"
#include "widgets/PushButtons.h"

#include <QLabel>
#include <QListWidget>

TSelectStructureForm::TSelectStructureForm(QWidget* Owner, const TStructureTypeSet& Types)
    : TPlacedDialog(Owner), FStructures(new QListWidget)
{
    setWindowTitle(TranslateText("Select structures"));
    FStructures->setObjectName("lbStructures");
    Types.ForEach([this](TStructureType Type) {
        (new QListWidgetItem(CaptionOf(Type), FStructures))->setData(Qt::UserRole, int(Type));
    });
    FStructures->setCurrentRow(0);
    connect(FStructures, &QListWidget::itemDoubleClicked, this, &QDialog::accept);

    auto* Layout = new QVBoxLayout(this);
    auto* Label = new QLabel(TranslateText("Choose structure to select"));
    Label->setBuddy(FStructures);
    Layout->addWidget(Label);
    Layout->addWidget(FStructures);
    auto* Buttons = new QHBoxLayout;
    Layout->addLayout(Buttons);
    Buttons->addStretch();
    AddPushButton(*Buttons, "btnSelect", TranslateText("Select"), [this] { accept(); })->setDefault(true);
    AddPushButton(*Buttons, "btnView", TranslateText("View"), [this] { done(View); });
    AddPushButton<TCancelButton>(*Buttons, "btnCancel", TranslateText("Cancel"), [this] { reject(); });
    FinishConstruction();
}

TStructureType TSelectStructureForm::GetSelectedStructure() const
{
    const QListWidgetItem* Item = FStructures->currentItem();
    return Item ? TStructureType(Item->data(Qt::UserRole).toInt()) : fsNone;
}
