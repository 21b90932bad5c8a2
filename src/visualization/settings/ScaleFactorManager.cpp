/*
 * Keeps, for each scale group, the factors that turn values into drawn lengths, and converts in
 * both directions. Values come in display units, are divided by the unit factor, go through a
 * logarithm if the scaling type asks for it and are then multiplied by the factor in effect.
 * Manual factors are stored under the group's current entry, so the entry has to be set before a
 * factor is stored or read. Automatic factors derive from the mesh diagonal and a range, and a new
 * diagonal discards the whole state. Type, manual factors and base can be written to XML and read
 * back.
 */
#include "visualization/settings/ScaleFactorManager.h"

#include "catalogue/ReportInformation.h"
#include "core/text/Xml.h"

#include <algorithm>
#include <cmath>

double RoundToNice(double Value)
{
    if (!std::isfinite(Value) || std::abs(Value) < 1e-30)
        return 1;
    const double Log = std::log10(std::abs(Value));
    // trunc rounds towards zero, so logarithms below 1 are shifted by one to keep the fraction
    // positive. For 0.03 the logarithm is -1.523: exponent -2, fraction 0.477, and the result is
    // 0.02.
    const double Exponent = Log >= 1 ? std::trunc(Log) : -std::trunc(1 - Log);
    const double Fraction = Log >= 1 ? Log - Exponent : 1 + (Log - std::trunc(Log));
    // The nearest candidate is sought on the logarithmic scale: 300 has the fraction 0.477, which
    // is 0.176 from that of 2 and 0.222 from that of 5, so it gives 200.
    const double Mantissa = std::ranges::min(
        {1.0, 2.0, 5.0}, {}, [&](double Candidate) { return std::abs(std::log10(Candidate) - Fraction); });
    return std::pow(10.0, Exponent) * Mantissa;
}

TScaleFactorManager::TScaleFactorManager(double MeshDiagonal)
{
    // The diagonal still is -1 here, which equals no accepted value, so the setup also runs for a
    // diagonal of 1.
    SetMeshDiagonal(MeshDiagonal);
}

void TScaleFactorManager::Reset()
{
    FMeshDiagonal = 1;
    FGroups.fill({});
}

void TScaleFactorManager::SetMeshDiagonal(double MeshDiagonal)
{
    if (!std::isfinite(MeshDiagonal) || !(MeshDiagonal > 0))
        MeshDiagonal = 1;
    if (MeshDiagonal == FMeshDiagonal)
        return;
    // Reset puts the diagonal back to 1, so the new one is stored after it, and the interface
    // offset is computed last because it needs the new one.
    Reset();
    FMeshDiagonal = MeshDiagonal;
    SetAutoScaleFactor(sgConnectivityPlot, 0);
}

void TScaleFactorManager::SetEntry(const TReportInformation& Entry)
{
    TGroupScale& Scale = Of(Entry.ScaleGroup);
    Scale.Entry = Entry.ID;
    // The scaling type is shared by the group, and the new entry may have a unit for which true
    // scale makes no sense. Manual factors of other entries stay.
    if (Scale.ScalingType == stTrueScaling && !IsTrueScalingPossible(Entry))
        Scale.ScalingType = stAutoScaling;
}

void TScaleFactorManager::ForgetManualFactors(TScaleGroup Group)
{
    Of(Group).ManualScaleFactors.clear();
    Of(Group).LogManualScaleFactors.clear();
}

// ---- Factors ----

double TScaleFactorManager::GetScaleFactor(TScaleGroup Group) const
{
    return GetScaleFactorOfType(Group, GetScalingType(Group));
}

double TScaleFactorManager::GetScaleFactorOfType(TScaleGroup Group, TScalingType ScalingType) const
{
    const TGroupScale& Scale = Of(Group);
    const auto Manual = [&](const std::map<int, double>& Factors, double Automatic) {
        const auto Found = Factors.find(Scale.Entry);
        return Found == Factors.end() ? Automatic : Found->second;
    };
    switch (ScalingType) {
    case stAutoScaling:
        return Scale.AutoScaleFactor;
    case stManualScaling:
        return Manual(Scale.ManualScaleFactors, Scale.AutoScaleFactor);
    case stLogAutoScaling:
        return Scale.LogAutoScaleFactor;
    case stLogManualScaling:
        return Manual(Scale.LogManualScaleFactors, Scale.LogAutoScaleFactor);
    case stTrueScaling:
        break;
    }
    return 1;
}

