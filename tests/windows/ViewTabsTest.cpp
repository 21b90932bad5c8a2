#include "windows/ViewTabs.h"

#include <gmock/gmock.h>

#include <QIcon>

using testing::ElementsAre;

namespace {

class ViewTabs : public testing::Test
{
protected:
    std::vector<std::string> Shown(const std::vector<std::string>& Titles, int Width)
    {
        Tabs.Clear();
        for (const std::string& Each : Titles) {
            const QString Title = QString::fromStdString(Each);
            Tabs.Add({}, Title, Title.section(" - ", 0, 0));
        }
        Tabs.resize(Width, Tabs.sizeHint().height());
        Tabs.FitTitles();
        std::vector<std::string> Texts;
        for (int Tab = 0; Tab < Tabs.count(); ++Tab)
            Texts.push_back(Tabs.tabText(Tab).toStdString());
        return Texts;
    }

    TViewTabs Tabs;
};

TEST_F(ViewTabs, DropFirstWhatTheLongTitlesShare)
{
    const std::vector<std::string> Titles{"Dam - Results, Safety (7/23), Total displacements u_x",
                                          "Dam - Results, Safety (7/23), Total displacements u_y",
                                          "Dam - Results, cross section A-A*, Safety (7/23), Shear & slip",
                                          "Dam - Chart"};
    EXPECT_EQ(Shown({Titles[0], Titles[1]}, 3000), std::vector(Titles.begin(), Titles.begin() + 2));
    EXPECT_THAT(Shown(Titles, 900), ElementsAre("Total displacements u_x", "Total displacements u_y",
                                                "cross section A-A*, Shear && slip", "Dam - Chart"));
    EXPECT_EQ(Tabs.Title(0).toStdString(), Titles[0]);
}

TEST_F(ViewTabs, KeepTheQuantityOfATitleThatHasNothingOfItsOwn)
{
    EXPECT_THAT(Shown({"Dam - Results, Safety (7/23), Total displacements u_x",
                       "Dam - Chain 1, Results, Plate, Safety (7/23), Total displacements u_x"},
                      500),
                ElementsAre("Total displacements u_x", "Chain 1, Plate"));
    EXPECT_THAT(Shown({"Dam - Results, cross section A-A*, Safety (7/23), Suction",
                       "Dam - Results, cross section A-A*, Safety (7/23), Suction, not smoothed"},
                      500),
                ElementsAre("Suction", "Suction, not smoothed"));
}

TEST_F(ViewTabs, KeepTheProjectWhereItDiffers)
{
    EXPECT_THAT(Shown({"Dam of the upper lake - Results, Safety (7/23), Total displacements u_x",
                       "Tunnel under the old town - Results, Safety (7/23), Total displacements u_x"},
                      500),
                ElementsAre("Dam of the upper lake", "Tunnel under the old town"));
    EXPECT_THAT(
        Shown({"Dam - Results, Safety (7/23), Total displacements u_x",
               "Dam - Results, Safety (7/23), Table of total displacements", "Pit - Chart"},
              700),
        ElementsAre("Dam, Total displacements u_x", "Dam, Table of total displacements", "Pit - Chart"));
}

} // namespace
