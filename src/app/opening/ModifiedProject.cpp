#include "app/opening/ModifiedProject.h"

#include "app/MainWindow.h"
#include "app/opening/ProjectOutline.h"
#include "charts/FrmChart.h"
#include "core/text/Translate.h"
#include "curves/GraphList.h"
#include "windows/ViewArea.h"

#include <QMessageBox>
#include <QPushButton>

namespace {

bool ShowsResults(TCallType CallType)
{
    return CallType == catCalculationResults || CallType == catCalculationResultsPhase;
}

// At the step or phase that is shown; if that no longer exists, at the last one.
TProjectRequest RequestToReload(const TOutputProjectManager& Manager)
{
    TProjectRequest Request{Manager.FileName(), 0, Manager.CallType(), Manager.OpenMode(),
                            Manager.InputLink()};
    if (Manager.CallType() == catPreviewIntermediateResults)
        return Request; // finds its step by itself
    const auto Outline = TProjectOutline::Load(Manager.FileName());
    if (Manager.CallType() != catCalculationResults) {
        const TPhaseData* Phase = Outline ? Outline->PhaseList().GetPhase(Manager.Phase()) : nullptr;
        Request.Step = Phase && Phase->HasPreviewData ? Manager.Phase() : 0;
        return Request;
    }
    const int Step =
        Outline ? TPlaceOfStep(Manager.PhaseList(), Manager.Step()).Find(Outline->PhaseList()) : -1;
    if (Step >= 0 && Outline->ProjectDir().HasStepFile(Step)) {
        Request.Step = Step;
    } else {
        Request.Step = -1;
        Request.CallType = catCalculationResultsPhase;
    }
    return Request;
}

// The views of a project, to be opened again in another one.
class TKeptViews
{
public:
    explicit TKeptViews(TOpenProject& Project)
    {
        for (const TFrmMDIViewBase* View : Project.Views.Views()) {
            if (View->CanSaveView())
                FViews.push_back({TStoredView(*View->VisualizationData(), View->ViewDescription(), true)});
            else if (const auto* Chart = qobject_cast<const TFrmChart*>(View))
                FViews.push_back({{}, XmlOf(*Chart), IndexOf(*Chart)});
            else
                continue;
            const QWidget* Window = View->parentWidget();
            FViews.back().Place = Window->isMaximized() ? QRect() : Window->geometry();
            FViews.back().IsActive = View == View->Host().ViewArea().ActiveView();
        }
        for (const TStoredView& View : Project.Manager.StoredViewList())
            if (View.Temporary())
                FTemporary.push_back(View);
    }

    // In place of the view that the project was opened with.
    void OpenIn(TKnvOutMainForm& MainForm, TOpenProject& Project) const
    {
        const TLostPlaces Lost;
        for (const TStoredView& View : FTemporary)
            Project.Manager.StoredViewList().Add(View);
        TFrmMDIViewBase *First = Project.Views.GetViews(0), *Active = nullptr;
        for (const TKeptView& Kept : FViews) {
            const int Count = Project.Views.Count();
            if (Kept.View)
                MainForm.ViewFactory().AddFromStoredView(Project.Manager, *Kept.View);
            else
                OpenChart(MainForm, Project.Manager, Kept);
            if (Project.Views.Count() == Count)
                continue;
            TFrmMDIViewBase* Opened = Project.Views.Views().back();
            if (Kept.Place.isValid() && !Opened->parentWidget()->isMaximized())
                Opened->parentWidget()->setGeometry(Kept.Place);
            if (Kept.IsActive)
                Active = Opened;
        }
        if (Project.Views.Count() > 1)
            Project.Views.RemoveView(First);
        if (Active)
            MainForm.ViewArea().ActivateView(*Active);
        if (const QString Message = Lost.Message(); !Message.isEmpty())
            MainForm.ProblemBoxes().Show(
                {TProjectProblem::TSeverity::Information, TranslateText("Modified project"), Message});
    }

private:
    struct TKeptView
    {
        std::optional<TStoredView> View{}; // none for a chart
        QByteArray Chart{};
        int ChartIndex = -1; // in the list of saved charts
        QRect Place{};
        bool IsActive = false;
    };

