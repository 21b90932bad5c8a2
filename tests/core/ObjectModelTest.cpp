/*
 * Checks the object model as a whole: class information, unique names, undo and redo, lists that
 * own or just refer to objects, and user features attached to an object. The fixture TModel joins
 * a manager, an owning list and a counting observer; its AddCase creates objects whose names and
 * changes the manager records. TLoadCase counts its destructions, which shows when the last owner,
 * be it a list, a pointer or the undo history, lets go. That counter is static and shared, so
 * tests that read it set it to 0 first.
 */
#include "core/objects/ClassRegistry.h"
#include "core/objects/ObjectManager.h"
#include "core/objects/ObjectNames.h"
#include "core/objects/UserFeature.h"
#include "core/properties/ObjectProperty.h"
#include "core/properties/ScalarProperties.h"

#include <gtest/gtest.h>

namespace {
class TLoadCase : public TSvkObservableObject
{
    SVK_CLASS(TLoadCase, TSvkObservableObject)

public:
    using TSvkObservableObject::TSvkObservableObject;
    // Adds 1 for an ordinary object and 0 for one that CreatedForRevert reports, so such objects
    // do not upset the count.
    ~TLoadCase() override { Destroyed += !CreatedForRevert(); }
    TIPDouble& Depth() const { return *GetIntrinsicPropertyAs<TIPDouble>("Depth"); }
    static inline int Destroyed = 0;

protected:
    void CreateIntrinsicPropertyDeclarations(TSvkIntrinsicPropertyDeclarationList& List) const override
    {
        // Called first so that the inherited properties come before Depth; a test below relies on
        // that order.
        TSvkObservableObject::CreateIntrinsicPropertyDeclarations(List);
        List.Add(std::make_unique<TIPDoubleDeclaration>("Depth", "Depth", 3, 0, 100));
    }
    // The undo tests come back to this 7 when the changes to Depth have been taken back.
    void SetDefaultValues() override { Depth().SetValue(7); }
};

class TDeepLoadCase : public TLoadCase
{
    SVK_CLASS(TDeepLoadCase, TLoadCase, "Deep")

public:
    using TLoadCase::TLoadCase;
};

class TSupport : public TSvkUserFeature
{
    SVK_CLASS(TSupport, TSvkUserFeature, "Support")

public:
    using TSvkUserFeature::TSvkUserFeature;
};

class TBeam : public TSvkUserFeature
{
    SVK_CLASS(TBeam, TSvkUserFeature, "Beam")

public:
    using TSvkUserFeature::TSvkUserFeature;
};

QStringList Names(const TSvkObjectList& List)
{
    QStringList Result;
    for (int Index = 0; Index < List.Count(); ++Index)
        Result << List.Item(Index)->Name();
    return Result;
}

// The manager is declared before the list that uses it and is therefore destroyed after it.
struct TModel : testing::Test
{
    // The returned reference stays valid while the list or the undo history holds the object; the
    // local pointer ends here.
    TLoadCase& AddCase(const QString& Name = {})
    {
        std::shared_ptr<TLoadCase> Case = MakeObject<TLoadCase>(&Manager);
        // The object already has a generated name such as LoadCase_1. Renaming is a step of its
        // own, so adding a named case takes three calls of Undo to take back.
        if (!Name.isEmpty())
            Case->SetName(Name);
        Cases.Add(Case);
        return *Case;
    }

    TSvkObjectManager Manager;
    TSvkObservableObjectList Cases{&Manager};
    int Notifications = 0;
    TObserver Observer{[this](TObservable&, int) { ++Notifications; }};
};
} // namespace

TEST(ClassInfoTest, FallsBackOnTheNearestAncestor)
{
    const TClassInfo& Deep = TDeepLoadCase::StaticClass();
    // The steps are TLoadCase, TSvkObservableObject and TSvkObject. Asked the other way round the
    // distance is -1, which means that the argument is no ancestor.
    EXPECT_EQ(Deep.DistanceTo(TSvkObject::StaticClass()), 3);
    EXPECT_EQ(TLoadCase::StaticClass().DistanceTo(Deep), -1);
    EXPECT_EQ(Deep.TypeName(), "Deep");
    // SVK_CLASS got no type name here, so it is the class name without its T.
    EXPECT_EQ(TLoadCase::StaticClass().TypeName(), "LoadCase");
    EXPECT_EQ(TIPName::StaticClass().TypeName(), "Text");
    EXPECT_EQ(&Deep.Create()->Class(), &Deep);
}

