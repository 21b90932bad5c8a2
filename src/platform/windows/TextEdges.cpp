#include "platform/TextEdges.h"

bool HasColoredTextEdges()
{
    return true; // with ClearType
}
