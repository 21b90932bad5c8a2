#include "windows/MDIViewBase.h"

#include "project/OpenCuts.h"
#include "project/OutputProjectManager.h"
#include "widgets/Clipboard.h"
#include "widgets/Commands.h"
#include "widgets/MarkupStyle.h"
#include "widgets/Pictures.h"
#include "windows/OutputViewList.h"
#include "windows/ViewHost.h"
#include "windows/storedviews/ViewStorer.h"

#include <QCloseEvent>
#include <QMainWindow>
#include <QMenuBar>

namespace {

// One line per visible item, with a "+" per menu level.
void ListMenu(const QList<QAction*>& Actions, const QString& Prefix, QStringList& Lines)
{
    for (const QAction* Action : Actions) {
        if (!Action->isVisible())
            continue;
        if (Action->isSeparator()) {
            if (!Lines.isEmpty() && Lines.last().startsWith(Prefix) && Lines.last() != Prefix + '-')
                Lines += Prefix + '-';
        } else if (!Action->text().isEmpty())
            Lines += Prefix + CaptionOf(*Action);
        if (Action->menu())
            ListMenu(Action->menu()->actions(), Prefix + '+', Lines);
    }
}

} // namespace

TFrmMDIViewBase::TFrmMDIViewBase(TViewHost& Host, TOutputProjectManager& ProjectManager)
    : FHost(Host), FProjectManager(&ProjectManager)
{
    setWindowIcon(ProjectIcon(ProjectManager));
}

TFrmMDIViewBase::TFrmMDIViewBase(TViewHost& Host, std::unique_ptr<TVisualizationDataBase> Document)
    : TFrmMDIViewBase(Host, Document->ProjectManager())
{
    FVisualizationData = std::move(Document);
}

TFrmMDIViewBase::~TFrmMDIViewBase()
{
    Q_ASSERT(!FViewList);
}

void TFrmMDIViewBase::Initialize()
{
    if (FVisualizationData)
        FVisualizationData->Initialize();
}

TOutputProjectManager& TFrmMDIViewBase::ProjectManager() const
{
    Q_ASSERT(!IsClosed());
    return *FProjectManager;
}

void TFrmMDIViewBase::SetCutNumber(std::unique_ptr<TCutNumber> Value)
{
    FCutNumber = std::move(Value);
}

void TFrmMDIViewBase::HandleCommand(const QString&, QString& Result)
{
    Result = "NYI";
}

bool TFrmMDIViewBase::CanSaveView() const
{
    return FVisualizationData &&
           TVisualizationDataManager::GetIdentifier(*FVisualizationData) != TViewKind::None;
}

void TFrmMDIViewBase::SaveView(bool IsTemporary)
{
    if (CanSaveView())
        TViewStorer::StoreView(*FVisualizationData, FVisualizationData->DescriptionWithSubject(),
                               IsTemporary);
}

void TFrmMDIViewBase::ExportMenu() const
{
    QStringList Lines;
    ListMenu(FHost.MainForm().menuBar()->actions(), "+", Lines);
    PutOnClipboard(Lines.join('\n'));
}

// The view lets go of nothing before it is certain that it closes.
void TFrmMDIViewBase::closeEvent(QCloseEvent* Event)
{
    Event->setAccepted(!FViewList || FViewList->Close(this));
}

void TFrmMDIViewBase::Discard(std::unique_ptr<TFrmMDIViewBase> View)
{
    Q_ASSERT(!View->FViewList);
    View->Release();
}

void TFrmMDIViewBase::Release()
{
    PrepareClosing();
    TCommands::StopAll(*this); // one of them may be running, and would ask the document for its state next
    FViewList = nullptr;
    FVisualizationData.reset();
    FCutNumber.reset();
    FProjectManager = nullptr;
}

QIcon ProjectIcon(const TOutputProjectManager& Project)
{
    return SvkIcon(Project.Is3D() ? "model-3d" : "model-2d");
}
