#pragma once

#include "render/scene/PickedItem.h"
#include "tools/CameraTools.h"

class TSelectionManager;
class TVisualizationData;
struct TStructure;

// A click on a structure selects it; any other press moves the camera.
class TManipulatorStructureSelection final : public TManipulatorPanRotate
{
public:
    using TManipulatorPanRotate::TManipulatorPanRotate;
    QString IconName() const override;
    QString HintDescription() const override;

    void MouseDown(TManMouseButton Button, const TMouseState& Mouse) override;

private:
    // Returns false when there is no structure at the pixel that a click selects.
    bool SelectAt(const TMouseState& Mouse) const;
};

// The structure that a click means: the nearest within a few pixels, whatever soil lies between.
std::optional<T3DElemSide> StructureNear(const TVisualizationData& Document, const QPoint& Pixel);

// What a click on a structure element does with these keys held:
//
//   none         selects only its curved group     Ctrl    toggles the element
//   Ctrl+Shift   selects all of its kind           Shift   toggles its small group
//                                                  Alt     toggles its large group
void SelectClickedStructure(TSelectionManager& Selection, const TStructure& Structure,
                            Qt::KeyboardModifiers Shift);
