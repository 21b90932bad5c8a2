#pragma once

#include "matviews/tree/MaterialTree.h"

#include <QTabWidget>

// One property tree per controller family, each on a tab. A single tree shows no tab.
class TMaterialView : public QTabWidget
{
    Q_OBJECT
public:
    TMaterialView(const std::vector<TControllerFamily>& Families, const TMaterialViewOptions& Options,
                  QWidget* Parent = nullptr);

    const TSvkMaterialListFilter& Materials() const { return Page(0).Materials(); }
    void SetMaterials(const TSvkMaterialListFilter& Value);
    TMaterialTree& Page(int Index) const { return *FPages.at(std::size_t(Index)); }

    bool NextVisible() const { return count() > 1; }
    bool NextEnabled() const { return currentIndex() < count() - 1; }
    bool PreviousVisible() const { return NextVisible(); }
    bool PreviousEnabled() const { return currentIndex() > 0; }
    void Next() { setCurrentIndex(currentIndex() + 1); }
    void Previous() { setCurrentIndex(currentIndex() - 1); }

    // Call it after the units have changed.
    void Refresh();
    // Shows the first page that has the parameter and edits it there.
    void SetActiveParameter(TMatPropKind Kind, int LoadCase = TSvkMaterial::BaseValue, int Indexer = -1);
    // A page on which a parameter changed while it was not shown has " *" after its caption.
    bool Modified(int Index) const { return tabText(Index).endsWith(" *"); }

private:
    void SetModified(int Index, bool Value);
    void PageChanged(int Index);

    std::vector<TMaterialTree*> FPages;
};

namespace TStandardMaterialViewCreators {
// A view with the pages that suit the first set, showing all of Materials; null if there are none.
std::unique_ptr<TMaterialView> CreateMaterialView(const TSvkMaterialListFilter& Materials,
                                                  const TMaterialViewOptions& Options);
} // namespace TStandardMaterialViewCreators
