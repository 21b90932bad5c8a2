#pragma once

#include "loading/projects/ProjectManager.h"
#include "loading/projects/older/ProjectRecords.h"
#include "platform/CompoundFile.h"

// Reads the project file of an older kind, which is a compound file (structured storage):
//
//   GEO/      title, comment and units
//   BATCH/    "FLAGS", and the phases "Initial phase", "Phase 1", ...
//   STAGES/   a picture per phase of staged construction
//
// The file is open while the loader exists. A subclass reads the general data and the phases of its kind.
class TProjectLoaderSS
{
public:
    explicit TProjectLoaderSS(const TProjectDir& ProjectDir);
    virtual ~TProjectLoaderSS();

    // False if the file or a part of it is missing; Data has what could be read.
    [[nodiscard]] bool Load(TProjectData& Data, QString& ErrorMessage) const;
    // Appends the phases up to the first missing one. False if the project file is no compound file.
    [[nodiscard]] bool LoadPhases(TPhaseDataList& Phases, bool IsWithPictures) const;

protected:
    // The phases that are being read.
    struct TBatch
    {
        const TPhaseDataList& EarlierPhases;
        int Flags;
    };

    // Empty if there is none.
    virtual QString GeometryStorage() const;
    virtual bool ReadGeneralData(const QString& Geometry, TProjectData& Data,
                                 QString& ErrorMessage) const = 0;
    // Null if there is no such phase.
    virtual std::unique_ptr<TPhaseData> ReadPhase(const TBatch& Batch, int Index) const = 0;

    bool HasStream(const QString& Path) const { return FFile && FFile->ReadStream(Path); }
    // Reads the wide general record with the given function, else the classic one.
    bool ReadGeneral(const QString& Geometry, TGeneralRecord (*ReadWide)(const QByteArray&),
                     TProjectData& Data, QString& ErrorMessage) const;
    static QString PhaseName(int Index);
    // Fills a phase from its record, with the steps of its deformation analysis.
    static void CompletePhase(TPhaseData& Phase, const TPhaseRecord& Record, const TBatch& Batch);

    const TProjectDir& FProjectDir;
    std::unique_ptr<TCompoundFile> FFile; // null if it can't be opened; the virtual functions have one

private:
    void LoadStagePreview(TPhaseData& Phase) const;
};

// The classic 2D kinds.
class TProjectLoader2D : public TProjectLoaderSS
{
public:
    using TProjectLoaderSS::TProjectLoaderSS;
    // Whether it is a project of the groundwater-flow program, which shares its extension with the others.
    bool HasFlowPhases() const { return HasStream(FlowPath(0)); }

protected:
    QString GeometryStorage() const override;
    bool ReadGeneralData(const QString& Geometry, TProjectData& Data, QString& ErrorMessage) const override;
    std::unique_ptr<TPhaseData> ReadPhase(const TBatch& Batch, int Index) const override;

private:
    static QString FlowPath(int Index);
};

class TProjectLoader3DK : public TProjectLoaderSS
{
public:
    using TProjectLoaderSS::TProjectLoaderSS;

protected:
    bool ReadGeneralData(const QString& Geometry, TProjectData& Data, QString& ErrorMessage) const override;
    std::unique_ptr<TPhaseData> ReadPhase(const TBatch& Batch, int Index) const override;
};

// Each phase is a storage, and has thermal boundary conditions.
class TProjectLoader3DV : public TProjectLoader3DK
{
public:
    using TProjectLoader3DK::TProjectLoader3DK;

protected:
    std::unique_ptr<TPhaseData> ReadPhase(const TBatch& Batch, int Index) const override;
};
