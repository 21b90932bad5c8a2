/*
 * Keeps the project settings that materials consult. GetMaterialClient chooses between a shared
 * instance and one that belongs to the calling thread. TThreadMaterialClient switches its thread
 * to its own instance and back.
 */
#include "materials/MaterialClient.h"

#include <utility>

namespace {
thread_local TMaterialClient* ThreadClient = nullptr;
} // namespace

int TProjectLoadCases::NumberActive() const
{
    return int(std::ranges::count(FCases, false, &TProjectLoadCase::Deleted));
}

const TProjectLoadCase* TProjectLoadCases::GetLoadCase(int Index) const
{
    return Index >= 0 && Index < Count() ? &FCases[std::size_t(Index)] : nullptr;
}

const TProjectLoadCase* TProjectLoadCases::GetActiveLoadCase(int Index) const
{
    // Index counts down past active cases: with the second of three deleted, index 1 gives the
    // third.
    for (const TProjectLoadCase& Case : FCases)
        if (!Case.Deleted && Index-- == 0)
            return &Case;
    return nullptr;
}

TUnitConverter DefaultMaterialUnits()
{
    TUnitConverter Units;
    Units.SetProjectUnit(unForce, QStringLiteral("kN"));
    Units.SetProjectUnit(unTime, QStringLiteral("day"));
    return Units;
}

QString TMaterialClient::AxisNames() const
{
    static constexpr const char* Names[] = {"yzx", "xzy", "xyz"};
    return QString::fromLatin1(Names[VerticalAxis]);
}

TMaterialClient& GetMaterialClient()
{
    static TMaterialClient Client;
    return ThreadClient ? *ThreadClient : Client;
}

TThreadMaterialClient::TThreadMaterialClient() : FFormer(std::exchange(ThreadClient, &FClient)) {}

TThreadMaterialClient::~TThreadMaterialClient()
{
    // Restores the enclosing instance, so nested ones must end in reverse order.
    ThreadClient = FFormer;
}

void InitOutputMaterialClient(bool VerticalAxisIsY, bool Is3D)
{
    TMaterialClient Client;
    Client.VerticalAxis = VerticalAxisIsY ? caYAxis : caZAxis;
    Client.SetIs3D(Is3D);
    GetMaterialClient() = Client;
}
