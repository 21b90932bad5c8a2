#include "loading/projects/ProjectLoader.h"

#include "core/Picture.h"
#include "loading/projects/KernelLogFile.h"
#include "loading/projects/older/ProjectLoaderSS.h"
#include "platform/CompoundFile.h"
#include "platform/HeldFiles.h"
#include "platform/Metafile.h"
#include "platform/ProjectFs.h"
#include "storage/project/OutputProjectInformation.h"

#include <QFile>

#include <algorithm>

namespace {

// The project information file, else the project file, which is of the same form then.
bool LoadInformation(const TProjectDir& ProjectDir, TOutputProjectInformation& Information)
{
    return Information.Load(ProjectDir.OPI()) || Information.Load(ProjectDir.Project());
}

bool LoadProjectData(const TProjectDir& ProjectDir, TProjectData& Data, QString&)
{
    TOutputProjectInformation Information;
    if (!LoadInformation(ProjectDir, Information))
        return false;
    const TOPIProjectInformation& Project = Information.ProjectInformation;
    Data = {Project.UnitLength, Project.UnitForce, Project.UnitTime, Project.UnitTemperature,
            Project.UnitMass,   Project.Title,     Project.Comment,  Project.GravityDirection};
    return true;
}

// A picture beside the project file: "Dam.stage3.png" for "Dam.Q2D".
QByteArray ReadPictureFile(const TProjectDir& ProjectDir, const QString& Extension)
{
    const QString Project = ProjectDir.Project();
    QFile File(ProjectFs::Find(Project.left(Project.lastIndexOf('.')) + Extension));
    return !File.fileName().isEmpty() && OpenToRead(File) ? File.readAll() : QByteArray();
}

// The metafile of the whole project. Older kinds may have it in the project file.
QByteArray ReadMetafile(const TProjectDir& ProjectDir)
{
    const QByteArray Picture = ReadPictureFile(ProjectDir, ".geometry.emf");
    if (!Picture.isEmpty())
        return Picture;
    try {
        const TCompoundFile Project(ProjectDir.Project());
        return Project.ReadStream("GEO9/METAFILE").value_or(Project.ReadStream("GEO/METAFILE").value_or(""));
    } catch (const ECompoundFile&) {
        return {};
    }
}

std::unique_ptr<TPhaseData> CreatePhaseData(const TProjectDir& ProjectDir, const TOPIPhase& Phase,
                                            bool IsWithPictures)
{
    auto Result = std::make_unique<TPhaseData>();
    Result->ParameterStrings.Desc = Phase.Description;
    Result->ParameterStrings.Log = QString::fromUtf8(Phase.LogInfo);
    TPhaseParameters& Parameters = Result->Parameters;
    Parameters.ID = Phase.ID;
    Parameters.StartPhase = Phase.PreviousPhase;
    Parameters.CalcType = Phase.CalcType;
    Parameters.LoadInput = Phase.LoadInput;
    Parameters.PorePressureType = Phase.PorePressureType;
    Parameters.MarkedForCalc = Phase.CalcStatus == 1;
    Result->FirstStep = Phase.StartStep;
    Result->LastStep = Phase.EndStep;
    Parameters.Error = Phase.CalcStatus == 3 ? 1 : Result->NrSteps() == 0 ? -1 : 0; // -1: not calculated
    UpdatePhaseFileFlags(ProjectDir, *Result);
    if (IsWithPictures)
        for (const char* Extension :
             CanDrawMetafiles() ? std::array{".emf", ".png"} : std::array{".png", ".emf"})
            if (Result->PreviewPicture.isEmpty())
                Result->PreviewPicture =
                    ReadPictureFile(ProjectDir, QString(".stage%1%2").arg(Phase.ID).arg(Extension));
    return Result;
}

bool LoadPhasesFromFile(const TProjectDir& ProjectDir, TPhaseDataList& Phases, bool IsWithPictures)
{
    TOutputProjectInformation Information;
    if (!LoadInformation(ProjectDir, Information))
        return false;
    for (const TOPIPhase& Phase : Information.PhaseList)
        Phases.Add(CreatePhaseData(ProjectDir, Phase, IsWithPictures));
    Phases.CreateOrdering();
    return true;
}

// --- Older kinds: their own project file is read only if they have no project information file.

bool HasInformationFile(const TProjectDir& ProjectDir)
{
    return TOutputProjectInformation().Load(ProjectDir.OPI());
}

template <typename TLoader>
bool LoadOlderProjectData(const TProjectDir& ProjectDir, TProjectData& Data, QString& ErrorMessage)
{
    return HasInformationFile(ProjectDir) ? LoadProjectData(ProjectDir, Data, ErrorMessage)
                                          : TLoader(ProjectDir).Load(Data, ErrorMessage);
}

template <typename TLoader>
bool LoadOlderPhases(const TProjectDir& ProjectDir, TPhaseDataList& Phases, bool IsWithPictures)
{
    return HasInformationFile(ProjectDir) ? LoadPhasesFromFile(ProjectDir, Phases, IsWithPictures)
                                          : TLoader(ProjectDir).LoadPhases(Phases, IsWithPictures);
}

template <typename TLoader>
constexpr TProjectLoader FromCompoundFile{LoadOlderProjectData<TLoader>, LoadOlderPhases<TLoader>};

} // namespace

