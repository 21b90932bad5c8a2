#include "core/properties/PropertyAccess.h"

TVarRec TPropertyAccess::Value() const
{
    TVarRec Result;
    return SaveValue(Result) ? Result : TVarRec();
}
