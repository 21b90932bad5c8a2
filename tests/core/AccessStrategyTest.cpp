/*
 * Checks how a property value is written as text and how a change to it goes out as a command. The
 * tests wrap properties of a small sample object in TIntrinsicPropertyAccess, get a strategy from
 * TASIP_Default::Of and compare the text it gives or the commands it sends. The interpreter behind
 * those commands is a recorder: it builds the text, answers the prediction from a flag and logs
 * what is run, without changing the sample.
 */
#include "core/properties/AccessStrategy.h"

#include "core/objects/ObservableObject.h"
#include "core/properties/IntrinsicPropertyAccess.h"
#include "core/properties/ObjectProperty.h"
#include "core/properties/ScalarProperties.h"
#include "core/properties/TableProperty.h"

#include <gtest/gtest.h>

namespace {
class TStrategySample : public TSvkObservableObject
{
    SVK_CLASS(TStrategySample, TSvkObservableObject, "Sample")

protected:
    void CreateIntrinsicPropertyDeclarations(TSvkIntrinsicPropertyDeclarationList& List) const override
    {
        // The inherited declarations must be added as well: the rename test looks up "Name", which
        // this class does not declare itself.
        TSvkObservableObject::CreateIntrinsicPropertyDeclarations(List);
        List.Add<TIPBoolean>("On");
        List.Add<TIPColor>("Tint");
        List.Add<TIPDouble>("Depth");
        List.Add<TIPSvkObject>("Link");
        List.Add<TIPXYList>("Curve");
    }
};

// Predicts that every command fails unless told otherwise.
struct TRecordingInterpreter : TPropertyInterpreter
{
    QString MakeCommandText(const QString& Name, TTarget Target, const TVarRec&) const override
    {
        // std::get_if gives null when the target is an object, and then the object's name is
        // written. The value is left out of the text, so a set ends at its target, as in "set
        // Sample_1.Depth".
        const auto* const* Property = std::get_if<const TPropertyAccess*>(&Target);
        return Name + u' ' +
               (Property ? GetDefaultAccessStrategyClass().GetAsCommandParam(**Property)
                         : std::get<const TSvkObject*>(Target)->Name());
    }
    bool PredictExecuteMaySucceed(const QString&) override { return MaySucceed; }
    bool Interpret(const QString& Code) override
    {
        Executed << Code;
        return true;
    }

    bool MaySucceed = false;
    QStringList Executed;
};
} // namespace

TEST(AccessStrategy, WritesEachKindAsText)
{
    const auto Sample = MakeObject<TStrategySample>();
    // Green 1 with no red or blue gives 256, so green sits in the second-lowest byte.
    Sample->GetIntrinsicPropertyAs<TIPColor>("Tint")->SetRGB(0, 1, 0);
    // 12346 is 12.346E3, which is rounded to four digits and written as 12.35E3.
    Sample->GetIntrinsicPropertyAs<TIPDouble>("Depth")->SetValue(12346);
    for (const auto& [Name, Text] : {std::pair("On", "False"),
                                     {"Tint", "256"},
                                     {"Depth", "12.35E3"},
                                     {"Link", "<not assigned>"},
                                     {"Curve", ""}}) {
        const TIntrinsicPropertyAccess Property(*Sample->GetIntrinsicPropertyByName(Name));
        EXPECT_EQ(TASIP_Default::Of(Property).GetValueText(Property), Text) << Name;
    }
}

TEST(AccessStrategy, OnlyARenameRunsAgainstThePrediction)
{
    const auto Sample = MakeObject<TStrategySample>();
    TIntrinsicPropertyAccess Name(*Sample->GetIntrinsicPropertyByName("Name"));
    TIntrinsicPropertyAccess Depth(*Sample->GetIntrinsicPropertyByName("Depth"));
    const TASIP_Default& Strategy = TASIP_Default::Of(Depth);
    TRecordingInterpreter Interpreter;
    EXPECT_TRUE(Strategy.SetValue(Name, QString("Other"), Interpreter));
    // MaySucceed is still false here, so the command is dropped before Interpret and leaves
    // nothing in Executed.
    EXPECT_FALSE(Strategy.SetValue(Depth, 2.0, Interpreter));
    Interpreter.MaySucceed = true;
    EXPECT_TRUE(Strategy.SetValue(Depth, 2.0, Interpreter));
    EXPECT_EQ(Interpreter.Executed, QStringList({"rename Sample_1", "set Sample_1.Depth"}));
}

TEST(AccessStrategy, AccessNoticesThatItsOwnerIsGone)
{
    auto Sample = MakeObject<TStrategySample>();
    const TIntrinsicPropertyAccess Depth(*Sample->GetIntrinsicPropertyByName("Depth"));
    EXPECT_TRUE(Depth.Exists());
    // The access outlives the sample from here on, so Exists has to find out without following a
    // stale reference.
    Sample.reset();
    EXPECT_FALSE(Depth.Exists());
}
