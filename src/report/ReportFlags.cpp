/*
 * Decides which report items a named selection switches on, and moves selections between memory
 * and an XML file. A set has an enabled list, a disabled list and a default for items in neither,
 * and lookups consult them in that order. Load puts the read-only built-in sets first and the
 * file's sets after them; Save leaves the read-only ones out. Load also remembers whether the file
 * was damaged, and a later Save uses that to move the file aside before writing.
 */
#include "report/ReportFlags.h"

#include "core/program/FileTools.h"
#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "platform/SaveFile.h"
#include "platform/UserFolders.h"
#include "printing/ReportResultData.h"

#include <QDir>

namespace {

// Plates and geogrids of 2D projects have types of their own.
TStructureType TypeIn3D(TStructureType Type)
{
    // Other types pass unchanged, so both sides of a comparison can be mapped without asking what
    // kind of project they come from.
    return Type == fsPlate2D ? fsPlate : Type == fsGeoGrid2D ? fsGeoGrid : Type;
}

// Item is what is asked for and the list holds what was stored; the two are not interchangeable.
// An empty Parameter in a stored item matches whatever Item has, but an empty one in Item matches
// only an empty stored one.
bool Contains(const std::vector<TReportItem>& Items, const TReportItem& Item, bool HasPlotType = true)
{
    return std::ranges::any_of(Items, [&](const TReportItem& Listed) {
        return Listed.ID == Item.ID && (!HasPlotType || Listed.PlotType == Item.PlotType) &&
               TypeIn3D(Listed.StructureType) == TypeIn3D(Item.StructureType) &&
               (Listed.Parameter.isEmpty() || Listed.Parameter == Item.Parameter);
    });
}

void WriteItems(QXmlStreamWriter& Writer, const QString& Name, const std::vector<TReportItem>& Items)
{
    Writer.writeStartElement(Name);
    for (const TReportItem& Item : Items) {
        Writer.writeStartElement("ID");
        Writer.writeAttribute("PlotType", QString::number(Item.PlotType));
        Writer.writeAttribute("StructureType", QString::number(Item.StructureType));
        if (!Item.Parameter.isEmpty())
            Writer.writeAttribute("Parameter", Item.Parameter);
        Writer.writeCharacters(QString::number(Item.ID));
        Writer.writeEndElement();
    }
    Writer.writeEndElement();
}

std::vector<TReportItem> ReadItems(const TXmlNode& List)
{
    std::vector<TReportItem> Items;
    for (const TXmlNode& Node : List.Children()) {
        bool IsInteger = false;
        // Only the ID is checked for being a number. The types fall back to 0 if toInt fails, and
        // the mask keeps their low byte, so 257 would be read as 1.
        Items.push_back({Node.Text().toInt(&IsInteger), TPlotType(Node.Attribute(u"PlotType").toInt() & 0xFF),
                         TStructureType(Node.Attribute(u"StructureType").toInt() & 0xFF),
                         Node.Attribute(u"Parameter")});
        // Throwing after the push is harmless, as the local list is lost with the exception.
        if (!IsInteger)
            throw EXmlError(Node.Text());
    }
    return Items;
}

// By the first character.
void ReadBoolean(const TXmlNode& Node, bool& Value)
{
    // Value keeps what the caller had, so a set without this element stays at its default.
    if (!Node)
        return;
    const QString First = Node.Text().trimmed().left(1).toUpper();
    // Empty text needs its own test, because contains() finds an empty string in every text.
    if (First.isEmpty() || !QStringView(u"0FN1TY").contains(First))
        throw EXmlError(Node.Text());
    // "true" is reduced to T and gives true, "No" is reduced to N and gives false.
    Value = QStringView(u"1TY").contains(First);
}

QByteArray TextOf(const TReportFlags& Flags)
{
    return WriteXmlItem([&](QXmlStreamWriter& Writer) { Flags.SaveToXML(Writer); });
}

} // namespace

bool TReportFlags::IsEnabled(const TReportItem& Item) const
{
    // The disabled list matters only while UnknownEnabled is set; otherwise an item that is not
    // enabled is off anyway.
    return Contains(FEnabledList, Item) || (UnknownEnabled && !Contains(FDisabledList, Item));
}

bool TReportFlags::IsEntryEnabled(const TReportItem& Item) const
{
    // An entry enabled for one plot type counts as enabled even if the disabled list has it for
    // another, since the enabled list is asked first.
    return Contains(FEnabledList, Item, false) || (UnknownEnabled && !Contains(FDisabledList, Item, false));
}

bool TReportFlags::IsListed(const TReportItem& Item) const
{
    return Contains(FEnabledList, Item) || Contains(FDisabledList, Item);
}

