/*
 * Gives tests of a project manager a sample project in a folder of its own and the steps they
 * share. Open() builds on Create(), which links the handler that gathers reported problems before
 * anything is loaded; the stored views follow as a separate step.
 */
#pragma once

#include "curves/CurvesManager.h"
#include "project/OutputProjectManager.h"
#include "project/UserFiles.h"
#include "project/views/StoredViewList.h"
#include "samples/SampleProject.h"
#include "support/FolderHashes.h"
#include "support/NoteDocument.h"
#include "support/ProjectFolder.h"
#include "visualization/annotations/PlotAnnotations.h"

#include <gmock/gmock.h>

// One more stored view, annotation and curve point.
inline void Work(TOutputProjectManager& Project, const QString& Name, int NodeIndex)
{
    // View and label get the same name, by which a test can find the label of a view.
    Project.StoredViewList().Add({TNoteDocument(Project, Name), Name, false});
    auto Label = std::make_unique<TLabelAnnotation>();
    Label->Caption = Name;
    Project.GlobalPlotAnnotations().Add(std::move(Label));
    Project.CurvesManager().NodeStressPointList().Add(Project.DataModel().Mesh.Node(NodeIndex));
}

inline QByteArray CaptionOf(const TPlotAnnotation& Label)
{
    // The cast to a reference throws if the annotation is no label.
    return dynamic_cast<const TLabelAnnotation&>(Label).Caption.toUtf8();
}

class OutputProject : public testing::Test
{
protected:
    OutputProject() { TNoteDocument::Register(); }

    std::unique_ptr<TOutputProjectManager> Create(TCallType CallType = catCalculationResultsPhase)
    {
        auto Project = std::make_unique<TOutputProjectManager>(File, CallType);
        Links.push_back(Project->OnProblem.AddHandler([this](const TProjectProblem& Problem) {
            Problems.push_back((Problem.Caption + ": " + Problem.Text).toStdString());
        }));
        return Project;
    }
    std::unique_ptr<TOutputProjectManager> Open(TCallType CallType = catCalculationResultsPhase,
                                                int Step = -1)
    {
        auto Project = Create(CallType);
        // An ASSERT cannot be used in a function that returns a value, so a failed opening is
        // noted and the test goes on.
        EXPECT_TRUE(Project->InitializeProject(Step)) << Project->Problems().toStdString();
        Project->LoadStoredViews();
        return Project;
    }
    static QStringList Descriptions(TOutputProjectManager& Project)
    {
        QStringList List;
        for (const TStoredView& View : Project.StoredViewList())
            List += View.Description();
        return List;
    }
    // Covers the whole folder, so a new file shows as well as a changed one.
    auto Hashes() const { return FolderHashes(Folder("")); }

    // The order matters: File is written into Folder, and Dir is made from File.
    const TProjectFolder Folder;
    const QString File = WriteSampleProject(Folder(""));
    const TProjectDir Dir{File};
    std::vector<std::string> Problems;
    std::vector<TEventLink> Links;
};
