// A library of soil models as users write them, reduced to what the program asks of it. With
// SORVIK_CRASHING_LIBRARY it ends the whole program when asked for a name, then hangs at the next one.
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <thread>

namespace {
struct TField
{
    const char* Name;
    const char* Unit;
};
constexpr const char* Models[] = {"Sample elastic", "Sample plastic"};
constexpr TField Parameters[] = {{"E", "F/L^2#"}, {"nu", nullptr}, {"c", "F/L^2#"}}; // one breaks down
constexpr TField StateVariables[] = {{"Plastic strain", "-"}};
#ifdef SORVIK_CRASHING_LIBRARY
constexpr int ManyVariables = 1; // what breaks down takes most of the time for all questions
#else
constexpr int ManyVariables = 2000000000;
#endif

// A length byte, then the characters.
void Answer(char* Buffer, const char* Text)
{
    const std::size_t Length = std::strlen(Text);
    Buffer[0] = char(Length);
    std::memcpy(Buffer + 1, Text, Length);
}
} // namespace

extern "C" {
void User_Mod() {}
void GetModelCount(int* Count)
{
    std::printf("Sample models, version 1"); // as many of them do, for whoever reads it
    *Count = 2;
}
void GetModelName(const int* Model, char* Name, const int*)
{
#ifdef SORVIK_CRASHING_LIBRARY
    if (*Model == 1)
        std::exit(0);
    std::this_thread::sleep_for(std::chrono::hours(1));
#endif
    Answer(Name, Models[*Model - 1]);
}
// The plastic model has a cohesion besides.
void GetParamCount(const int* Model, int* Count)
{
    *Count = *Model + 1;
}
void GetParamName(const int*, const int* Parameter, char* Name, const int*)
{
    Answer(Name, Parameters[*Parameter - 1].Name);
}
void GetParamUnit(const int*, const int* Parameter, char* Unit, const int*)
{
    Answer(Unit, Parameters[*Parameter - 1].Unit);
}
void GetStateVarCount(const int* Model, int* Count)
{
    *Count = *Model == 2 ? 1 : ManyVariables;
}
void GetStateVarName(const int* Model, const int*, char* Name, const int*)
{
    Answer(Name, *Model == 2 ? StateVariables[0].Name : "");
}
void GetStateVarUnit(const int*, const int*, char* Unit, const int*)
{
    Answer(Unit, StateVariables[0].Unit);
}
}
