/*
 * Flattens a menu tree depth first into pointers to its entries; they lead into Items, which must
 * outlive the result.
 */
#pragma once

#include "catalogue/ResultMenuTree.h"

#include <algorithm>
#include <iterator>

// The entries of a menu tree, in order.
inline std::vector<const TResultMenuItem*> LeavesOf(const std::vector<TResultMenuItem>& Items)
{
    std::vector<const TResultMenuItem*> Leaves;
    for (const TResultMenuItem& Item : Items)
        std::ranges::copy(Item.Entry ? std::vector{&Item} : LeavesOf(Item.Items), std::back_inserter(Leaves));
    return Leaves;
}
