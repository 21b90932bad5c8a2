/*
 * Turns step numbers into places that survive a new calculation, and back. ByPosition finds phase
 * and position, and the constructors add the time. Find reverses this with the first that applies:
 * the plain number, the last step, the time, the position. The XML methods store the same fields,
 * and a place without a phase falls back on the stored step number.
 */
#include "model/phases/PlaceOfStep.h"

#include "core/text/NumberText.h"
#include "core/text/Xml.h"
#include "model/phases/PhaseData.h"
#include "model/phases/PhaseTimes.h"

#include <QXmlStreamWriter>

// In a phase with steps 11 to 15, step 13 gets position 2, and step 15 gets position 4 and IsLast.
// Step 20 is not in it, so Phase stays -1 and Position stays 20, which Find returns as a number.
TPlaceOfStep TPlaceOfStep::ByPosition(const TPhaseDataList& Phases, const TStep& Step)
{
    TPlaceOfStep Place;
    Place.Position = Step.Step;
    const TPhaseData* Data = Step.Phase < 0 ? nullptr : Phases.GetPhase(Step.Phase);
    if (Data && Step.Step < 0) {
        Place.Phase = Step.Phase;
    } else if (Data && Data->NrSteps() > 0 && Data->FirstStep <= Step.Step && Step.Step <= Data->LastStep) {
        Place.Phase = Step.Phase;
        Place.Position = Step.Step - Data->FirstStep;
        Place.IsLast = Step.Step == Data->LastStep;
    }
    return Place;
}

TPlaceOfStep::TPlaceOfStep(const TPhaseDataList& Phases, const TStep& Step)
    : TPlaceOfStep(ByPosition(Phases, Step))
{
    // Find does not use the time of a last step, so no step file is read for one.
    if (Phase < 0 || Position < 0 || IsLast || !Phases.Times)
        return;
    // The comparison also fails for NaN, which leaves Time at 0 and the position to decide.
    if (const double End = Phases.Times->EndOf(Phases, *Phases.GetPhase(Phase), Step.Step); End > 0)
        Time = End;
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
    if (!Data || Data->NrSteps() == 0)
        return -1;
    if (IsLast)
        return Data->LastStep;
    // The old position serves as the first guess. A -1 from Nearest is final, as the phase is now
    // shorter; without a value the position decides.
    if (Time > 0 && Phases.Times)
        if (const auto Step = Phases.Times->Nearest(Phases, *Data, Time, Data->FirstStep + Position))
            return *Step;
    return 0 <= Position && Position < Data->NrSteps() ? Data->FirstStep + Position : -1;
}

bool TPlaceOfStep::IsAt(const TStep& Step, const TPhaseDataList& Phases) const
{
    // Find returns -1 for a step that is gone as well as for a preview. Without this test a lost
    // step would match the preview of its phase.
    const bool IsSameKind = (Position < 0) == (Step.Step < 0);
    return IsSameKind && (Phase < 0 || Phase == Step.Phase) && Find(Phases) == Step.Step;
}

void TPlaceOfStep::SaveToXML(QXmlStreamWriter& Writer) const
{
    if (Phase < 0)
        return;
    Writer.writeAttribute("ofphase", QString::number(Phase));
    Writer.writeAttribute("position", QString::number(Position));
    if (Time > 0)
        Writer.writeAttribute("time", XmlNumber(Time));
    if (IsLast)
        Writer.writeAttribute("last", "1");
}

TPlaceOfStep TPlaceOfStep::FromXML(const std::function<QString(QStringView Name)>& Attribute, int StoredStep)
{
    TPlaceOfStep Place;
    Place.Phase = CheckedInteger(Attribute(u"ofphase"), -1, 0, INT_MAX);
    Place.Position = Place.Phase < 0 ? StoredStep : CheckedInteger(Attribute(u"position"), -1, 0, INT_MAX);
    Place.Time = CheckedNumber(Attribute(u"time"), 0, 0);
    Place.IsLast = Place.Phase >= 0 && Attribute(u"last") == u"1";
    return Place;
}

TPlaceOfStep TPlaceOfStep::FromXML(const TXmlNode& Element, int StoredStep, const TPhaseDataList& Phases)
{
    const TPlaceOfStep Place = FromXML([&](QStringView Name) { return Element.Attribute(Name); }, StoredStep);
    // Without a stored phase the number is looked up among the present phases, which also adds
    // position and time.
    return Place.Phase < 0 ? TPlaceOfStep(Phases, StoredStep) : Place;
}
