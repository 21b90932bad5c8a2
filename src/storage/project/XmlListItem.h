#pragma once

#include <QStringList>

#include <map>
#include <vector>

// What an item of a list says, whoever wrote it: the texts and attributes of its elements. Other programs
// indent it otherwise, and leave out what they don't know.
class TXmlListItem
{
public:
    explicit TXmlListItem(const QByteArray& Xml);
    bool SaysTheSameAs(const TXmlListItem& Other) const;
    // Of one that says the same.
    bool SaysMoreThan(const TXmlListItem& Other) const
    {
        return FStatements.size() > Other.FStatements.size();
    }
    // How many of these do.
    std::ptrdiff_t CountIn(const std::vector<TXmlListItem>& Items) const;

private:
    // All under one name together: with another curve it is another chart.
    using TStatements = std::map<QString, QStringList>;

    TStatements FStatements;
    // The steps that it belongs to, by their numbers, and by their places in the phases. Another calculation
    // may have changed the numbers, and only this program knows the places.
    TStatements FSteps, FPlaces;
};
