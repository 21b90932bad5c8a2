/*
 * Builds the dialog for an unexpected error: a short message on top, the full report folded away
 * below it, and buttons to unfold, copy or save that report. The constructor does all the wiring,
 * and the buttons work on FReport, which stays the same for the life of the window.
 */
#include "app/CrashReportWindow.h"

#include "core/text/Translate.h"
#include "platform/SaveFile.h"
#include "widgets/Clipboard.h"
#include "widgets/MessageBoxes.h"
#include "widgets/PushButtons.h"

#include <QFileDialog>
#include <QFontDatabase>
#include <QLabel>
#include <QPlainTextEdit>
#include <QRegularExpression>
#include <QStyle>
#include <QVBoxLayout>

TFrmCrashReport::TFrmCrashReport(const QString& Message, const QString& Consequence, const QString& Report,
                                 QWidget* Parent)
    : QDialog(Parent), FReport(Report)
{
    setWindowTitle(TranslateText("Unexpected error"));

    auto* Icon = new QLabel;
    Icon->setPixmap(style()
                        ->standardIcon(QStyle::SP_MessageBoxCritical)
                        .pixmap(style()->pixelMetric(QStyle::PM_MessageBoxIconSize)));
    // Some messages go on with pages of circumstances, which the report has too.
    const QString Summary = Message.trimmed().section(QRegularExpression("\\n\\s*\\n"), 0, 0).trimmed();
    // The outer trim removes the blank line between the parts when one of them is empty: "Disk
    // full" with no consequence stays "Disk full".
    auto* Text = new QLabel((Summary + "\n\n" + Consequence).trimmed());
    Text->setObjectName("lblMessage");
    // Error texts may contain characters such as "<", which a label would otherwise take for
    // markup.
    Text->setTextFormat(Qt::PlainText);
    Text->setWordWrap(true);
    Text->setMinimumWidth(fontMetrics().averageCharWidth() * 60);
    auto* Top = new QHBoxLayout;
    Top->addWidget(Icon, 0, Qt::AlignTop);
    Top->addWidget(Text, 1);

    auto* Details = new QPlainTextEdit(Report);
    Details->setObjectName("mmReport");
    Details->setReadOnly(true);
    Details->setLineWrapMode(QPlainTextEdit::NoWrap);
    Details->setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
    Details->setMinimumSize(Details->fontMetrics().averageCharWidth() * 90,
                            Details->fontMetrics().height() * 16);
    Details->hide();

    auto* Buttons = new QHBoxLayout;
    Buttons->addStretch();
    // The button gets no action of its own, because the toggled signal below also tells whether it
    // is now on or off.
    QPushButton* Unfold = AddPushButton(*Buttons, "btnDetails", TranslateText("&Details"), [] {});
    Unfold->setCheckable(true);
    connect(Unfold, &QPushButton::toggled, this, [=, this](bool IsOn) {
        Details->setVisible(IsOn);
        // Fits the window to its contents again, so it grows with the report and shrinks when that
        // is hidden.
        adjustSize();
    });
    AddPushButton(*Buttons, "btnCopy", TranslateText("Co&py"), [this] { PutOnClipboard(FReport); });
    AddPushButton(*Buttons, "btnSave", TranslateText("&Save as..."), [this] { Save(); });
    QPushButton* Ok = AddPushButton(*Buttons, "btnOK", TranslateText("OK"), [this] { accept(); });

    auto* Layout = new QVBoxLayout(this);
    Layout->addLayout(Top);
    Layout->addWidget(Details, 1);
    Layout->addLayout(Buttons);
    // Return closes the window, and the focus on OK keeps the first key press away from the other
    // buttons.
    Ok->setDefault(true);
    Ok->setFocus();
}

void TFrmCrashReport::Save()
{
    const QString FileName =
        QFileDialog::getSaveFileName(this, {}, "Sorvik Output.txt", TranslateText("Text files") + " (*.txt)");
    // The user has cancelled the file dialog.
    if (FileName.isEmpty())
        return;
    // QSaveFile writes to a temporary file and replaces the target only on commit, so a failed
    // write leaves an existing file as it was. The conditions stop at the first step that fails,
    // and errorString then describes that step.
    QSaveFile File(FileName);
    if (!File.open(QFile::WriteOnly) || !WriteAll(File, FReport.toUtf8()) || !CommitFile(File))
        ShowErrorMessage(File.errorString(), TranslateText("Error"));
}
