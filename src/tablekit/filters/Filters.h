#pragma once

#include "core/math/Box.h"
#include "storage/quantities/ContourTypes.h"

#include <QString>

#include <functional>
#include <memory>
#include <vector>

// Filters show and hide the rows of a table and the items of a plot. A filter is a predicate with its
// settings; TFilter pairs it with the function that applies it, and TFilterForm supplies the controls.

enum TFilterStartPos : std::uint8_t { fspNoStartQuestion, fspKeepOldResults, fspNewSelection };
enum TFilterEnableDisable : std::uint8_t { fedEnable, fedDisable, fedBoth };
enum TFilterCompareType : std::uint8_t { fctLess, fctEqual, fctLarger, fctUnEqual };
// Whether all nodes of an item must pass, or one.
enum TFilterWholeOne : std::uint8_t { fwoNoQuestion, fwoWhole, fwoOne };

class TBaseFilter
{
public:
    virtual ~TBaseFilter() = default;
};

// Compares a value with TestValue. NaN counts as less and as equal, and as neither larger nor unequal.
class TValueFilter : public TBaseFilter
{
public:
    TFilterStartPos StartPos = fspKeepOldResults;
    TFilterEnableDisable EnableDisable = fedDisable;
    TFilterCompareType CompareType = fctLess;
    TFilterWholeOne WholeorOne = fwoNoQuestion;
    double TestValue = 0;
    QString FilterTypeText, MinValueText, MaxValueText; // markup, for the dialog

    // Whether an item in this state is tested at all: enabling hides nothing, disabling shows nothing.
    bool Applies(bool IsVisible) const { return EnableDisable != (IsVisible ? fedEnable : fedDisable); }
    // Both return the item's new visibility.
    virtual bool FilterValue(double Value) const;
    bool FilterValues(double MinValue, double MaxValue) const;

private:
    bool Passes(double Value) const;
};

// Tests one coordinate. MinValueText holds the length unit.
class TCoordinatesFilter : public TValueFilter
{
public:
    TCoordinatesFilter(const TBox& ModelBounds, bool Is3D) : Modelbounds(ModelBounds), Is3D(Is3D) {}

    TBox Modelbounds;
    bool Is3D;
    TContourType UsedContourType = ctX;

    static double Coordinate(const TSvkPoint& Point, TContourType Axis);
    bool FilterCoordinate(const TSvkPoint& Point) const;
    bool FilterCoordinates(const TBox& Bounds) const;
};

// A filter and the function that applies it:
//
//   Filters.emplace_back(std::make_unique<TCoordinatesFilter>(Bounds, Is3D),
//                        [this](const TCoordinatesFilter& Filter) { FilterNodes(Filter); });
class TFilter
{
public:
    template <typename T>
    TFilter(std::unique_ptr<T> Filter, std::type_identity_t<std::function<void(const T&)>> FilterFunc)
        : FFilterFunc(FilterFunc ? std::bind_front(FilterFunc, std::cref(*Filter)) : std::function<void()>()),
          FFilter(std::move(Filter))
    {
    }

    TBaseFilter& Filter() const { return *FFilter; }
    void ExecuteFilter() const;

    // Optional: expensive set-up, such as finding extremes, that can wait until the filter is first shown.
    std::function<void()> OnPrepare;
    // Runs OnPrepare the first time.
    void Prepare();

private:
    std::function<void()> FFilterFunc;
    std::unique_ptr<TBaseFilter> FFilter;
};

using TFilterList = std::vector<TFilter>;
