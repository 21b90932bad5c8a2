#pragma once

#include <QString>

#include <functional>

class QXmlStreamWriter;
class TPhaseDataList;
class TXmlNode;
struct TStep;

// A step as its phase and the time that this had taken by then, since a phase that is calculated again may
// need more steps, and all later ones have other numbers then. Where there is no time, its position in the
// phase counts. The last step of a phase stays the last. Whatever keeps a step for longer than it is loaded
// keeps this.
struct TPlaceOfStep
{
    int Phase = -1;    // ID; -1: unknown, as in older files, and Position is the number of the step
    int Position = -1; // from the first step of the phase; -1: its preview
    double Time = 0;   // at its end, as TPhaseTimes has it; 0: none, or unknown
    bool IsLast = false;

    TPlaceOfStep() = default;
    TPlaceOfStep(const TPhaseDataList& Phases, const TStep& Step);
    TPlaceOfStep(const TPhaseDataList& Phases, int Step);
    // Without its time, which takes a step file, and that may be of another calculation by now.
    static TPlaceOfStep ByPosition(const TPhaseDataList& Phases, const TStep& Step);
    static TPlaceOfStep OfPhase(int ID); // for what belongs to all of its steps
    // The present number of the step; -1 if the phase or the step is gone, and for previews.
    int Find(const TPhaseDataList& Phases) const;
    bool IsAt(const TStep& Step, const TPhaseDataList& Phases) const;

    // Appends attributes to the element that was just opened.
    void SaveToXML(QXmlStreamWriter& Writer) const;
    // From the element's attributes. One without them holds only the number, StoredStep.
    static TPlaceOfStep FromXML(const std::function<QString(QStringView Name)>& Attribute, int StoredStep);
    // The same in this calculation, which tells the phase of a mere number.
    static TPlaceOfStep FromXML(const TXmlNode& Element, int StoredStep, const TPhaseDataList& Phases);
    friend bool operator==(const TPlaceOfStep&, const TPlaceOfStep&) = default;
};
