/*
 * Makes stored views from open documents, and asks before views close whose labels or lines would
 * be lost. PrepareClosing reduces its views with WithUnsavedWork, puts one question for all that
 * remain, and adds a stored view for each of them if the user wants to save. StoreView adds a
 * single one, with a description from TSaveViewDialog unless it is temporary. FollowFile saves the
 * user's files before it lets the list follow the one on disk.
 */
#include "windows/storedviews/ViewStorer.h"

#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "platform/DriveCheck.h"
#include "project/OutputProjectManager.h"
#include "project/UserFiles.h"
#include "project/views/StoredViewList.h"
#include "widgets/MessageBoxes.h"
#include "windows/MDIViewBase.h"

#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>
#include <QVBoxLayout>

void TViewStorer::StoreView(const TVisualizationDataBase& Document, QString Description, bool IsTemporary)
{
    if (IsTemporary)
        Description.prepend("* ");
    else {
        TSaveViewDialog Dialog(TopAppWindow());
        Dialog.SetDescription(Description);
        if (!Dialog.Execute())
            return;
        // If only blanks were typed, the proposed description stays.
        if (const QString Typed = Dialog.Description().trimmed(); !Typed.isEmpty())
            Description = Typed;
    }
    Document.ProjectManager().StoredViewList().Add({Document, Description, IsTemporary});
}

void TViewStorer::FollowFile(TOutputProjectManager& Project)
{
    const TProjectDir& Dir = Project.ProjectDir();
    // The order matters: if the drive does not respond, && stops before anything is saved or read
    // there. If saving fails, the list does not follow the file and keeps its entries.
    if (IsDriveResponding(Dir.HomeProjectDir()) &&
        Project.UserFiles().SaveAll()) // what is only in the list would be lost
        Project.StoredViewList().Follow(Dir.PlaceOf(".SVS"));
}

TViewStorer::TViews TViewStorer::WithUnsavedWork(TViews Views)
{
    // Views is a copy, so the caller's list stays whole.
    std::erase_if(Views, [](const TFrmMDIViewBase* View) {
        const TVisualizationDataBase* Document = View->VisualizationData();
        TOutputProjectManager& Project = View->ProjectManager();
        // A view is left out if it has no document, no work of its own, or a stored view that
        // already holds this work. Temporary stored views do not count as holding it.
        return !Document || !Document->HasOwnWorkBeside({}) ||
               std::ranges::any_of(Project.StoredViewList(), [&](const TStoredView& Stored) {
                   return !Stored.Temporary() && Stored.HasOwnWorkOf(*Document);
               });
    });
    return Views;
}

bool TViewStorer::PrepareClosing(const TViews& Views)
{
    const TViews Unsaved = WithUnsavedWork(Views);
    if (Unsaved.empty())
        return true;
    constexpr int MaxListed = 10;
    QStringList Titles;
    for (const TFrmMDIViewBase* View : Unsaved)
        Titles += View->windowTitle();
    // Of 13 titles ten are listed, followed by "and 3 more". first() makes a new list, so
    // Titles.size() is still 13 when the rest is counted.
    if (Titles.size() > MaxListed)
        Titles = Titles.first(MaxListed) << TranslateFormat("and %d more", int(Titles.size() - MaxListed));
    QMessageBox Question(QMessageBox::Question, TranslateText("Save view"),
                         TranslateText("Closing would delete labels or lines that are in no stored view:") +
                             "\n\n" + Titles.join('\n'),
                         QMessageBox::Cancel, TopAppWindow());
    Question.setTextFormat(Qt::PlainText); // names may look like markup
    auto* Save = Question.addButton(TranslateText("&Save view"), QMessageBox::AcceptRole);
    const auto* Close = Question.addButton(TranslateText("&Close"), QMessageBox::DestructiveRole);
    // The button saves all views or none, so one project that does not show calculation results
    // disables it for all.
    Save->setEnabled(std::ranges::all_of(Unsaved, [](const TFrmMDIViewBase* View) {
        return View->ProjectManager().CallType() == catCalculationResults;
    }));
    // Return then cancels where saving is impossible, and saves otherwise. In neither case does it
    // throw work away.
    Question.setDefaultButton(QMessageBox::Cancel);
    if (Save->isEnabled())
        Question.setDefaultButton(Save);
    Question.exec();
    if (Question.clickedButton() == Save)
        for (const TFrmMDIViewBase* View : Unsaved) {
            // The document cannot be null here, as WithUnsavedWork has removed the views without
            // one.
            const TVisualizationDataBase& Document = *View->VisualizationData();
            View->ProjectManager().StoredViewList().Add({Document, Document.DescriptionWithSubject(), false});
        }
    // Cancel and the Escape key give false, and the views stay open.
    return Question.clickedButton() == Save || Question.clickedButton() == Close;
}

TSaveViewDialog::TSaveViewDialog(QWidget* Parent) : TPlacedDialog(Parent), FDescription(new QLineEdit)
{
    setWindowTitle(TranslateText("Save view"));
    FDescription->setObjectName("edtDescription");
    FDescription->setMinimumWidth(fontMetrics().averageCharWidth() * 90);
    auto* Label = new QLabel(TranslateText("Description"));
    Label->setBuddy(FDescription);
    auto* Buttons = new QHBoxLayout;
    Buttons->addStretch();
    AddOkAndCancel(*Buttons);

    auto* Layout = new QVBoxLayout(this);
    Layout->addWidget(Label);
    Layout->addWidget(FDescription);
    Layout->addSpacing(Layout->spacing());
    Layout->addLayout(Buttons);
    // The size is fixed only after the layout is complete, because sizeHint is worked out from it.
    setFixedSize(sizeHint());
    FinishConstruction();
}

QString TSaveViewDialog::Description() const
{
    return FDescription->text();
}

void TSaveViewDialog::SetDescription(const QString& Value)
{
    FDescription->setText(Value);
    // With all of it selected, typing replaces the proposal.
    FDescription->selectAll();
}

bool TSaveViewDialog::Execute()
{
    return exec() == Accepted;
}
