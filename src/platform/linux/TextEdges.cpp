/*
 * Answers that text has no colored edges, without asking the system.
 */
#include "platform/TextEdges.h"

bool HasColoredTextEdges()
{
    return false;
}
