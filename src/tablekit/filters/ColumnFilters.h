#pragma once

#include "tablekit/columns/Column.h"
#include "tablekit/filters/Filters.h"

#include <unordered_map>

class QXmlStreamWriter;
class TXmlNode;

// Headers in a file, each as it was shown and in English: a header that was stored in another language may
// have several translations.
void SaveHeadersToXML(QXmlStreamWriter& Writer, const QStringList& Headers);
QStringList HeadersFromXML(const TXmlNode& Column);

// What the user chose in a column filter, for a column with the same header. It outlives both.
struct TColumnFilterChoice
{
    struct TValue
    {
        QString Description;
        QString Key{}; // as in TEnumColumnFilterValue
        bool IsTicked = false;
    };

    QString Header;
    TValueFilter Settings;      // in default units
    std::vector<TValue> Values; // of a filter that lists them
    int SameHeaderBefore = 0;   // columns: the power of a heat pipe, and the same per length
    QStringList OtherHeaders{}; // other translations of a stored one
    // The mesh in which the numbers of nodes or elements mean what the user chose; empty for other values.
    QString Mesh{};

    // An element "ColumnFilter" of a stored table.
    void SaveToXML(QXmlStreamWriter& Writer) const;
    // All of them below Root.
    static std::vector<TColumnFilterChoice> LoadFromXML(const TXmlNode& Root);
};

// A filter on the values of one column, which must outlive it. TTableManager::ApplyColumnFilter applies it.
class TColumnFilter : public TValueFilter
{
public:
    explicit TColumnFilter(const TColumn& Column) : FColumn(Column) { FilterTypeText = Column.Header; }

    const TColumn& Column() const { return FColumn; }
    // Resets the settings and finds the extremes among the rows of RowMap.
    virtual void Initialize(const TRowMap& RowMap, const TTableProgress& Progress = {});
    // A filter of the same kind on the same column, with default settings.
    virtual std::unique_ptr<TColumnFilter> Clone() const = 0;
    virtual TColumnFilterChoice Choice() const;
    virtual void Choose(const TColumnFilterChoice& Choice);

protected:
    void ResetSettings(TFilterEnableDisable Action);

private:
    // Range: from the smallest to the largest value of the column.
    virtual QString ValueText(double Value, double Range) const = 0;

    const TColumn& FColumn;
};

class TDoubleColumnFilter : public TColumnFilter
{
public:
    using TColumnFilter::TColumnFilter;
    std::unique_ptr<TColumnFilter> Clone() const override
    {
        return std::make_unique<TDoubleColumnFilter>(Column());
    }

private:
    QString ValueText(double Value, double Range) const override;
};

class TIntegerColumnFilter : public TColumnFilter
{
public:
    using TColumnFilter::TColumnFilter;
    std::unique_ptr<TColumnFilter> Clone() const override
    {
        return std::make_unique<TIntegerColumnFilter>(Column());
    }

private:
    QString ValueText(double Value, double Range) const override;
};

struct TEnumColumnFilterValue
{
    int FilterValue = 0;
    QString Description;
    QString Key; // identifies it in every language and step; empty when the description does
    bool CheckValue = true;
};

// Passes the rows whose value is in its list and ticked.
class TEnumColumnFilter : public TIntegerColumnFilter
{
public:
    using TIntegerColumnFilter::TIntegerColumnFilter;

    void AddValue(int Value, const QString& Description, const QString& Key = {});
    const std::vector<TEnumColumnFilterValue>& Values() const { return FValues; }
    void SetChecked(int Index, bool Checked) { FValues.at(Index).CheckValue = Checked; }

    bool FilterValue(double Value) const override;
    // Finds no extremes: its frame shows none.
    void Initialize(const TRowMap& RowMap, const TTableProgress& Progress = {}) override;
    std::unique_ptr<TColumnFilter> Clone() const override;
    TColumnFilterChoice Choice() const override;
    // Values that the choice does not know stay ticked.
    void Choose(const TColumnFilterChoice& Choice) override;

private:
    std::vector<TEnumColumnFilterValue> FValues;
    std::unordered_map<int, std::size_t> FIndexOfValue;
};

// A fresh filter for the dialog: a clone of the column's own, else one on its numbers. Null for a text column
// without a filter of its own.
std::unique_ptr<TColumnFilter> MakeColumnFilter(const TColumn& Column);
