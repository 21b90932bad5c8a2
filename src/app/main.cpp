#include "app/Program.h"

int main(int ArgumentCount, char** Arguments)
{
    return ProgramMain(ArgumentCount, Arguments);
}
