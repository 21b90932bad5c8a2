#pragma once

#include "model/structures/Structure.h"

struct TChainElement
{
    const TStructure* Structure;
    bool IsReversed = false; // one walks from its last node to its first
    bool StartsPath = false; // it does not continue the element before
};

// By kind, by chain, and then in the order in which one walks along the chain. Flat elements, which have no
// such order, follow their numbers.
std::vector<TChainElement> InOrderOfChains(const TMesh& Mesh, std::vector<const TStructure*> Structures);
