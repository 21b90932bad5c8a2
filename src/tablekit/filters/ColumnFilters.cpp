/*
 * Implements the filters on table columns and the record by which a user's choice survives them.
 * Choice copies a filter's state out with the test value in default units, and Choose puts it back
 * in the column's display unit. Choices are stored as XML with English headers, so that they can
 * be read in another language. The enum filter adds a list of ticked values to this path and tests
 * rows by that list alone.
 */
#include "tablekit/filters/ColumnFilters.h"

#include "core/text/PlaceText.h"
#include "core/text/Translate.h"
#include "core/text/Xml.h"

void SaveHeadersToXML(QXmlStreamWriter& Writer, const QStringList& Headers)
{
    WriteXmlString(Writer, "Header", Headers[0]);
    QStringList English;
    for (const QString& Shown : Headers)
        English += SourceTexts(Shown);
    // Left out when the shown header is itself the only English text; HeadersFromXML then takes
    // Header for English.
    if (English != QStringList(Headers[0]))
        for (const QString& Text : std::as_const(English))
            WriteXmlString(Writer, "EnglishHeader", Text);
}

QStringList HeadersFromXML(const TXmlNode& Column)
{
    QStringList Headers;
    for (const TXmlNode& English : Column.FindNodes(u"EnglishHeader"))
        Headers += TranslateText(English.Text());
    if (Headers.isEmpty()) // stored in English
        Headers = {Column.String(u"Header"), TranslateText(Column.String(u"Header"))};
    // The first of equal texts stays, so at least one remains and LoadFromXML may take the first.
    Headers.removeDuplicates();
    return Headers;
}

void TColumnFilterChoice::SaveToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeStartElement("ColumnFilter");
    if (!Mesh.isEmpty())
        Writer.writeAttribute("mesh", Mesh);
    SaveHeadersToXML(Writer, QStringList(Header) + OtherHeaders);
    WriteXmlInteger(Writer, "SameHeaderBefore", SameHeaderBefore);
    WriteXmlInteger(Writer, "StartPos", Settings.StartPos);
    WriteXmlInteger(Writer, "EnableDisable", Settings.EnableDisable);
    WriteXmlInteger(Writer, "CompareType", Settings.CompareType);
    WriteXmlNumber(Writer, "TestValue", Settings.TestValue);
    for (const TValue& Value : Values) {
        Writer.writeStartElement(Value.IsTicked ? "Ticked" : "Unticked");
        if (!Value.Key.isEmpty())
            Writer.writeAttribute("key", XmlText(Value.Key));
        Writer.writeCharacters(XmlText(Value.Description));
        Writer.writeEndElement();
    }
    Writer.writeEndElement();
}

std::vector<TColumnFilterChoice> TColumnFilterChoice::LoadFromXML(const TXmlNode& Root)
{
    std::vector<TColumnFilterChoice> Result;
    for (const TXmlNode& Node : Root.FindNodes(u"ColumnFilter")) {
        QStringList Headers = HeadersFromXML(Node);
        // The first name becomes Header and the rest stay as alternatives, which SaveToXML writes
        // again.
        TColumnFilterChoice& Choice = Result.emplace_back(Headers.takeFirst());
        Choice.OtherHeaders = Headers;
        Choice.SameHeaderBefore = Node.Integer(u"SameHeaderBefore", 0, 0);
        TValueFilter& Settings = Choice.Settings;
        Settings.StartPos = Node.Ordinal(u"StartPos", Settings.StartPos);
        Settings.EnableDisable = Node.Ordinal(u"EnableDisable", Settings.EnableDisable);
        Settings.CompareType = Node.Ordinal(u"CompareType", Settings.CompareType);
        Settings.TestValue = Node.Number(u"TestValue", Settings.TestValue);
        for (const TXmlNode& Value : Node.Children())
            if (const bool IsTicked = Value.IsNamed(u"Ticked"); IsTicked || Value.IsNamed(u"Unticked"))
                Choice.Values.push_back({Value.Text(), Value.Attribute(u"key"), IsTicked});
        Choice.Mesh = Node.Attribute(u"mesh");
    }
    return Result;
}

TColumnFilterChoice TColumnFilter::Choice() const
{
    // *this is sliced to its TValueFilter part, so the result refers to neither the filter nor the
    // column.
    TColumnFilterChoice Result{FColumn.Header, *this, {}};
    Result.Settings.TestValue = FColumn.DisplayUnit.Inverse(TestValue);
    return Result;
}

void TColumnFilter::Choose(const TColumnFilterChoice& Choice)
{
    // Assigns the settings only, as the reference to the column cannot be rebound. TestValue
    // arrives in default units and is converted in place below, where 14 digits turn
    // 0.30000000000000004 back into 0.3.
    TValueFilter::operator=(Choice.Settings);
    // As it was typed: a conversion there and back may end beside it, and rows are compared exactly.
    TestValue = QString::number(FColumn.DisplayUnit(TestValue), 'g', 14).toDouble();
}

