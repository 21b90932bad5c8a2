#include "materials/soil/UserLibraries.h"

#include <cstdio>

// Asks one library of soil models about its contents, so that whatever it does ends here.
int main(int ArgumentCount, char* Arguments[])
{
    if (ArgumentCount != 2)
        return 2;
    DescribeUserLibrary(QString::fromLocal8Bit(Arguments[1]), [](const QByteArray& Line) {
        std::fwrite(Line.constData(), 1, std::size_t(Line.size()), stdout);
        std::fflush(stdout);
    });
}
