#include "materials/udsm/Answer.h"
#include "platform/LoadLibrary.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <string>

// Calls the functions of one library of soil models, so that whatever it does ends here.

namespace {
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

[[gnu::noinline, noreturn]] void CallAndReturn(void* Function, void* const (&Arguments)[4])
{
    reinterpret_cast<void (*)(void*, void*, void*, void*)>(Function)(Arguments[0], Arguments[1], Arguments[2],
                                                                     Arguments[3]);
    __builtin_longjmp(WayBack, 1);
}

// A function may take fewer arguments.
[[gnu::noinline]] void Call(void* Function, void* const (&Arguments)[4])
{
    if (!__builtin_setjmp(WayBack))
        CallAndReturn(Function, Arguments);
}

void Answer(const std::string& Text)
{
    // The library may not have ended its line, and its threads may write at the same time.
    std::fputs(("\n" + (AnswerMark + Text) + '\n').c_str(), stdout);
    std::fflush(stdout);
}
} // namespace

int main(int ArgumentCount, char* Arguments[])
{
    Library = LoadArgumentLibrary(ArgumentCount, Arguments);
    Answer(Library && Resolve("User_Mod") ? "01" : "");
    char Name[32];
    int Value = 0, Model = 0, Field = 0;
    while (std::scanf("%31s %d %d %d", Name, &Value, &Model, &Field) == 4) {
        std::string Text;
        if (void* Function = Resolve(Name)) {
            int Place[64] = {Value}, Length = 255;
            void* Passed[4] = {};
            void** Next = Passed;
            for (int* Number : {&Model, &Field})
                if (*Number != 0)
                    *Next++ = Number;
            *Next++ = Place;
            *Next = &Length;
            Call(Function, Passed);
            for (const unsigned char Byte : reinterpret_cast<const unsigned char(&)[sizeof Place]>(Place)) {
                char Digits[3];
                std::snprintf(Digits, sizeof Digits, "%02x", Byte);
                Text += Digits;
            }
        }
        Answer(Text);
    }
}