TEST(ObjectNamesTest, MakesValidNames)
{
    // Digits and blanks in front are dropped, words are joined with capitals, and the brackets go
    // while the digit inside them stays.
    EXPECT_EQ(MakeIdentifier(" 2 my soil (2)", icCapitals), "MySoil2");
    EXPECT_EQ(CompactObjectName(" Undrained (A) - X"), "undrainedax");
    // The underscore belongs to the root. Refused are a text without a root, one without a number
    // and one whose number exceeds 2147483647, the largest 32-bit integer.
    EXPECT_EQ(SplitInRootAndIndex("soil_12")->Root, "soil_");
    for (const char* Text : {"123", "soil", "soil_99999999999"})
        EXPECT_FALSE(SplitInRootAndIndex(Text)) << Text;
    // The text contains both kinds of quotes, so it is put between three double quotes.
    EXPECT_EQ(QuoteText("a\"b'c"), "\"\"\"a\"b'c\"\"\"");
    for (const char* Text : {"", "1a", "a b", "_a", "a.b"})
        EXPECT_FALSE(IsValidObjectName(QString(Text))) << Text;
    EXPECT_TRUE(IsValidObjectName(QString("é_1")));
}

TEST_F(TModel, NamesStayUnique)
{
    AddCase();
    AddCase();
    EXPECT_EQ(Names(Cases), QStringList({"LoadCase_1", "LoadCase_2"}));

    TSvkObject& Soil = AddCase("Soil");
    // A refused name leaves the old one without an exception, so callers have to look at Name to
    // see what happened. "LOADCASE_2 " collides because case and blanks do not count in the
    // comparison.
    for (const char* Refused : {"LoadCase_1", "LOADCASE_2 ", "with blank", "9"})
        Soil.SetName(Refused);
    EXPECT_EQ(Soil.Name(), "Soil");
    EXPECT_EQ(Manager.ObjectRegistry().GetObject("soil "), &Soil);

    TSvkObjectRegistry& Registry = Manager.ObjectRegistry();
    // The plain name counts as the first, so numbering starts at 2. With Soil_7 present it goes on
    // after the highest number, at 8.
    EXPECT_EQ(Registry.GetUniqueName("Soil"), "Soil_2");
    AddCase("Soil_7");
    EXPECT_EQ(Registry.GetUniqueName("Soil"), "Soil_8");
    TSvkObject& Last = AddCase("Soil_8");
    Last.SetName("Other");
    EXPECT_EQ(Registry.GetUniqueName("Soil"), "Soil_2")
        << "a number that came free lets the gaps be used again";
    AddCase("Plate_3");
    // A name that ends in a number is continued from its root: Plate_3 gives Plate_4. The number
    // of Long_99999999999 is too large for that, so it gets a new suffix.
    EXPECT_EQ(Registry.GetUniqueName("Plate_3"), "Plate_4");
    AddCase("Long_99999999999");
    EXPECT_EQ(Registry.GetUniqueName("Long_99999999999"), "Long_99999999999_2");

    // While many are renamed only the number that came free counts.
    AddCase("Soil_7");
    TSvkObject& Freed = AddCase("Soil_8");
    Manager.BeginHighPerformanceMode();
    // Outside this mode such a rename made the next name Soil_2; here the freed 8 is handed out
    // again.
    Freed.SetName("Free");
    EXPECT_EQ(Registry.GetUniqueName("Soil"), "Soil_8");
    Manager.EndHighPerformanceMode();
    EXPECT_TRUE(Manager.RevertEnabled());
    // EndHighPerformanceMode has closed the batch already, and an end without a begin throws.
    EXPECT_THROW(Registry.EndBatchRenameMode(), std::exception);
}

