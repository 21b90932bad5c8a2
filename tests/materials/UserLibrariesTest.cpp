/*
 * Loads libraries of user-defined soil models and checks what a soil set takes from them: names,
 * units and visibility of its parameters. The second test uses a library that breaks down, and
 * checks that the answers it does give are kept while placeholders fill the gaps.
 */
#include "materials/soil/UserLibraries.h"

#include "materials/MaterialList.h"
#include "materials/soil/SoilMaterial.h"

#include <gtest/gtest.h>

#include <QCoreApplication>

TEST(UserLibraries, NameTheParametersOfASoil)
{
    TSvkMaterialList List;
    auto& Soil = List.CreateMaterial<TMatSoil>();
    Soil.SetSoilModel(smvUserDefined);
    EXPECT_FALSE(Soil.GetParameter(ppUser, 1)->Visible());
    // Projects name the library of the system that they come from.
    Soil.SetText(ppUserDLLName, QStringLiteral("SAMPLEMODELS.DLL"));
    Soil.SetText(ppUserModel, QStringLiteral("Sample plastic"));
    ASSERT_TRUE(Soil.UserModel());
    EXPECT_EQ(Soil.UserModel()->StateVariables.at(0).Name, "Plastic strain");
    const TMatProperty& Stiffness = *Soil.GetParameter(ppUser, 1);
    EXPECT_EQ(Stiffness.Caption(), "E");
    EXPECT_EQ(Stiffness.PresentationUnitSymbol(List.PresentationUnitConverter()), "kN/m^2#");
    // 12 is the display value and 1 the parameter number; the stored value is a thousand times as
    // large.
    Soil.SetParameterValue(ppUser, 12, 1);
    EXPECT_EQ(Soil.Value(ppUser, 1), 12000);
    // The library breaks down when asked for this one.
    EXPECT_EQ(Soil.GetParameter(ppUser, 2)->PresentationUnitSymbol(List.PresentationUnitConverter()),
              "[ - ]");
    // The failure on the second parameter must not spoil the third. The model ends there, so the
    // fourth stays hidden.
    EXPECT_EQ(Soil.GetParameter(ppUser, 3)->Caption(), "c");
    EXPECT_TRUE(Soil.GetParameter(ppUser, 3)->Visible());
    EXPECT_FALSE(Soil.GetParameter(ppUser, 4)->Visible());
}

TEST(UserLibraries, CrashOrHangCostsOnlyWhatWasAsked)
{
    const TUserDLLs Libraries(QCoreApplication::applicationDirPath() + QStringLiteral("/udsm-crash"));
    const TUserDLL* Library = Libraries.FindUserDLL(QStringLiteral("CrashingModels.so"));
    ASSERT_TRUE(Library);
    EXPECT_FALSE(Library->IsHealthy());
    EXPECT_EQ(Library->Models.size(), 2u) << "only those that it has are offered";
    EXPECT_EQ(Library->Models.at(1).Name, "<Model 2>");
    EXPECT_EQ(Library->Models[1].Parameters.at(2).Name, "c");
    // The values of a set are still shown.
    const TUserModel* Model =
        Libraries.UserModel(QStringLiteral("CRASHINGMODELS.DLL"), QStringLiteral("Its model"));
    ASSERT_TRUE(Model);
    // Index 49 counts from zero, while the number in the placeholder counts from one.
    EXPECT_EQ(Model->Parameters.at(49).Name, "<Parameter 50>");
    // A shortened name of six letters, a tilde and a number finds its library; a name without a
    // match comes back unchanged.
    EXPECT_EQ(Libraries.UnMangleFileName(QStringLiteral("CRASHI~1.DLL")), Library->Name);
    EXPECT_EQ(Libraries.UnMangleFileName(QStringLiteral("Other.dll")), "Other.dll");
}
