/*
 * Writes settings, trees and objects as XML, reads them back and checks what survives, what is
 * reported and what happens to damaged input. Settings and objects pass through
 * THierarchicStorage, a tree of named values that THierarchicPersisters fills from an object or
 * loads into one. Problems are either thrown or gathered: settings throw only with
 * ReportPersistenceErrors set, and LoadObject throws unless it is given an error list. Names are
 * compared without regard to case throughout, which the tests use by asking in another spelling
 * than they stored.
 */
#include "storage/settings/Settings.h"
#include "core/objects/UserFeature.h"
#include "core/properties/BlobProperty.h"
#include "core/properties/EnumerationProperty.h"
#include "core/properties/ScalarProperties.h"
#include "storage/settings/Persisters.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

namespace {
struct TSettingsTest : testing::Test
{
    // The folder Output must exist first, so a test saves settings before it calls this. A failed
    // ASSERT_TRUE leaves only this function and the test goes on.
    void Write(const QByteArray& Text)
    {
        QFile File(FileName);
        ASSERT_TRUE(File.open(QIODevice::WriteOnly));
        File.write(Text);
    }
    QByteArray Read(const QString& Name)
    {
        QFile File(Name);
        return File.open(QIODevice::ReadOnly) ? File.readAll() : QByteArray();
    }

    // Has to stay before FileName, whose initial value is built from it.
    QTemporaryDir Folder;
    QString FileName = Folder.filePath("Output/Print.settings.xml");
};
} // namespace

TEST_F(TSettingsTest, SurviveARestart)
{
    QImage Logo(300, 200, QImage::Format_ARGB32);
    for (int Y = 0; Y < Logo.height(); ++Y)
        for (int X = 0; X < Logo.width(); ++X)
            Logo.setPixel(X, Y, qRgba(X & 255, Y, X * Y & 255, 255));
    {
        TSvkSettingsWithDefault Settings;
        Settings.AutoSaveOnDestroy = true;
        // There is no file yet, which is no error. The call still sets the name under which the
        // settings are saved at the end of this block.
        Settings.LoadFromFile(FileName);
        Settings.SetInteger("S1", 5);
        // Replaces the integer, since "s1" and "S1" are one name. The text holds characters that
        // XML must escape and one outside ASCII.
        Settings.SetString("s1", "C:\\a & <b> \"é\"");
        Settings.SetBoolean("S2", true);
        // The sum is 0.30000000000000004 and needs 17 digits, so a shorter text would fail the
        // exact comparison below.
        Settings.SetDouble("S3", 0.1 + 0.2);
        Settings.SetGraphic("Logo", Logo);
        Settings.SetBlob("Empty", {});
    }
    const QByteArray File = Read(FileName);
    EXPECT_TRUE(File.startsWith("<?xml version=\"1.0\" encoding=\"UTF-8\"?>"));
    EXPECT_TRUE(File.contains("<settings id=\"{"));
    EXPECT_TRUE(File.contains("name=\"S2\">true</Boolean>"));
    EXPECT_TRUE(File.contains("node_type_blob=\"true\""));

    TSvkSettingsWithDefault Settings;
    // From here a problem in the file throws, so the load also shows that the empty blob was
    // written in a readable form.
    Settings.ReportPersistenceErrors = true;
    Settings.LoadFromFile(FileName);
    EXPECT_EQ(Settings.GetString("S1", ""), "C:\\a & <b> \"é\"");
    EXPECT_TRUE(Settings.GetBoolean("S2", false));
    EXPECT_EQ(Settings.GetDouble("S3", 0), 0.1 + 0.2);
    EXPECT_EQ(Settings.GetInteger("S3", 9), 9) << "of another kind";
    // The loaded picture may have another pixel format, and QImage compares unequal then.
    EXPECT_EQ(Settings.GetGraphic("Logo").convertToFormat(Logo.format()), Logo);

    TSvkSettings Copy;
    Copy.SetInteger("Old", 1);
    Copy.CopyIntrinsicPropertiesFrom(Settings, false);
    EXPECT_TRUE(Copy.GetBoolean("S2", false));
    // Copying replaces the whole set: "Old" is gone and the default 0 comes back.
    EXPECT_EQ(Copy.GetInteger("Old", 0), 0);
}

