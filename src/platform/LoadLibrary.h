#pragma once

// Loads a library of the user's into a small program of its own. Without Qt, which isn't there for all
// programs that such libraries need.

// The file that the program's only argument names; null if it can't be loaded. The program has 20 s from then
// on: if the library hangs and nobody is left to end it, it would hold its files for ever.
void* LoadArgumentLibrary(int ArgumentCount, char* Arguments[]);
// Null if the library has none of that name.
void* FindFunction(void* Library, const char* Name);
