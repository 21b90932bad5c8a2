#pragma once

#include <QRegularExpression>

#include <gmock/gmock.h>

// A text in which a regular expression is found. Those of GoogleTest know neither "[" nor "|" on Windows.
MATCHER_P(HasMatch, Expression, std::string(negation ? "has no" : "has a") + " match of " + Expression)
{
    return QString::fromStdString(arg).contains(
        QRegularExpression(Expression, QRegularExpression::DotMatchesEverythingOption));
}
