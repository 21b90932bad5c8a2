#include "app/UnsavedFiles.h"

#include "core/text/Translate.h"
#include "project/OutputProjectManager.h"
#include "project/UserFiles.h"
#include "widgets/MessageBoxes.h"

#include <QFileDialog>
#include <QMessageBox>
#include <QPushButton>

namespace {

bool SaveElsewhere(const TOutputProjectManager& Project, const TUserFiles& Files)
{
    const QString Caption = TranslateText("Save elsewhere");
    const QString Parent = QFileDialog::getExistingDirectory(TopAppWindow(), Caption, QDir::homePath());
    if (Parent.isEmpty())
        return false;
    try {
        // Windows refuses the signs around "<New project>".
        const QString Folder = Files.WriteCopies(Parent, Project.ProjectName().remove('<').remove('>'));
        ShowInfoMessage(
            TranslateFormat("The files were saved in %s. Copy them to the project's data folder when "
                            "that can be written again.",
                            QDir::toNativeSeparators(Folder)),
            Caption);
        return true;
    } catch (const std::exception& Error) {
        ShowErrorMessage(QString::fromUtf8(Error.what()), Caption);
        return false;
    }
}

} // namespace

bool AskAboutUnsavedFiles(TOutputProjectManager& Project)
{
    TUserFiles& Files = Project.UserFiles();
    for (;;) {
        QMessageBox Question(QMessageBox::Warning, Project.ProjectName(),
                             TranslateText("Your latest work in this project is not saved.") + "\n\n" +
                                 Files.Problems().join("\n\n"),
                             QMessageBox::NoButton, TopAppWindow());
        Question.setTextFormat(Qt::PlainText);
        auto* Retry = Question.addButton(TranslateText("&Retry"), QMessageBox::AcceptRole);
        const auto* Elsewhere =
            Question.addButton(TranslateText("Save &elsewhere..."), QMessageBox::AcceptRole);
        const auto* Close =
            Question.addButton(TranslateText("&Close without saving"), QMessageBox::DestructiveRole);
        Question.setEscapeButton(Question.addButton(TranslateText("&Stay open"), QMessageBox::RejectRole));
        Question.setDefaultButton(Retry);
        Question.exec();
        const QAbstractButton* Answer = Question.clickedButton();
        if (Answer == Retry ? Files.SaveAll() : Answer == Elsewhere && SaveElsewhere(Project, Files))
            return true;
        if (Answer != Retry && Answer != Elsewhere)
            return Answer == Close;
    }
}
