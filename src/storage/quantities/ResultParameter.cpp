#include "storage/quantities/ResultParameter.h"

#include <QHash>

#include <mutex>
#include <vector>

namespace {

struct TNames
{
    std::mutex Lock;
    QHash<QString, int> Numbers; // from 1
    std::vector<QString> Names;
};

TNames& Names()
{
    static TNames Names;
    return Names;
}

} // namespace

TResultParameter TResultParameter::State(const QString& Name)
{
    TResultParameter Parameter;
    if (Name.isEmpty())
        return Parameter;
    TNames& All = Names();
    const std::lock_guard Guard(All.Lock);
    int& Number = All.Numbers[Name];
    if (Number == 0) {
        All.Names.push_back(Name);
        Number = int(All.Names.size());
    }
    Parameter.FValue = Number;
    return Parameter;
}

QString TResultParameter::StateName() const
{
    if (FValue <= 0)
        return {};
    TNames& All = Names();
    const std::lock_guard Guard(All.Lock);
    return All.Names[FValue - 1];
}
