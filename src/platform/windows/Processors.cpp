/*
 * Counts logical processors and physical cores, giving at least 1. If Windows doesn't list the
 * cores, the logical count stands in for theirs.
 */
#include "platform/Processors.h"

#include <algorithm>
#include <thread>
#include <vector>

#include <windows.h>

int CountLogicalProcessors()
{
    return std::max(1, int(std::thread::hardware_concurrency()));
}

int CountPhysicalProcessors()
{
    DWORD_PTR Allowed = 0, OfSystem = 0;
    GetProcessAffinityMask(GetCurrentProcess(), &Allowed, &OfSystem);
    DWORD Size = 0;
    GetLogicalProcessorInformation(nullptr, &Size);
    std::vector<SYSTEM_LOGICAL_PROCESSOR_INFORMATION> Facts(Size /
                                                            sizeof(SYSTEM_LOGICAL_PROCESSOR_INFORMATION));
    if (!GetLogicalProcessorInformation(Facts.data(), &Size))
        return CountLogicalProcessors();
    // A core counts if this process may use at least one of its logical processors: of cores with
    // the masks 0x03, 0x0C and 0x30, an Allowed of 0x0F counts 2.
    const auto Cores = std::ranges::count_if(Facts, [&](const auto& Fact) {
        return Fact.Relationship == RelationProcessorCore && (Fact.ProcessorMask & Allowed);
    });
    return std::max(1, int(Cores));
}
