#pragma once

#include "entities/tree/Entity.h"

#include <cstdint>
#include <map>
#include <vector>

class TVisibilityManager;

// Makes all nodes or stress points of a view visible for as long as a tool needs them.
class TShownPoints
{
public:
    void Show(TVisibilityManager& Manager, std::initializer_list<TEntityKind> Kinds);
    // Gives them back the visibility that they had. Does nothing unless they are shown.
    void Restore(TVisibilityManager& Manager);

private:
    std::map<TEntityKind, std::vector<std::uint8_t>> FFormer;
};
