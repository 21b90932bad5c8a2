/*
 * Shows the phases of a project as a tree, each below the phase it starts from. TPhaseTreeFiller
 * first descends from the phases whose start is -1, then picks up those that can't be reached that
 * way because their starts form a cycle. The tree is filled once, in the constructor.
 */
#include "devtools/windows/PhaseTreeForm.h"

#include "core/text/Translate.h"
#include "model/phases/PhaseData.h"

#include <QHeaderView>
#include <QTreeWidget>
#include <QVBoxLayout>

namespace {

class TPhaseTreeFiller
{
public:
    explicit TPhaseTreeFiller(const TPhaseDataList& Phases) : FPhases(Phases), FIsShown(Phases.Count()) {}

    void Fill(QTreeWidgetItem& Root)
    {
        AddChildren(Root, -1);
        // If phase 5 starts from 7 and 7 from 5, neither was reached from the root. The first in
        // the list goes to the top and brings the other one below it.
        for (int Index = 0; Index < FPhases.Count(); ++Index)
            if (StartsFromItself(FPhases[Index]))
                Add(Root, Index);
    }

private:
    void AddChildren(QTreeWidgetItem& Parent, int ParentID)
    {
        for (int Index = 0; Index < FPhases.Count(); ++Index)
            if (FPhases[Index].Parameters.StartPhase == ParentID)
                Add(Parent, Index);
    }

    void Add(QTreeWidgetItem& Parent, int Index)
    {
        if (FIsShown[Index])
            return;
        // Marked before its children are added. In a cycle the descent comes back to this phase,
        // and only the mark ends it.
        FIsShown[Index] = true;
        const TPhaseData& Phase = FPhases[Index];
        AddChildren(*new QTreeWidgetItem(&Parent,
                                         {Phase.Description(), QString::number(Phase.ID()),
                                          QString::number(Phase.FirstStep), QString::number(Phase.LastStep)}),
                    Phase.ID());
    }

    bool StartsFromItself(const TPhaseData& Phase) const
    {
        // Follows the starts upwards until they return to this phase, which takes at most as many
        // steps as there are phases. The limit is needed for a phase that merely leads into a
        // cycle: it never returns to itself and belongs below a member of that cycle.
        const TPhaseData* Ancestor = &Phase;
        for (int Depth = 0; Depth < FPhases.Count() && Ancestor && Ancestor->Parameters.StartPhase >= 0;
             ++Depth)
            if (Ancestor = FPhases.GetPhase(Ancestor->Parameters.StartPhase); Ancestor == &Phase)
                return true;
        return false;
    }

    const TPhaseDataList& FPhases;
    std::vector<bool> FIsShown;
};

} // namespace

TPhaseTreeForm::TPhaseTreeForm(QWidget* Owner, const TPhaseDataList& Phases) : TPlacedDialog(Owner)
{
    setWindowTitle(TranslateText("Phase tree"));
    auto* Tree = new QTreeWidget;
    Tree->setObjectName("VirtualStringTree");
    Tree->setHeaderLabels({TranslateText("Phase"), TranslateText("ID"), TranslateText("First step"),
                           TranslateText("Last step")});
    Tree->header()->setStretchLastSection(false);
    Tree->header()->setDefaultSectionSize(80);
    Tree->header()->setSectionResizeMode(0, QHeaderView::Stretch);
    TPhaseTreeFiller(Phases).Fill(*Tree->invisibleRootItem());
    Tree->expandAll();
    (new QVBoxLayout(this))->addWidget(Tree);
    FinishConstruction();
}
