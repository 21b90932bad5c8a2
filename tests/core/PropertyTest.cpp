/*
 * Checks how properties fit, refuse, compare and record the values they are given. TSample
 * declares the properties under names, the fixture creates one sample in an object manager, and
 * the tests fetch a property by its name and type. The manager matters: it supplies undo, and a
 * disabled enumeration value that is refused in the sample is accepted by a property that stands
 * alone.
 */
#include "core/objects/CoreErrors.h"
#include "core/objects/ObjectManager.h"
#include "core/objects/ObservableObject.h"
#include "core/properties/AccessStrategy.h"
#include "core/properties/BlobProperty.h"
#include "core/properties/EnumerationProperty.h"
#include "core/properties/ObjectProperty.h"
#include "core/properties/TableProperty.h"

#include <gtest/gtest.h>

#include <limits>

namespace {
constexpr double NaN = std::numeric_limits<double>::quiet_NaN();

class TIPDrainage : public TIPEnumeration
{
    SVK_CLASS(TIPDrainage, TIPEnumeration)

    QStringList CreateEnumerationStrings() const override
    {
        return {"Drained", "Undrained (A)", "Non-porous"};
    }
};

class TSample : public TSvkObservableObject
{
    SVK_CLASS(TSample, TSvkObservableObject)

public:
    using TSvkObservableObject::TSvkObservableObject;

protected:
    void CreateIntrinsicPropertyDeclarations(TSvkIntrinsicPropertyDeclarationList& List) const override
    {
        TSvkObservableObject::CreateIntrinsicPropertyDeclarations(List);
        // The limits 0 and 0 leave Free unlimited: it keeps 11 and -3 below, while Limited with 0
        // and 10 turns them into 10 and 0.
        List.Add(std::make_unique<TIPIntegerDeclaration>("Free", "", 0, 0));
        List.Add(std::make_unique<TIPIntegerDeclaration>("Limited", "", 0, 10));
        List.Add<TIPBoolean>("Flag");
        List.Add<TIPText>("Text");
        List.Add<TIPDrainage>("Drainage");
        List.Add<TIPSvkObject>("Link", {}, {}, &TSvkObject::StaticClass());
        List.Add<TIPXYList>("Curve");
        List.Add<TIPImage>("Logo");
        // Stands after the declaration of Flag, since a name that differs from it only by a blank
        // and the letter case must be refused while the list is built.
        EXPECT_THROW(List.Add<TIPText>(" flag"), EIntrinsicPropertyDeclaration);
    }
};

// Offers two property classes as its values. A class that isn't in the list, such as TIPText, is
// refused by SetClassValue.
class TIPKindOfValue : public TIPClassEnum
{
    SVK_CLASS(TIPKindOfValue, TIPClassEnum)

    std::vector<const TClassInfo*> GetEnumerationClasses() const override
    {
        return {&TIPBoolean::StaticClass(), &TIPDouble::StaticClass()};
    }
};

struct TPropertyTest : testing::Test
{
    template <typename T> T& Property(const char* Name) { return *Sample->GetIntrinsicPropertyAs<T>(Name); }

    TSvkObjectManager Manager;
    // Declared after Manager and so destroyed before it, while the manager it was made with still
    // exists.
    std::unique_ptr<TSample> Sample = MakeObject<TSample>(&Manager);
};
} // namespace

