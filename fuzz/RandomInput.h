#pragma once

#include <QString>

#include <initializer_list>
#include <random>

class QDialog;
class QWidget;

// What the random user types and clicks.

using TRandom = std::mt19937_64;

template <typename T> T OneOf(TRandom& Random, std::initializer_list<T> Choices)
{
    return Choices.begin()[Random() % Choices.size()];
}

QString RandomKey(TRandom& Random);
// A text command, mostly one that exists.
QString RandomCommand(TRandom& Random);

// Clicks, chooses or types in one of the window's controls; returns what.
QString UseSomething(QWidget& Window, TRandom& Random);
// Presses one of the buttons that end a dialog, mostly OK.
QString Leave(QDialog& Dialog, TRandom& Random);

// Correct answers to odd input.
bool IsExpected(const QString& Error);
