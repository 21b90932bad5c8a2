#pragma once

// Starts the program, runs it and answers its exit code.
int ProgramMain(int ArgumentCount, char** Arguments);