TEST_F(TSettingsTest, WhatCannotBeReadLeavesTheRest)
{
    const QByteArray Good = "<Text id=\"\" name=\"Last\">kept</Text>";
    TSvkSettingsWithDefault Settings;
    Settings.SaveToFile(FileName); // makes the folder
    // Among them are unknown kinds, a missing name, text that is no number and a picture that
    // cannot be decoded. Each stands before a good element, which must still be loaded.
    for (const char* Element :
         {"<Unknown name=\"A\">1</Unknown>", "<SvkObject name=\"A\">1</SvkObject>",
          "<Property name=\"A\">1</Property>",
          "<Enumeration name=\"A\"><IntegerValue>1</IntegerValue></Enumeration>", "<Integer>1</Integer>",
          "<Integer name=\"A\">x</Integer>", "<Integer name=\"Comments\">3</Integer>",
          "<Image name=\"A\" Node_Type_BLOB=\"true\">%%%</Image>",
          "<Boolean id=\"{}\" name=\"A\">true</Boolean>"}) {
        SCOPED_TRACE(Element);
        Write(QByteArray("<?xml version=\"1.0\"?><settings>") + Element + Good + "</settings>");
        TSvkSettingsWithDefault Loaded;
        Loaded.LoadFromFile(FileName);
        EXPECT_EQ(Loaded.GetString("last", ""), "kept");
        EXPECT_EQ(Loaded.GetInteger("A", 0), 0);
        EXPECT_TRUE(Loaded.GetGraphic("A").isNull());
        Loaded.ReportPersistenceErrors = true;
        // What could not be read must not get in the way of the next save, even when errors are
        // reported.
        EXPECT_NO_THROW(Loaded.SaveToFile(FileName));
    }
}

