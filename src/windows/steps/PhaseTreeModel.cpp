/*
 * Presents the phases of a project and their calculation steps to Qt views as a tree of two
 * levels. LoadList copies what it needs into FPhases, and the structure, texts, icons and check
 * boxes are then answered from there. A phase with steps has no check state of its own: it follows
 * from its steps. Check marks change through setData, for the user, or CheckRows, for code, and
 * both end in NotifyChecksChanged so that the views repaint.
 */
#include "windows/steps/PhaseTreeModel.h"

#include "core/text/LocalNumber.h"
#include "core/text/Translate.h"
#include "model/phases/GenInfo.h"
#include "model/phases/PhaseResults.h"
#include "widgets/Pictures.h"

#include <QGuiApplication>
#include <QPalette>

namespace {

// The order is that of the columns and of Texts in MakeRow, since both are looked up by column
// number.
constexpr const char* Captions[] = {"Phase",      "Phase no.", "Starts from", "Calculation type",
                                    "Load input", "Steps",     "First step",  "Last step"};

// The internal id of an index is 0 for a phase row, and the row of its phase plus 1 for a step row.
bool IsStepRow(const QModelIndex& Index)
{
    return Index.internalId() != 0;
}
int PhaseRowOf(const QModelIndex& Index)
{
    return IsStepRow(Index) ? int(Index.internalId()) - 1 : Index.row();
}

// During an earthquake the time of the project stands still.
void SetTimes(TStepData& Step, const TCalcInfo& Info, const TGenInfo& GenInfo)
{
    // The end is the total and the start lies one increment before it: with SMTime 10, MTime 2 and
    // a factor of 1 the step runs from 8 to 10. The dynamic times below are taken as seconds,
    // without a factor. If neither branch applies, the step keeps its default times.
    if (Info.SMTime != 0 && Info.MDynTime == 0) {
        const double Factor = GenInfo.GetConversionFactor(utTime);
        Step.TimeEnd = Info.SMTime * Factor;
        Step.TimeStart = (Info.SMTime - Info.MTime) * Factor;
        Step.TimeUnit = GenInfo.UnitTypeToString(utTime);
    } else if (Info.SMDynTime != 0) {
        Step.TimeEnd = Info.SMDynTime;
        Step.TimeStart = Info.SMDynTime - Info.MDynTime;
        Step.TimeUnit = "s";
    }
}

// Two decimals, or as many as tell the step from the one before.
QString TimeText(const TStepData& Step)
{
    constexpr int FewestDecimals = 2, MostDecimals = 6;
    const double Duration = Step.TimeEnd - Step.TimeStart;
    int Decimals = FewestDecimals;
    // Adds decimals until rounding changes the duration by at most 5 percent. A duration of 0.0125
    // becomes 0.01 with two decimals, which is 20 percent off, and about 0.013 with three, which
    // is 4 percent off, so three are shown. A duration of zero keeps two.
    for (double Unit = 0.01; Decimals < MostDecimals && Duration > 0 &&
                             std::abs(std::round(Duration / Unit) * Unit - Duration) > 0.05 * Duration;
         Unit /= 10)
        ++Decimals;
    return TPhaseTreeModel::EndText(FormatFixed(Step.TimeEnd, Decimals) + ' ' + Step.TimeUnit);
}

} // namespace

QString TStepData::Description() const
{
    return TranslateFormat("Step %s", QString::number(Step));
}

QString TPhaseTreeModel::EndText(const QString& Time)
{
    return TranslateFormat("ends at %s", Time);
}

// The icons are picked by the CalcStatus of a phase, so they must stand in the order of its
// values.
TPhaseTreeModel::TPhaseTreeModel(TPurpose Purpose, QObject* Parent)
    : QAbstractItemModel(Parent),
      FPurpose(Purpose), FStatusIcons{SvkIcon("phase-not-started"), SvkIcon("phase-to-calculate"),
                                      SvkIcon("phase-failed"), SvkIcon("phase-calculated")}
{
}

// --- Filling

