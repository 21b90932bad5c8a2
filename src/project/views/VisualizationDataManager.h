#pragma once

#include "project/views/ViewKind.h"
#include "project/views/VisualizationDataBase.h"

#include <typeinfo>

// A document class as a value.
struct TVisualizationDataBaseClass
{
    const std::type_info* Type;
    std::unique_ptr<TVisualizationDataBase> (*CreateEmpty)(TOutputProjectManager& ProjectManager);

    template <typename TDocument> static constexpr TVisualizationDataBaseClass Of()
    {
        return {&typeid(TDocument),
                [](TOutputProjectManager& ProjectManager) -> std::unique_ptr<TVisualizationDataBase> {
                    return TDocument::CreateEmpty(ProjectManager);
                }};
    }
};

// The pictures in lists of stored views.
enum class TViewIcon : std::uint8_t {
    Model3D = 0,
    Table = 1,
    Model2D = 2,
    Structures2D = 5,
    Structures3D = 6,
    Workplane = 7,
    CrossSection3D = 8,
    CrossSection2D = 9,
    Forces = 10,
    SoilStructureForces = 11
};

// Maps the kinds of view to their document classes. The application registers them at start-up. Main thread
// only.
class TVisualizationDataManager
{
public:
    // The first class that is registered for a kind stays in force.
    static void Register(TViewKind Identifier, const TVisualizationDataBaseClass& Class);
    // Null for a kind that is not registered.
    static const TVisualizationDataBaseClass* GetVisualizationDataBaseClass(TViewKind Identifier);
    // By the exact class: a subclass does not match its parent's entry. TViewKind::None if it is not
    // registered.
    static TViewKind GetIdentifier(const TVisualizationDataBase& Document);

    // "Model view", translated; "Unknown" for a kind without a caption.
    static QString GetDescription(TViewKind Identifier);
    static TViewIcon GetIconID(TViewKind Identifier, bool Is3D);
};
