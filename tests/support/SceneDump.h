/*
 * Walks the layers of a scene by number and sums up each list of records in one line, so that two
 * scenes can be compared as strings and a difference can be read. The type names come from the C++
 * runtime's demangler, which ties the code to compilers that offer cxxabi.h.
 */
#pragma once

#include "render/scene/PlotData.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>
#include <string>
#include <typeinfo>

// Indexed by layer number, so order and count must follow TPlotRecLayer.
inline constexpr const char* PlotRecLayerNames[] = {
    "layerMaterial",     "layerMain",     "layerGeo",       "layerStructures",  "layerAboveStructures",
    "layerCrossSection", "layerScanLine", "layerSelection", "layerInteraction", "layerTopMost"};

// A scene as text, one line per list of records: what a builder made, to compare and to read.
//     layerMain 1 TPlotRecTris items=2 transparent two-sided
inline std::string DumpScene(const TPlotData& Scene)
{
    std::string Text;
    for (int Layer = 0; Layer < PlotRecLayerCount; ++Layer)
        Scene.Layer(TPlotRecLayer(Layer)).ForEachList([&](const auto& List) {
            using TRec = typename std::remove_cvref_t<decltype(List)>::value_type;
            // The demangler allocates its result with malloc, hence std::free as the deleter.
            const std::unique_ptr<char, decltype(&std::free)> Name(
                abi::__cxa_demangle(typeid(TRec).name(), nullptr, nullptr, nullptr), &std::free);
            int Items = 0;
            bool IsTransparent = false, IsSelected = false, IsTwoSided = false;
            for (const TRec& Record : List) {
                Items += Record.SubItemCount();
                // One record is enough to mark the whole list: of three records with one
                // transparent, the line says "transparent".
                IsTransparent |= Record.IsTransparent;
                IsSelected |= Record.IsSelected;
                // Record types without this member still compile and are not marked as two-sided.
                if constexpr (requires { Record.IsTwoSided; })
                    IsTwoSided |= Record.IsTwoSided;
            }
            Text += std::string(PlotRecLayerNames[Layer]) + ' ' + std::to_string(List.size()) + ' ' +
                    Name.get() + " items=" + std::to_string(Items) + (IsTransparent ? " transparent" : "") +
                    (IsTwoSided ? " two-sided" : "") + (IsSelected ? " selected" : "") + '\n';
        });
    return Text;
}
