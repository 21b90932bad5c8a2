#include "charts/documents/CurveTables.h"

#include "core/text/MarkupText.h"
#include "core/text/Translate.h"

#include <set>

TTableDataCurves::TTableDataCurves(TOutputProjectManager& ProjectManager, TChartData Data)
    : TTabelDataModel(ProjectManager), FData(std::move(Data))
{
    Caption = FData.Title;
}

bool TTableDataCurves::ShowsStep() const
{
    std::set<int> Steps;
    for (const TChartData::TSeries& Series : FData.Series)
        for (const TChartData::TPoint& Point : Series.Points)
            Steps.insert(Point.Step);
    return Steps.size() == 1;
}

void TTableDataCurves::CreateTables()
{
    for (const TChartData::TSeries& Series : FData.Series)
        AddTable(MarkupToPlainText(Series.Title));
}

void TTableDataCurves::CreateColumns()
{
    using TPoint = TChartData::TPoint;
    for (int Index = 0; Index < NrTabels(); ++Index) {
        const TChartData::TSeries& Series = FData.Series[Index];
        const std::vector<TPoint>& Rows = Series.Points;
        const auto AddAxis = [&](const QString& Header, const TChartData::TAxis& Axis,
                                 double TPoint::*Value) {
            AddValueColumn(Index, Header.isEmpty() ? Axis.Caption : Header, Axis.Unit, Rows.size(),
                           Axis.HasWholeNumbers ? IntegerCells(Rows, Value) : DoubleCells(Rows, Value));
        };
        AddFixedColumn(Index, TranslateText("Step"), Rows.size(), IntegerCells(Rows, &TPoint::Step));
        AddAxis(Series.XCaption, FData.X, &TPoint::X);
        AddAxis(Series.YCaption, FData.Y, &TPoint::Y);
    }
}
