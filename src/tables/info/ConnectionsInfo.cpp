/*
 * Lists beam-plate and plate-plate connections with their freedoms along three axes. Build calls
 * AddConnections once per class, and both calls go through the same list of hinge points, keeping
 * those of their own class. FreedomRow turns three axes into one row of texts below a connection.
 */
#include "core/text/Translate.h"
#include "project/OutputProjectManager.h"
#include "tables/info/InfoBuilders.h"

namespace {

QStringList FreedomRow(const QString& Caption, const std::array<TConnectionAxis, 3>& Axes)
{
    const QStringList Freedoms{TranslateText("Fixed"), TranslateText("Free"), TranslateText("Plastic"),
                               TranslateText("Elastoplastic")}; // by TConnectionFreedom
    QStringList Row{Caption};
    // The freedom is the index into the texts. For an index outside the list, value gives an empty
    // string, so the row keeps its four cells and the axes stay under their headers.
    for (const TConnectionAxis& Axis : Axes)
        Row += Freedoms.value(Axis.Freedom);
    return Row;
}

void AddConnections(TTreeNodeInfo& Root, const TStructureList& Structures, TStructureClass Class,
                    const QString& Caption)
{
    const auto Numbered = [](const QString& Text, int Number) { return FormatText(u"%s %d", Text, Number); };
    const QString Axis = TranslateText("Axis");
    TTreeNodeInfo* Section = nullptr;
    for (const TStructure& Connection : Structures.Items(fsHingePoint)) {
        if (Connection.Class != Class)
            continue;
        // The section is made at the first match, so a class without connections leaves no heading
        // behind.
        if (!Section)
            Section = &Root.AddChild({Caption, Numbered(Axis, 1), Numbered(Axis, 2), Numbered(Axis, 3)});
        // The count is taken before the row is added, so numbering starts at 1 in each section.
        TTreeNodeInfo& Row =
            Section->AddChild({Numbered(TranslateText("Connection"), Section->ChildCount() + 1)});
        // The first node pair stands for the whole connection. Without pairs the connection keeps
        // its numbered row but has no freedoms below it.
        if (const auto& Pairs = Connection.Get<TConnectionFacts>().NodePairs; !Pairs.empty()) {
            Row.AddChild(FreedomRow(TranslateText("Translation freedom"), Pairs.front().Translation));
            Row.AddChild(FreedomRow(TranslateText("Rotation freedom"), Pairs.front().Rotation));
        }
    }
}

} // namespace

std::unique_ptr<TRootTreeNodeInfo> TConnectionsInfoBuilder::Build(TOutputProjectManager& Project)
{
    auto Root =
        std::make_unique<TRootTreeNodeInfo>(TranslateText("Connections information"), Project.PrintContext(),
                                            TTreeColumns{.Printed = {300, 150, 150, 150, 150}});
    const TStructureList& Structures = Project.DataModel().Structures;
    AddConnections(*Root, Structures, scBeamPlateConnection, TranslateText("Beam-plate connections"));
    AddConnections(*Root, Structures, scPlatePlateConnection, TranslateText("Plate-plate connections"));
    return Root;
}