TEST_F(TSettingsTest, DamagedFilesAreReportedOnRequestAndKept)
{
    TSvkSettingsWithDefault Settings;
    Settings.SetInteger("A", 1);
    Settings.SaveToFile(FileName);
    const QByteArray Whole = Read(FileName);
    // Half a file, a foreign root, and 100,000 nested elements, which would exhaust the stack of a
    // reader that recurses without a limit.
    for (const QByteArray& Damaged :
         {Whole.left(Whole.size() / 2), QByteArray("<other/>"), QByteArray("<a>").repeated(100'000)}) {
        Write(Damaged);
        Settings.ReportPersistenceErrors = false;
        Settings.LoadFromFile(FileName);
        // A failed load leaves the former values, so the save below can restore the file. The
        // damaged one is first kept beside it under the added ending .damaged, which each round
        // replaces.
        EXPECT_EQ(Settings.GetInteger("A", 0), 1);
        Settings.SaveToCachedFileName();
        EXPECT_EQ(Read(FileName + ".damaged"), Damaged);
        EXPECT_EQ(Read(FileName), Whole);
    }
    Write("<settings>");
    Settings.ReportPersistenceErrors = true;
    EXPECT_THROW(Settings.LoadFromFile(FileName), EHierarchicStorage);
    EXPECT_THROW(Settings.SaveToFile("/proc/no/such.settings.xml"), EHierarchicStorage);
    EXPECT_THROW(Settings.SaveToFile(Folder.filePath("Print.ini")), EHierarchicStorage);
}

TEST_F(TSettingsTest, TreesComeBackAndAreConverted)
{
    THierarchicStorage Node("Layer");
    Node.SetNamedValue(" ID ", "7");
    const QDateTime Time(QDate(2026, 3, 31), QTime(8, 5, 0, 250));
    Node.AddChild("Time").SetValueAsDateTime(Time);
    // 4294967296 lies above the 32-bit maximum of 2147483647, so GetValueAsInt32 gives its default
    // 5 and not a cut-off 0. The LL matters, as shifting a 32-bit 1 by 32 is undefined.
    Node.AddChild("Big").SetValueAsInteger(1LL << 32);
    // XML 1.0 does not allow these two bytes as characters, so the blob has to be encoded.
    Node.AddChild("Picture").SetValueAsBlob("\1\2");
    Node.SaveToFile(FileName);
    const QString Copy = Folder.filePath("Copy.XML");
    // The ending in capitals must be accepted like .xml, while .ini and a target equal to the
    // source are refused below.
    THierarchicStorage::ConvertFromTo(FileName, Copy);
    THierarchicStorage Loaded("layer");
    Loaded.LoadFromFile(Copy);
    EXPECT_TRUE(Loaded.SameAs(Node));
    EXPECT_EQ(Loaded.GetChildByName("time")->GetValueAsDateTime({}), Time);
    EXPECT_EQ(Loaded.GetChildByName("big")->GetValueAsInt32(5), 5);
    Loaded.AddChild("More");
    EXPECT_FALSE(Loaded.SameAs(Node));
    EXPECT_THROW(THierarchicStorage::ConvertFromTo(Copy, Copy), EHierarchicStorage);
    EXPECT_THROW(THierarchicStorage::ConvertFromTo(Copy, Folder.filePath("Copy.ini")), EHierarchicStorage);
}

namespace {
// The ordinals follow the order of the strings: Sand is 0, Clay 1 and Peat 2.
class TIPKind : public TIPEnumeration
{
    SVK_CLASS(TIPKind, TIPEnumeration)

    QStringList CreateEnumerationStrings() const override { return {"Sand", "Clay", "Peat"}; }
};

class TLayer : public TSvkObservableObject
{
    SVK_CLASS(TLayer, TSvkObservableObject)

public:
    using TSvkObservableObject::TSvkObservableObject;

protected:
    void CreateIntrinsicPropertyDeclarations(TSvkIntrinsicPropertyDeclarationList& List) const override
    {
        // Without this call the inherited properties would not be declared, and so neither stored
        // nor compared.
        TSvkObservableObject::CreateIntrinsicPropertyDeclarations(List);
        List.Add<TIPKind>("Kind");
        List.Add<TIPDouble>("Depth");
    }
};
} // namespace

TEST(PersistersTest, EnumerationTextsCountMoreThanOrdinals)
{
    TLayer Layer;
    auto& Kind = *Layer.GetIntrinsicPropertyAs<TIPKind>("Kind");
    const auto Load = [&](const QByteArray& Xml) {
        THierarchicStorage Node("Layer");
        Node.LoadFromXml("<layer><kind>" + Xml + "</kind></layer>");
        THierarchicPersisters::LoadObject(Layer, Node);
        return Kind.IntValue();
    };
    // The text wins over the ordinal, so peat gives 2 and not 0. A stored value thus keeps its
    // meaning when the list is reordered. An unknown text falls back to the ordinal, and with
    // neither there is nothing to load.
    EXPECT_EQ(Load("<IntegerValue>0</IntegerValue><TextValue>peat</TextValue>"), 2);
    EXPECT_EQ(Load("<IntegerValue>1</IntegerValue><TextValue>gone</TextValue>"), 1);
    EXPECT_THROW(Load(""), std::exception);
}

TEST(PersistersTest, UserFeaturesAreNothingElse)
{
    THierarchicStorage Node("Layer");
    Node.LoadFromXml(
        "<layer><kind><TextValue>peat</TextValue></kind>"
        "<userfeatures><SvkObject/><NONE/><ItemID/><Feature name=\"Real\"/></userfeatures></layer>");
    TLayer Layer, Copy;
    THPReadErrorList Errors;
    THierarchicPersisters::LoadObject(Layer, Node, &Errors);
    ASSERT_EQ(Layer.UserFeaturesCount(), 1);
    Copy.UserFeatures().AssignUserFeaturesFrom(Layer);
    EXPECT_EQ(Copy.UserFeaturesCount(), 1);
    // One warning for each of the three elements that are no user features. Reports of another
    // severity, such as for properties that the node lacks, are not counted.
    EXPECT_EQ(std::ranges::count(Errors, hresWarning, &THPReadError::Severity), 3);
}

TEST(PersistersTest, ObjectsOfAListComeBack)
{
    TSvkObjectList List;
    auto Layer = MakeObject<TLayer>();
    Layer->SetName("Top");
    Layer->GetIntrinsicPropertyAs<TIPDouble>("Depth")->SetValue(2.5);
    TSvkObject& Original = *Layer;
    // Added by reference, the layer stays owned by this test, and the loaded list must point to
    // the same object, not to a copy. It therefore has to be alive while the list is loaded.
    List.Add(Original);
    // An empty entry is stored too, or the later ones would move up.
    List.Add(std::shared_ptr<TSvkObject>());
    List.Add(MakeObject<TSvkObject>());
    List.Last()->SetName("Owned");
    THierarchicStorage Node("List");
    THierarchicPersisters::PersistObject(List, Node);
    // Not an entry that the list has written. It makes the load without an error list throw, and
    // gives one warning with it.
    Node.AddChild("Stranger");

    THierarchicStorage Stored("List");
    Stored.LoadFromXml(Node.ToXml());
    TSvkObjectList Loaded;
    EXPECT_THROW(THierarchicPersisters::LoadObject(Loaded, Stored), EHierarchicStorage);
    THPReadErrorList Errors;
    THierarchicPersisters::LoadObject(Loaded, Stored, &Errors);
    // Loaded has already been through the load that threw, and still must not hold anything twice.
    ASSERT_EQ(Loaded.Count(), 3);
    EXPECT_EQ(Loaded.Item(0), &Original);
    EXPECT_EQ(Loaded.Item(1), nullptr);
    EXPECT_EQ(Loaded.Item(2)->Name(), "Owned");
    ASSERT_EQ(Errors.size(), 1u);
    EXPECT_EQ(Errors[0].Severity, hresWarning);

    THierarchicStorage LayerNode("Layer");
    THierarchicPersisters::PersistObject(*Layer, LayerNode);
    EXPECT_EQ(LayerNode.GetChildByName("comments"), nullptr) << "empty";
    const QTemporaryDir Folder;
    const QString FileName = Folder.filePath("Layer.xml");
    THierarchicPersisters::PersistObject(*Layer, FileName);
    TLayer Copy;
    THierarchicPersisters::LoadObject(Copy, FileName);
    EXPECT_TRUE(Copy.HasSameIntrinsicPropertyValues(*Layer, true));
    Errors.clear();
    THierarchicPersisters::LoadObject(Copy, THierarchicStorage("Layer"), &Errors);
    // An empty node is reported instead of silently keeping the values, here with two entries.
    EXPECT_EQ(Errors.size(), 2u);
}
