#pragma once

#include <QPainterPath>
#include <QWidget>

#include <functional>
#include <vector>

// How a tab of the strip looks in one state.
struct TDrawingOptions
{
    QColor Color{};
    QColor TextColor{};
    bool Bold = false;
};

struct TCustomTab
{
    QString Caption{};
    bool IsMarked = false; // shown with a "*"
    bool IsSelectable = true;
    TDrawingOptions Normal{}, Active{};

    QString ShownCaption() const { return IsMarked ? Caption + u'*' : Caption; }
};

// A strip of arrow-shaped tabs that point to the right, each nested into its neighbour.
class TframeCustomTabs : public QWidget
{
    Q_OBJECT
public:
    explicit TframeCustomTabs(QWidget* Parent = nullptr);

    int AddTab(const QString& Caption);
    int AddTab(const QString& Caption, const QColor& Color);
    // A bar between tabs, which can't be chosen.
    int AddSeparatorTab();
    void ClearTabs();

    int TabsCount() const { return int(FTabs.size()); }
    const TCustomTab& Tab(int Index) const { return FTabs.at(Index); }
    void SetTab(int Index, const TCustomTab& Tab);
    // Horizontally, in pixels; 0 for a tab that isn't there.
    int TabCenterX(int Index) const;
    // One line per tab: its center, a tab character and its caption.
    QString TabsAndPositionsAsText() const;

    // -1 when none is. A separator can't become active.
    int ActiveTabIndex() const { return FActiveTabIndex; }
    void SetActiveTabIndex(int Index);
    // Called before a click changes the active tab; return false to prevent it.
    std::function<bool(int NewActiveTabIndex)> OnBeforeUserTabChange;

    // The appearance. Colours that are not set come from the palette.
    struct TLook
    {
        QString Caption{}; // in front of the tabs
        QColor BackgroundColor{};
        int TabSpacing = 2;
        int SeparatorWidth = 0;
        QColor SeparatorColor = Qt::black;
        TDrawingOptions Normal, Active{.Bold = true};
    };
    const TLook& Look() const { return FLook; }
    void SetLook(const TLook& Look); // existing tabs keep their look

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return {0, sizeHint().height()}; }

protected:
    void paintEvent(QPaintEvent* Event) override;
    void mouseMoveEvent(QMouseEvent* Event) override;
    void mousePressEvent(QMouseEvent* Event) override;
    void leaveEvent(QEvent* Event) override;

private:
    struct TPlacedTab
    {
        QPainterPath Outer, Inner;
    };

    QFont BoldFont() const;
    int TabWidth(const TCustomTab& Tab) const;
    int CaptionWidth() const;
    std::vector<TPlacedTab> PlaceTabs() const;
    int TabAt(const QPointF& Point) const; // -1 when there is none
    void Highlight(int Index);
    void DrawTab(QPainter& Painter, int Index, const TPlacedTab& Place) const;
    const TDrawingOptions& OptionsOf(int Index) const;

    TLook FLook;
    std::vector<TCustomTab> FTabs;
    int FActiveTabIndex = -1;
    int FHighlightedIndex = -1;
};

// The horizontal distance between neighbouring tabs at which the gap between their slanted sides is Spacing.
double DistanceBetweenTabs(double Spacing, double SideAngle);
