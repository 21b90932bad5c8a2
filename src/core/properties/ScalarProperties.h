#pragma once

#include "core/Colours.h"
#include "core/properties/IntrinsicProperty.h"

// The base of properties that hold one value of type T. Subclasses constrain the value in Fit.
template <typename T> class TIPValueOf : public TSvkIntrinsicProperty
{
public:
    virtual T Value() const { return FValue; }
    virtual void SetValue(const T& Value)
    {
        SetInitialized();
        const T Fitting = Fit(Value);
        if (!IsSame(Fitting, this->Value()))
            ChangeValue([&] { return TextOf(Fitting); }, [&] { FValue = Fitting; });
    }

    bool HasSameValueAs(const TSvkIntrinsicProperty& Other) const override
    {
        const auto* Same = dynamic_cast<const TIPValueOf*>(&Other);
        return Same && IsSame(Same->Value(), Value());
    }
    bool SaveValue(TVarRec& Record) const override
    {
        Record = Value();
        return true;
    }
    bool LoadValue(const TVarRec& Record) override
    {
        const T* Loaded = std::get_if<T>(&Record);
        if (Loaded)
            SetValue(T(*Loaded));
        return Loaded != nullptr;
    }
    int CompareValue(const TVarRec& Record) const override
    {
        const T* Held = std::get_if<T>(&Record);
        return Held && !IsSame(*Held, Value());
    }

protected:
    // Returns the value to store, given one that may be outside the property's domain.
    virtual T Fit(const T& Value) const { return Value; }
    // For the name of the undo step.
    virtual QString TextOf(const T& Value) const = 0;

    void DoAssign(const TSvkObject& Source) override
    {
        TSvkIntrinsicProperty::DoAssign(Source);
        SetValue(dynamic_cast<const TIPValueOf&>(Source).Value());
    }

private:
    // NaN compares equal to everything.
    static bool IsSame(const T& A, const T& B)
    {
        if constexpr (std::is_floating_point_v<T>)
            return !(A < B) && !(B < A);
        else
            return A == B;
    }

    T FValue{};
};

// A Boolean. Either value can be disabled: setting it is then ignored, and the property reads as the other.
class TIPBoolean : public TIPValueOf<bool>
{
    SVK_CLASS(TIPBoolean, TSvkIntrinsicProperty, "Boolean")

public:
    bool Value() const override;
    bool TrueDisabled = false;
    bool FalseDisabled = false;

    bool AlternativesArePossible() const override { return !TrueDisabled && !FalseDisabled; }

protected:
    bool Fit(const bool& Value) const override;
    QString TextOf(const bool& Value) const override;
};

// Declares a TIPInteger with limits; both 0 means none.
class TIPIntegerDeclaration : public TSvkIntrinsicPropertyDeclaration
{
public:
    TIPIntegerDeclaration(const QString& Name, const QString& Caption, int Min, int Max,
                          TSvkIntrinsicPropertyConfig Configuration = {},
                          const TClassInfo* PropClass = nullptr);

    const int Min;
    const int Max;
};

// A 32-bit integer, clamped to the limits of its declaration.
class TIPInteger : public TIPValueOf<int>
{
    SVK_CLASS(TIPInteger, TSvkIntrinsicProperty, "Integer")

public:
    int MinValue() const;
    int MaxValue() const;

protected:
    int Fit(const int& Value) const override;
    QString TextOf(const int& Value) const override { return QString::number(Value); }
};

// A colour, stored as a TColor.
class TIPColor : public TIPInteger
{
    SVK_CLASS(TIPColor, TIPInteger, "Colour")

public:
    static int RGBToColor(int Red, int Green, int Blue) { return Blue << 16 | Green << 8 | Red; }
    static QColor ColorToRGB(int Color) { return ToQColor(Color); }

    void SetRGB(int Red, int Green, int Blue) { SetValue(RGBToColor(Red, Green, Blue)); }
    void SetRGB(const QColor& Color) { SetRGB(Color.red(), Color.green(), Color.blue()); }
    QColor GetRGB() const { return ColorToRGB(Value()); }
    int AsRGBCodedInteger() const { return int(GetRGB().rgb() & 0xFFFFFF); }
    int AsBGRCodedInteger() const { return Value() & 0xFFFFFF; }
};

// Declares a TIPDouble with limits; both 0, or Min above Max, means none.
class TIPDoubleDeclaration : public TSvkIntrinsicPropertyDeclaration
{
public:
    TIPDoubleDeclaration(const QString& Name, const QString& Caption, int NrAccurateDigits, double Min,
                         double Max, TSvkIntrinsicPropertyConfig Configuration = {},
                         const TClassInfo* PropClass = nullptr);

    const double Min;
    const double Max;
    const int NrAccurateDigits;
};

// A number, clamped to the limits of its declaration. NaN becomes the minimum if there are limits, and is
// ignored otherwise.
class TIPDouble : public TIPValueOf<double>
{
    SVK_CLASS(TIPDouble, TSvkIntrinsicProperty, "Number")

public:
    double MinValue() const;
    double MaxValue() const;
    int NrAccurateDigits() const;
    static double GetValueWithLimits(double Value, double Min, double Max);

protected:
    double Fit(const double& Value) const override
    {
        return GetValueWithLimits(Value, MinValue(), MaxValue());
    }
    QString TextOf(const double& Value) const override;
};

// A text without line breaks or other control characters. Loading a record of another type throws.
class TIPText : public TIPValueOf<QString>
{
    SVK_CLASS(TIPText, TSvkIntrinsicProperty, "Text")

public:
    bool IsEmpty() const override { return Value().isEmpty(); }
    bool LoadValue(const TVarRec& Record) override;
    int CompareValue(const TVarRec& Record) const override;
    static QString CleanText(const QString& Text);

protected:
    QString Fit(const QString& Value) const override { return CleanText(Value); }
    QString TextOf(const QString& Value) const override { return Value; }
};

// A text for long descriptions: editors give it more room.
class TIPLargeText : public TIPText
{
    SVK_CLASS(TIPLargeText, TIPText, "LargeText")
};

// The owner's name, as a property.
class TIPName : public TIPText
{
    SVK_CLASS(TIPName, TIPText)

public:
    QString Value() const override;
    void SetValue(const QString& Value) override;
    bool IsDerived() const override { return true; }
    bool RevertEnabled() const override { return false; }
};
