#pragma once

#include <exception>

// For objects that end something with their block, such as an update or an undo step, and so call observers
// from their destructor. What an observer throws reaches the caller, unless the block is left by an exception
// already: a second one would end the program.
class TBlockEnd
{
public:
    template <typename F> void Run(F End) const
    {
        if (std::uncaught_exceptions() == FExceptions)
            return End();
        try {
            End();
        } catch (...) {
        }
    }

private:
    int FExceptions = std::uncaught_exceptions();
};
