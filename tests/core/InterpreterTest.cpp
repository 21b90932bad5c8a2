/*
 * Checks how typed arguments become the text of a command and what is reported around a run.
 * TLoggingInterpreter supplies the virtual steps and writes them to Calls, and an observer adds
 * "busy" or "idle" to the same list. The joined list therefore shows the order of start,
 * execution, result and end, for a run that succeeds as well as for one that throws.
 */
#include "core/commands/Interpreter.h"

#include "core/objects/ObservableObject.h"
#include "core/properties/IntrinsicPropertyAccess.h"
#include "core/text/NumberText.h"

#include <gtest/gtest.h>

namespace {
struct TLoggingInterpreter : TSvkInterpreter_Virtual
{
    bool DoInterpret(const QString& Code, TInterpreterMessages&) override
    {
        // Throws before the code is logged, so a failed run shows no command in Calls.
        if (Code == "throw")
            throw std::runtime_error("failed");
        Calls << Code;
        return true;
    }
    bool DoPredictExecuteMaySucceed(const QString&, TInterpreterMessages&) override { return true; }
    void AfterInterpret(const QString&, bool Success, const TInterpreterMessages&) override
    {
        Calls << (Success ? "succeeded" : "failed");
    }

    QStringList Calls;
};
} // namespace

TEST(Interpreter, WritesEachKindOfArgument)
{
    const TLoggingInterpreter Interpreter;
    // The name gets a leading underscore, while "_echo" below keeps the one it has. The string
    // contains a double quote and is therefore put in single quotes.
    EXPECT_EQ(Interpreter.MakeCommandText("set", {3, true, QString("a\"b")}), "_set 3 True 'a\"b'");

    const auto Object = MakeObject<TSvkObservableObject>();
    Object->SetName("Dam");
    // Whole numbers lose their decimals, but 3e9, beyond the range of a 32-bit integer, is written
    // with an exponent.
    const std::pair<TVarRec, const char*> Rows[] = {{3.0, "3"},
                                                    {-1.0, "-1"},
                                                    {0.25, "0.25"},
                                                    {3e9, "3.00000000000000000E+009"},
                                                    {Object.get(), "Dam"},
                                                    {Object->GetIntrinsicPropertyByName("Name"), "Dam.Name"}};
    for (const auto& [Value, Text] : Rows)
        EXPECT_EQ(Interpreter.MakeCommandText("_echo", {Value}).toStdString(), std::string("_echo ") + Text);
    // An empty value, a byte array and a null object have no text as argument; throwing avoids a
    // command with a gap.
    for (const TVarRec& Value :
         {TVarRec(), TVarRec(QByteArray("a")), TVarRec(static_cast<TSvkObject*>(nullptr))})
        EXPECT_THROW(Interpreter.MakeCommandText("echo", {Value}), EConvertError) << Value.index();
}

TEST(Interpreter, ObserversSeeEveryRunEndAlsoAFailedOne)
{
    TLoggingInterpreter Interpreter;
    TObserver Observer(
        [&](TObservable&, int) { Interpreter.Calls << (Interpreter.Interpreting() ? "busy" : "idle"); });
    Interpreter.AttachActivityObserver(Observer);

    const auto Object = MakeObject<TSvkObservableObject>();
    Object->SetName("Dam");
    TIntrinsicPropertyAccess Name(*Object->GetIntrinsicPropertyByName("Name"));
    EXPECT_TRUE(TASIP_Default::Of(Name).SetValue(Name, QString("Dyke"), Interpreter));
    // The exception reaches the caller, but the result and the end of the run are reported before
    // that, so observers are not left at "busy".
    EXPECT_THROW(Interpreter.Interpret("throw"), std::runtime_error);
    EXPECT_EQ(Interpreter.Calls.join('|').toStdString(),
              "busy|_rename Dam \"Dyke\"|succeeded|idle|busy|failed|idle");
}
