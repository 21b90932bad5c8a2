/*
 * Builds the small dialogs of the report generator: the question about an existing file, the long
 * closing message and the name of a saved selection. Each constructor creates its controls and
 * hands them to a layout, which makes the dialog their owner. The caller runs the dialog and then
 * reads the answer from the object, whose controls keep their state after it has closed.
 */
#include "report/wizard/ReportDialogs.h"

#include "core/text/Translate.h"
#include "widgets/FormPosition.h"
#include "widgets/PushButtons.h"

#include <QCheckBox>
#include <QFileInfo>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>

TConfirmOverwriteFile::TConfirmOverwriteFile(const QString& FileName, QWidget* Parent)
    : QDialog(Parent), FApplyToAll(new QCheckBox(TranslateText("&Do this for all conflicts")))
{
    setWindowTitle(TranslateText("Report generator"));
    auto* Body = new QLabel(TranslateFormat("The file \"%s\" already exists. What would you like to do?",
                                            QFileInfo(FileName).fileName()));
    Body->setObjectName("lblBody");
    // A file name may hold characters such as & or <, which automatic detection could take for
    // markup.
    Body->setTextFormat(Qt::PlainText);
    Body->setWordWrap(true);
    Body->setMinimumWidth(fontMetrics().averageCharWidth() * 70);
    FApplyToAll->setObjectName("cbApplyToAll");

    auto* Row = new QHBoxLayout;
    Row->addWidget(FApplyToAll, 1);
    // Both buttons accept the dialog, so its result code cannot tell them apart; FAction does.
    const auto Answer = [this](TOverwriteAction Action) {
        FAction = Action;
        accept();
    };
    // The handlers copy Answer because they run after the constructor has returned.
    AddPushButton(*Row, "btnSkip", TranslateText("&Skip"), [=] { Answer(oaSkip); })->setDefault(true);
    AddPushButton(*Row, "btnOverwrite", TranslateText("&Overwrite"), [=] { Answer(oaOverwrite); });

    auto* Layout = new QVBoxLayout(this);
    Layout->setSizeConstraint(QLayout::SetFixedSize);
    Layout->addWidget(Body);
    Layout->addSpacing(Layout->spacing());
    Layout->addLayout(Row);
}

bool TConfirmOverwriteFile::ApplyToAll() const
{
    // Independent of the buttons: the box may be ticked although the dialog was closed and
    // Action() is oaNone.
    return FApplyToAll->isChecked();
}

TReportOutcomeDialog::TReportOutcomeDialog(const QString& Text, QWidget* Parent) : QDialog(Parent)
{
    setWindowTitle(TranslateText("Report generator"));
    auto* Message = new QPlainTextEdit(Text);
    Message->setObjectName("mmOutcome");
    Message->setReadOnly(true);
    auto* Buttons = new QHBoxLayout;
    Buttons->addStretch();
    QPushButton* Ok = AddPushButton(*Buttons, "btnOK", TranslateText("OK"), [this] { accept(); });

    auto* Layout = new QVBoxLayout(this);
    Layout->addWidget(Message, 1);
    Layout->addLayout(Buttons);
    Ok->setDefault(true);
    // Without this, the text box, which comes first, could take the keyboard.
    Ok->setFocus();
    SetStartSize(*this, 110, 24);
}

TReportFlagsSaveDialog::TReportFlagsSaveDialog(QWidget* Parent)
    : TPlacedDialog(Parent), FDescription(new QLineEdit(TranslateText("My settings"))),
      FUnknownEnabled(new QCheckBox(TranslateText("New items enabled")))
{
    setWindowTitle(TranslateText("Save settings"));
    FDescription->setObjectName("edtDescription");
    FDescription->setMinimumWidth(fontMetrics().averageCharWidth() * 44);
    // Typing replaces the suggested name at once.
    FDescription->selectAll();
    FUnknownEnabled->setObjectName("cbUnknownEnabled");
    FUnknownEnabled->setToolTip(TranslateText("Also selects what this project does not offer"));
    auto* Caption = new QLabel(TranslateText("Description"));
    Caption->setBuddy(FDescription);
    auto* Buttons = new QHBoxLayout;
    Buttons->addStretch();
    AddOkAndCancel(*Buttons);

    auto* Layout = new QVBoxLayout(this);
    for (QWidget* Control : std::initializer_list<QWidget*>{Caption, FDescription, FUnknownEnabled})
        Layout->addWidget(Control);
    Layout->addLayout(Buttons);
    // Taken from the finished layout, so controls must be added before this line.
    setFixedSize(sizeHint());
    FinishConstruction();
}

bool TReportFlagsSaveDialog::Execute()
{
    return exec() == Accepted;
}

QString TReportFlagsSaveDialog::Description() const
{
    return FDescription->text();
}

bool TReportFlagsSaveDialog::UnknownEnabled() const
{
    return FUnknownEnabled->isChecked();
}
