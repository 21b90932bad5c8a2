#pragma once

#include <QStringList>

#include <cstdint>
#include <optional>
#include <vector>

class QXmlStreamWriter;
class TMesh;
class TModelPlaces;
class TProjectManager;
class TXmlNode;

// The soil elements that a table lists in any step: all, or those that its view showed.
class TListedSoil
{
public:
    TListedSoil() = default;
    // Elements are indices into the mesh; nullopt stands for all.
    TListedSoil(std::optional<std::vector<int>> Elements, const TMesh& Mesh);

    // nullopt: all; the mesh may lack some that came from a stored view
    const std::optional<std::vector<int>>& Elements() const { return FElements; }
    // Those that the step has, in the order of the list.
    std::vector<int> ActiveElements(const TMesh& Mesh) const;
    // "Soil: 340 of 400 elements" if the step, or Soil, has others, too; else none.
    QStringList LeftOut(const TMesh& Mesh, const std::vector<int>* Soil = nullptr) const;
    // One per element of the mesh: whether it is listed.
    std::vector<std::uint8_t> Marks(const TMesh& Mesh) const;

    // The element "SoilElements".
    void SaveToXML(QXmlStreamWriter& Writer, const TProjectManager& Project) const;
    void LoadFromXML(const TXmlNode& Root, const TModelPlaces& Places);

private:
    std::optional<std::vector<int>> FElements;
};
