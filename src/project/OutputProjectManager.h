#pragma once

#include "core/objects/BlockEnd.h"
#include "loading/projects/ProjectManager.h"

class TColorManager;
class TCurvesManager;
class TEntityModel;
class TLastChoices;
class TOpenCuts;
class TOpenGLRenderSettings;
class TPlotAnnotationList;
class TPrintContext;
class TSelectionManager;
class TStoredViewList;
class TUserFiles;

// Something to tell the user in a message box.
struct TProjectProblem
{
    enum class TSeverity { Information, Error };

    TSeverity Severity;
    QString Caption;
    QString Text;
    // Deletes what it is about, if the user wants that. It goes with the project.
    std::weak_ptr<const std::function<void()>> Delete{};
};

// An open project with all that its views share. It knows no window: TOutputViewList and the main window
// follow its events.
//
// A step change loads the wanted results, clears the selected elements, fires OnStepChanged (on which the
// views' entity states follow) and then OnViewsOutdated.
//
// The user's files (stored views, annotations, curve points, charts, selections) are saved by UserFiles, and
// only if the project opened and the user changed them.
class TOutputProjectManager : public TProjectManager
{
public:
    struct TOptions
    {
        TOpenMode OpenMode = smStandalone;
        QString InputLink{}; // where the input program waits for an answer
        QString UserName{};  // for page frames
    };

    TOutputProjectManager(const QString& ProjectFileName, TCallType CallType, TOptions Options);
    TOutputProjectManager(const QString& ProjectFileName, TCallType CallType)
        : TOutputProjectManager(ProjectFileName, CallType, {})
    {
    }
    ~TOutputProjectManager() override;

    // Problems, for a message box.
    TProjectProblem ProblemToShow() const;
    // After InitializeProject.
    void LoadStoredViews();
    // A second manager of the same project, not yet initialized, whose steps change without disturbing the
    // views. It never writes a file.
    std::unique_ptr<TOutputProjectManager> GetWorkProject() const;
    // Call its PrepareClosing before anything closes.
    TUserFiles& UserFiles();
    // Fires OnClosing and saves. The destructor calls it, if nobody else has.
    void Close();

    TOpenMode OpenMode() const { return FOptions.OpenMode; }
    const QString& InputLink() const { return FOptions.InputLink; }

    // --- What the views share. Whoever uses one includes its header.
    TEntityModel& Model();
    TSelectionManager& SelectionManager();
    TCurvesManager& CurvesManager();
    TPlotAnnotationList& GlobalPlotAnnotations();
    TStoredViewList& StoredViewList();
    TOpenCuts& OpenCuts();
    TColorManager& ColorManager();
    TOpenGLRenderSettings& RenderSettings();
    // The page frame, the print settings and the project description.
    TPrintContext& PrintContext();
    TLastChoices& LastChoices();

    // The points chosen before a calculation, followed by those among the curve points while these are being
    // selected.
    std::vector<TStressPoint> GetSelectedStressPoints() const;

    // The name for titles and pages: "Dam (outdated)", or "Dam (Variant B)" while another project of the same
    // name is open, from which this part of the folder tells it apart.
    QString Caption() const { return WithFolder(ProjectCaption()); }
    QString WithFolder(const QString& Caption) const;
    void TellApartBy(const QString& Folder);
    // Takes a new name into the titles and pages of the views, when the input program has saved the project
    // under it. Costs nothing otherwise.
    void FollowName();

    // --- Refreshing the views
    // Fires OnViewsOutdated, at once or when the last hold ends.
    void ReInitializeViews();
    // Call it after changing DataModel().GenInfo.PresentationUnits.
    void DisplayUnitsChanged();
    // The global setting of this name. It changes what queries return, so cached values become outdated.
    void SetShowStressForNonPorous(bool Value);

    class TViewHold
    {
    public:
        ~TViewHold() noexcept(false);
        Q_DISABLE_COPY_MOVE(TViewHold)

    private:
        friend class TOutputProjectManager;
        explicit TViewHold(TOutputProjectManager& Project);

        TOutputProjectManager& FProject;
        TBlockEnd FEnd;
    };
    // While the result exists, step changes refresh no view; one refresh follows at its end. For reports and
    // animations.
    [[nodiscard]] TViewHold HoldViews() { return TViewHold(*this); }
    // True while the views' pictures may be of another step than the model: they must not query it then.
    bool AreViewsHeld() const { return FHoldCount > 0; }

    // --- Events, besides those of TProjectManager
    TMulticastEvent<> OnViewsOutdated;
    // The same for windows that only name the project and its phase. Also after TellApartBy.
    TMulticastEvent<> OnTitlesOutdated;
    // The former and the new display units.
    TMulticastEvent<const TUnitConverter&, const TUnitConverter&> OnUnitsChanged;
    // What could not be loaded or saved, and the hints of the selection manager. Why InitializeProject
    // failed, and all that a step change could not read, is for their callers to show: see ProblemToShow.
    TMulticastEvent<const TProjectProblem&> OnProblem;
    // Everything is still there; the views close now.
    TMulticastEvent<> OnClosing;

private:
    void ModelLoaded() override;
    void StepLoaded() override;
    void StepChangeEnded() override;
    void PhasesReloaded() override;
    void ProblemsFound(const QString& Text) override;

    void NameStep();
    void NameProject();
    void LoadGlobalPlotAnnotations();
    void ReportLostItems(const QStringList& Names);
    void FollowUserFiles();
    void ReportError(const QString& Caption, const QString& Text);

    TOptions FOptions;
    QString FFolderInCaption;
    bool FIsWorkProject = false;
    bool FIsOpen = false;
    bool FIsClosed = false;
    int FHoldCount = 0;
    bool FAreViewsOutdated = false;
    TUnitConverter FBackupUnits;

    struct TParts;
    std::unique_ptr<TParts> FParts; // the data model is in the base class, and so outlives them
};
