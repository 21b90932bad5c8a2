#pragma once

#include "core/Picture.h"
#include "platform/SvkException.h"

#include <QByteArray>
#include <QString>

#include <array>
#include <cstddef>
#include <memory>
#include <optional>
#include <span>
#include <vector>

class TPhaseTimes;
class TProjectDir;

class EPhaseData : public ESvkException
{
    using ESvkException::ESvkException;
};

// The parameters of a phase, stored in the phase files as a packed record of 948 bytes.
struct TPhaseParameters
{
    std::int32_t ID = 0; // 0 is the initial phase
    std::uint16_t FirstDStep = 0;
    std::uint16_t FirstWStep = 0;
    std::uint16_t LastDStep = 0;
    std::uint16_t LastWStep = 0;
    std::int32_t Error = 0; // of the calculation; 0 is none
    bool MarkedForCalc = false;
    std::uint8_t B1 = 0;
    std::uint8_t B2 = 0;
    std::uint8_t B3 = 0;
    std::int32_t CalcType = 0; // see CalculationTypeName
    std::int32_t CalcSubType = 0;
    std::int32_t LoadInput = 0; // see CalculationTypeName
    std::int32_t PorePressureType = -1;
    std::int32_t StartPhase = 0; // ID of the parent; -1 for a root
    std::int32_t WXXNum = 0;
    bool StageDefined = false;
    bool GWFDefined = false;
    bool MarkedForGWFCalc = false;
    std::int8_t GWFError = 0;
    std::array<double, 20> TotalMultipliers{};
    std::array<double, 20> IncMultipliers{};
    std::array<double, 20> RDumArray{};
    std::array<double, 20> ExpTotalMult{};
    std::array<std::int32_t, 20> IControl{}; // [4]: 0 resets displacements to zero
    std::array<double, 20> RControl{};
    std::array<bool, 20> BControl{};

    static constexpr std::size_t RecordSize = 948;
    // Throws for a record of another size.
    static TPhaseParameters FromRecord(std::span<const std::byte> Record);
};

struct TPhaseParameterStrings
{
    QString Desc;
    QString Comments;
    QString Log;
    friend bool operator==(const TPhaseParameterStrings&, const TPhaseParameterStrings&) = default;
};

// One calculation phase: its range of steps and its parameters. Editions with more phase parameters derive
// from it.
class TPhaseData
{
public:
    static constexpr int StepNotSet = 65535;

    TPhaseData() = default;
    virtual ~TPhaseData() = default;

    TPhaseParameters Parameters;
    TPhaseParameterStrings ParameterStrings;
    int FirstStep = 0;
    int LastStep = 0;
    int PlaceInFile = 0; // among the phases
    bool HasResults = false;
    bool HasPreviewData = false;
    QByteArray PreviewPicture; // as the file holds it

    int ID() const { return Parameters.ID; }
    bool ResetDisp() const { return Parameters.IControl[4] == 0; }
    void SetResetDisp(bool Value) { Parameters.IControl[4] = Value ? 0 : 1; }
    // A null image if there is no readable preview.
    QImage PreviewGraphic() const { return ReadPicture(PreviewPicture); }

    QString Description() const;
    bool IsSafetyAnalysis() const;
    int NrSteps() const; // 0 when the range is empty or not set
    QString FirstStepName() const { return StepName(FirstStep); }
    QString LastStepName() const { return StepName(LastStep); }
    // Also names the kinds of loading input, which have numbers of their own.
    static QString CalculationTypeName(int CalculationType);
    static QString PorePressureTypeName(int PorePressureType);

    // 0: failed to start, 1: to be calculated, 2: failed, 3: calculated.
    virtual int CalcStatus() const;
    // Whether both describe the same calculation, ignoring step ranges, pictures and multipliers.
    virtual bool IsIdenticalTo(const TPhaseData& Other) const;

private:
    QString StepName(int Step) const;
};

struct TStep
{
    int Step = 0;
    int Phase = 0; // ID
    friend bool operator==(const TStep&, const TStep&) = default;
};

// The phases of a project. Loaders put them in the order of the phase tree, which is the order of every list
// of phases or steps, of charts and of animations: a phase that was inserted later has higher step numbers
// than those that follow it. A negative phase ID means the initial phase.
class TPhaseDataList
{
public:
    // In the order of the file.
    TPhaseData& Add(std::unique_ptr<TPhaseData> Phase)
    {
        Phase->PlaceInFile = Count();
        return *FPhases.emplace_back(std::move(Phase));
    }
    void Clear() { FPhases.clear(); }

    int Count() const { return static_cast<int>(FPhases.size()); }
    TPhaseData& operator[](int Index) { return *FPhases.at(Index); }
    const TPhaseData& operator[](int Index) const { return *FPhases.at(Index); }

    // Null when there is none.
    const TPhaseData* GetPhase(int ID) const;
    TPhaseData* GetPhase(int ID);
    int GetIndexOfPhase(int ID) const; // -1 when there is none
    // Returns -1 if no phase contains the step.
    int DeterminePhaseIDOfStep(int Step) const;
    int DetermineLastStepOfPhase(int PhaseID) const;

    // What a project opens at is the last in the order of the file: in the tree, that may be a variant of an
    // early phase. Phases are IDs, or -1.
    int GetLastPhaseIDWithResults() const { return LastPhaseWith(&TPhaseData::HasResults); }
    int GetLastPhaseIDForPreview() const { return LastPhaseWith(&TPhaseData::HasPreviewData); }
    std::optional<TStep> LastOf(std::span<const TStep> Steps) const;

    // Puts each phase after the one that it starts from, and before the next one that starts from the same.
    // Phases that belong to no tree come last.
    void CreateOrdering();
    // The steps that have a result file, phase by phase. A step in the ranges of two phases is listed twice.
    std::vector<TStep> GetExistingStepsList(const TProjectDir& ProjectDir) const;
    bool IsIdenticalTo(const TPhaseDataList& Other) const;

    // Null for a project that is not open.
    std::shared_ptr<TPhaseTimes> Times;

    // ".007", ".1000"; ".XXX" for a negative number.
    static QString DetermineExtensionFromStepNumber(int Step);

private:
    int LastPhaseWith(bool TPhaseData::*Data) const;

    std::vector<std::unique_ptr<TPhaseData>> FPhases;
};
