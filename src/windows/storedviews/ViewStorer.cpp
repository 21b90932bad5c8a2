#include "windows/storedviews/ViewStorer.h"

#include "core/text/Translate.h"
#include "platform/DriveCheck.h"
#include "project/OutputProjectManager.h"
#include "project/UserFiles.h"
#include "project/views/StoredViewList.h"
#include "widgets/MessageBoxes.h"

#include <QLabel>
#include <QLineEdit>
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
        if (const QString Typed = Dialog.Description().trimmed(); !Typed.isEmpty())
            Description = Typed;
    }
    Document.ProjectManager().StoredViewList().Add({Document, Description, IsTemporary});
}

void TViewStorer::FollowFile(TOutputProjectManager& Project)
{
    const TProjectDir& Dir = Project.ProjectDir();
    if (IsDriveResponding(Dir.HomeProjectDir()) &&
        Project.UserFiles().SaveAll()) // what is only in the list would be lost
        Project.StoredViewList().Follow(Dir.PlaceOf(".SVS"));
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
    FDescription->selectAll();
}

bool TSaveViewDialog::Execute()
{
    return exec() == Accepted;
}