TEST_F(TPropertyTest, ValuesAreMadeToFit)
{
    auto& Free = Property<TIPInteger>("Free");
    auto& Limited = Property<TIPInteger>("Limited");
    for (const auto& [Value, Expected] : {std::pair(11, 10), {-3, 0}, {4, 4}}) {
        Free.SetValue(Value);
        Limited.SetValue(Value);
        EXPECT_EQ(Free.Value(), Value);
        EXPECT_EQ(Limited.Value(), Expected);
    }

    // An upper limit below the lower one switches the limits off, so 9 stays 9 with 5 and 1. NaN,
    // which no comparison would catch, becomes the lower limit.
    EXPECT_EQ(TIPDouble::GetValueWithLimits(9, 5, 1), 9);
    EXPECT_EQ(TIPDouble::GetValueWithLimits(NaN, 5, 8), 5);
    EXPECT_EQ(TIPDouble::GetValueWithLimits(9, 5, 8), 8);

    auto& Text = Property<TIPText>("Text");
    // The line break of two characters becomes one blank, as does the tab. The control character
    // and the outer blanks disappear.
    Text.SetValue("  a\r\nb\tc\x01 ");
    EXPECT_EQ(Text.Value(), "a b c");

    auto& Flag = Property<TIPBoolean>("Flag");
    Flag.TrueDisabled = true;
    Flag.SetValue(true);
    EXPECT_FALSE(Flag.Value());
    // Allowing true again doesn't bring back the refused value: SetValue stored false and didn't
    // remember the request.
    Flag.TrueDisabled = false;
    EXPECT_FALSE(Flag.Value());

    TIPColor Color;
    Color.SetRGB(1, 2, 3);
    // Red is in the lowest byte here: 1 + 2 × 256 + 3 × 65536 = 197121. The RGB coded integer has
    // it in the highest: 1 × 65536 + 2 × 256 + 3 = 66051.
    EXPECT_EQ(Color.Value(), 197121);
    EXPECT_EQ(Color.AsRGBCodedInteger(), 66051);
}

TEST_F(TPropertyTest, OnlyChangesAreNotifiedAndRecorded)
{
    int Notifications = 0;
    TObserver Observer([&](TObservable&, int) { ++Notifications; });
    Sample->AttachObserver(Observer);
    // Drops the steps recorded so far, so that UndoCount below counts only what this test does.
    Manager.ClearRevertStacks();
    auto& Number = Property<TIPInteger>("Free");
    EXPECT_FALSE(Number.Initialized());
    // Assigning 0 initializes the property but doesn't change what it holds, so it adds neither an
    // undo step nor a notification.
    Number.SetValue(0);
    EXPECT_TRUE(Number.Initialized());
    EXPECT_EQ(Manager.UndoCount() + Notifications, 0);

    // Both changes up to EndUpdate are reported as one notification. The second block changes the
    // value too but ends without any, so the count stays 1.
    Number.BeginUpdate();
    Number.SetValue(1);
    Number.SetValue(2);
    Number.EndUpdate();
    EXPECT_EQ(Notifications, 1);
    Number.BeginUpdate();
    Number.SetValue(3);
    Number.EndUpdateNoNotification();
    EXPECT_EQ(Notifications, 1);
}

TEST_F(TPropertyTest, EnumerationsTakeOrdinalsAndTexts)
{
    auto& Drainage = Property<TIPDrainage>("Drainage");
    // Letter case, blanks, hyphens and brackets don't count when texts are compared, and a text of
    // digits is taken as the ordinal.
    for (const auto& [Text, Ordinal] : {std::pair(" NON - POROUS ", 2), {"undrained a", 1}, {"2", 2}}) {
        Drainage.SetStrValue(Text);
        EXPECT_EQ(Drainage.IntValue(), Ordinal) << Text;
    }
    Drainage.EnableValuesExclusively({0, 2});
    EXPECT_EQ(Drainage.AllowedStringValues(), "drained, nonporous");
    EXPECT_TRUE(Drainage.AlternativesArePossible());
    // In turn: two ordinals outside 0 to 2, one that is disabled, an unknown text and an empty
    // one. The value stays at the 2 set last in the loop above.
    for (const char* Refused : {"7", "-1", "1", "wet", ""})
        EXPECT_THROW(Drainage.SetStrValue(Refused), EIntrinsicPropertyAssign) << Refused;
    EXPECT_THROW(Drainage.SetIntValue(3), EIntrinsicPropertyAssign);
    EXPECT_THROW(Drainage.SetIntValue(1), EIntrinsicPropertyAssign);
    EXPECT_EQ(Drainage.IntValue(), 2);

    // Static because the properties keep its address, as the comparison below shows, so it has to
    // outlive them.
    static const TASIP_Default Strategy{};
    Drainage.SetAccessStrategyClass(&Strategy);
    TIPDrainage Copy;
    // The copy's own ban on 2 doesn't keep Assign from taking over the value 2, and the ban on 1
    // comes along from Drainage.
    Copy.DisableIntValue(2);
    Copy.Assign(Drainage);
    EXPECT_EQ(Copy.AccessStrategyClass(), &Strategy);
    EXPECT_EQ(Copy.IntValue(), 2);
    EXPECT_TRUE(Copy.IsDisabledIntValue(1));
    Copy.SetIntValue(1); // without a manager nothing is refused
    EXPECT_EQ(Copy.IntValue(), 1);

    // The unknown "wet" is passed over without an error, which leaves only "drained". The next two
    // calls add "nonporous" and take "drained" away.
    Copy.EnableValuesExclusively({QString("DRAINED"), QString("wet")});
    Copy.EnableStrValue("non porous");
    Copy.DisableStrValue("drained");
    EXPECT_EQ(Copy.AllowedStringValues(), "nonporous");
}

