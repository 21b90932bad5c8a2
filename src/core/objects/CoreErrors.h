#pragma once

#include "platform/SvkException.h"

// A GUID text that isn't one.
class EUniqueID : public ESvkException
{
    using ESvkException::ESvkException;
};

// Two properties of one name in a class.
class EIntrinsicPropertyDeclaration : public ESvkException
{
    using ESvkException::ESvkException;
};

// A value that a property doesn't take.
class EIntrinsicPropertyAssign : public ESvkException
{
    using ESvkException::ESvkException;
};

// A class that is declared wrongly, or an object used against its rules: a mistake of the program.
class EObjectModel : public ESvkException
{
    using ESvkException::ESvkException;
};