void TScaleFactorManager::SetScaleFactorOfType(TScaleGroup Group, TScalingType ScalingType, double Value)
{
    TGroupScale& Scale = Of(Group);
    switch (ScalingType) {
    case stAutoScaling:
        Scale.AutoScaleFactor = Value;
        break;
    case stManualScaling:
        Scale.ManualScaleFactors[Scale.Entry] = Value;
        break;
    case stLogAutoScaling:
        Scale.LogAutoScaleFactor = Value;
        break;
    case stLogManualScaling:
        Scale.LogManualScaleFactors[Scale.Entry] = Value;
        break;
    case stTrueScaling:
        break;
    }
}

double TScaleFactorManager::AutoFactor(double Range) const
{
    // With a diagonal of 100 and a range of 0.05 this rounds 60 to 50, so the range is drawn 2.5
    // long.
    return std::abs(Range) <= 1e-50 ? 1 : RoundToNice(0.03 * FMeshDiagonal / Range);
}

void TScaleFactorManager::SetAutoScaleFactor(TScaleGroup Group, double Range)
{
    TGroupScale& Scale = Of(Group);
    if (Group == sgConnectivityPlot)
        Scale.AutoScaleFactor = Scale.LogAutoScaleFactor = InterfaceOffset();
    else {
        Range /= Scale.UnitFactor;
        Scale.AutoScaleFactor = AutoFactor(Range);
        // Adding 1 matches log1p in ScaleValue and keeps a range of 0 at 0, for which AutoFactor
        // returns 1.
        Scale.LogAutoScaleFactor = AutoFactor(std::log10(std::abs(Range) + 1));
    }
}

double TScaleFactorManager::GetMaximumManualScaleFactor(TScaleGroup Group) const
{
    // The limit is a hundred times the automatic factor, but at least 1: an automatic factor of
    // 0.005 gives 1, not 0.5.
    const double Factor = Of(Group).AutoScaleFactor;
    return std::max(1.0, 100 * (Group == sgConnectivityPlot && Factor == 0 ? InterfaceOffset() : Factor));
}

void TScaleFactorManager::SetScalePower(TScaleGroup Group, double Value)
{
    // ScaleValue divides by the logarithm of the base, which is 0 for a base of 1.
    if (std::isfinite(Value) && Value > 0 && Value != 1)
        Of(Group).ScalePower = Value;
}

// ---- From values to lengths and back ----

void TScaleFactorManager::SetUnitFactor(TScaleGroup Group, double Value)
{
    // The offset of interfaces is a direction, without a unit.
    if (Group != sgConnectivityPlot && std::isfinite(Value) && Value > 0)
        Of(Group).UnitFactor = Value;
}

double TScaleFactorManager::ScaleValue(TScaleGroup Group, double Value) const
{
    Value /= UnitFactor(Group);
    // log1p is 0 at 0 and copysign keeps the sign: with base 10, 99 becomes 2 and -99 becomes -2
    // before the factor is applied.
    if (Of(Group).IsLogarithmic())
        Value = std::copysign(std::log1p(std::abs(Value)), Value) / std::log(GetScalePower(Group));
    return Value * GetScaleFactor(Group);
}

TSvkPoint TScaleFactorManager::ScaleVector(TScaleGroup Group, const TSvkPoint& Vector) const
{
    // Logarithmic scaling acts on the length and keeps the direction; scaling the components one
    // by one would turn the arrow.
    return Of(Group).IsLogarithmic() ? ScaleValue(Group, Vector.GetLength()) * Vector.Normalized()
                                     : GetScaleFactor(Group) / UnitFactor(Group) * Vector;
}

double TScaleFactorManager::InvertScaleValue(TScaleGroup Group, double Length) const
{
    const double Value = Length / GetScaleFactor(Group);
    if (!Of(Group).IsLogarithmic())
        return Value * UnitFactor(Group);
    // Undoes ScaleValue in reverse order: with both factors 1 and base 10, a length of 2 leads
    // back to 99.
    const double Log = Value * std::log(GetScalePower(Group));
    return std::copysign(std::expm1(std::abs(Log)), Log) * UnitFactor(Group);
}