    static TGraphList& Charts(TOutputProjectManager& Manager)
    {
        return Manager.CurvesManager().PrepareGraphs();
    }
    static QByteArray XmlOf(const TFrmChart& Chart)
    {
        return WriteXmlItem([&](QXmlStreamWriter& Writer) {
            Chart.Graph().SaveToXML(Writer, Chart.ProjectManager().Places());
        });
    }
    static int IndexOf(const TFrmChart& Chart)
    {
        const TGraphList& Saved = Charts(Chart.ProjectManager());
        const auto Found = std::ranges::find(Saved, Chart.Graph().Key, &TGraph::Key);
        return Found == Saved.end() ? -1 : int(Found - Saved.begin());
    }
    static void OpenChart(TKnvOutMainForm& MainForm, TOutputProjectManager& Manager, const TKeptView& Kept)
    {
        TGraph Graph = TGraph::FromXML(TXmlNode::Parse(Kept.Chart), Manager.Places());
        if (const TGraphList& Saved = Charts(Manager); IsValidIndex(Kept.ChartIndex, Saved.Count()))
            Graph.Key = Saved.GetGraph(Kept.ChartIndex).Key;
        MainForm.ViewFactory().AddChartView(Manager, Graph);
    }

    std::vector<TKeptView> FViews;
    std::vector<TStoredView> FTemporary;
};

// The new project reads the user's files. It opens before the old one closes, which stays if that fails.
bool Reload(TKnvOutMainForm& MainForm, TOpenProject& Project, const TProjectRequest& Request)
{
    if (!Project.Manager.UserFiles().PrepareClosing())
        return false;
    const TKeptViews Views(Project);
    TOpenProject* Reloaded = MainForm.Opener().LoadBeside(Request);
    if (!Reloaded)
        return false;
    if (ShowsResults(Project.Manager.CallType()) != ShowsResults(Reloaded->Manager.CallType())) {
        Project.Manager.SetOutdated(); // nothing is calculated yet that its windows could show
        return true;
    }
    Views.OpenIn(MainForm, *Reloaded);
    MainForm.Projects().Remove(&Project);
    return true;
}

} // namespace

TModifiedProjectChoice HandleModifiedProject(TKnvOutMainForm& MainForm, TOpenProject& Project,
                                             const std::optional<TProjectRequest>& Request)
{
    QMessageBox Question(QMessageBox::Question, TranslateText("Modified project"),
                         TranslateText("The project has been modified."), QMessageBox::NoButton, &MainForm);
    QStringList Subject{Project.Manager.ProjectName(), Project.Manager.GetPhaseStepDescription()};
    Subject.removeAll(QString());
    Question.setInformativeText(Subject.join(", "));
    const auto* Reload = Question.addButton(TranslateText("&Reload"), QMessageBox::AcceptRole);
    Question.setEscapeButton(Question.addButton(TranslateText("&Continue"), QMessageBox::RejectRole));
    const auto* Close = Question.addButton(TranslateText("C&lose"), QMessageBox::DestructiveRole);
    Question.exec();
    if (Question.clickedButton() == Close && MainForm.Projects().Close(Project))
        return TModifiedProjectChoice::Close;
    if (Question.clickedButton() == Reload &&
        ::Reload(MainForm, Project, Request.value_or(RequestToReload(Project.Manager))))
        return TModifiedProjectChoice::Reload;
    Project.Manager.SetOutdated();
    return TModifiedProjectChoice::Continue;
}

void HandleModifiedProjects(TKnvOutMainForm& MainForm)
{
    // Each answer may change the list.
    const auto NeedsAnswer = [](const auto& Project) {
        return !Project->Manager.IsOutdated() && Project->Views.CanClose() &&
               Project->Manager.State() == TProjectState::Modified;
    };
    const TProjectManagerList& Projects = MainForm.Projects();
    for (auto Found = std::ranges::find_if(Projects, NeedsAnswer); Found != Projects.end();
         Found = std::ranges::find_if(Projects, NeedsAnswer))
        HandleModifiedProject(MainForm, **Found);
}
