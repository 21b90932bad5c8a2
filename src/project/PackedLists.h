#pragma once

#include <QString>

#include <functional>
#include <vector>

class TPackedProject;

// Views, annotations, charts or curve points in a packed project that the project in its place lacks. So they
// come back from a colleague who has checked it.
struct TPackedAddition
{
    QString Name; // what they are
    int Count;
    std::function<void()> SaveInExisting; // keeps what that has, and throws EXmlListFile
};

// Of the project that is unpacked already. Throws EPackedProject.
std::vector<TPackedAddition> AdditionsOf(const TPackedProject& Packed);
