#pragma once

#include "platform/SvkException.h"

#include <concepts>
#include <utility>

class ERangeError : public ESvkException
{
    using ESvkException::ESvkException;
};

// Converts between integer types. Throws ERangeError where a plain cast would change the value.
template <std::integral TTo, std::integral TFrom> TTo CheckedCast(TFrom Value)
{
    if (!std::in_range<TTo>(Value))
        throw ERangeError("Range check error: " + QString::number(Value));
    return static_cast<TTo>(Value);
}
