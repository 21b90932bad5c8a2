/*
 * Lets the user type a search text or ask for a column's smallest or largest value. The caller
 * sets the texts, runs the dialog, and reads SearchString if the result is Accepted. Only Search
 * checks the text; the other buttons close the dialog whatever was typed.
 */
#include "widgets/grid/TableSearchForm.h"

#include "core/text/LocalNumber.h"
#include "core/text/Translate.h"
#include "widgets/FormPosition.h"
#include "widgets/PushButtons.h"
#include "widgets/ValueEdit.h"

#include <QBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

TTableSearchForm::TTableSearchForm(QWidget* Owner)
    : QDialog(Owner), FAskText(new QLabel), FSearch(new QLineEdit)
{
    FAskText->setObjectName("lblAskText");
    FAskText->setText(" "); // its line counts for the height
    FAskText->setBuddy(FSearch);
    FSearch->setObjectName("edtSearch");

    auto* Buttons = new QHBoxLayout;
    AddPushButton(*Buttons, "btnMin", TranslateText("Min value"), [this] { done(MinValue); });
    AddPushButton(*Buttons, "btnMax", TranslateText("Max value"), [this] { done(MaxValue); });
    Buttons->addSpacing(12);
    AddPushButton(*Buttons, "btnSearch", TranslateText("Search"), [this] { Search(); })->setDefault(true);
    AddPushButton<TCancelButton>(*Buttons, "btnCancel", TranslateText("Cancel"), [this] { done(Rejected); });

    auto* Layout = new QVBoxLayout(this);
    Layout->addWidget(FAskText);
    Layout->addWidget(FSearch);
    Layout->addSpacing(12);
    Layout->addLayout(Buttons);
    // Needs the finished layout for its size hint. The size stays fixed, so a longer label set
    // later does not widen the window.
    setFixedSize(sizeHint());
    RestoreFormPosition(*this);
}

TTableSearchForm::~TTableSearchForm()
{
    SaveFormPosition(*this);
}

void TTableSearchForm::Search()
{
    // An empty text is accepted even when only numbers are allowed.
    if (const QString Text = SearchString(); FOnlyNumbers && !Text.isEmpty() && !ParseTypedNumber(Text)) {
        ReportWrongNumber(Text);
        // The dialog stays open with the text selected, so typing replaces it.
        FSearch->setFocus();
        FSearch->selectAll();
    } else {
        accept();
    }
}

QString TTableSearchForm::SearchString() const
{
    return FSearch->text();
}

void TTableSearchForm::SetSearchString(const QString& Text)
{
    FSearch->setText(Text);
    FSearch->selectAll();
}

void TTableSearchForm::SetLabeltText(const QString& Text)
{
    FAskText->setText(Text);
}
