/*
 * Checks that a step remembered from one calculation is found again in another one of the same
 * phase that took different steps. TCalculation sets up a project folder with step files and a
 * reader that makes up the times of each step and counts how often it is asked. A TPlaceOfStep is
 * made from one calculation, and its Find is then asked for the matching step number in another.
 */
#include "model/phases/PhaseTimes.h"
#include "core/text/Xml.h"
#include "model/phases/CalcInfo.h"
#include "model/phases/GenInfo.h"
#include "model/phases/PhaseData.h"
#include "model/phases/PlaceOfStep.h"
#include "storage/project/ProjectDir.h"
#include "support/ProjectFolder.h"

#include <QXmlStreamWriter>

#include <gtest/gtest.h>

namespace {

constexpr double NoTime = -1;

// The steps of phase 1 follow those of the initial phase, which ends with step 0 at day 30.
class TCalculation
{
public:
    // Ends: days since its begin, per step from number 1 on. 0 is a step without a file, and NoTime one that
    // takes none.
    explicit TCalculation(const std::vector<double>& Ends, bool IsEarthquake = false)
    {
        FFolder.Write("Dam.Q2DAT/data.000");
        for (std::size_t Step = 1; Step <= Ends.size(); ++Step)
            if (Ends[Step - 1] != 0)
                FFolder.Write(QString::asprintf("Dam.Q2DAT/data.%03d", int(Step)));
        for (const int ID : {0, 1})
            Phases.Add(std::make_unique<TPhaseData>()).Parameters.ID = ID;
        Phases[1].FirstStep = 1;
        Phases[1].LastStep = int(Ends.size());
        // The reader is called long after the constructor has returned, so it holds copies of Ends
        // and IsEarthquake. It reaches ReadCount and CanRead through this, which lets a test
        // change CanRead later but ties the reader to this very object.
        Phases.Times = std::make_shared<TPhaseTimes>(FFiles, FInfo, [=, this](int Step) {
            ++ReadCount;
            TCalcInfo Notes;
            Notes.SMTime = 30;
            // Step 0 and steps with NoTime keep the bare 30 days. A step that ends at 52 gets an
            // SMTime of 82 and a size of 5; in an earthquake SMTime stays 30 and the 52 goes to
            // SMDynTime. The size is never more than End, so that no step begins before its phase.
            if (const double End = Step == 0 ? 0 : Ends[Step - 1]; End > 0) {
                const double Size = std::min(5., End);
                (IsEarthquake ? Notes.SMDynTime : Notes.SMTime) += End;
                (IsEarthquake ? Notes.MDynTime : Notes.MTime) = Size;
            }
            return CanRead ? std::optional(Notes) : std::nullopt;
        });
    }

    TPhaseDataList Phases;
    int ReadCount = 0;
    bool CanRead = true;

private:
    // FFiles is initialized from FFolder and must be declared after it.
    TProjectFolder FFolder{{"Dam.Q2D"}};
    TProjectDir FFiles{FFolder("Dam.Q2D")};
    TGenInfo FInfo;
};

TPlaceOfStep ThroughXml(const TPlaceOfStep& Place, const TPhaseDataList& Phases)
{
    QByteArray Xml;
    QXmlStreamWriter Writer(&Xml);
    Writer.writeStartElement("Step");
    Place.SaveToXML(Writer);
    Writer.writeEndElement();
    return TPlaceOfStep::FromXML(TXmlNode::Parse(Xml), 99, Phases);
}

} // namespace

TEST(PhaseTimes, AMomentIsFoundAgainThoughThePhaseTakesOtherSteps)
{
    const std::vector<double> Few{10, 52, 90, 100}, Many{5, 10, 22, 35, 50, 60, 80, 100},
        Sparse{0, 0, 22, 0, 0, 55, 0, 100}, Shorter{10, 20, 30}, Longer{40, 55, 100, 200};
    // Step 2 of Few ends at day 52. In Many the nearest end is 50, step 5; in Sparse it is 55,
    // step 6; Shorter is over at 30, too early for 52 but close enough for 33. A last step is
    // matched with the last step, so day 100 leads to step 4 of Longer and not to step 3, which
    // ends at 100.
    const struct
    {
        const char* Name;
        std::vector<double> Then, Now;
        int Stored, Found;
    } Cases[] = {
        {"the same calculation", Few, Few, 2, 2},
        {"smaller steps", Few, Many, 2, 5},
        {"larger steps", Many, Few, 6, 2},
        {"before the first step", Many, Longer, 1, 1},
        {"not every step has a file", Few, Sparse, 2, 6},
        {"it is over by then", Few, Shorter, 2, -1},
        {"a little after its end", {10, 33, 90}, Shorter, 2, 3},
        {"the last step stays the last", Few, Longer, 4, 4},
        {"no time, where the position counts", std::vector(4, NoTime), std::vector(5, NoTime), 3, 3},
    };
    for (const auto& Case : Cases)
        for (const bool IsEarthquake : {false, true}) {
            const TCalculation Then(Case.Then, IsEarthquake), Now(Case.Now, IsEarthquake);
            const TPlaceOfStep Place = ThroughXml(TPlaceOfStep(Then.Phases, Case.Stored), Then.Phases);
            EXPECT_EQ(Place.Find(Now.Phases), Case.Found) << Case.Name;
        }
}

TEST(PhaseTimes, FewStepFilesAreReadAndEachOnce)
{
    std::vector<double> Then, Now;
    for (int Step = 1; Step <= 300; ++Step)
        Then.push_back(Step);
    for (int Step = 1; Step <= 900; ++Step)
        Now.push_back(Step / 3.);
    TCalculation Former(Then), New(Now);
    // Step 100 ends at day 100, as does step 300 of New, whose steps take a third of a day.
    const TPlaceOfStep Place(Former.Phases, 100);
    EXPECT_EQ(Place.Find(Former.Phases), 100);
    EXPECT_EQ(Former.ReadCount, 3);
    // Asking again must cost no further reads: the limit of 15 holds for all five searches among
    // 900 steps.
    for (int Time = 0; Time < 5; ++Time)
        EXPECT_EQ(Place.Find(New.Phases), 300);
    EXPECT_LE(New.ReadCount, 15);
    EXPECT_EQ(TPlaceOfStep(New.Phases, 900).Find(Former.Phases), 300);

    // Files that are still on a server aren't worth the wait.
    TCalculation Online(Now);
    // Without any times the stored number 100 itself is the answer.
    Online.CanRead = false;
    EXPECT_EQ(Place.Find(Online.Phases), 100);
}