void TReportFlags::SaveToXML(QXmlStreamWriter& Writer) const
{
    // AddBuiltInSets makes these sets anew on each load; if they were saved too, they would come
    // back twice.
    if (ReadOnly)
        return;
    Writer.writeStartElement("ReportFlagsNode");
    WriteXmlString(Writer, "Description", Description);
    Writer.writeTextElement("Default", UnknownEnabled ? "true" : "false");
    Writer.writeTextElement("AdvancedSelection", AdvancedSelection ? "true" : "false");
    WriteItems(Writer, "Enabled", FEnabledList);
    WriteItems(Writer, "Disabled", FDisabledList);
    Writer.writeEndElement();
}

void TReportFlags::LoadFromXML(const TXmlNode& Root)
{
    Description = Root.String(u"Description", Description);
    ReadBoolean(Root.FindNode(u"Default"), UnknownEnabled);
    ReadBoolean(Root.FindNode(u"AdvancedSelection"), AdvancedSelection);
    // Both lists are replaced, not extended. If the second one throws, the first has already
    // changed, which is why Load reads into a local set and adds it only afterwards.
    FEnabledList = ReadItems(Root.FindNode(u"Enabled"));
    FDisabledList = ReadItems(Root.FindNode(u"Disabled"));
}

void TReportFlagsList::Delete(int Index)
{
    // Index must be in range; a release build normally drops this test. The sets behind the
    // deleted one move down by one.
    Q_ASSERT(Index >= 0 && Index < Count());
    FSets.erase(FSets.begin() + Index);
}

void TReportFlagsList::AddBuiltInSets(bool WithAdvanced)
{
    const auto AddSet = [this](const QString& Description, bool IsAll, bool IsAdvanced) {
        TReportFlags& Flags = FSets.emplace_back();
        Flags.Description = Description;
        Flags.UnknownEnabled = IsAll;
        Flags.AdvancedSelection = IsAdvanced;
        Flags.ReadOnly = true;
    };
    // Neither set lists an item: the default alone makes the first refuse everything and the
    // second accept everything.
    AddSet(TranslateText("None"), false, false);
    AddSet(TranslateText("All"), true, false);
    if (WithAdvanced)
        AddSet(TranslateText("All (Advanced selection)"), true, true);
}

QString TReportFlagsList::GetFileName(const QString& Name)
{
    const QDir Folder(UserFolder() + "/Output");
    Folder.mkpath(".");
    return Folder.filePath(Name + ".XML");
}

bool TReportFlagsList::Load(const QString& Name, bool HasAdvancedSelection)
{
    AddBuiltInSets(HasAdvancedSelection);
    FIsFileDamaged = false;
    // Turns one item of the file into a set and returns its text as TextOf writes it, the same
    // form that Save passes on. A bad item gives no text and sets the flag, which is looked at
    // once the file has been read.
    const auto Take = [this](const QByteArray& Item) -> std::optional<QByteArray> {
        try {
            TReportFlags Flags;
            Flags.LoadFromXML(TXmlNode::Parse(Item));
            FSets.push_back(std::move(Flags));
            return TextOf(FSets.back());
        } catch (const EXmlError&) {
            FIsFileDamaged = true;
            return {};
        }
    };
    if (!FFile.Load({.Home = GetFileName(Name)}, Take))
        FIsFileDamaged = true;
    if (FIsFileDamaged) {
        // One bad item discards the whole file: the sets read before it go too, and the built-in
        // ones are added again because clear() removed them.
        FFile = TXmlListFile(RootName);
        FSets.clear();
        AddBuiltInSets(HasAdvancedSelection);
    }
    return !FIsFileDamaged;
}

void TReportFlagsList::Save(const QString& Name)
{
    // The conditions below run from left to right, so the move comes last: the file must have been
    // damaged at Load, still exist, and still be unreadable for a fresh list. A file that can be
    // read by now stays where it is.
    const QString FileName = GetFileName(Name);
    // Another program may have replaced it since.
    if (const QString Backup = UnusedBackupName(FileName); FIsFileDamaged && QFile::exists(FileName) &&
                                                           !TReportFlagsList().Load(Name, false) &&
                                                           !MoveFileTo(FileName, Backup))
        throw EReportFile(TranslateFormat("The file %s could not be saved.", Backup));
    // Cleared once the damaged file is out of the way or readable again, so that the next Save
    // does not move a good file aside.
    FIsFileDamaged = false;

    std::vector<QByteArray> Items;
    for (const TReportFlags& Flags : FSets)
        if (!Flags.ReadOnly)
            Items.push_back(TextOf(Flags));
    try {
        FFile.Save({.Home = FileName}, Items);
    } catch (const EXmlListFile& Error) {
        throw EReportFile(Error.Message());
    }
}
