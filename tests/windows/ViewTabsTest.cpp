/*
 * Checks how the titles of view tabs get shorter as the bar gets narrower. The fixture fills the
 * bar, gives it a width, has the titles fitted and reads the tab texts. With enough room titles
 * stay whole; then the parts named as shared go, and then whatever all of them begin with. Texts
 * that tell the views apart have to survive each stage.
 */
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
        std::vector<TViewTab> Views;
        for (const std::string& Title : Titles)
            Views.push_back({.Title = QString::fromStdString(Title)});
        return Shown(std::move(Views), Width);
    }
    std::vector<std::string> Shown(std::vector<TViewTab> Views, int Width)
    {
        Tabs.Clear();
        for (TViewTab& View : Views) {
            View.Shared = QStringList{"Results", "Winter, 90 days (7/23)"};
            Tabs.Add({}, View);
        }
        // The width has to be set before FitTitles, which chooses the texts by it.
        Tabs.resize(Width, Tabs.sizeHint().height());
        Tabs.FitTitles();
        std::vector<std::string> Texts;
        for (int Tab = 0; Tab < Tabs.count(); ++Tab)
            Texts.push_back(Tabs.tabText(Tab).toStdString());
        return Texts;
    }

    TViewTabs Tabs;
};

TEST_F(ViewTabs, DropThePhaseAndThenWhatAllBeginWith)
{
    const std::vector<std::string> Titles{
        "Dam - Results, Winter, 90 days (7/23), Total displacements u_x",
        "Dam - Results, Winter, 90 days (7/23), Total displacements u_x, at nodes, not smoothed",
        "Dam - Results, cross section A-A*, Winter, 90 days (7/23), Shear & slip", "Dam - Chart"};
    EXPECT_EQ(Shown({Titles[0], Titles[1]}, 3000), std::vector(Titles.begin(), Titles.begin() + 2));
    // Qt takes a single & in a tab text as the mark of a shortcut key, so it is doubled to be
    // shown.
    EXPECT_THAT(Shown(Titles, 1000), ElementsAre("Dam - Total displacements u_x",
                                                 "Dam - Total displacements u_x, at nodes, not smoothed",
                                                 "Dam - cross section A-A*, Shear && slip", "Dam - Chart"));
    EXPECT_THAT(Shown(Titles, 500),
                ElementsAre("Total displacements u_x", "Total displacements u_x, at nodes, not smoothed",
                            "cross section A-A*, Shear && slip", "Chart"));
    // One title is the beginning of the other here. Only "Dam - " is dropped, as removing all they
    // share would leave the second tab empty.
    EXPECT_THAT(Shown({Titles[1], Titles[0]}, 100),
                ElementsAre("Total displacements u_x, at nodes, not smoothed", "Total displacements u_x"));
    EXPECT_EQ(Tabs.Title(0).toStdString(), Titles[1]);
    EXPECT_THAT(Shown({Titles[0], "Pit - Chart"}, 100),
                ElementsAre("Dam - Total displacements u_x", "Pit - Chart"));
}

TEST_F(ViewTabs, KeepWhatTellsVariantsApart)
{
    std::vector<TViewTab> Views;
    // The names also share the "V", but the cut falls between words, so V1 does not shrink to 1.
    for (const char* Name : {"V1", "V2 (wet)", "V12"}) {
        const QString Variant = QString("Harbour North ") + Name;
        Views.push_back({.Title = "Dam (" + Variant + ") - Results, Total displacements u_x",
                         .Project = "Dam",
                         .Variant = Variant});
    }
    EXPECT_THAT(Shown(Views, 700),
                ElementsAre("V1 - Total displacements u_x", "V2 (wet) - Total displacements u_x",
                            "V12 - Total displacements u_x"));
    // With a second project among the views, the project names have to come back. The brackets in
    // this one belong to the name and are no variant.
    Views[2] = {.Title = "Pit (outdated) - Results, Total displacements u_x", .Project = "Pit (outdated)"};
    EXPECT_THAT(Shown(Views, 700),
                ElementsAre("Dam (V1) - Total displacements u_x", "Dam (V2 (wet)) - Total displacements u_x",
                            "Pit (outdated) - Total displacements u_x"));
}

} // namespace
