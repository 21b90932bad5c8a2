#pragma once

#include "model/structures/StructureList.h"

// Forces jump where an anchor, a support, a point load or another structure is attached. Meeting says per
// force record of a kind with whom it is averaged: the records of a small group at one node share a number,
// and -1 is nobody. This parts such meetings where a jump lies between them, by new numbers from Count on,
// and returns how many there are then.
int PartAtAttachments(const TStructureList& Structures, TStructureType Type, std::span<int> Meeting,
                      int Count);
