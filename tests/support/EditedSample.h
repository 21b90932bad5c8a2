#pragma once

#include "samples/SampleModel.h"
#include "support/PlacedSample.h"

#include <stdexcept>

// Plays the input program and the kernel: edits what is drawn in a sample, and has it calculated again in the
// same folder. Drawn things are known by their names, whatever becomes of them.
struct TEditedSample
{
    explicit TEditedSample(TSampleKind Kind) : Model(Kind) {}

    TDrawnStructure& Structure(std::string_view Name) { return Find(Model.Structures, Name); }
    TDrawnCluster& Cluster(std::string_view Name) { return Find(Model.Clusters, Name); }
    template <typename T> static T& Find(std::vector<T>& Things, std::string_view Name)
    {
        const auto Found = std::ranges::find(Things, Name, &T::Name);
        if (Found == Things.end())
            throw std::invalid_argument("Nothing is called " + std::string(Name));
        return *Found;
    }

    void Remove(std::string_view Name)
    {
        Model.Structures.erase(Model.Structures.begin() + (&Structure(Name) - Model.Structures.data()));
    }
    // Takes the ends and corners that lie there with it: all that is drawn to a wall, or the border of a
    // layer.
    template <typename F> void Move(F IsThere, const TSvkPoint& By)
    {
        const auto MoveIfThere = [&](TSvkPoint& P) {
            if (IsThere(std::as_const(P)))
                P += By;
        };
        for (TDrawnStructure& Structure : Model.Structures) {
            MoveIfThere(Structure.From);
            MoveIfThere(Structure.To);
        }
        for (TDrawnCluster& Cluster : Model.Clusters)
            std::ranges::for_each(Cluster.Outline, MoveIfThere);
    }
    void MoveStructure(std::string_view Name, const TSvkPoint& By)
    {
        Structure(Name).From += By;
        Structure(Name).To += By;
    }

    // Only the last step. Returns the project file.
    QString Calculate(const QString& Folder) const
    {
        TSampleOptions Options = Mesh;
        Options.Edit = [this](TSampleModel& Written) { Written = Model; };
        return WritePlacedSample(Folder, Model.Kind, Placement, Options);
    }

    TSampleModel Model;
    TSampleOptions Mesh; // its size and numbering
    TPlacement Placement;
};