TPhaseTreeModel::TPhaseRow TPhaseTreeModel::MakeRow(const TPhaseData& Phase) const
{
    const TPhaseParameters& Parameters = Phase.Parameters;
    const auto OrNA = [](bool Applies, const QString& Text) { return Applies ? Text : TranslateText("N/A"); };
    // The phase with ID 0 starts from no other, so its start phase and load input read N/A. For
    // selecting, the calculation type and the number of steps are shown for all phases.
    const bool IsLater = Phase.ID() != 0, IsSelect = FPurpose == TPurpose::Select;
    return {.ID = Phase.ID(),
            .LastStep = Phase.LastStep,
            .CalcStatus = Phase.CalcStatus(),
            .Texts = {Phase.Description(), QString::number(Phase.ID()),
                      OrNA(IsLater, QString::number(Parameters.StartPhase)),
                      OrNA(IsSelect || Parameters.CalcType > 0,
                           TPhaseData::CalculationTypeName(Parameters.CalcType)),
                      OrNA(IsLater, TPhaseData::CalculationTypeName(Parameters.LoadInput)),
                      OrNA(IsSelect || IsLater, QString::number(Phase.NrSteps())), Phase.FirstStepName(),
                      Phase.LastStepName()}};
}

void TPhaseTreeModel::LoadList(const TPhaseDataList& PhaseList, const TProjectDir& ProjectDir,
                               const TPhaseResults* PhaseResults, const TGenInfo* GenInfo)
{
    // Finds the results of a step by its number. Without results or GenInfo it stays empty, and
    // the steps get no times.
    QHash<int, const TCalcInfo*> CalcInfos;
    if (PhaseResults && GenInfo)
        for (const TStepResult& Step : PhaseResults->Steps)
            CalcInfos.insert(Step.StepNr, &Step.CalcInfo);
    const std::vector<TStep> Steps = PhaseList.GetExistingStepsList(ProjectDir); // phase by phase
    // Moves on through all phases without going back, so the steps must come in the order of
    // PhaseList for each phase to find its own.
    auto Step = Steps.begin();

    beginResetModel();
    FPhases.clear();
    for (int Index = 0; Index < PhaseList.Count(); ++Index) {
        const TPhaseData& Phase = PhaseList[Index];
        TPhaseRow& Row = FPhases.emplace_back(MakeRow(Phase));
        // A phase without a range of steps still gets a row, but no step rows.
        if (Phase.FirstStep == TPhaseData::StepNotSet || Phase.LastStep == TPhaseData::StepNotSet)
            continue;
        Row.HasResults = Phase.HasResults;
        for (; ShowSteps && Step != Steps.end() && Step->Phase == Phase.ID(); ++Step) {
            Row.Steps.push_back({.Step = Step->Step});
            // GenInfo is not null here, because CalcInfos has entries only when it was given.
            if (const TCalcInfo* Info = CalcInfos.value(Step->Step))
                SetTimes(Row.Steps.back(), *Info, *GenInfo);
        }
    }
    endResetModel();
}

void TPhaseTreeModel::Clear()
{
    beginResetModel();
    FPhases.clear();
    endResetModel();
}

// --- Structure

const TPhaseTreeModel::TPhaseRow& TPhaseTreeModel::PhaseOf(const QModelIndex& Index) const
{
    return FPhases.at(PhaseRowOf(Index));
}

const TStepData* TPhaseTreeModel::StepOf(const QModelIndex& Index) const
{
    // Null for a phase row. The pointer leads into FPhases, so it is good until the next LoadList
    // or Clear.
    return IsStepRow(Index) ? &PhaseOf(Index).Steps.at(Index.row()) : nullptr;
}

QModelIndex TPhaseTreeModel::index(int Row, int Column, const QModelIndex& Parent) const
{
    // An invalid parent has row -1, which gives the internal id 0 of a phase row; the steps of the
    // phase in row 2 get 3.
    return hasIndex(Row, Column, Parent) ? createIndex(Row, Column, quintptr(Parent.row() + 1))
                                         : QModelIndex();
}

QModelIndex TPhaseTreeModel::parent(const QModelIndex& Index) const
{
    // The parent is in column 0, the one column for which rowCount reports children.
    return IsStepRow(Index) ? index(PhaseRowOf(Index), 0) : QModelIndex();
}

int TPhaseTreeModel::rowCount(const QModelIndex& Parent) const
{
    if (!Parent.isValid())
        return int(FPhases.size());
    return IsStepRow(Parent) || Parent.column() > 0 ? 0 : int(PhaseOf(Parent).Steps.size());
}

// --- Cells

Qt::ItemFlags TPhaseTreeModel::flags(const QModelIndex& Index) const
{
    return QAbstractItemModel::flags(Index).setFlag(Qt::ItemIsUserCheckable, FPurpose == TPurpose::Select &&
                                                                                 Index.column() == colPhase);
}

