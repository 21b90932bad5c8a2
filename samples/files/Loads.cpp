/*
 * Puts the drawn loads into the blocks of a file: where they act and how large they are. LoadsOf
 * picks the chains of one load type in one system. WriteLoadPlaces and WriteLoads both use it in
 * 2D to go through system A and then system B, so that values and places match by position. A 3D
 * model has blocks per load type instead. WriteDrawnLoads calls WriteLoads with a factor that
 * depends on the parts present.
 */
#include "samples/files/SampleFiles.h"

std::vector<const TSampleFiles::TChain*> TSampleFiles::LoadsOf(TStructureType Type, bool IsSystemB) const
{
    std::vector<const TChain*> Result = Structures.ChainsOf(Type);
    std::erase_if(Result, [&](const TChain* Load) { return Load->Drawn->IsSystemB != IsSystemB; });
    return Result;
}

void TSampleFiles::WriteLoadPlaces(TBlockWriter& Writer) const
{
    if (Is3D()) {
        Writer.Write("FSLOA1C", Structures.NodesOf(fsPointLoad));
        Writer.Write("FSLOA3C", Groups(fsLineLoad));
        Writer.Write("FSDLOAC", Groups(fsDistLoad, true));
        return;
    }
    // System A, then system B. Line loads: the chain of every element, then their nodes.
    std::vector<int> Lines,
        Points{int(LoadsOf(fsPointLoad, false).size()), int(LoadsOf(fsPointLoad, true).size())};
    // The numbers run on from system A to system B. With line loads of 2 and 1 elements in A and
    // one of 1 element in B, Lines becomes 1, 1, 2, -1, nodes of A, -1, 3, -1, nodes of B.
    int ChainNo = 0;
    for (const bool IsSystemB : {false, true}) {
        for (const TChain* Load : LoadsOf(fsLineLoad, IsSystemB))
            Lines.insert(Lines.end(), Load->ElementCount(), ++ChainNo);
        Lines.push_back(-1);
        for (const TChain* Load : LoadsOf(fsLineLoad, IsSystemB))
            Append(Lines, Load->Nodes);
        if (!IsSystemB)
            Lines.push_back(-1);
        for (const TChain* Load : LoadsOf(fsPointLoad, IsSystemB))
            Append(Points, Load->Nodes);
    }
    Writer.Write("TRALOAD", Lines);
    Writer.Write("NFORCES", Points);
}

void TSampleFiles::WriteLoads(TBlockWriter& Writer, TLoadBlocks Blocks,
                              const std::function<double(TSamplePart)>& FactorOf) const
{
    const auto LoadOf = [&](const TDrawnStructure& Drawn) {
        return FactorOf(Drawn.Part) *
               Model.Global(Blocks == TLoadBlocks::Dynamic ? Drawn.DynamicLoad : Drawn.Vector);
    };
    if (Is3D()) {
        constexpr std::pair<TStructureType, std::array<const char*, 3>> Names[] = {
            {fsPointLoad, {"FSLOAD1", "APLOAD1", "DYLOAD1"}},
            {fsLineLoad, {"FSLOAD3", "APLOAD3", "DYLOAD3"}},
            {fsDistLoad, {"FSDLOAD", "APDLOAD", "DYDLOAD"}}};
        // The value of Blocks is the index of the name, so the names in a row have to keep the
        // order of the enumerators.
        for (const auto& [Type, Name] : Names)
            Writer.Write(Name[int(Blocks)], Tabulate(Structures.NodePlaces(Type), [&](const TPlace& Place) {
                             return Components(LoadOf(*Place.Drawn));
                         }));
        return;
    }
    std::vector<double> Lines, Points, Moments;
    for (const bool IsSystemB : {false, true}) {
        const auto Pair = [&](const TChain* Load) {
            return std::array{LoadOf(*Load->Drawn).X, LoadOf(*Load->Drawn).Y};
        };
        // The load is the same along its chain, so its pair is repeated for every node that
        // WriteLoadPlaces lists.
        for (const TChain* Load : LoadsOf(fsLineLoad, IsSystemB))
            for (std::size_t Node = 0; Node < Load->Nodes.size(); ++Node)
                Append(Lines, Pair(Load));
        Append(Points, Tabulate(LoadsOf(fsPointLoad, IsSystemB), Pair, toByValue));
        for (const TChain* Load : LoadsOf(fsPointLoad, IsSystemB))
            Moments.push_back(FactorOf(Load->Drawn->Part) * Load->Drawn->Moment);
    }
    const bool IsApplied = Blocks == TLoadBlocks::Applied;
    Writer.Write(IsApplied ? "APLOAD3" : "TRALOAD", Lines);
    Writer.Write(IsApplied ? "APLOAD1" : "NFORCES", Points);
    if (IsApplied)
        return;
    // A single moment other than zero brings in the whole list, zeros included, because a moment
    // belongs to its point load by position.
    if (std::ranges::any_of(Moments, [](double Moment) { return Moment != 0; }))
        Writer.Write("NMOMENT", Moments);
    if (const auto Nodes = Structures.NodePlaces(fsPrediscDispl); !Nodes.empty())
        Writer.Write("PRESDIS", Vectors(false, std::ssize(Nodes),
                                        [&](std::int64_t Node) { return LoadOf(*Nodes[Node].Drawn); }));
}

void TSampleFiles::WriteDrawnLoads(TBlockWriter& Writer, const TSampleParts& Parts) const
{
    // Has becomes 1 or 0, so an absent load keeps its record, with zeros, and the later ones don't
    // shift.
    WriteLoads(Writer, TLoadBlocks::Drawn, [&](TSamplePart Part) { return double(Parts.Has(Part)); });
}