const TProjectLoader* TProjectLoader::Find(TProjectType ProjectType)
{
    static constexpr TProjectLoader FromInformationFile{LoadProjectData, LoadPhasesFromFile};
    switch (ProjectType) {
    case ptSorvik2DX:
    case ptSorvik3DComplete:
    case ptSorvik3DCompleteOld:
    case ptSorvik3DMerla:
        return &FromInformationFile;
    case ptSorvik2DVanilla:
    case ptSorvik2DVibra:
    case ptSorvik2DFlow:
    case ptSorvik2DClassic:
        return &FromCompoundFile<TProjectLoader2D>;
    case ptSorvik3DKanvo:
        return &FromCompoundFile<TProjectLoader3DK>;
    case ptSorvik3DVarmon:
        return &FromCompoundFile<TProjectLoader3DV>;
    default:
        return nullptr;
    }
}

void RecognizeFlowProject(TProjectDir& ProjectDir)
{
    if (TProjectLoader::Find(ProjectDir.ProjectType()) == &FromCompoundFile<TProjectLoader2D> &&
        !HasInformationFile(ProjectDir) && TProjectLoader2D(ProjectDir).HasFlowPhases())
        ProjectDir.ForceSorvFlow();
}

void UpdatePhaseFileFlags(const TProjectDir& ProjectDir, TPhaseData& Phase)
{
    Phase.HasResults = Phase.LastStep >= 0 && ProjectDir.HasStepFile(Phase.LastStep);
    Phase.HasPreviewData = ProjectFs::Exists(ProjectDir.PhaseFile(Phase.ID()));
}

bool LoadPhasesFromLog(const TProjectDir& ProjectDir, TPhaseDataList& Phases, bool IsWithPictures)
{
    const QString LogFile = ProjectFs::Find(ProjectDir.LOG());
    TOutputProjectInformation Information;
    if (LogFile.isEmpty() || !Information.Load(ProjectDir.OPI()))
        return false;
    const auto Phase = std::ranges::find(Information.PhaseList,
                                         ProjectDir.PreviewIntermediateResultsPhaseID(), &TOPIPhase::ID);
    if (Phase == Information.PhaseList.end())
        return false;
    Phase->PreviousPhase = -1;
    Phase->StartStep = 1;
    Phase->EndStep = TKernelLogFile(LogFile).General.StepsCount;
    Phases.Add(CreatePhaseData(ProjectDir, *Phase, IsWithPictures));
    return true;
}

bool HasDynamics(const TPhaseDataList& Phases)
{
    constexpr int DynamicAnalysis = 4, FreeVibration = 10;
    for (int Index = 0; Index < Phases.Count(); ++Index)
        if (const int Type = Phases[Index].Parameters.CalcType;
            Type == DynamicAnalysis || Type == FreeVibration)
            return true;
    return false;
}

QImage LoadProjectPreview(const TProjectDir& ProjectDir)
{
    QByteArray Picture = ReadPictureFile(ProjectDir, ".geometry.png");
    if (Picture.isEmpty() && CanDrawMetafiles())
        Picture = ReadMetafile(ProjectDir);
    if (Picture.isEmpty() && ProjectDir.ProjectType() == ptSorvik3DMerla)
        Picture = ReadPictureFile(ProjectDir, ".PNG");
    return ReadPicture(Picture);
}
