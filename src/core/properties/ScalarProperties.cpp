#include "core/properties/ScalarProperties.h"

#include "core/objects/CoreErrors.h"
#include "core/objects/ObservableObject.h"
#include "core/text/Blanks.h"
#include "core/text/LocalNumber.h"
#include "core/text/NumberText.h"

bool TIPBoolean::Value() const
{
    return !TrueDisabled && (FalseDisabled || TIPValueOf::Value());
}

bool TIPBoolean::Fit(const bool& Value) const
{
    return (Value ? TrueDisabled : FalseDisabled) ? this->Value() : Value;
}

QString TIPBoolean::TextOf(const bool& Value) const
{
    return Value ? QStringLiteral("True") : QStringLiteral("False");
}

TIPIntegerDeclaration::TIPIntegerDeclaration(const QString& Name, const QString& Caption, int Min, int Max,
                                             TSvkIntrinsicPropertyConfig Configuration,
                                             const TClassInfo* PropClass)
    : TSvkIntrinsicPropertyDeclaration(Name, PropClass ? *PropClass : TIPInteger::StaticClass(),
                                       Configuration, Caption),
      Min(Min), Max(Max)
{
}

int TIPInteger::MinValue() const
{
    const auto* Limits = dynamic_cast<const TIPIntegerDeclaration*>(Declaration());
    return Limits ? Limits->Min : 0;
}

int TIPInteger::MaxValue() const
{
    const auto* Limits = dynamic_cast<const TIPIntegerDeclaration*>(Declaration());
    return Limits ? Limits->Max : 0;
}

int TIPInteger::Fit(const int& Value) const
{
    const int Min = MinValue();
    const int Max = MaxValue();
    if (Min == 0 && Max == 0)
        return Value;
    return Value < Min ? Min : std::min(Value, Max);
}

TIPDoubleDeclaration::TIPDoubleDeclaration(const QString& Name, const QString& Caption, int NrAccurateDigits,
                                           double Min, double Max, TSvkIntrinsicPropertyConfig Configuration,
                                           const TClassInfo* PropClass)
    : TSvkIntrinsicPropertyDeclaration(Name, PropClass ? *PropClass : TIPDouble::StaticClass(), Configuration,
                                       Caption),
      Min(Min), Max(Max), NrAccurateDigits(NrAccurateDigits)
{
}

double TIPDouble::MinValue() const
{
    const auto* Limits = dynamic_cast<const TIPDoubleDeclaration*>(Declaration());
    return Limits ? Limits->Min : 0;
}

double TIPDouble::MaxValue() const
{
    const auto* Limits = dynamic_cast<const TIPDoubleDeclaration*>(Declaration());
    return Limits ? Limits->Max : 0;
}

int TIPDouble::NrAccurateDigits() const
{
    const auto* Digits = dynamic_cast<const TIPDoubleDeclaration*>(Declaration());
    return Digits ? Digits->NrAccurateDigits : 4;
}

double TIPDouble::GetValueWithLimits(double Value, double Min, double Max)
{
    if ((Min == 0 && Max == 0) || Min > Max)
        return Value;
    return Value >= Min ? std::min(Value, Max) : Min;
}

QString TIPDouble::TextOf(const double& Value) const
{
    return FormatGeneral(Value);
}

namespace {
const QString& TextIn(const TVarRec& Record)
{
    if (const QString* Text = std::get_if<QString>(&Record))
        return *Text;
    throw EObjectModel("Could not retrieve String from TVarRec");
}
} // namespace

bool TIPText::LoadValue(const TVarRec& Record)
{
    return TIPValueOf::LoadValue(TextIn(Record));
}

int TIPText::CompareValue(const TVarRec& Record) const
{
    return TIPValueOf::CompareValue(TextIn(Record));
}

QString TIPText::CleanText(const QString& Text)
{
    QString Result = WithoutOuterBlanks(Text).toString().replace("\r\n", " ");
    for (QChar& C : Result)
        if (C < u' ')
            C = u' ';
    return Result;
}

QString TIPName::Value() const
{
    return Owner() ? Owner()->Name() : QString();
}

void TIPName::SetValue(const QString& Value)
{
    SetInitialized();
    if (Owner())
        Owner()->SetName(Value);
}
