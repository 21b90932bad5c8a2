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
    const auto Found = std::ranges::find(FGraphs, Graph.Key, &TGraph::Key);
    if (Found == FGraphs.end()) {
        Graph.Key = ++FLastKey;
        FGraphs.push_back(Graph);
    } else {
        *Found = Graph;
    }
    OnChanged.Notify();
}

void TGraphList::Delete(int Index)
{
    Q_ASSERT(IsValidIndex(Index, Count()));
    FGraphs.erase(FGraphs.begin() + Index);
    OnChanged.Notify();
}

std::function<void()> TGraphList::PrepareSave(const QString& Folder)
{
    std::vector<QByteArray> Items;
    std::ranges::transform(FGraphs, std::back_inserter(Items), ItemOf);
    return FFile.PrepareSave(FileName(), FProjectDir.Charts(TProjectDir::fuWrite), Items, Folder);
}
