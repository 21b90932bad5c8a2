#pragma once

#include "core/MulticastEvent.h"
#include "views/explorer/ExplorerRows.h"

#include <QAbstractScrollArea>

class TOutputProjectManager;
class TVisibilityManager;

// The tree of a model's entities. Each row has a check box for its visibility, framed when that was set by
// hand, a greyed one for its activity, the colour of its material, and its description. The states are read
// from the visibility manager at every paint.
//
// It is no QTreeView, which lays out every child of an expanded group: seconds for millions of elements.
class TModelExplorer : public QAbstractScrollArea
{
    Q_OBJECT
public:
    // Shows the project's entity model and follows its changes.
    TModelExplorer(TVisibilityManager& VisibilityManager, TOutputProjectManager& ProjectManager);

    const TExplorerRows& Rows() const { return FRows; }
    // False while a step is being loaded; then the explorer is blank and takes no input.
    bool IsReady() const;

    // Selects the first match; without matches, the first row.
    void SetFilter(const QString& Text);
    std::int64_t MatchCount() const;
    // Selects the next or previous match. Beeps when there is no further one.
    void IncrementSearch(bool Upward);

    // False without a selection.
    TEntity SelectedEntity() const;
    // Selects the row at a point of the viewport; returns false if there is none.
    bool SelectAt(const QPoint& Point);
    // In the viewport; empty without a selection.
    QRect SelectedCheckBox() const;

    // As wide as the first rows.
    QSize sizeHint() const override;

Q_SIGNALS:
    void TreeRebuilt();

protected:
    void paintEvent(QPaintEvent* Event) override;
    void resizeEvent(QResizeEvent* Event) override;
    void mousePressEvent(QMouseEvent* Event) override;
    void mouseDoubleClickEvent(QMouseEvent* Event) override;
    void keyPressEvent(QKeyEvent* Event) override;
    void focusInEvent(QFocusEvent* Event) override;
    void focusOutEvent(QFocusEvent* Event) override;
    bool viewportEvent(QEvent* Event) override;

private:
    // The cells of a row, left to right after its indentation.
    enum class TCell { Branch, Visibility, Activity, Text };

    void InitializeTree(std::shared_ptr<const TEntityRegistry> Registry);
    void RowsChanged();
    void UpdateScrollBars();
    void Select(const TEntityPath& Path);
    void ShowSelectedText();
    void SelectRow(int Row);
    void SetSelectedExpanded(bool Expanded);
    void ToggleSelected();
    bool Navigate(int Key);

    int RowHeight() const;
    int PageRows() const;
    int RowAt(const QPoint& Point) const; // -1 below the last row
    QRect CellRect(int Row, int Depth, TCell Cell) const;
    QRect DescriptionRect(int Row, int Depth, const TEntity& Entity) const;
    QRect SelectedCell(TCell Cell) const;
    // Returns the width that the row needs.
    int DrawRow(QPainter& Painter, int Row) const;
    void DrawStates(QPainter& Painter, int Row, int Depth, const TEntity& Entity) const;

    TVisibilityManager& FVisibilityManager;
    const TOutputProjectManager& FProjectManager;
    TExplorerRows FRows;
    TEntityPath FSelected; // empty: nothing
    int FContentWidth = 0; // of the widest row painted since the rows changed
    bool FIsWidthOutdated = false;
    TEventLink FStateChanged, FModelChanged, FLoadingEnded;
};
