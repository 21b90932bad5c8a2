#include "app/opening/FileRequester.h"

#include "app/opening/ProjectPanes.h"
#include "core/text/TextCodecs.h"
#include "core/text/Translate.h"
#include "platform/ProjectFs.h"
#include "project/PackedProject.h"
#include "storage/project/FileParts.h"
#include "widgets/FormPosition.h"

#include <QComboBox>
#include <QGridLayout>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QScreen>
#include <QSplitter>
#include <QTreeView>

namespace {

// The copy of a project file inside its data folder stands for the project file beside that folder.
QString HomeProjectFile(const QString& FileName)
{
    const TFileParts Parts(FileName);
    const TProjectType Kind = TProjectDir::DetermineProjectTypeFromFileExtension(Parts.Extension);
    const TProjectMode Mode = TProjectDir::DetermineProjectModeFromFileExtension(Parts.Extension);
    const TFileParts Folder(Parts.Folder.chopped(1));
    if (!IsDataFolderNamedAfterProject(Kind) || !SameName(Folder.Stem, Parts.Stem) ||
        !SameName(Folder.Extension, InfoOf(Kind).FolderExtension[Mode]))
        return FileName;
    const QString Home = ProjectFs::Find(Folder.Folder + Parts.Stem + Parts.Extension);
    return Home.isEmpty() ? FileName : Home;
}

// What is opened for a path that the user selects or types.
QString ProjectAt(const QFileInfo& Path)
{
    const QString Name = QDir::cleanPath(Path.absoluteFilePath());
    return Path.isDir() ? ProjectOfDataFolder(Name) : Path.isFile() ? HomeProjectFile(Name) : QString();
}

} // namespace

// --- TFileRequester

bool TFileRequester::Execute(QWidget* Owner)
{
    TProjectFileDialog Dialog(Owner, *this);
    const bool IsAccepted = Dialog.exec() == QDialog::Accepted;
    SaveFormPosition(Dialog);
    Filename = IsAccepted ? Dialog.SelectedFile() : QString();
    Step = IsAccepted ? Dialog.SelectedOutputStep() : std::nullopt;
    if (const auto Outline = Step ? nullptr : LoadOutline(Filename))
        Step = Outline->GetLastStepPhase();
    return !Filename.isEmpty();
}

QStringList TFileRequester::Filters() const
{
    QStringList Filters, Extensions;
    for (const TFileReader& Reader : FileReaders) {
        Filters += Reader.Filter();
        Extensions += Reader.Extensions();
    }
    Filters.prepend(TFileReader::MakeFilter(TranslateText("Sorvik files"), Extensions));
    return Filters;
}

std::unique_ptr<TProjectOutline> TFileRequester::LoadOutline(const QString& FileName) const
{
    const bool IsSupported = std::ranges::any_of(
        FileReaders, [&](const TFileReader& Reader) { return Reader.Supports(FileName); });
    return IsSupported ? TProjectOutline::Load(FileName) : nullptr;
}

// --- TProjectFileDialog

TProjectFileDialog::TProjectFileDialog(QWidget* Owner, const TFileRequester& Requester)
    : QFileDialog(Owner, TranslateText("Open project"), Requester.Filename), FRequester(Requester),
      FPreviewViewer(new TFrmProjectPreview(this)), FListViewer(new TFrmProjectListView(this))
{
    setOptions(DontUseNativeDialog | HideNameFilterDetails | ReadOnly); // its parts are arranged anew
    setFileMode(ExistingFile);
    setIconProvider(&FIcons);
    setProxyModel(new TProjectFolderModel(this));
    setNameFilters(Requester.Filters());
    setLabelText(FileName, TranslateText("Project") + ':');
    AddPanes();
    AddCodePages();

    // The name box follows the selection in the folder, and also what is typed.
    auto* NameEdit = findChild<QLineEdit*>("fileNameEdit");
    connect(NameEdit, &QLineEdit::textChanged, this, [this](const QString& Name) {
        ShowProject(Name.isEmpty() ? QString() : ProjectAt(QFileInfo(directory(), Name)));
    });
    connect(this, &QFileDialog::currentChanged, this,
            [this](const QString& Path) { ShowProject(ProjectAt(QFileInfo(Path))); });
    const auto Clear = [this, NameEdit] {
        NameEdit->clear();
        ShowProject({});
    };
    connect(this, &QFileDialog::directoryEntered, this, Clear);
    connect(this, &QFileDialog::filterSelected, this, Clear);
    connect(FListViewer, &TFrmProjectListView::PhaseFocused, this, [this](int PhaseID) {
        const auto [Picture, Caption] = FListViewer->Project()->PreviewOf(PhaseID);
        FPreviewViewer->SetPreview(Picture, Caption);
    });
    connect(FListViewer, &QAbstractItemView::doubleClicked, this, &TProjectFileDialog::accept);

    SetStartSize(*this, 145, Requester.ListviewerIsVisible ? 40 : 28);
    RestoreFormPosition(*this);
}

