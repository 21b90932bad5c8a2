/*
 * Shows per kind of structure which elements are active in which phase. CreateTables fixes the
 * kinds, FillRows collects the numbers and flags, and CreateColumns turns them into cells, so they
 * must run in that order. FTables carries the data between them.
 */
#include "tables/model/ActiveStructuresTable.h"

#include "core/text/MarkupText.h"
#include "core/text/Translate.h"
#include "project/OutputProjectManager.h"

void TTableDataActiveStructures::CreateTables()
{
    Caption = TranslateText("Active structures");
    for (const TStructureType Type : {fsBeam, fsPlate, fsPlate2D, fsWall, fsInterface, fsGeoGrid,
                                      fsPointSupport, fsHeatpipe, fsEmbeddedPile, fsVolumePile, fsFixedAnchor,
                                      fsNodeToNodeAnchor, fsFloor, fsGeoGrid2D, fsEmbeddedPileRow}) {
        AddTable(CaptionOf(Type));
        // Pushed together with AddTable, so that an index means the same table in FTables and in
        // the base class.
        FTables.push_back({Type});
    }
}

void TTableDataActiveStructures::FillRows()
{
    // CreateColumns asks for the same results, which makes the phase index there fit ActivePhase.
    const TPhaseResults& Results = ProjectManager().PhaseResults(TStepNotes::LastOfPhases);
    for (TActiveStructuresData& Table : FTables) {
        for (const TStructure& Structure : DataModel().Structures.Items(Table.Type))
            Table.IDs.push_back(Structure.ID);
        for (const TPhaseResult& Phase : Results.Phases) {
            // The phase lists positions from 1, which need not be the elements' numbers.
            std::vector<bool>& IsActive = Table.ActivePhase.emplace_back(Table.IDs.size());
            // Position 3 sets flag 2, whatever the ID of that element is. The flags start as
            // false, and a position outside the list is ignored instead of written past the end.
            for (const int Position : Phase.EnabledStructures[Table.Type])
                if (Position >= 1 && Position <= std::ssize(IsActive))
                    IsActive[Position - 1] = true;
        }
    }
}

void TTableDataActiveStructures::CreateColumns()
{
    const auto& Phases = ProjectManager().PhaseResults(TStepNotes::LastOfPhases).Phases;
    for (int Index = 0; Index < NrTabels(); ++Index) {
        const TActiveStructuresData& Table = FTables[Index];
        AddFixedColumn(Index, TranslateText("Id"), Table.IDs.size(),
                       IntegerCells(Table.IDs, std::identity()));
        // An empty cell would claim that they are inactive.
        const auto Unknown = TextCells(Table.IDs, [Text = TranslateText("N/A")](int) { return Text; });
        // One column per phase, even if the phase has no data on this kind of structure. The
        // description is free text in a markup header, so it is escaped.
        for (std::size_t Phase = 0; Phase < Phases.size(); ++Phase)
            AddValueColumn(Index, EscapeMarkupText(Phases[Phase].Description()), {}, Table.IDs.size(),
                           Phases[Phase].KnownStructures.Has(Table.Type)
                               ? MarkCells(Table.ActivePhase[Phase], [](bool IsActive) { return IsActive; })
                               : Unknown);
    }
}