QVariant TPhaseTreeModel::headerData(int Section, Qt::Orientation Orientation, int Role) const
{
    return Orientation == Qt::Horizontal && Role == Qt::DisplayRole ? TranslateText(Captions[Section])
                                                                    : QVariant();
}

QString TPhaseTreeModel::TextOf(const QModelIndex& Index) const
{
    const TStepData* Step = StepOf(Index);
    // A step shows its name in the first column and its end time under "Starts from". Columns from
    // colSteps on stay blank, and the others repeat the text of its phase.
    if (Step && Index.column() == colPhase)
        return Step->Description();
    if (Step && Index.column() == colStartsFrom)
        return Step->TimeEnd > 0 ? TimeText(*Step) : QString();
    return Step && Index.column() >= colSteps ? QString() : PhaseOf(Index).Texts[Index.column()];
}

QVariant TPhaseTreeModel::data(const QModelIndex& Index, int Role) const
{
    if (!Index.isValid())
        return {};
    const bool IsFirstColumn = Index.column() == colPhase;
    if (Role == Qt::DisplayRole)
        return TextOf(Index);
    if (Role == Qt::CheckStateRole && IsFirstColumn && FPurpose == TPurpose::Select)
        return CheckStateOf(Index);
    if (Role == Qt::DecorationRole && IsFirstColumn && !IsStepRow(Index))
        return FStatusIcons.at(PhaseOf(Index).CalcStatus);
    // Greys out phases without results, but only while steps are shown.
    if (Role == Qt::ForegroundRole && ShowSteps && !IsStepRow(Index) && !PhaseOf(Index).HasResults)
        return QGuiApplication::palette().brush(QPalette::PlaceholderText);
    return {};
}

// --- Check boxes

Qt::CheckState TPhaseTreeModel::CheckStateOf(const QModelIndex& Index) const
{
    const TPhaseRow& Phase = PhaseOf(Index);
    // A step, or a phase without steps, answers from its own mark. Otherwise the steps are
    // counted: of 5 steps, 0 checked gives unchecked, 5 checked, and 2 partially checked.
    if (const TStepData* Step = StepOf(Index); Step || Phase.Steps.empty())
        return (Step ? Step->IsChecked : Phase.IsChecked) ? Qt::Checked : Qt::Unchecked;
    const auto Count = std::ranges::count(Phase.Steps, true, &TStepData::IsChecked);
    return Count == 0 ? Qt::Unchecked : Count == std::ssize(Phase.Steps) ? Qt::Checked : Qt::PartiallyChecked;
}

bool TPhaseTreeModel::setData(const QModelIndex& Index, const QVariant& Value, int Role)
{
    if (Role != Qt::CheckStateRole || !flags(Index).testFlag(Qt::ItemIsUserCheckable))
        return false;
    // Partially checked counts as unchecked here.
    const bool IsChecked = Value.toInt() == Qt::Checked;
    TPhaseRow& Phase = FPhases.at(PhaseRowOf(Index));
    if (IsStepRow(Index))
        Phase.Steps.at(Index.row()).IsChecked = IsChecked;
    else {
        Phase.IsChecked = IsChecked;
        for (TStepData& Step : Phase.Steps)
            Step.IsChecked = IsChecked;
    }
    NotifyChecksChanged(PhaseRowOf(Index));
    return true;
}

void TPhaseTreeModel::CheckRows(const std::function<bool(const TPhaseRow&, const TStepData*)>& IsChecked)
{
    for (int Row = 0; Row < rowCount(); ++Row) {
        TPhaseRow& Phase = FPhases[Row];
        // The callback gets null for a phase without steps. A phase with steps is not asked about
        // itself, only about each step.
        if (Phase.Steps.empty())
            Phase.IsChecked = IsChecked(Phase, nullptr);
        for (TStepData& Step : Phase.Steps)
            Step.IsChecked = IsChecked(Phase, &Step);
        NotifyChecksChanged(Row);
    }
}

void TPhaseTreeModel::NotifyChecksChanged(int PhaseRow)
{
    const QModelIndex Phase = index(PhaseRow, colPhase);
    // The phase is reported even when a single step changed, since its state depends on its steps.
    Q_EMIT dataChanged(Phase, Phase, {Qt::CheckStateRole});
    // The steps need a signal of their own, because the two corners of a dataChanged range must
    // have the same parent.
    if (const int Count = rowCount(Phase))
        Q_EMIT dataChanged(index(0, colPhase, Phase), index(Count - 1, colPhase, Phase),
                           {Qt::CheckStateRole});
}
