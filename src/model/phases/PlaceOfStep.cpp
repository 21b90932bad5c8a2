#include "model/phases/PlaceOfStep.h"

#include "core/text/NumberText.h"
#include "core/text/Xml.h"
#include "model/phases/PhaseData.h"

#include <QXmlStreamWriter>

TPlaceOfStep::TPlaceOfStep(const TPhaseDataList& Phases, const TStep& Step) : Position(Step.Step)
{
    const TPhaseData* Data = Step.Phase < 0 ? nullptr : Phases.GetPhase(Step.Phase);
    if (Data && Step.Step < 0) {
        Phase = Step.Phase;
    } else if (Data && Data->NrSteps() > 0 && Data->FirstStep <= Step.Step && Step.Step <= Data->LastStep) {
        Phase = Step.Phase;
        Position = Step.Step - Data->FirstStep;
        IsLast = Step.Step == Data->LastStep;
    }
}

TPlaceOfStep::TPlaceOfStep(const TPhaseDataList& Phases, int Step)
    : TPlaceOfStep(Phases, TStep{Step, Step < 0 ? -1 : Phases.DeterminePhaseIDOfStep(Step)})
{
}

TPlaceOfStep TPlaceOfStep::OfPhase(int ID)
{
    TPlaceOfStep Place;
    Place.Phase = ID;
    return Place;
}

int TPlaceOfStep::Find(const TPhaseDataList& Phases) const
{
    if (Phase < 0)
        return Position;
    const TPhaseData* Data = Phases.GetPhase(Phase);
    if (!Data || Position < 0 || Position >= Data->NrSteps())
        return Data && IsLast && Data->NrSteps() > 0 ? Data->LastStep : -1;
    return IsLast ? Data->LastStep : Data->FirstStep + Position;
}

bool TPlaceOfStep::IsAt(const TStep& Step, const TPhaseDataList& Phases) const
{
    const bool IsSameKind = (Position < 0) == (Step.Step < 0);
    return IsSameKind && (Phase < 0 || Phase == Step.Phase) && Find(Phases) == Step.Step;
}

void TPlaceOfStep::SaveToXML(QXmlStreamWriter& Writer) const
{
    if (Phase < 0)
        return;
    Writer.writeAttribute("ofphase", QString::number(Phase));
    Writer.writeAttribute("position", QString::number(Position));
    if (IsLast)
        Writer.writeAttribute("last", "1");
}

TPlaceOfStep TPlaceOfStep::FromXML(const std::function<QString(QStringView Name)>& Attribute, int StoredStep)
{
    TPlaceOfStep Place;
    Place.Phase = CheckedInteger(Attribute(u"ofphase"), -1, 0, INT_MAX);
    Place.Position = Place.Phase < 0 ? StoredStep : CheckedInteger(Attribute(u"position"), -1, 0, INT_MAX);
    Place.IsLast = Place.Phase >= 0 && Attribute(u"last") == u"1";
    return Place;
}

TPlaceOfStep TPlaceOfStep::FromXML(const TXmlNode& Element, int StoredStep, const TPhaseDataList& Phases)
{
    const TPlaceOfStep Place = FromXML([&](QStringView Name) { return Element.Attribute(Name); }, StoredStep);
    return Place.Phase < 0 ? TPlaceOfStep(Phases, StoredStep) : Place;
}
