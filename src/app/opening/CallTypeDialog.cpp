/*
 * Asks what to open in place of a calculation step that was not found: the generated mesh, the
 * preview or nothing. A message from the caller replaces the standard text. Each button records
 * its call type and closes the dialog, so the result tells whether something was chosen and the
 * recorded type tells what.
 */
#include "app/opening/CallTypeDialog.h"

#include "core/text/Translate.h"
#include "widgets/FormPosition.h"

#include <QDialogButtonBox>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QVBoxLayout>

TFrmOutputCallTypeDialog::TFrmOutputCallTypeDialog(QWidget* Owner, const QString& ProjectFileName,
                                                   const QString& Message)
    : QDialog(Owner)
{
    setWindowTitle(TranslateText("Open project dialog"));
    // Unlike a label, it also wraps a long path.
    auto* Text = new QPlainTextEdit(
        Message.isEmpty()
            ? TranslateFormat(
                  "The selected calculation step was not found. The file \"%s\" has probably been "
                  "removed. Do you want to view the generated mesh or the staged construction preview?",
                  ProjectFileName)
            : Message);
    Text->setObjectName("mmoCallTypeSelection");
    Text->setReadOnly(true);
    // Keeps the text out of the tab order, so the keyboard goes straight to the buttons, while the
    // mouse can still select text to copy.
    Text->setFocusPolicy(Qt::ClickFocus);
    Text->setFrameShape(QFrame::NoFrame);
    Text->viewport()->setAutoFillBackground(false);

    auto* Buttons = new QDialogButtonBox;
    const auto AddButton = [&](const char* Name, const QString& Caption, TCallType CallType) {
        QPushButton* Button = Buttons->addButton(Caption, QDialogButtonBox::ActionRole);
        Button->setObjectName(Name);
        connect(Button, &QPushButton::clicked, this, [this, CallType] {
            // Recorded before done, which ends the dialog and lets the caller go on. Cancel uses
            // the same path: catUndefined is what turns the result into Rejected.
            FSelectedCallType = CallType;
            done(CallType == catUndefined ? Rejected : Accepted);
        });
    };
    AddButton("btnOpenMesh", TranslateText("Open &mesh"), catGeneratedMesh);
    AddButton("btnPreview", TranslateText("Open &preview"), catPreview);
    AddButton("btnCancel", TranslateText("&Cancel"), catUndefined);
    Buttons->setCenterButtons(true);

    auto* Layout = new QVBoxLayout(this);
    Layout->addWidget(Text);
    Layout->addWidget(Buttons);
    SetStartSize(*this, 76, 10);
}