TEST_F(TModel, ChangesAreUndoneAndRedone)
{
    TLoadCase& Case = AddCase("Soil");
    // Drops the steps made by AddCase, so that the counts below start at 0.
    Manager.ClearRevertStacks();
    Case.AttachObserver(Observer);

    Case.SetName("Clay");
    Case.Depth().SetValue(12);
    {
        // The order of these two matters: Update is destroyed first, so its notification goes out
        // while the snapshot is still open.
        const TUndoSnapshot Step(Case, "Both");
        const TUpdateBlock Update(Case);
        Case.Depth().SetValue(20);
        Case.Depth().SetValue(30);
        Case.SetName("Peat");
    }
    // One for the name, one for the depth and one for the three changes in the block, which also
    // form a single step.
    EXPECT_EQ(Notifications, 3);
    EXPECT_EQ(Manager.UndoCount(), 3);
    // Index 0 is the newest step.
    EXPECT_EQ(Manager.GetUndoName(0), "Both");
    EXPECT_EQ(Manager.GetUndoName(1), "Set Clay.Depth to \"12\"");

    Manager.Undo();
    EXPECT_EQ(Case.Name(), "Clay");
    EXPECT_EQ(Case.Depth().Value(), 12);
    Manager.Undo();
    EXPECT_EQ(Case.Depth().Value(), 7);
    Manager.Undo();
    EXPECT_EQ(Case.Name(), "Soil");
    // Undoing a rename must also free the name in the registry, or "Clay" could not be used again.
    EXPECT_EQ(Manager.ObjectRegistry().GetObject("Clay"), nullptr);
    for (int Step = 0; Step < 3; ++Step)
        Manager.Redo();
    EXPECT_EQ(Case.Name(), "Peat");
    EXPECT_EQ(Case.Depth().Value(), 30);

    Manager.Undo();
    // Depth is 12 already, so no step is made and the redo step survives. The real change to 13
    // makes it invalid and drops it.
    Case.Depth().SetValue(12); // no change
    EXPECT_EQ(Manager.RedoCount(), 1);
    Case.Depth().SetValue(13);
    EXPECT_EQ(Manager.RedoCount(), 0);
}

TEST_F(TModel, SwappedNamesComeBack)
{
    TSvkObject& A = AddCase("A");
    TSvkObject& B = AddCase("B");
    {
        const TUndoSnapshot Step(A);
        // The detour over "T" is needed because a name in use is refused.
        A.SetName("T");
        B.SetName("A");
        A.SetName("B");
    }
    // Restoring one object at a time would meet a name the other still has, so undo has to get
    // past that clash; redo meets it again.
    Manager.Undo();
    EXPECT_EQ(A.Name() + B.Name(), "AB");
    Manager.Redo();
    EXPECT_EQ(A.Name() + B.Name(), "BA");
}

TEST_F(TModel, DeletedObjectsLiveAsLongAsUndoNeedsThem)
{
    AddCase("A");
    TSvkObject& B = AddCase("B");
    TIPSvkObject Reference;
    Reference.SetValue(&B);
    TSvkObservableObjectList Selection;
    // Added by reference, so Selection does not own B; Cases got a shared pointer and does.
    Selection.Add(B);
    TLoadCase::Destroyed = 0;

    // The undo history takes over the ownership here. That keeps the reference B usable below,
    // although the object counts as freed and has left lists, references and registry.
    Cases.Remove(B);
    EXPECT_EQ(Names(Cases), QStringList{"A"});
    EXPECT_EQ(Selection.Count(), 0);
    EXPECT_EQ(Reference.Value(), nullptr);
    EXPECT_TRUE(B.IsFreed());

    Manager.Undo();
    EXPECT_EQ(Names(Cases), QStringList({"A", "B"}));
    EXPECT_EQ(Reference.Value(), &B);
    EXPECT_EQ(Manager.ObjectRegistry().GetObject("B"), &B);
    Manager.Redo();
    EXPECT_EQ(Manager.ObjectRegistry().GetObject("B"), nullptr);
    // After the redo the object is deleted again but still held for another undo; clearing the
    // stacks lets it go.
    EXPECT_EQ(TLoadCase::Destroyed, 0);
    Manager.ClearRevertStacks();
    EXPECT_EQ(TLoadCase::Destroyed, 1);

    // Creating it is undone, too, and ends it when something else happens instead.
    AddCase("C");
    Manager.Undo();
    Manager.Undo();
    Manager.Undo();
    EXPECT_EQ(Manager.ObjectRegistry().GetObject("LoadCase_1"), nullptr);
    // C is held by the redo stack alone after the three undos. The new object empties that stack,
    // which ends C as the second one destroyed.
    AddCase("D");
    EXPECT_EQ(TLoadCase::Destroyed, 2);
}

