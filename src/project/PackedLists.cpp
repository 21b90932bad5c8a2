/*
 * Compares the lists of user work in a packed project with those of the project already in its
 * place, and offers one addition for each list that would gain items. Only the lists are unpacked,
 * into a temporary folder, and loaded together with the existing ones. AdditionsOf itself saves
 * nothing: that waits until the caller runs an addition's function.
 */
#include "project/PackedLists.h"

#include "core/text/Translate.h"
#include "platform/Deletion.h"
#include "platform/ProjectFs.h"
#include "project/PackedProject.h"
#include "storage/project/ProjectDir.h"
#include "storage/project/XmlListFile.h"

#include <QDir>
#include <QXmlStreamReader>

namespace {

using TItems = std::vector<QByteArray>;

TItems Load(TXmlListFile& File, const TUserFilePlace& Place)
{
    TItems Items;
    std::ignore = File.Load(Place, [&](const QByteArray& Item) { return Items.emplace_back(Item); });
    return Items;
}

// Stored views are read without a look at their contents. One that ends too early would damage the list for
// other programs.
bool IsElement(const QByteArray& Item)
{
    QXmlStreamReader Reader(Item);
    Reader.setNamespaceProcessing(false);
    while (!Reader.atEnd())
        Reader.readNext();
    return !Reader.hasError();
}

} // namespace

std::vector<TPackedAddition> AdditionsOf(const TPackedProject& Packed)
{
    const QString Existing = ProjectFs::Find(Packed.ProjectFileName());
    if (Existing.isEmpty())
        return {};
    const TTemporaryFolder Lists(QDir::tempPath() + "/SorvikOutputLists-");
    const TProjectDir Home(Existing), Returned(Packed.UnpackLists(Lists));
    const struct
    {
        const char *Extension, *RootName;
        QString Name;
    } Kinds[] = {{".SVS", "StoredViews", TranslateText("Stored views")},
                 {".ANT", "PlotAnnotations", TranslateText("Plot-annotations")},
                 {".GXL.xml", "ChartList", TranslateText("Charts")},
                 {".NSL", "NodeStressPointList", TranslateText("Curve points")}};
    std::vector<TPackedAddition> Additions;
    for (const auto& [Extension, RootName, Name] : Kinds) {
        const TUserFilePlace Place = Home.PlaceOf(Extension);
        TUserFilePlace Both = Place;
        Both.Copy = Returned.PlaceOf(Extension).Home; // is merged, as any copy
        // Shared, because the saving function keeps it after this loop. It loads only the
        // project's own list; the merged one goes through a separate object.
        const auto File = std::make_shared<TXmlListFile>(RootName);
        TXmlListFile MergedFile(RootName);
        const TItems Own = Load(*File, Place), Merged = Load(MergedFile, Both);
        TItems New;
        // Items are compared byte by byte. With A and B here and A, B and C merged, New holds just
        // C and the count is 1, but Save gets all three.
        std::ranges::copy_if(Merged, std::back_inserter(New),
                             [&](const QByteArray& Item) { return std::ranges::count(Own, Item) == 0; });
        // One malformed new item withholds the whole list, since Merged is saved as one.
        if (!New.empty() && std::ranges::all_of(New, IsElement))
            Additions.push_back({Name, int(New.size()), [=] { File->Save(Place, Merged); }});
    }
    return Additions;
}
