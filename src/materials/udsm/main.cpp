#include "materials/udsm/Answer.h"
#include "platform/LoadLibrary.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <string>

// Asks one library of soil models about its contents, so that whatever it does ends here.

namespace {
// More than a library may claim to have.
constexpr int MaxModels = 100, MaxParameters = 50, MaxStateVariables = 100;

void* Library = nullptr;

void* Resolve(std::string Name)
{
    if (void* Function = FindFunction(Library, Name.c_str()))
        return Function;
    for (const auto Convert : {::toupper, ::tolower}) {
        std::ranges::transform(Name, Name.begin(), Convert);
        if (void* Function = FindFunction(Library, Name.c_str()))
            return Function;
    }
    return nullptr;
}

// Libraries of 32 bits take their arguments off the stack, or leave that to the caller; some leave registers
// in disorder, too. So the way back depends on neither.
void* WayBack[5];
bool IsDone = false;

[[gnu::noinline]] void Return(int)
{
    __builtin_longjmp(WayBack, 1);
}

template <typename... T> [[gnu::noinline]] void CallAndReturn(void* Function, T*... Arguments)
{
    reinterpret_cast<void (*)(T * ...)>(Function)(Arguments...);
    IsDone = true;
    Return(0);
}

// Every argument is passed by address. Returns false if there is no such function, or it raised an exception.
template <typename... T> [[gnu::noinline]] bool Call(const std::string& Name, T*... Arguments)
{
    void* Function = Resolve(Name);
    IsDone = false;
    ReturnOnException(Return);
    if (Function && !__builtin_setjmp(WayBack))
        CallAndReturn(Function, Arguments...);
    return IsDone;
}

// Numbers are the model and, for its fields, their position; a text comes as a length byte and characters.
template <typename... T> std::string Text(const std::string& Name, T... Numbers)
{
    int Length = 255;
    unsigned char Buffer[256] = {};
    if (!Call(Name, &Numbers..., Buffer, &Length))
        return "null";
    std::string Result = "\"";
    for (int Index = 1; Index <= Buffer[0]; ++Index) {
        char Character[8];
        std::snprintf(Character, sizeof Character, "\\u%04x", Buffer[Index]);
        Result += Character;
    }
    return Result + '"';
}

std::string Fields(int Model, const std::string& Functions, int Count, int MaxCount)
{
    Call(Functions + "Count", &Model, &Count);
    std::string Result;
    for (int Field = 1; Field <= std::min(Count, MaxCount); ++Field)
        Result += (Field > 1 ? ",[" : "[") + Text(Functions + "Name", Model, Field) + ',' +
                  Text(Functions + "Unit", Model, Field) + ']';
    return '[' + Result + ']';
}

// The library may write to the same place, with or without an end of its line.
void WriteLine(const std::string& Line)
{
    std::printf("\n%s\n", Line.c_str());
    std::fflush(stdout);
}
} // namespace

int main(int ArgumentCount, char* Arguments[])
{
    Library = LoadArgumentLibrary(ArgumentCount, Arguments);
    if (!Library || !Resolve("User_Mod"))
        EndProcess();
    WriteLine(LibraryLine);
    int ModelCount = DefaultModels;
    Call("GetModelCount", &ModelCount);
    for (int Model = 1; Model <= std::min(ModelCount, MaxModels); ++Model)
        WriteLine('[' + Text("GetModelName", Model) + ',' +
                  Fields(Model, "GetParam", DefaultParameters, MaxParameters) + ',' +
                  Fields(Model, "GetStateVar", 0, MaxStateVariables) + ']');
    WriteLine(LastLine);
    EndProcess();
}
