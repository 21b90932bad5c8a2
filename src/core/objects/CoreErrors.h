#pragma once

#include "platform/SvkException.h"

// A malformed GUID string.
class EUniqueID : public ESvkException
{
    using ESvkException::ESvkException;
};

// Two properties of one name in a class.
class EIntrinsicPropertyDeclaration : public ESvkException
{
    using ESvkException::ESvkException;
};

// A value that a property rejects.
class EIntrinsicPropertyAssign : public ESvkException
{
    using ESvkException::ESvkException;
};

// A programming error: a wrongly declared class or a misused object.
class EObjectModel : public ESvkException
{
    using ESvkException::ESvkException;
};
