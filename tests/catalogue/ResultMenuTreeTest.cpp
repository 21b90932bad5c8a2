/*
 * Builds the result menus for a described view and checks their order, their language and which
 * items they offer. A test takes a starting state from ModelViewMenus, changes some of its fields
 * and passes it to BuildResultMenus or IsOffered. Menus are mostly found by their English caption,
 * so a test that switches the language has to switch it back.
 */
#include "catalogue/ReportCatalogue.h"
#include "core/text/Translate.h"
#include "support/ModelViewMenus.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

// Searches depth first and returns the children of the first match. The pointer leads into the
// given tree and is valid only as long as that lives. Null means no such caption, whereas a match
// without children gives an empty list.
const std::vector<TResultMenuItem>* FindMenu(const std::vector<TResultMenuItem>& Items,
                                             const QString& Caption)
{
    for (const TResultMenuItem& Item : Items) {
        if (Item.Caption == Caption)
            return &Item.Items;
        if (const auto* Found = FindMenu(Item.Items, Caption))
            return Found;
    }
    return nullptr;
}

std::vector<QString> CaptionsIn(const TMenuVisibiltyData& Current, const QString& Caption)
{
    // Has to outlive Items, which points into it.
    const std::vector<TResultMenuItem> Menus = BuildResultMenus(Current);
    std::vector<QString> Result;
    // A missing menu and an empty one both give an empty result.
    if (const auto* Items = FindMenu(Menus, Caption))
        for (const TResultMenuItem& Item : *Items)
            Result.push_back(Item.Caption);
    return Result;
}

TEST(ResultMenus, HidingAQuantityRemovesItsImageAndItsTable)
{
    const TReportInformation &Image = ReportCatalogue()[riGroundwaterHead],
                             &Table = *ReportCatalogue().FindInformationOfContourType(
                                 otTable, Image.PrimaryContourType()),
                             &Other = ReportCatalogue()[riDeformedMesh];
    // The submenu b holds nothing but the image, so it must vanish with it. The table goes because
    // it has the same quantity, although it stands elsewhere.
    std::vector<TResultMenuItem> Menus = {
        {.Caption = "a",
         .Items = {{.Caption = "b", .Items = {{"image", &Image}}}, {"other", &Other}, {"table", &Table}}}};
    HideMenus(Menus, Image.PrimaryContourType());
    EXPECT_EQ(Menus, (std::vector<TResultMenuItem>{{.Caption = "a", .Items = {{"other", &Other}}}}));
}

TEST(ResultMenus, StandInOrder)
{
    const TMenuVisibiltyData Plane = ModelViewMenus(ptSorvik2DX), Space = ModelViewMenus(ptSorvik3DComplete);
    // Groups without a submenu stand at their own place among the submenus, each in its order.
    EXPECT_THAT(CaptionsIn(Plane, "&Deformations"),
                ElementsAre("Deformed mesh |u|", "Total displacements", "Sum phase displacements",
                            "Phase displacements", "Incremental displacements", "Extreme total displacements",
                            "Extreme phase displacements", "Velocities", "Accelerations",
                            "Accelerations (in 'g')", "Total cartesian strains", "Phase cartesian strains",
                            "Incremental cartesian strains", "Total strains", "Phase strains",
                            "Incremental strains"));
    EXPECT_THAT(
        CaptionsIn(Plane, "Velocities"),
        ElementsAre("v_x#", "v_y#", "|v|", "Table", "Extreme phase velocities", "Extreme total velocities"));
    EXPECT_THAT(CaptionsIn(Space, "Velocities"), ElementsAre("v_x#", "v_y#", "v_z#", "|v|", "Table"));

    EXPECT_THAT(CaptionsIn(Plane, "Pore pressures"),
                testing::Not(testing::Contains("Cavitation cut off points"))); // it has no quantity
    // However many groups of the menu have tables, they share one item.
    EXPECT_EQ(std::ranges::count(CaptionsIn(Plane, "Pore pressures"), "Table"), 1);

    std::vector<QString> Menus;
    for (const TResultMenuItem& Menu : BuildResultMenus(Space))
        Menus.push_back(Menu.Caption);
    // No menu of forces here; the structures set below bring it in.
    EXPECT_THAT(Menus, ElementsAre("&Mesh", "&Deformations", "&Stresses"));

    // Two categories of structures share one menu.
    TMenuVisibiltyData Structures = Space;
    Structures.StructureTypeSet = {fsBeam, fsPlate};
    // N comes from one of the two categories and N_1# from the other.
    EXPECT_THAT(CaptionsIn(Structures, "F&orces"), testing::IsSupersetOf({QString("N"), QString("N_1#")}));
}

