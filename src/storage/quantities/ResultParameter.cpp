/*
 * Gives each distinct name one number for the life of the process, from a table shared by all
 * threads, so that a parameter need hold only that number.
 */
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

TResultParameter::TResultParameter(const QString& Name)
{
    if (Name.isEmpty())
        return;
    TNames& All = Names();
    const std::lock_guard Guard(All.Lock);
    int& Number = All.Numbers[Name];
    // QHash inserts 0 for a new name, so numbers start at 1.
    if (Number == 0) {
        All.Names.push_back(Name);
        Number = int(All.Names.size());
    }
    FNumber = Number;
}

QString TResultParameter::Name() const
{
    if (FNumber == 0)
        return {};
    TNames& All = Names();
    const std::lock_guard Guard(All.Lock);
    return All.Names[FNumber - 1];
}
