#pragma once

#include <QAbstractItemModel>
#include <QIcon>

#include <array>
#include <vector>

class TPhaseData;
class TPhaseDataList;
class TPhaseResults;
class TProjectDir;
struct TGenInfo;

// A step that has a result file.
struct TStepData
{
    int Step = 0;
    double TimeStart = 0, TimeEnd = 0;
    QString TimeUnit{};
    bool IsChecked = true;

    QString Description() const; // "Step 7"
};

// The phases of a project with their steps below them. It copies what it shows, so the project may close
// meanwhile.
class TPhaseTreeModel : public QAbstractItemModel
{
public:
    enum TColumn {
        colPhase,
        colPhaseNo,
        colStartsFrom,
        colCalculationType,
        colLoadInput,
        colSteps,
        colFirstStep,
        colLastStep,
        ColumnCount
    };
    enum class TPurpose {
        Open,  // one row is chosen; a phase without results lists no steps
        Select // rows have check boxes, all checked at first
    };
    struct TPhaseRow
    {
        int ID = 0;
        int LastStep = 0;
        int CalcStatus = 0;
        bool HasResults = false; // the file of its last step exists
        bool IsChecked = true;   // used while it has no step rows
        std::array<QString, ColumnCount> Texts{};
        std::vector<TStepData> Steps{};
    };

    TPhaseTreeModel(TPurpose Purpose, QObject* Parent);

    // What a step row has below "Starts from".
    static QString EndText(const QString& Time);

    // Without it there are only phase rows. Set it before loading.
    bool ShowSteps = true;

    // The times of the steps are shown when both PhaseResults and GenInfo are given.
    void LoadList(const TPhaseDataList& PhaseList, const TProjectDir& ProjectDir,
                  const TPhaseResults* PhaseResults = nullptr, const TGenInfo* GenInfo = nullptr);
    void Clear();

    const std::vector<TPhaseRow>& Phases() const { return FPhases; }
    // The row itself, or the phase of a step row. Index must be valid.
    const TPhaseRow& PhaseOf(const QModelIndex& Index) const;
    // Null for a phase row.
    const TStepData* StepOf(const QModelIndex& Index) const;

    // Sets the check box of every row without children. Step is null for a phase row.
    void CheckRows(const std::function<bool(const TPhaseRow& Phase, const TStepData* Step)>& IsChecked);

    QModelIndex index(int Row, int Column, const QModelIndex& Parent = {}) const override;
    QModelIndex parent(const QModelIndex& Index) const override;
    int rowCount(const QModelIndex& Parent = {}) const override;
    int columnCount(const QModelIndex& = {}) const override { return ColumnCount; }
    Qt::ItemFlags flags(const QModelIndex& Index) const override;
    QVariant headerData(int Section, Qt::Orientation Orientation, int Role) const override;
    QVariant data(const QModelIndex& Index, int Role) const override;
    bool setData(const QModelIndex& Index, const QVariant& Value, int Role) override;

private:
    TPhaseRow MakeRow(const TPhaseData& Phase) const;
    QString TextOf(const QModelIndex& Index) const;
    Qt::CheckState CheckStateOf(const QModelIndex& Index) const;
    void NotifyChecksChanged(int PhaseRow);

    TPurpose FPurpose;
    std::vector<TPhaseRow> FPhases;
    std::array<QIcon, 4> FStatusIcons; // by TPhaseData::CalcStatus
};
