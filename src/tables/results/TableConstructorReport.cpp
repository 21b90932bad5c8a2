/*
 * Chooses the result columns of a table and adds them with their values, texts and filters. The
 * constructor turns the requested quantities into a list of columns; later, AddContourTypeColumns
 * asks the derived class for the values of each, probes them and adds those that can be read. The
 * columns added are remembered with their quantities, so that QuantityOf can answer for them.
 */
#include "tables/results/TableConstructorReport.h"

#include "core/text/Translate.h"
#include "results/FailedQuery.h"
#include "results/ResultInfo.h"
#include "storage/quantities/PlasticPoints.h"
#include "tablekit/filters/ColumnFilters.h"

namespace {

// The highest code is the offset plus Hardening; one more makes it the size of an array indexed by
// code.
constexpr int PlasticCodeCount = InaccurateCodeOffset + int(TPlasticState::Hardening) + 1;

// Reads the values and discards them; what counts is whether that throws. Without rows the answer
// is true, and exceptions of other types pass through.
bool CanQuery(const TCellSource& Values, std::span<const int> Rows)
{
    try {
        double Value;
        for (const int Row : Rows)
            Values(Row, {&Value, 1});
        return true;
    } catch (const ESvkException&) {
        TakeFailedQuery(); // it must not turn up in a later crash report
        return false;
    }
}

// Plastic states are shown and sorted as texts, and filtered by their codes.
TColumnDataAdaptor AsPlasticStates(TCellSource Codes, TContourType Quantity, TNSPType Kind)
{
    // The texts are made once here and copied into the lambda, so that reading a cell is a mere
    // array lookup.
    std::array<QString, PlasticCodeCount> Texts;
    for (int Code = 0; Code < PlasticCodeCount; ++Code)
        Texts[Code] = ResultText(Quantity, Kind, Code);
    const auto TextOf = [Texts](const TTableCell& Cell) {
        // The range is checked before the cast to int. NaN and infinity fail the comparison and
        // get no text.
        return Cell.Value >= 0 && Cell.Value < PlasticCodeCount ? std::optional(Texts[int(Cell.Value)])
                                                                : std::nullopt;
    };
    return TColumnDataAdaptorString(TextOf, std::move(Codes));
}

void AddPlasticPointFilter(TColumn& Column)
{
    auto Filter = std::make_unique<TEnumColumnFilter>(Column);
    // Not every number below the count need be a code; those that ReadPlasticCode rejects are not
    // offered.
    for (int Code = 0; Code < PlasticCodeCount; ++Code)
        if (ReadPlasticCode(Code))
            Filter->AddValue(Code, PlasticPointCaption(Code), QString::number(Code));
    Column.Filter = std::move(Filter);
}

} // namespace

std::vector<TResultColumn> ResultColumnsOf(const TResultData& Results,
                                           std::span<const TContourType> Quantities)
{
    const TDataModel& Model = Results.Model();
    std::vector<TResultColumn> Columns;
    // NameOf is the one thing in which the two kinds of parameter differ: it supplies the header
    // and unit for a parameter.
    const auto AddParameters = [&](TContourType Quantity, auto NameOf) {
        for (const TResultParameter Parameter : ParametersOf(Model, Quantity)) {
            const TResultName Name = NameOf(Model, Parameter);
            Columns.push_back({Quantity, Parameter, Name.Name, Name.Units});
        }
    };
    for (const TContourType Quantity : Quantities) {
        if (!SuitsDimension(Model.GenInfo, Quantity) || !Results.IsContourTypePresent(Quantity))
            continue;
        if (Quantity == ctStateParameter)
            AddParameters(Quantity, GetStateParameterData);
        else if (Quantity == ctCalcParameter)
            AddParameters(Quantity, GetCalcParameterData);
        else
            Columns.push_back({Quantity, {}, ColumnCaptionOf(Quantity), GetUnit(Model, Quantity)});
    }
    return Columns;
}

std::unique_ptr<TColumn> MakeElementColumn(const TElementColumnDataList& Rows, const QString& Header,
                                           const QString& SearchText, const QString& SearchCaption)
{
    auto Column = Rows.MakeDescriptionColumn(Header);
    Column->SearchData.SearchText = SearchText;
    Column->SearchData.Caption = SearchCaption;
    return Column;
}

std::unique_ptr<TColumn> MakeMaterialColumn(const TElementColumnDataList& Rows,
                                            const std::map<int, TFilteredMaterial>& Materials)
{
    // The second row of an element, counted from 0: the soil and structure rows give the
    // material's name as text there.
    constexpr int MaterialLine = 1;
    auto Column = Rows.MakeDescriptionColumn(TranslateText("Material"), &TElementColumnDataList::MatNumber,
                                             MaterialLine);
    Column->HasMeshNumbers = false;
    auto Filter = std::make_unique<TEnumColumnFilter>(*Column);
    for (const auto& [Number, Material] : Materials)
        Filter->AddValue(Number, Material.Name, Material.Key);
    Column->Filter = std::move(Filter);
    return Column;
}

// FOptions must stay declared before FResultColumns, whose initialiser reads it; Options has been
// moved from by then.
TTableConstructorReport::TTableConstructorReport(const TResultData& Results, TOptions Options)
    : TTableConstructor(Results), FOptions(std::move(Options)),
      FResultColumns(ResultColumnsOf(Results, FOptions.ContourTypes))
{
}

// Compares addresses, so a copy of a column is not recognised. Header columns are not in the list
// and get the answer of the base class.
TExtendedContourType TTableConstructorReport::QuantityOf(const TColumn& Column) const
{
    for (const auto& [Listed, Quantity] : FContourTypeList)
        if (Listed == &Column)
            return Quantity;
    return TTableConstructor::QuantityOf(Column);
}

void TTableConstructorReport::SetTableCaption()
{
    TableManager().Caption = FOptions.Caption;
}

void TTableConstructorReport::AddLocalNumberColumn(const TElementColumnDataList& Rows)
{
    AddColumn(Rows.MakeLocalNumberColumn(TranslateText("Local number")));
}

void TTableConstructorReport::AddContourTypeColumns(const TElementColumnDataList& Rows, TNSPType Kind,
                                                    std::span<const int> ProbeRows)
{
    const bool AtStressPoints = Kind == nspStressPoint || Kind == nspStructureStressPoint;
    int Position = 0;
    for (const TResultColumn& Result : FResultColumns) {
        // The extra 1 keeps the percentage below 100, so that the final report of Construct still
        // goes out: four columns give 20, 40, 60 and 80.
        DoProgress(++Position, std::ssize(FResultColumns) + 1);
        TColumnDataAdaptor Adaptor = ValueAdaptor(Result);
        // Probing comes before AddColumn, so a quantity that fails leaves no trace in the table or
        // in FContourTypeList.
        if (!CanQuery(Adaptor.Values, ProbeRows))
            continue;
        if (AtStressPoints && IsPlasticPointContourType(Result.Quantity))
            Adaptor = AsPlasticStates(std::move(Adaptor.Values), Result.Quantity, Kind);

        TColumn& Column = AddColumn(Rows.MakeValueColumn(Result.Header, Result.Unit, std::move(Adaptor)));
        if (Kind == nspSoilElement || Kind == nspStructureElement)
            Column.ColumnFormatter = TDefaultColumnFormatter(); // every row is a group
        if (AtStressPoints && Result.Quantity == ctPlasticPointTypeText)
            AddPlasticPointFilter(Column);
        // The address is kept, so the column must stay where AddColumn put it.
        FContourTypeList.push_back({&Column, {Result.Quantity, Result.Parameter}});
    }
}
