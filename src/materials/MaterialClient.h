#pragma once

#include "storage/quantities/UnitConverter.h"

#include <QString>

#include <algorithm>
#include <cstdint>
#include <functional>
#include <vector>

enum TWorldDimensions : std::uint8_t { wd2D, wd3D };
enum TCoordinateAxis : std::uint8_t { caXAxis, caYAxis, caZAxis };

// What the material windows are for. In the template of partial factors only what a factor can apply to is
// shown.
enum TMaterialClientEditMode : std::uint8_t {
    mcemEditBase,
    mcemEditBaseAndFactors,
    mcemEditFactorAndDesign,
    mcemEditTemplateFactors,
    mcemFactorsReadOnly
};

class TDefaultLoadCases;
class TSvkMaterial;

// A design approach of the project. Every material set can have factors and design values for it: arguments
// called MaterialCase count the approaches.
struct TProjectLoadCase
{
    QString Caption;
    bool Deleted = false;
    const TDefaultLoadCases* MaterialCases = nullptr; // not owned; sets can copy their factors
};

// All of them, in the order of the factors in the sets.
class TProjectLoadCases
{
public:
    int Count() const { return int(FCases.size()); }
    int NumberActive() const;
    // Null for an index outside the list.
    const TProjectLoadCase* GetLoadCase(int Index) const;
    // Counts only cases that are not deleted.
    const TProjectLoadCase* GetActiveLoadCase(int Index) const;
    void AddNew(const TProjectLoadCase& LoadCase) { FCases.push_back(LoadCase); }
    // Resizes the list; new cases have no caption.
    void SetNumber(int Number) { FCases.resize(std::size_t(std::max(Number, 0))); }

private:
    std::vector<TProjectLoadCase> FCases;
};

// Adapts a newly created material set, for instance by hiding properties.
using TMaterialIPConfigurer = std::function<void(TSvkMaterial& Material)>;

// kN, m and day.
TUnitConverter DefaultMaterialUnits();

// What materials need to know of the project that they belong to. Loaders set it before they read the
// materials.
struct TMaterialClient
{
    TWorldDimensions WorldDimensions = wd3D;
    TCoordinateAxis VerticalAxis = caYAxis;
    bool Dynamics = true; // damping and wave velocities are shown
    bool TransientFlow = true;
    bool AllowFlow = true;
    bool AllowFlowLinearUserDefined = false;
    bool AllowMultipleMaterials = false; // captions don't follow the drainage type
    TMaterialClientEditMode EditMode = mcemEditBase;
    TProjectLoadCases ProjectMaterialCases;
    int CurrentDesignApproachIndex = -1;
    // Options of an editor of materials.
    bool JustShowLoadCaseFactor = false;
    bool Validate = false;
    bool ReadOnly = false;
    bool AllowAdvancedTests = false;
    // The display units of the set that was copied last.
    TUnitConverter TempPresentationUnitConverter = DefaultMaterialUnits();
    TUnitConverter StorageUnitConverter = DefaultMaterialUnits();
    // Applied to every new set, in this order.
    std::vector<TMaterialIPConfigurer> Configurers;
    // Asks the user a question. If it is not set, the answer is no.
    std::function<bool(const QString& Question, const QString& Title)> Confirm;

    static constexpr double Gravity = 9.8;           // m/s2
    static constexpr double GroundWaterWeight = 1e4; // N/m3

    void AddConfigurer(TMaterialIPConfigurer Configurer) { Configurers.push_back(std::move(Configurer)); }
    double PresentationGravity() const { return TempPresentationUnitConverter.ToProject(unGravity, Gravity); }
    bool Is3D() const { return WorldDimensions == wd3D; }
    bool EditsTemplateFactors() const { return EditMode == mcemEditTemplateFactors; }
    void SetIs3D(bool Value) { WorldDimensions = Value ? wd3D : wd2D; }
    // "xzy": the primary and the secondary horizontal axis, then the vertical one.
    QString AxisNames() const;
};

// The instance shared by all materials of the program, unless the thread has its own.
TMaterialClient& GetMaterialClient();
// Resets that instance, without material cases.
void InitOutputMaterialClient(bool VerticalAxisIsY, bool Is3D);

// While it exists, GetMaterialClient returns this instance on the thread that created it. A task that loads
// materials then does not change what the windows read meanwhile.
class TThreadMaterialClient
{
public:
    TThreadMaterialClient();
    ~TThreadMaterialClient();
    Q_DISABLE_COPY_MOVE(TThreadMaterialClient)

private:
    TMaterialClient FClient;
    TMaterialClient* FFormer;
};
