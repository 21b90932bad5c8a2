#include "curves/CurvesManager.h"

#include "core/text/Xml.h"
#include "storage/project/ProjectDir.h"

namespace {

QByteArray ItemOf(const TNodeStressPoint& Point)
{
    return WriteXmlItem([&](QXmlStreamWriter& Writer) { Point.SaveToXML(Writer); });
}

} // namespace

bool TCurvesManager::Initialize(const TProjectDir& ProjectDir, const TDataModel& Model)
{
    const bool IsIntact =
        FFile.Load(ProjectDir.NSL(), [&](const QByteArray& Item) -> std::optional<QByteArray> {
            QString Error;
            TNodeStressPoint Point;
            Point.LoadFromXML(TXmlNode::ParseLeniently(Item, Error), Model);
            if (!Point.Valid() || !FNodeStressPointList.Add(Point))
                return {};
            return ItemOf(Point);
        });
    FNodeStressPointList.SetChanged(false);
    return IsIntact;
}

void TCurvesManager::Save(const TProjectDir& ProjectDir)
{
    if (!FNodeStressPointList.Changed())
        return;
    std::vector<QByteArray> Items;
    std::ranges::transform(FNodeStressPointList, std::back_inserter(Items), ItemOf);
    FFile.Save(ProjectDir.NSL(), ProjectDir.NSL(TProjectDir::fuWrite), Items);
    FNodeStressPointList.SetChanged(false);
}
