#include "curves/GraphList.h"

#include "storage/project/ProjectDir.h"

namespace {

QByteArray ItemOf(const TGraph& Graph)
{
    return WriteXmlItem([&](QXmlStreamWriter& Writer) { Graph.SaveToXML(Writer); });
}

} // namespace

QString TGraphList::FileName() const
{
    return FProjectDir.Charts();
}

bool TGraphList::Load()
{
    FGraphs.clear();
    return FFile.Load(FileName(), [this](const QByteArray& Item) -> std::optional<QByteArray> {
        QString Error;
        const TXmlNode Element = TXmlNode::ParseLeniently(Item, Error);
        if (!Element.IsNamed(u"Chart"))
            return {};
        FGraphs.push_back(TGraph::FromXML(Element));
        FGraphs.back().Key = ++FLastKey;
        return ItemOf(FGraphs.back());
    });
}

void TGraphList::Save(TGraph& Graph)
{
    std::vector<TGraph> Graphs = FGraphs;
    const auto Found = std::ranges::find(Graphs, Graph.Key, &TGraph::Key);
    const int Key = Found == Graphs.end() ? ++FLastKey : Graph.Key;
    (Found == Graphs.end() ? Graphs.emplace_back(Graph) : * Found = Graph).Key = Key;
    Replace(std::move(Graphs));
    Graph.Key = Key;
}

void TGraphList::Delete(int Index)
{
    Q_ASSERT(IsValidIndex(Index, Count()));
    std::vector<TGraph> Graphs = FGraphs;
    Graphs.erase(Graphs.begin() + Index);
    Replace(std::move(Graphs));
}

void TGraphList::Replace(std::vector<TGraph> Graphs)
{
    std::vector<QByteArray> Items;
    std::ranges::transform(Graphs, std::back_inserter(Items), ItemOf);
    FFile.Save(FileName(), FProjectDir.Charts(TProjectDir::fuWrite), Items);
    FGraphs = std::move(Graphs);
    OnChanged.Notify();
}
