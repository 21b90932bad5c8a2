#pragma once

#include "tablekit/filters/Filters.h"

#include <QWidget>

class QCheckBox;
class QComboBox;
class QFormLayout;
class QListWidget;
class TRadioGroup;
class TSvkLabel;
class TSvkValueEdit;

// The controls for the settings of one filter: a page of TFilterForm.
class TFilterBaseFrame : public QWidget
{
public:
    // Markup.
    const QString& Caption() const { return FCaption; }
    // Where the user starts.
    void FocusMainControl() { FMainControl->setFocus(Qt::TabFocusReason); }
    // The filter is of the kind that the frame was created for.
    virtual void FillFrame(const TBaseFilter& Filter) = 0;
    // False, after a message, when a field holds no number.
    [[nodiscard]] virtual bool ReadFrame(TBaseFilter& Filter) = 0;

protected:
    explicit TFilterBaseFrame(QString Caption) : FCaption(std::move(Caption)) {}

    QWidget* FMainControl = this;

private:
    QString FCaption;
};

// Throws ESvkException for a kind of filter that has no frame.
std::unique_ptr<TFilterBaseFrame> CreateFilterFrame(const TBaseFilter& Filter);

class TFilterValueFrame : public TFilterBaseFrame
{
public:
    explicit TFilterValueFrame(QString Caption);
    void FillFrame(const TBaseFilter& Filter) override;
    bool ReadFrame(TBaseFilter& Filter) override;

protected:
    QFormLayout* FData;
    TSvkLabel *FFilterType, *FMinValue, *FMaxValue;
    TSvkValueEdit* FCompareValue;

private:
    QComboBox* FCompare;
    QCheckBox* FWholeItem;
    TRadioGroup *FStartFrom, *FDirection;
};

class TFilterColumnFrame : public TFilterValueFrame
{
public:
    using TFilterValueFrame::TFilterValueFrame;
    void FillFrame(const TBaseFilter& Filter) override;
};

class TFilterCoordinatesFrame : public TFilterValueFrame
{
public:
    TFilterCoordinatesFrame();
    void FillFrame(const TBaseFilter& Filter) override;
    bool ReadFrame(TBaseFilter& Filter) override;

private:
    TContourType Axis() const;
    void ShowAxisRange();

    QComboBox* FCoordinates;
    TBox FModelbounds;
    QString FUnitText;
};

class TFilterEnumFrame : public TFilterBaseFrame
{
public:
    explicit TFilterEnumFrame(QString Caption);
    void FillFrame(const TBaseFilter& Filter) override;
    bool ReadFrame(TBaseFilter& Filter) override;

private:
    TRadioGroup *FStartFrom, *FDirection;
    QListWidget* FOptions;
};
