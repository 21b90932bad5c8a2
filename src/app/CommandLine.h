#pragma once

#include <QDebug>

#include <span>

// What the program says in the terminal that it was started from.

// Answers "--help" and "--version", which need no display. Returns whether it did.
bool AnswerInTerminal(std::span<char* const> Arguments);

// While this object lives, a program that can't open windows ends with one line that says why, instead of
// with pages of advice and a core dump.
class TDisplayNotice
{
public:
    TDisplayNotice();
    ~TDisplayNotice();
    Q_DISABLE_COPY_MOVE(TDisplayNotice)

private:
    QtMessageHandler FFormerHandler;
};
