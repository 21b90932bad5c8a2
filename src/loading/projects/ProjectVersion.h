#pragma once

#include <QDateTime>
#include <QString>

#include <vector>

class TPhaseDataList;

// What tells one state of a file from another, without reading it.
struct TFileVersion
{
    qint64 Size = -1; // -1: there is no such file
    QDateTime Time{};

    TFileVersion() = default;
    explicit TFileVersion(const QString& FileName);
    friend bool operator==(const TFileVersion&, const TFileVersion&) = default;
};

// The calculated phases with their steps. Phases that were only defined since do not count.
struct TCalculatedPhase
{
    int ID = 0, FirstStep = 0, LastStep = 0;
    QDateTime ResultsTime{}; // null while the file is away, which changes no results
    friend bool operator==(const TCalculatedPhase& A, const TCalculatedPhase& B)
    {
        return A.ID == B.ID && A.FirstStep == B.FirstStep && A.LastStep == B.LastStep &&
               (A.ResultsTime.isNull() || B.ResultsTime.isNull() || A.ResultsTime == B.ResultsTime);
    }
};
std::vector<TCalculatedPhase> CalculatedPhasesOf(const TPhaseDataList& Phases);

// Which mesh and results a project consists of. Everything that is kept of a project for later belongs to one
// version: it must not be mixed with what another version says.
struct TProjectVersion
{
    std::vector<TCalculatedPhase> Phases;
    TFileVersion Mesh;
    TFileVersion Step; // the file of the step that is shown; of the phase in a preview

    // Whether the values of all steps are still the same, whichever is shown.
    bool HasSameSteps(const TProjectVersion& Other) const
    {
        return Phases == Other.Phases && Mesh == Other.Mesh;
    }
};

// How the files of an open project compare with what was read of them.
enum class TProjectState {
    Same,
    Edited,     // the results are the same, but phases were defined anew since
    Modified,   // generated or calculated again: it must be opened again
    Unreachable // its files are away, perhaps for a moment only
};
