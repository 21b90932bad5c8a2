#pragma once

#include <memory>
#include <vector>

class TOutputProjectManager;

// A project that is compiled into the program and needs no files. TCodeExporter writes such classes.
class TBaseCodeProject
{
public:
    virtual ~TBaseCodeProject() = default;
    // The project has a mesh, but no materials, structures or results.
    virtual std::unique_ptr<TOutputProjectManager> CreateProject() = 0;
};

// The code projects of the program; each adds itself before main runs.
class TCodeProjectList
{
public:
    // Returns the project, so that a variable's initialiser can call it.
    static TBaseCodeProject& Add(std::unique_ptr<TBaseCodeProject> Project)
    {
        return *List().emplace_back(std::move(Project));
    }
    static const std::vector<std::unique_ptr<TBaseCodeProject>>& Projects() { return List(); }

private:
    static std::vector<std::unique_ptr<TBaseCodeProject>>& List()
    {
        static std::vector<std::unique_ptr<TBaseCodeProject>> Instance;
        return Instance;
    }
};