TEST_F(TModel, StepsAreLimitedAndBalanced)
{
    TLoadCase& Case = AddCase();
    Manager.SetMaxRevertStack(2);
    for (int Depth = 1; Depth <= 5; ++Depth)
        Case.Depth().SetValue(Depth);
    // Five changes were made, and the oldest three have been dropped.
    EXPECT_EQ(Manager.UndoCount(), 2);
    EXPECT_THROW(Manager.UndoEndSnapshot(), std::exception);

    TUndoSnapshot Try(Case, "Try");
    Case.Depth().SetValue(50);
    // The stacks cannot be cleared while a snapshot is open.
    EXPECT_THROW(Manager.ClearRevertStacks(), std::exception);
    // Restores the 5 from before the snapshot and leaves no step, so the full stack has not lost
    // an older one either.
    Try.Rollback();
    EXPECT_EQ(Case.Depth().Value(), 5);
    EXPECT_EQ(Manager.UndoCount(), 2);
}

TEST_F(TModel, AFailingObserverLeavesNoHalfStep)
{
    TLoadCase &A = AddCase("A"), &B = AddCase("B");
    {
        const TUndoSnapshot Step(&Manager, "Both");
        A.Depth().SetValue(1);
        B.Depth().SetValue(2);
    }
    Observer.SetOnNotify([](TObservable&, int) { throw std::runtime_error("observer"); });
    A.AttachObserver(Observer);
    B.AttachObserver(Observer);
    // The observer's exception comes through after the whole step has been carried out: both
    // depths are back at 7. Stopping at the first throw would leave one object changed and the
    // other not.
    EXPECT_THROW(Manager.Undo(), std::runtime_error);
    EXPECT_EQ(A.Depth().Value() + B.Depth().Value(), 7 + 7);
    EXPECT_THROW(Manager.Redo(), std::runtime_error);
    EXPECT_EQ(A.Depth().Value() + B.Depth().Value(), 1 + 2);
}

TEST(ObjectListTest, ObjectsLeaveTheListsThatHoldThem)
{
    auto Case = MakeObject<TLoadCase>();
    TSvkObservableObjectList Observed;
    TSvkObjectList Plain;
    int Notifications = 0;
    TObserver Observer([&](TObservable&, int) { ++Notifications; });
    Observed.AttachObserver(Observer);
    Observed.Add(*Case);
    Observed.Add(*Case);
    Plain.Add(*Case);
    Case->Depth().SetValue(1);
    // Two for the additions and one for the change, although the object is in the list twice.
    EXPECT_EQ(Notifications, 3);
    Observed.RemoveDuplicates();
    Case->Depth().SetValue(2);
    // One more for the removal of the duplicate and one for the change. Removing one entry must
    // not end the observation of the other.
    EXPECT_EQ(Notifications, 5) << "an item that stays is still observed";
    // The list was given a reference, not ownership, so the object ends here and has to take
    // itself out of both lists.
    Case.reset();
    EXPECT_EQ(Observed.Count() + Plain.Count(), 0);
    EXPECT_EQ(Notifications, 6);
}

