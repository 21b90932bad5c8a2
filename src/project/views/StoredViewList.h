#pragma once

#include "core/MulticastEvent.h"
#include "loading/projects/ProjectVersion.h"
#include "project/views/StoredView.h"
#include "storage/project/XmlListFile.h"

#include <vector>

// The stored views of one project and their file (".SVS"). Views of a kind that is not registered are not
// listed, but stay in the file.
class TStoredViewList
{
public:
    int Count() const { return int(FViews.size()); }
    const TStoredView& GetStoredViews(int Index) const { return FViews.at(Index); }
    auto begin() const { return FViews.begin(); }
    auto end() const { return FViews.end(); }

    void Add(TStoredView View);
    void Delete(int Index);
    void RemoveTemporaryViews();
    // After any of these.
    TMulticastEvent<> OnChanged;

    // Replaces the contents. Returns false for a damaged file; the views before the damage are listed.
    [[nodiscard]] bool LoadFromFile(const TUserFilePlace& Place);
    // Takes over what others have stored and deleted there since. Call it when everything is saved.
    void Follow(const TUserFilePlace& Place);
    // Saves what was added and deleted since, without the temporary views; see TXmlListFile::PrepareSave.
    std::function<void()> PrepareSave(const TUserFilePlace& Place, const QString& Folder);

private:
    std::vector<TStoredView> FViews;
    TXmlListFile FFile{"StoredViews"};
    std::vector<TFileVersion> FVersions; // of the file and its conflict copies, when they were last read
};
