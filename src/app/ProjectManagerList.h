#pragma once

#include "app/opening/ProjectRequest.h"
#include "project/OutputProjectManager.h"
#include "windows/OutputViewList.h"

// A project with its views.
struct TOpenProject
{
    TOpenProject(const TProjectRequest& Request, TViewArea& Area);
    ~TOpenProject() { Manager.Close(); }

    TOutputProjectManager Manager;
    TOutputViewList Views;
    std::vector<TEventLink> Links;                 // of the main window
    bool IgnoreMissingIntermediateResults = false; // the user has been asked
    bool IsQuestionPending = false;                // about results that were refused
    bool AwaitsResults = false;                    // the user wants to reload it as soon as there are some
};

// The open projects, in the order in which they were opened.
class TProjectManagerList
{
public:
    bool IsEmpty() const { return FProjects.empty(); }
    int Count() const { return int(FProjects.size()); }
    auto begin() const { return FProjects.begin(); }
    auto end() const { return FProjects.end(); }
    // Null for a manager that is not in the list.
    TOpenProject* Find(const TOutputProjectManager& Manager) const;

    std::vector<TFrmMDIViewBase*> AllViews() const;

    // The one that was opened last; null without projects.
    TOpenProject* Last() const { return IsEmpty() ? nullptr : FProjects.back().get(); }

    TOpenProject& Add(std::unique_ptr<TOpenProject> Project);
    // Closes the project with its views. Does nothing for one that is not in the list.
    void Remove(const TOpenProject* Project);
    void Clear();
    // The same for the user's commands. They return false when a project stays open, because its views cannot
    // close now, because the user keeps them or because its user files cannot be saved.
    bool Close(TOpenProject& Project);
    bool CloseAll();
    void CloseProjectsWithoutViews();

    // After a project was added or removed.
    TMulticastEvent<> OnUpdate;

private:
    std::vector<std::unique_ptr<TOpenProject>> FProjects;
};