TEST(ObjectListTest, OwningListsEndTheirItems)
{
    TLoadCase::Destroyed = 0;
    {
        TSvkObjectList List;
        for (const char* Name : {"Soil_10", "Soil_2", "clay"}) {
            List.Add(MakeObject<TLoadCase>());
            List.Last()->SetName(Name);
        }
        List.SortByName();
        // Case is ignored, or "Soil" would come before "clay", and numbers are compared by value,
        // so 2 comes before 10.
        EXPECT_EQ(Names(List), QStringList({"clay", "Soil_2", "Soil_10"}));
        List.Delete(0);
        EXPECT_EQ(TLoadCase::Destroyed, 1);
        // There is no manager to keep the object for an undo, so it ends at once and leaves the
        // list.
        List.Item(0)->FreeWithUndo();
        EXPECT_EQ(TLoadCase::Destroyed, 2);
        // Extract hands the object to the caller without ending it. The list is empty then, which
        // makes Delete(0) throw.
        const auto Kept = List.Extract(0);
        EXPECT_EQ(TLoadCase::Destroyed, 2);
        EXPECT_THROW(List.Delete(0), std::out_of_range);
        List.Add(Kept);
    }
    EXPECT_EQ(TLoadCase::Destroyed, 3);
}

TEST(ObservableObjectTest, ComparesAndCopiesByProperty)
{
    const auto A = MakeObject<TLoadCase>();
    const auto B = MakeObject<TLoadCase>();
    B->SetName("Other");
    // With false the names are left out of the comparison, so two cases with default values are
    // equal.
    EXPECT_TRUE(A->HasSameIntrinsicPropertyValues(*B, false));
    EXPECT_FALSE(A->HasSameIntrinsicPropertyValues(*B, true));
    A->Depth().SetValue(3);
    A->SetComments("wet");
    EXPECT_FALSE(A->HasSameIntrinsicPropertyValues(*B, false));

    const auto Deep = MakeObject<TDeepLoadCase>();
    // The source is of the base class; the copy takes over the properties both have. The name
    // stays out, so Deep keeps its generated one.
    Deep->CopyIntrinsicPropertiesFrom(*A, false, true);
    EXPECT_EQ(Deep->Depth().Value(), 3);
    EXPECT_EQ(Deep->Comments(), "wet");
    EXPECT_EQ(Deep->Name(), "Deep_1");

    QStringList Properties;
    for (int Index = 0; Index < A->IntrinsicPropertiesCount(); ++Index)
        Properties << A->IntrinsicProperty(Index).Name();
    EXPECT_EQ(Properties, QStringList({"Name", "Comments", "UserFeatures", "Depth"}));
    // The search ignores case and outer blanks, but a part of a name is not enough.
    EXPECT_NE(A->GetIntrinsicPropertyByName(" comments "), nullptr);
    EXPECT_EQ(A->GetIntrinsicPropertyByName("Comment"), nullptr);
}

TEST(ObservableObjectTest, HasOneUserFeatureOfAKind)
{
    const auto Case = MakeObject<TLoadCase>();
    int Notifications = 0;
    TObserver Observer([&](TObservable&, int) { ++Notifications; });
    Case->AttachObserver(Observer);
    // The second call finds the feature of the same class and returns it with Added false, without
    // another notification.
    const auto First = Case->UserFeatures().AddFeatureOfType(TSupport::StaticClass());
    const auto Second = Case->UserFeatures().AddFeatureOfType(TSupport::StaticClass());
    EXPECT_TRUE(First.Added);
    EXPECT_FALSE(Second.Added);
    EXPECT_EQ(&First.Feature, &Second.Feature);
    EXPECT_EQ(Notifications, 1);
    First.Feature.SetComments("steel");
    // A change inside a feature is passed on to its owner; how often is left open here.
    EXPECT_GE(Notifications, 2);
    TSvkObjectClassRegistry::RegisterClass(TSupport::StaticClass());
    // The first part of the identifier is the type name of the feature, in any case, and the
    // second the property. A kind the object does not have gives null.
    EXPECT_EQ(Case->GetSubObjectByIdentifier("support.comments"),
              First.Feature.GetIntrinsicPropertyByName("Comments"));
    EXPECT_EQ(Case->GetSubObjectByIdentifier("beam.comments"), nullptr);
    EXPECT_EQ(First.Feature.GetIntrinsicPropertyAs<TIPSvkObject>("Parent")->Value(), Case.get());
}