TEST(ClassEnumTest, ValuesStandForClasses)
{
    TIPKindOfValue Kind;
    Kind.SetClassValue(TIPDouble::StaticClass());
    EXPECT_EQ(Kind.StrValueOriginal(), "Number");
    Kind.SetStrValue("boolean");
    EXPECT_EQ(&Kind.ClassValue(), &TIPBoolean::StaticClass());
    EXPECT_THROW(Kind.SetClassValue(TIPText::StaticClass()), EIntrinsicPropertyAssign);
}

TEST_F(TPropertyTest, ReferencesKnowTheirClassAndEndWithTheirObject)
{
    auto& Link = Property<TIPSvkObject>("Link");
    auto Target = MakeObject<TSvkObject>();
    EXPECT_THROW(Link.SetValue(Sample.get()), EIntrinsicPropertyAssign);
    Link.SetValue(Target.get());
    EXPECT_EQ(Link.Value(), Target.get());
    EXPECT_EQ(TUniqueID::FromText(Target->UniqueID().AsTextNoBraces()), Target->UniqueID());
    EXPECT_THROW(TUniqueID::FromText("{no}"), EUniqueID);
    // Destroying the target empties the reference, so Link returns null and not a dangling
    // pointer.
    Target.reset();
    EXPECT_EQ(Link.Value(), nullptr);
}

TEST_F(TPropertyTest, TablesHoldWholeRows)
{
    auto& Curve = Property<TIPXYList>("Curve");
    // Three numbers don't fill two rows of X and Y, so the last row is completed with 0: (1, 2.5)
    // and (3, 0). Row 2 is then the first one out of range.
    Curve.SetValues(std::vector<double>{1, 2.5, 3});
    EXPECT_EQ(Curve.RowCount(), 2);
    EXPECT_EQ(Curve.GetY(0), 2.5);
    EXPECT_EQ(Curve.GetY(1), 0);
    EXPECT_THROW(Curve.GetX(2), std::exception);
    TVarRec Record;
    Curve.SaveValue(Record);
    EXPECT_EQ(std::get<QString>(Record), "[1, 2.5, 3, 0]");
    // Emptying the table is one undo step, and undoing it brings both rows back.
    Curve.SetValues({});
    Manager.Undo();
    EXPECT_EQ(Curve.RowCount(), 2);
}

TEST_F(TPropertyTest, PicturesComeBackPixelForPixel)
{
    QImage Picture(3, 2, QImage::Format_ARGB32);
    // A partly transparent fill and one opaque pixel show that the alpha channel survives along
    // with the colors.
    Picture.fill(QColor(10, 20, 30, 40));
    Picture.setPixelColor(1, 1, QColor(255, 0, 1));
    auto& Logo = Property<TIPImage>("Logo");
    EXPECT_TRUE(Logo.GetImage().isNull());
    Logo.SetImage(Picture);
    EXPECT_EQ(Logo.Value().left(4), QByteArray("\3\0\0\0", 4));
    EXPECT_EQ(Logo.GetImage().convertToFormat(Picture.format()), Picture);

    // A head cut short, a head with another number, and the right head before data that is no
    // picture. SetValue accepts them all, and the error comes only when GetImage reads them. The
    // lengths are given because a plain literal would end at its first zero byte.
    for (const QByteArray& Damaged :
         {QByteArray("\3"), QByteArray("\4\0\0\0x", 5), QByteArray("\3\0\0\0x", 5)}) {
        Logo.SetValue(Damaged);
        EXPECT_THROW(Logo.GetImage(), std::exception);
    }
    // Data that starts with this number gives a null image and no exception, unlike the damaged
    // values above.
    Logo.SetValue(QByteArray("\1\0\0\0metafile", 12));
    EXPECT_TRUE(Logo.GetImage().isNull());
}
