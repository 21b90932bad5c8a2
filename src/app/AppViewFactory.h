#pragma once

#include "project/views/VisualizationDataManager.h"
#include "windows/MDIViewBase.h"
#include "windows/ViewFactory.h"

#include <optional>
#include <span>

// How the window of one kind of view is made. Neither function initializes it; null refuses the request.
struct TViewKindRow
{
    TViewKind Kind;
    std::unique_ptr<TFrmMDIViewBase> (*Create)(TViewHost& Host, TOutputProjectManager& Project,
                                               const TViewRequest& Request);
    // For kinds that can be stored: the document's class, and the window around such a document.
    std::optional<TVisualizationDataBaseClass> DocumentClass{};
    std::unique_ptr<TFrmMDIViewBase> (*Reopen)(TViewHost& Host,
                                               std::unique_ptr<TVisualizationDataBase> Document) = nullptr;
};

// The row of a window class with the constructor (TViewHost&, std::unique_ptr<TDocument>).
template <typename TDocument, typename TWindow, auto CreateDocument>
constexpr TViewKindRow StorableView(TViewKind Kind)
{
    return {Kind,
            [](TViewHost& Host, TOutputProjectManager& Project,
               const TViewRequest& Request) -> std::unique_ptr<TFrmMDIViewBase> {
                return std::make_unique<TWindow>(Host, CreateDocument(Project, Request));
            },
            TVisualizationDataBaseClass::Of<TDocument>(),
            [](TViewHost& Host,
               std::unique_ptr<TVisualizationDataBase> Document) -> std::unique_ptr<TFrmMDIViewBase> {
                return std::make_unique<TWindow>(
                    Host, std::unique_ptr<TDocument>(static_cast<TDocument*>(Document.release())));
            }};
}

// The kinds of view that the program offers: ViewKinds.cpp.
std::span<const TViewKindRow> ViewKinds();

// Opens views by a table of their kinds.
class TAppViewFactory final : public TViewFactory
{
public:
    // Registers the rows' document classes. The rows must outlive the factory.
    TAppViewFactory(TViewHost& Host, std::span<const TViewKindRow> Rows);

    bool Offers(TViewKind Kind) const override { return RowOf(Kind) != nullptr; }
    TFrmMDIViewBase* AddView(TOutputProjectManager& Project, const TViewRequest& Request) override;
    TFrmMDIViewBase* AddFromStoredView(TOutputProjectManager& Project,
                                       const TStoredView& StoredView) override;
    const TDisplayManager* ActiveDisplayManager(const TOutputProjectManager& Project) const override;

private:
    const TViewKindRow* RowOf(TViewKind Kind) const;
    enum class TOrigin { New, Stored };
    TFrmMDIViewBase* InitializeAndAdd(TViewKind Kind, std::unique_ptr<TFrmMDIViewBase> View, TOrigin Origin);

    TViewHost& FHost;
    std::span<const TViewKindRow> FRows;
};
