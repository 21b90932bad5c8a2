#pragma once

#include <exception>

// For scope guards whose destructor calls observers, such as those of an update or an undo step. An
// observer's exception propagates, unless the stack is already unwinding: a second one would terminate the
// program.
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
