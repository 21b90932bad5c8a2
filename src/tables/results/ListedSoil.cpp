#include "tables/results/ListedSoil.h"

#include "core/text/Translate.h"
#include "core/text/Xml.h"
#include "loading/projects/ProjectManager.h"

#include <ranges>

TListedSoil::TListedSoil(std::optional<std::vector<int>> Elements, const TMesh& Mesh)
{
    if (Elements && std::ssize(*Elements) != Mesh.ElementCount())
        FElements = std::move(Elements);
}

std::vector<int> TListedSoil::ActiveElements(const TMesh& Mesh) const
{
    const auto IsListed = [&](int Element) {
        return IsValidIndex(Element, Mesh.ElementCount()) && Mesh.IsActive(Element);
    };
    std::vector<int> Elements;
    if (FElements)
        std::ranges::copy_if(*FElements, std::back_inserter(Elements), IsListed);
    else
        std::ranges::copy_if(std::views::iota(0, Mesh.ElementCount()), std::back_inserter(Elements),
                             IsListed);
    return Elements;
}

QStringList TListedSoil::LeftOut(const TMesh& Mesh, const std::vector<int>* Soil) const
{
    if (!FElements)
        return {};
    const std::vector<int> Elements = Soil ? *Soil : TListedSoil().ActiveElements(Mesh);
    const std::vector<std::uint8_t> IsListed = Marks(Mesh);
    const int All = int(Elements.size());
    const int Listed = int(std::ranges::count_if(Elements, [&](int Element) { return IsListed[Element]; }));
    if (Listed == All)
        return {};
    return {TranslateText("Soil") + ": " + TranslateFormat("%d of %d elements", Listed, All)};
}

std::vector<std::uint8_t> TListedSoil::Marks(const TMesh& Mesh) const
{
    std::vector<std::uint8_t> IsListed(Mesh.ElementCount(), !FElements);
    if (FElements)
        for (const int Element : *FElements)
            if (IsValidIndex(Element, Mesh.ElementCount()))
                IsListed[Element] = true;
    return IsListed;
}

void TListedSoil::SaveToXML(QXmlStreamWriter& Writer, const TProjectManager& Project) const
{
    Writer.writeStartElement("SoilElements");
    if (FElements) {
        const QString Name = "SoilId";
        for (const int Element : *FElements)
            WriteXmlInteger(Writer, Name, Element + 1);
        const std::vector<std::uint8_t> IsListed = Marks(Project.DataModel().Mesh);
        Project.Places().SaveClustersToXML(Writer, [&](int Element) { return IsListed[Element]; });
    }
    Writer.writeEndElement();
}

void TListedSoil::LoadFromXML(const TXmlNode& Root, const TModelPlaces& Places)
{
    const TXmlNode List = Root.FindNode(u"SoilElements");
    if (Places.IsOfOtherMesh(TPlaceInModel::FromXML(List.FindNode(u"Cluster")))) {
        const std::vector<std::uint8_t> IsListed = Places.ElementsFromXML(List, true);
        FElements.emplace();
        for (int Element = 0; Element < std::ssize(IsListed); ++Element)
            if (IsListed[Element])
                FElements->push_back(Element);
        return;
    }
    FElements.reset();
    const std::vector<TXmlNode> Children = List.Children();
    if (Children.empty())
        return; // all elements
    FElements.emplace();
    for (const TXmlNode& Child : Children)
        if (const int Number = CheckedInteger(Child.Text(), 0, 1, INT_MAX);
            Number > 0 && Child.IsNamed(u"SoilId"))
            FElements->push_back(Number - 1);
}