bool TScaleFactorManager::IsTrueScalingPossible(const TReportInformation& DisplayType)
{
    if (DisplayType.OutputType != otImage || DisplayType.PrimaryContourType() == ctCUx)
        return false;
    const auto IsLengthOrNumber = [](TContourType Quantity) {
        const TUnitType Unit = ContourTypeUnitType(Quantity);
        return Unit == utUndefined || Unit == utNone || Unit == utDistance || Unit == utDeformation;
    };
    return DisplayType.HasVector ? std::ranges::all_of(DisplayType.VectorContour(), IsLengthOrNumber)
                                 : std::ranges::all_of(DisplayType.ScalarContours(), IsLengthOrNumber);
}

// ---- XML ----

namespace {

// Other programs take a missing factor for 0, and each stored one for typed by the user. This attribute marks
// those that only followed the automatic factor.
constexpr char AutomaticAttribute[] = "automatic";
constexpr char EntryAttribute[] = "entry"; // only this program knows it

void SaveFactor(QXmlStreamWriter& Writer, const QString& Name, double Factor, bool IsInEffectOrTyped)
{
    Writer.writeStartElement(Name);
    if (!IsInEffectOrTyped)
        Writer.writeAttribute(AutomaticAttribute, "1");
    Writer.writeCharacters(XmlNumber(Factor));
    Writer.writeEndElement();
}

} // namespace

void TScaleFactorManager::SaveToXML(QXmlStreamWriter& Writer) const
{
    Writer.writeStartElement("Scaling");
    for (int Ordinal = 0; Ordinal < ScaleGroupCount; ++Ordinal) {
        const auto Group = static_cast<TScaleGroup>(Ordinal);
        Writer.writeStartElement(IdentifierOf(Group));
        const TGroupScale& Scale = Of(Group);
        if (Scale.Entry != 0)
            Writer.writeAttribute(EntryAttribute, QString::number(Scale.Entry));
        WriteXmlInteger(Writer, "Type", GetScalingType(Group));
        // A manual factor that is in effect without having been typed is written unmarked, so
        // loading stores it as typed for the entry.
        SaveFactor(Writer, "ManualScaleFactor", GetScaleFactorOfType(Group, stManualScaling),
                   Scale.ManualScaleFactors.contains(Scale.Entry) || Scale.ScalingType == stManualScaling);
        SaveFactor(Writer, "LogManualScaleFactor", GetScaleFactorOfType(Group, stLogManualScaling),
                   Scale.LogManualScaleFactors.contains(Scale.Entry) ||
                       Scale.ScalingType == stLogManualScaling);
        WriteXmlNumber(Writer, "ScalePower", GetScalePower(Group));
        Writer.writeEndElement();
    }
    Writer.writeEndElement();
}

void TScaleFactorManager::LoadFromXML(const TXmlNode& Root)
{
    const TXmlNode Scaling = Root.FindNode(u"Scaling");
    if (!Scaling)
        return;
    for (int Ordinal = 0; Ordinal < ScaleGroupCount; ++Ordinal) {
        const auto Group = static_cast<TScaleGroup>(Ordinal);
        // A group that the file doesn't list becomes automatic.
        SetScalingType(Group, stAutoScaling);
        if (const TXmlNode Node = Scaling.FindNode(IdentifierOf(Group)))
            LoadGroup(Group, Node);
    }
}

void TScaleFactorManager::LoadGroup(TScaleGroup Group, const TXmlNode& Node)
{
    const auto ReadFactor = [&](TScalingType Type, const TXmlNode& Stored) {
        const double Factor = CheckedNumber(Stored.Text(), -1, 0);
        if (Factor >= 0 && !Stored.HasAttribute(QString(AutomaticAttribute)))
            SetScaleFactorOfType(Group, Type, Factor);
    };
    // Comes first because ReadFactor stores the factors under the current entry.
    Of(Group).Entry = CheckedInteger(Node.Attribute(QString(EntryAttribute)), EntryOf(Group), 0, INT_MAX);
    // Older files list only the groups on manual or true scale, with the factor as the element's own text.
    SetScalingType(Group, Node.HasAttribute(u"Manual") ? stManualScaling : stTrueScaling);
    ReadFactor(stManualScaling, Node);

    // A stored type overrules the one that was derived from the attribute above.
    if (Node.FindNode(u"Type"))
        SetScalingType(Group, Node.Ordinal(u"Type", stAutoScaling));
    ReadFactor(stManualScaling, Node.FindNode(u"ManualScaleFactor"));
    ReadFactor(stLogManualScaling, Node.FindNode(u"LogManualScaleFactor"));
    SetScalePower(Group, Node.Number(u"ScalePower", GetScalePower(Group)));
}