TEST_F(TModel, UserFeaturesAreSwappedInOneStep)
{
    TLoadCase& Case = AddCase();
    Manager.ClearRevertStacks();
    TSvkUserFeatureList& Features = Case.UserFeatures();
    TSvkUserFeature& Support = Features.AddFeatureOfType(TSupport::StaticClass()).Feature;
    // Creating, naming and attaching the feature together form one step.
    EXPECT_EQ(Manager.UndoCount(), 1);
    Support.SetComments("steel");
    TSvkUserFeature& Inner = Support.UserFeatures().AddFeatureOfType(TSupport::StaticClass()).Feature;
    Inner.SetComments("deep");

    TLoadCase& Copy = AddCase();
    Copy.UserFeatures().AssignUserFeaturesFrom(Case);
    ASSERT_EQ(Copy.UserFeaturesCount(), 1);
    EXPECT_EQ(Copy.UserFeatures().GetUserFeature(0)->Comments(), "steel");

    // Of the three swaps below, one makes a step: swapping a kind for itself returns the feature
    // that is there, and the one without a source kind throws.
    const int Steps = Manager.UndoCount();
    const TSvkUserFeature* Beam = Features.SwapFeature(&TSupport::StaticClass(), &TBeam::StaticClass());
    // The new feature takes over the comments of the one it replaces.
    EXPECT_EQ(Beam->Comments(), "steel");
    EXPECT_EQ(Case.UserFeaturesCount(), 1);
    EXPECT_EQ(Features.SwapFeature(&TBeam::StaticClass(), &TBeam::StaticClass()), Beam);
    EXPECT_THROW(Features.SwapFeature(nullptr, &TBeam::StaticClass()), std::exception);
    EXPECT_EQ(Manager.UndoCount(), Steps + 1);
    Manager.Undo();
    // Undo brings back the very same object, not a copy, so references from before the swap stay
    // valid.
    EXPECT_EQ(Features.GetUserFeature(0), &Support);
    EXPECT_EQ(Case.UserFeaturesCount(), 1);
}

TEST(ObservableObjectTest, TakesItsFeaturesToAnotherManager)
{
    // Declared before Case, so the manager it moves to is destroyed after it.
    TSvkObjectManager New;
    const auto Old = std::make_unique<TSvkObjectManager>();
    const auto Case = MakeObject<TLoadCase>(Old.get());
    TSvkUserFeature& Support = Case->UserFeatures().AddFeatureOfType(TSupport::StaticClass()).Feature;
    // The feature moves along with its owner: its name leaves the old registry and is entered in
    // the new one.
    Case->MigrateToOtherManager(&New, true);
    EXPECT_EQ(Old->ObjectRegistry().GetObject("Support_1"), nullptr);
    EXPECT_EQ(New.ObjectRegistry().GetObject("Support_1"), &Support);
    EXPECT_EQ(Case->UserFeatures().ObjectManager(), &New);
}

namespace {
// A class of its own, because the modifier stays registered after the test and would otherwise
// change TLoadCase for the others.
class TModified : public TLoadCase
{
    SVK_CLASS(TModified, TLoadCase)
};
} // namespace

TEST(ObservableObjectTest, DeclarationsAreModifiedFromOutside)
{
    // An instance is made before the modifier is registered, so the test also shows that
    // declarations used earlier are built anew.
    EXPECT_NE(TModified().GetIntrinsicPropertyByName("Comments"), nullptr);
    TSvkObservableObject::RegisterModifier(TModified::StaticClass(), [](auto& Declarations) {
        Declarations.Remove("comments");
        Declarations.SetDeclarationVisibleAndEditableFor("Depth", false);
    });
    const TModified Changed;
    EXPECT_EQ(Changed.GetIntrinsicPropertyByName("Comments"), nullptr);
    // Without the comments the order is Name, UserFeatures, Depth, which puts Depth at 2.
    EXPECT_EQ(Changed.IntrinsicProperty(2).Name(), "Depth");
    EXPECT_TRUE(Changed.Depth().ReadOnly() && !Changed.Depth().IsPublished());
    // The ancestor keeps its declarations; the change applies from TModified downwards.
    EXPECT_NE(TLoadCase().GetIntrinsicPropertyByName("Comments"), nullptr);
}