void TColumnFilter::ResetSettings(TFilterEnableDisable Action)
{
    StartPos = fspKeepOldResults;
    EnableDisable = Action;
    WholeorOne = fwoNoQuestion;
    FilterTypeText = FColumn.Header;
}

void TColumnFilter::Initialize(const TRowMap& RowMap, const TTableProgress& Progress)
{
    ResetSettings(fedDisable);
    const bool IsEmpty = RowMap.Count() == 0; // the extremes would be those of a hidden row
    // With -1 for a missing extreme, Range is 0 and the text reads 0 with the unit.
    const int Lowest = IsEmpty ? -1 : FColumn.GetIndexOfMinimum(RowMap, Progress),
              Highest = IsEmpty ? -1 : FColumn.GetIndexOfMaximum(RowMap, Progress);
    const double Range =
        Lowest < 0 || Highest < 0 ? 0 : FColumn.GetAsDouble(Highest) - FColumn.GetAsDouble(Lowest);
    const auto TextOf = [&](int Row) {
        return (Row < 0 ? "0" : ValueText(FColumn.GetAsDouble(Row), Range)) + " " + FColumn.DataUnit;
    };
    MinValueText = TextOf(Lowest);
    MaxValueText = TextOf(Highest);
}

QString TDoubleColumnFilter::ValueText(double Value, double Range) const
{
    return PlaceToMarkupText(Value, 10 * Range);
}

QString TIntegerColumnFilter::ValueText(double Value, double) const
{
    return TNumberWriter(dfDecimal, 0).Text(Value);
}

void TEnumColumnFilter::AddValue(int Value, const QString& Description, const QString& Key)
{
    // The size before push_back is the index of the new entry. A repeated value keeps its first
    // index, so the first entry's tick decides for the rows.
    FIndexOfValue.try_emplace(Value, FValues.size());
    FValues.push_back({Value, Description, Key});
}

bool TEnumColumnFilter::FilterValue(double Value) const
{
    // Written so that NaN fails as well; beyond the range of int the conversion below would have
    // no meaning. What remains is rounded, so 2.9999 is looked up as 3.
    if (!(std::abs(Value) < INT_MAX))
        return false;
    const auto Found = FIndexOfValue.find(int(std::lrint(Value)));
    return Found != FIndexOfValue.end() && FValues[Found->second].CheckValue;
}

void TEnumColumnFilter::Initialize(const TRowMap&, const TTableProgress&)
{
    // With fedBoth, Applies is true for visible and hidden rows alike, so a tick can show a row as
    // well as hide it.
    ResetSettings(fedBoth);
}

std::unique_ptr<TColumnFilter> TEnumColumnFilter::Clone() const
{
    auto Result = std::make_unique<TEnumColumnFilter>(Column());
    // Ticks are not copied: AddValue leaves the new entries ticked, and it rebuilds the index.
    for (const TEnumColumnFilterValue& Value : FValues)
        Result->AddValue(Value.FilterValue, Value.Description, Value.Key);
    return Result;
}

TColumnFilterChoice TEnumColumnFilter::Choice() const
{
    TColumnFilterChoice Result = TColumnFilter::Choice();
    for (const TEnumColumnFilterValue& Value : FValues)
        Result.Values.push_back({Value.Description, Value.Key, Value.CheckValue});
    return Result;
}

void TEnumColumnFilter::Choose(const TColumnFilterChoice& Choice)
{
    using TValue = TColumnFilterChoice::TValue;
    TColumnFilter::Choose(Choice);
    // The materials of older projects have other keys at each opening.
    const bool HasSameKeys = std::ranges::any_of(FValues, [&](const TEnumColumnFilterValue& Value) {
        return !Value.Key.isEmpty() && std::ranges::count(Choice.Values, Value.Key, &TValue::Key) > 0;
    });
    // A value loses its tick only if an unticked one matches it. Say Clay was unticked under key
    // a1 and has key b7 here: if no key is shared, the descriptions match and Clay is unticked; if
    // some other value shares its key, keys are trusted, a1 differs from b7, and Clay stays
    // ticked. A pair in which either key is empty goes by description.
    for (TEnumColumnFilterValue& Value : FValues)
        Value.CheckValue = std::ranges::none_of(Choice.Values, [&](const TValue& Other) {
            const bool HaveKeys = !Value.Key.isEmpty() && !Other.Key.isEmpty();
            return !Other.IsTicked && (HasSameKeys && HaveKeys ? Other.Key == Value.Key
                                                               : Other.Description == Value.Description);
        });
}

std::unique_ptr<TColumnFilter> MakeColumnFilter(const TColumn& Column)
{
    // A copy, so that ticks and settings chosen on it leave the column's own filter as it is.
    if (Column.Filter)
        return Column.Filter->Clone();
    if (Column.SearchData.SearchDataType == sdtString)
        return nullptr;
    return std::make_unique<TDoubleColumnFilter>(Column);
}
