/*
 * Turns the streams of a compound project file into general data, phases and stage pictures. Load
 * finds the geometry storage, has the subclass read the general record from it and builds one
 * message for whatever went wrong. LoadPhases asks the subclass for phase 0, 1, 2 and so on until
 * it gets null. Both check FFile first, since the steps after that dereference it. CompletePhase
 * does what the record formats share, and needs the phases added earlier.
 */
#include "loading/projects/older/ProjectLoaderSS.h"

#include "core/text/Translate.h"
#include "loading/projects/ProjectLoader.h"
#include "loading/projects/older/RecordReader.h"

#include <QFileInfo>

namespace {
constexpr int StagedConstruction = 201; // a kind of loading input
}

TProjectLoaderSS::TProjectLoaderSS(const TProjectDir& ProjectDir) : FProjectDir(ProjectDir)
{
    try {
        FFile = std::make_unique<TCompoundFile>(ProjectDir.Project());
    } catch (const ECompoundFile&) {
        // Load reports it.
    }
}

TProjectLoaderSS::~TProjectLoaderSS() = default;

// --- General data

bool TProjectLoaderSS::Load(TProjectData& Data, QString& ErrorMessage) const
{
    QString Reason;
    if (!FFile)
        Reason = TranslateText("Unable to open the projectfile.");
    else if (const QString Geometry = GeometryStorage(); Geometry.isEmpty())
        Reason = TranslateText("This project has been created with an unsupported version of Sorvik.") +
                 "\r\n" + TranslateText("Output can therefore not read this project.");
    else if (ReadGeneralData(Geometry, Data, Reason))
        return true;
    // ReadGeneralData can also fail without a text of its own, when the units were read but a
    // stream such as SVKLEVEL is absent.
    if (Reason.isEmpty())
        Reason = TranslateText("Unable to load this project");
    ErrorMessage = QFileInfo(FProjectDir.Project()).fileName() + ": " + Reason;
    return false;
}

QString TProjectLoaderSS::GeometryStorage() const
{
    return FFile->HasStorage("GEO") ? "GEO" : "";
}

bool TProjectLoaderSS::ReadGeneral(const QString& Geometry, TGeneralRecord (*ReadWide)(const QByteArray&),
                                   TProjectData& Data, QString& ErrorMessage) const
{
    const auto Stream = FFile->ReadNewestStream(Geometry + "/GENERAL");
    // Without a stream this is a default record, whose HasUnits is false, so an absent record and
    // one cut off before its units end in the same message.
    const TGeneralRecord Record =
        Stream ? (Stream->IsWide ? ReadWide : ReadClassicGeneralRecord)(Stream->Bytes) : TGeneralRecord();
    // Units that were cut off would pass for the default ones, and every result would be mislabelled.
    if (!Record.HasUnits) {
        ErrorMessage = TranslateText("Could not read units of force, distance and time.") + "\r\n" +
                       TranslateText("Units cannot be shown in any output.");
        return false;
    }
    const TGeneralStrings& Texts = Record.Strings;
    Data = {Texts.UnitL,    Texts.UnitF, Texts.UnitT,   Texts.UnitTemp,
            Texts.UnitMass, Texts.Title, Texts.Comments};
    return true;
}

// --- Phases

bool TProjectLoaderSS::LoadPhases(TPhaseDataList& Phases, bool IsWithPictures) const
{
    if (!FFile)
        return false;
    // Batch refers to the list itself, so phase 3 can already look up phases 0 to 2. Without a
    // FLAGS stream the reader delivers 0, and no flag is set.
    const TBatch Batch{Phases, TRecordReader(FFile->ReadStream("BATCH/FLAGS").value_or("")).Read<int>()};
    for (int Index = 0; auto Phase = ReadPhase(Batch, Index); ++Index) {
        if (IsWithPictures)
            LoadStagePreview(*Phase);
        UpdatePhaseFileFlags(FProjectDir, Phases.Add(std::move(Phase)));
    }
    Phases.CreateOrdering();
    return true;
}

QString TProjectLoaderSS::PhaseName(int Index)
{
    return Index == 0 ? QString("Initial phase") : QString("Phase %1").arg(Index);
}