// Qt's dialog is a grid in which one splitter holds the places and the files. It goes into two further
// splitters.
void TProjectFileDialog::AddPanes()
{
    QWidget* Files = findChild<QSplitter*>("splitter");
    auto* Rows = new QSplitter(Qt::Vertical, this);
    delete layout()->replaceWidget(Files, Rows);
    auto* Upper = new QSplitter(Rows);
    Upper->addWidget(Files);
    Upper->addWidget(FPreviewViewer);
    Files->setMinimumWidth(75 * fontMetrics().averageCharWidth()); // names beside type and date
    FPreviewViewer->setMinimumWidth(0);
    Rows->addWidget(FListViewer);
    for (QSplitter* Splitter : {Rows, Upper}) {
        Splitter->setChildrenCollapsible(false);
        Splitter->setSizes({2000, 1200}); // as proportions
    }
    Rows->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    FPreviewViewer->setVisible(FRequester.PreviewIsVisible);
    FListViewer->setVisible(FRequester.ListviewerIsVisible);
    FListViewer->SetShowSteps(FRequester.ShowSteps);
    // The names take the room that the other columns leave.
    QHeaderView* Columns = findChild<QTreeView*>("treeView")->header();
    for (int Column = 0; Column < Columns->count(); ++Column)
        Columns->setSectionResizeMode(Column,
                                      Column == 0 ? QHeaderView::Stretch : QHeaderView::ResizeToContents);
    setTabOrder(findChild<QLineEdit*>("fileNameEdit"), FListViewer);
    findChild<QComboBox*>("fileTypeCombo")
        ->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
}

// Older projects do not say in which code page their texts are. Here the user sees when they are unreadable.
void TProjectFileDialog::AddCodePages()
{
    auto* CodePages = new QComboBox(this);
    CodePages->setObjectName("CodePages");
    CodePages->addItem(TranslateText("Automatic"), QString());
    CodePages->addItem(TranslateText("Western European"), "1252");
    CodePages->addItem(TranslateText("Central European"), "1250");
    CodePages->addItem(TranslateText("Cyrillic"), "1251");
    CodePages->addItem(TranslateText("Japanese"), "932");
    CodePages->addItem(TranslateText("Simplified Chinese"), "936");
    CodePages->addItem(TranslateText("Traditional Chinese"), "950");
    CodePages->addItem(TranslateText("Korean"), "949");
    const QString Stored = StoredCodePage();
    if (CodePages->findData(Stored) < 0)
        CodePages->addItem(Stored, Stored);
    CodePages->setCurrentIndex(CodePages->findData(Stored));
    connect(CodePages, &QComboBox::activated, this, [this, CodePages] {
        StoreCodePage(CodePages->currentData().toString());
        ShowProject(std::exchange(FShownFile, {}));
    });
    connect(this, &QDialog::rejected, this, [Stored] { StoreCodePage(Stored); });

    auto* Label = new QLabel(TranslateText("Texts of older projects") + ':', this);
    Label->setBuddy(CodePages);
    auto* Grid = qobject_cast<QGridLayout*>(layout());
    const int Row = Grid->rowCount();
    Grid->addWidget(Label, Row, 0);
    Grid->addWidget(CodePages, Row, 1, Qt::AlignLeft);
}

void TProjectFileDialog::ShowProject(const QString& FileName)
{
    if (std::exchange(FShownFile, FileName) == FileName)
        return;
    auto Outline = FRequester.LoadOutline(FileName);
    if (FileName.isEmpty() || TPackedProject::IsPacked(FileName))
        FPreviewViewer->SetPreview({});
    else if (Outline)
        FPreviewViewer->SetPreview(Outline->PreviewOf(0).Picture, TranslateText("Project preview"));
    else
        FPreviewViewer->InitializePreview();
    FListViewer->LoadList(std::move(Outline));
}

QString TProjectFileDialog::SelectedFile() const
{
    const QString Name = selectedFiles().value(0);
    return Name.isEmpty() || Name.endsWith(".lnk", Qt::CaseInsensitive) ? QString()
                                                                        : ProjectAt(QFileInfo(Name));
}

// Qt would enter the data folder of a project.
void TProjectFileDialog::accept()
{
    if (QFileInfo(selectedFiles().value(0)).isDir() && !SelectedFile().isEmpty())
        QDialog::accept();
    else
        QFileDialog::accept();
}

std::optional<TStepChoice> TProjectFileDialog::SelectedOutputStep() const
{
    return FRequester.ListviewerIsVisible && SelectedFile() == FShownFile ? FListViewer->Step()
                                                                          : std::nullopt;
}
