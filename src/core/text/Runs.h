#pragma once

#include "core/text/CheckedValues.h"

#include <QStringTokenizer>

#include <algorithm>
#include <climits>

// Which of many numbered things have a property, as a short text for files: in turn, how many lack it and how
// many have it, such as "0 120 15 3".

template <typename F> QString RunsOf(int Count, F HasProperty)
{
    QString Text;
    bool Has = false;
    for (int Next = 0; Next < Count; Has = !Has) {
        const int First = Next;
        while (Next < Count && bool(HasProperty(Next)) == Has)
            ++Next;
        if (!Text.isEmpty())
            Text += u' ';
        Text += QString::number(Next - First);
    }
    return Text;
}

// Calls Use(First, Length, Has) for each run. Stops after Count things, and at a word that is no length.
template <typename F> void ForEachRun(const QString& Runs, int Count, F Use)
{
    const QString Text = Runs.simplified();
    int Next = 0;
    bool Has = false;
    for (const QStringView Word : qTokenize(Text, u' ')) {
        const int Length = std::min(CheckedInteger(Word, -1, 0, INT_MAX), Count - Next);
        if (Length < 0)
            break;
        Use(Next, Length, Has);
        Next += Length;
        Has = !Has;
    }
}