void TProjectLoaderSS::CompletePhase(TPhaseData& Phase, const TPhaseRecord& Record, const TBatch& Batch)
{
    Phase.ParameterStrings = Record.Strings;
    TPhaseParameters& P = Phase.Parameters = Record.Parameters;
    P.PorePressureType = -1;
    Phase.FirstStep = P.FirstDStep;
    Phase.LastStep = P.LastDStep;

    // Of this multiplier a record may have the total only.
    constexpr int Entry = 7;
    constexpr double NoIncrement = 1e-10;
    const TPhaseData* Start = Batch.EarlierPhases.GetPhase(P.StartPhase);
    // With a total of 0.5 here, 0.2 in the start phase and an increment of 0, the increment
    // becomes 0.3. The start phase must have been added earlier; if GetPhase yields none, or one
    // with another ID, the increment stays as it is.
    if (Start && Start->ID() == P.StartPhase && P.IncMultipliers[Entry] < NoIncrement)
        P.IncMultipliers[Entry] = P.ExpTotalMult[Entry] - Start->Parameters.ExpTotalMult[Entry];

    constexpr int StagesAreUndefined = 1;
    // Bit 0 decides, whatever the other bits are: flags of 3 clear StageDefined, 2 leaves it as
    // read.
    if ((Batch.Flags & StagesAreUndefined) && P.LoadInput == StagedConstruction)
        P.StageDefined = false;
}

void TProjectLoaderSS::LoadStagePreview(TPhaseData& Phase) const
{
    if (Phase.Parameters.LoadInput != StagedConstruction)
        return;
    // Goes by the ID of the phase, not by its index in BATCH: ID 3 leads to STAGES/Stage
    // 3/METAFILE. Without that stream the picture is empty.
    const QString Stage = Phase.ID() == 0 ? QString("INITIAL") : QString("Stage %1").arg(Phase.ID());
    Phase.PreviewPicture = FFile->ReadStream("STAGES/" + Stage + "/METAFILE").value_or(QByteArray());
}

// --- 2D

QString TProjectLoader2D::GeometryStorage() const
{
    for (const char* Name : {"GEO", "GEO21", "GEO9"})
        if (FFile->HasStorage(Name))
            return Name;
    return {};
}

bool TProjectLoader2D::ReadGeneralData(const QString& Geometry, TProjectData& Data,
                                       QString& ErrorMessage) const
{
    if (!ReadGeneral(Geometry, ReadWideGeneralRecord2D, Data, ErrorMessage))
        return false;
    // Replaces what ReadGeneral delivered: the wide 2D record has no units of temperature and
    // mass, and those of a classic one are not used.
    Data.UnitTemp = QStringLiteral(u"\u00B0C");
    Data.UnitMass = "Kg";
    return HasStream(Geometry + "/SVKLEVEL");
}

QString TProjectLoader2D::FlowPath(int Index)
{
    return Index == 0 ? QString("BATCH/Initial GWF") : QString("BATCH/GWF%1").arg(Index);
}

std::unique_ptr<TPhaseData> TProjectLoader2D::ReadPhase(const TBatch& Batch, int Index) const
{
    // Unlike elsewhere, the classic stream takes precedence.
    TPhaseRecord Record;
    // Index 2 tries BATCH/Phase 2, then BATCH/W_Phase 2; with neither, null ends the loop in
    // LoadPhases.
    if (const auto Classic = FFile->ReadStream("BATCH/" + PhaseName(Index)))
        Record = ReadClassicPhaseRecord(*Classic);
    else if (const auto Wide = FFile->ReadStream("BATCH/W_" + PhaseName(Index)))
        Record = ReadWidePhaseRecord2D(*Wide);
    else
        return nullptr;

    if (FProjectDir.ProjectType() != ptSorvik2DFlow) {
        auto Phase = std::make_unique<TPhaseData>();
        CompletePhase(*Phase, Record, Batch);
        return Phase;
    }
    auto Phase = std::make_unique<TPhaseDataSorvFlow>();
    CompletePhase(*Phase, Record, Batch);
    // CompletePhase has set the steps of the deformation analysis, so those of the flow analysis
    // must be stored after it.
    Phase->FirstStep = Record.Parameters.FirstWStep;
    Phase->LastStep = Record.Parameters.LastWStep;
    // An absent flow stream is no failure: it is read like an empty one, which gives zeros.
    Phase->GWFParameters = ReadFlowParameters(FFile->ReadStream(FlowPath(Index)).value_or(""));
    return Phase;
}

// --- 3D

bool TProjectLoader3DK::ReadGeneralData(const QString& Geometry, TProjectData& Data,
                                        QString& ErrorMessage) const
{
    // The other streams hold nothing that is needed, but a file without them is incomplete.
    return ReadGeneral(Geometry, ReadWideGeneralRecord3D, Data, ErrorMessage) &&
           HasStream(Geometry + "/CONTENT") && HasStream(Geometry + "/SVKLEVEL") &&
           HasStream(Geometry + "/NUMSUBSEG");
}

std::unique_ptr<TPhaseData> TProjectLoader3DK::ReadPhase(const TBatch& Batch, int Index) const
{
    // Here the name without W_ is the only one tried, and its record is read as classic.
    const auto Stream = FFile->ReadStream("BATCH/" + PhaseName(Index));
    if (!Stream)
        return nullptr;
    auto Phase = std::make_unique<TPhaseData>();
    CompletePhase(*Phase, ReadClassicPhaseRecord(*Stream), Batch);
    return Phase;
}
