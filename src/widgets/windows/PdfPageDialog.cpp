/*
 * Lets the user edit a page layout in a form and builds a new layout from the fields on request.
 * FPage keeps the initial layout, converted to the unit in which the margins are shown, so the
 * fields and Page() work in the same unit. Page() changes a copy of it, which preserves what the
 * form doesn't offer.
 */
#include "widgets/windows/PdfPageDialog.h"

#include "core/text/Translate.h"
#include "widgets/PushButtons.h"

#include <QComboBox>
#include <QDoubleSpinBox>
#include <QFormLayout>
#include <QLocale>

TPdfPageDialog::TPdfPageDialog(const QPageLayout& Page, QWidget* Parent) : QDialog(Parent), FPage(Page)
{
    setWindowTitle(TranslateText("Page setup"));
    auto* Rows = new QFormLayout(this);
    const auto AddList = [Rows](const char* Name, const QString& Label) {
        auto* List = new QComboBox;
        List->setObjectName(Name);
        Rows->addRow(Label, List);
        return List;
    };
    FPaper = AddList("pageSizeCombo", TranslateText("Paper size"));
    const QPageSize Paper = FPage.pageSize();
    // Each entry carries its page size ID as data, which Page() reads back. The initial paper
    // appears under its own name, and Custom is listed only if it is the initial paper, so the
    // search below finds an entry for it.
    for (int ID = 0; ID <= QPageSize::LastPageSize; ++ID)
        if (ID == Paper.id())
            FPaper->addItem(Paper.name(), ID);
        else if (ID != QPageSize::Custom)
            FPaper->addItem(QPageSize::name(QPageSize::PageSizeId(ID)), ID);
    FPaper->setCurrentIndex(FPaper->findData(Paper.id()));
    FOrientation = AddList("Orientation", TranslateText("Orientation"));
    FOrientation->addItems({TranslateText("Portrait"), TranslateText("Landscape")});
    // The list is in the order of the enum, Portrait = 0 and Landscape = 1, and Page() casts the
    // index back.
    FOrientation->setCurrentIndex(FPage.orientation());

    const bool IsMetric = QLocale().measurementSystem() == QLocale::MetricSystem;
    // Converts the margins too, so it must come before they are read: 1 inch is shown as 25.4 mm.
    FPage.setUnits(IsMetric ? QPageLayout::Millimeter : QPageLayout::Inch);
    const QMarginsF Margins = FPage.margins();
    // Left, top, right, bottom is also the order in which Page() hands the fields to QMarginsF.
    const std::pair<QString, double> Sides[] = {{TranslateText("Left margin"), Margins.left()},
                                                {TranslateText("Top margin"), Margins.top()},
                                                {TranslateText("Right margin"), Margins.right()},
                                                {TranslateText("Bottom margin"), Margins.bottom()}};
    // Field advances together with Sides, so FMargins needs as many places as there are sides.
    for (auto Field = FMargins.begin(); const auto& [Label, Margin] : Sides) {
        *Field = new QDoubleSpinBox;
        (*Field)->setSuffix(IsMetric ? " mm" : " in");
        (*Field)->setDecimals(IsMetric ? 1 : 2);
        (*Field)->setSingleStep(IsMetric ? 1 : 0.1);
        (*Field)->setValue(Margin);
        Rows->addRow(Label, *Field++);
    }

    auto* Buttons = new QHBoxLayout;
    Rows->addRow(Buttons);
    Buttons->addStretch();
    AddPushButton(*Buttons, "btnOK", TranslateText("&OK"), [this] { accept(); })->setDefault(true);
    AddPushButton<TCancelButton>(*Buttons, "btnCancel", TranslateText("&Cancel"), [this] { reject(); });
}

QPageLayout TPdfPageDialog::Page() const
{
    QPageLayout Page = FPage;
    // The size is replaced only if another was chosen. A custom paper can't be rebuilt from its
    // ID, which says nothing of its dimensions.
    if (const auto Paper = QPageSize::PageSizeId(FPaper->currentData().toInt());
        Paper != FPage.pageSize().id())
        Page.setPageSize(QPageSize(Paper));
    // Paper and orientation are set before the margins, because setMargins checks them against the
    // sheet as it is at that moment.
    Page.setOrientation(QPageLayout::Orientation(FOrientation->currentIndex()));
    // Margins that leave no page are refused.
    Page.setMargins({FMargins[0]->value(), FMargins[1]->value(), FMargins[2]->value(), FMargins[3]->value()});
    return Page;
}