TEST(ResultMenus, SpeakTheChosenLanguage)
{
    InitTranslation("es");
    const std::vector<TResultMenuItem> Menus = BuildResultMenus(ModelViewMenus(ptSorvik3DComplete));
    // Switched back before the first assertion, which could leave the test and keep Spanish for
    // those that follow. The captions stay Spanish, as they are translated while the menus are
    // built.
    InitTranslation("en");
    ASSERT_GT(Menus.size(), 1u);
    EXPECT_EQ(Menus[1].Caption, "&Deformaciones");
    EXPECT_EQ(Menus[1].Items[1].Caption, "Malla deformada |u|");
}

TEST(ResultMenus, OfferWhatTheStepHolds)
{
    TMenuVisibiltyData Current = ModelViewMenus(ptSorvik2DX);
    const TContourTypeSet Absent{ctVx, ctQtx, ctQty, ctQtz, ctQtTot, ctSoilTemperatures};
    // Holds Absent by reference, so that has to live as long as Current is used.
    Current.IsContourTypePresent = [&](TContourType ContourType) { return !Absent.Has(ContourType); };
    // Without ctVx the list begins with the next component.
    EXPECT_EQ(CaptionsIn(Current, "Velocities").front(), "v_y#");
    // Not even the table, which still has coordinates.
    EXPECT_THAT(CaptionsIn(Current, "Heat flow"), testing::IsEmpty());
}

TEST(ResultMenus, DependOnTheView)
{
    const int CrossSectionShear = 56, UserDefined = 223, HoopForces = 149;
    TMenuVisibiltyData Current = ModelViewMenus(ptSorvik2DX);
    // Refers to Current, so each call sees the changes made just before it.
    const auto IsOfferedID = [&](int ID) { return IsOffered(*ReportCatalogue().FindID(ID), Current); };

    EXPECT_FALSE(IsOfferedID(CrossSectionShear));
    Current.CSType = cst2D;
    EXPECT_TRUE(IsOfferedID(CrossSectionShear));
    // Reset so that the cases below depend on their own conditions alone.
    Current.CSType = cstNone;

    Current.StateParameters = {{"p", ""}};
    // Parameters alone aren't enough: the soil must also have a user-defined model.
    EXPECT_FALSE(IsOfferedID(UserDefined));
    Current.SoilModelTypes.Include(smUserDefined);
    EXPECT_TRUE(IsOfferedID(UserDefined));

    Current.StructureTypeSet = {fsPlate2D};
    // The plate alone isn't enough either, as these forces also need the axisymmetric setting.
    EXPECT_FALSE(IsOfferedID(HoopForces));
    Current.IsAxissymetricDependent = true;
    EXPECT_TRUE(IsOfferedID(HoopForces));
    Current.OutputTypes = {otTable};
    // A view that asks for tables only is not offered this entry, though all its other conditions
    // still hold.
    EXPECT_FALSE(IsOfferedID(HoopForces));
}

TEST(ResultMenus, HaveOneItemPerParameter)
{
    TMenuVisibiltyData Current = ModelViewMenus(ptSorvik3DComplete);
    Current.SoilModelTypes = {smUserDefined};
    // The reverse of the case above: the model is there, but no parameters are.
    EXPECT_THAT(CaptionsIn(Current, "User-defined parameters"), testing::IsEmpty());

    Current.StateParameters = {{"p_c#", "kN/m^2#"}, {"e", "", TResultParameter("[Clay] e")}};
    Current.CalcParameters = {TEntryParameter{"Mine"}};
    const std::vector<TResultMenuItem> Menus = BuildResultMenus(Current);
    const auto& Parameters = *FindMenu(Menus, "User-defined parameters");
    // Two parameters and their table.
    ASSERT_EQ(Parameters.size(), 3u);
    EXPECT_EQ(Parameters[0].Caption, "p_c#");
    // The items share one catalogue entry, and Parameter tells which of them is meant.
    EXPECT_EQ(Parameters[1].Entry->ID, riStateParameter);
    EXPECT_EQ(Parameters[1].Parameter, TResultParameter("[Clay] e"));
    EXPECT_EQ(Parameters[2].Entry->ID, riTableOfStateParameters);
    // Calculated parameters have a menu of their own, built in the same way.
    EXPECT_THAT(CaptionsIn(Current, "Calculated results"), ElementsAre("Mine", "Table"));
}

} // namespace
