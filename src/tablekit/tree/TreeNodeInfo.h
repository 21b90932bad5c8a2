#pragma once

#include "printing/PrintContext.h"
#include "tablekit/columns/Column.h"

class TReportResultData;

// Information trees: small documents of labelled values in sections. A builder fills one once; TTreeDataForm
// shows, copies and prints it.

enum TTextType : std::uint8_t {
    ttPlain,
    ttSorvik, // markup
    ttUser    // the node draws the cell itself
};

class TTreeNodeInfo
{
public:
    explicit TTreeNodeInfo(QStringList Strings) : FStrings(std::move(Strings)) {}
    virtual ~TTreeNodeInfo() = default;
    Q_DISABLE_COPY_MOVE(TTreeNodeInfo)

    // One text per column; a node may have fewer than its tree has columns.
    const QStringList& Strings() const { return FStrings; }
    TTextType GetTextType(int Column) const { return FTextType.value(Column, ttPlain); }
    void SetTextType(int Column, TTextType Type);

    // 0 for the root, 1 for a section, 2 for a row, and so on.
    int Level() const { return FParent ? FParent->Level() + 1 : 0; }
    const TTreeNodeInfo* Parent() const { return FParent; }
    int ChildCount() const { return int(FChildList.size()); }
    TTreeNodeInfo& GetChild(int Index) const { return *FChildList.at(Index); }
    // -1 for a node that is no child of this one.
    int IndexOfChild(const TTreeNodeInfo& Node) const;
    TTreeNodeInfo& AddChild(std::unique_ptr<TTreeNodeInfo> Node);
    // Section.AddChild({Caption, Value, Unit}, {1, 2})
    TTreeNodeInfo& AddChild(const QStringList& Strings, std::initializer_list<int> MarkupColumns = {});
    void DeleteChild(const TTreeNodeInfo& Node);

    // A line per node, depth first, with tabs between the texts. Markup passes through Convert, if there is
    // one.
    QString ToString(const TTextConversionFunction& Convert = {}) const;

    // Draws a cell's text in the painter's font and pen, from the left of Rect.
    void DrawCell(QPainter& Canvas, int Column, const QRectF& Rect) const;
    double TextWidth(int Column, const QFont& Font, const QPaintDevice* Device = nullptr) const;
    virtual void UserDraw(QPainter&, int /*Column*/, const QRectF&) const {}
    // The height that the row needs when column 1 has this width; 0 for the standard height.
    virtual double UserHeight(const QFont&, const QPaintDevice*, double /*Width*/) const { return 0; }

private:
    QStringList FStrings;
    QList<TTextType> FTextType;
    const TTreeNodeInfo* FParent = nullptr;
    std::vector<std::unique_ptr<TTreeNodeInfo>> FChildList;
};

// A caption and a long text that wraps in column 1.
class TCommentTreeNodeInfo : public TTreeNodeInfo
{
public:
    explicit TCommentTreeNodeInfo(QStringList Strings);

    void UserDraw(QPainter& Canvas, int Column, const QRectF& Rect) const override;
    double UserHeight(const QFont& Font, const QPaintDevice* Device, double Width) const override;
};

// Widths in pixels at 96 dpi.
struct TTreeColumns
{
    std::vector<int> Printed;
    std::vector<int> Window{}; // the printed ones if empty
    int Stretched = -1;        // the window column that takes the space left over; its width is a minimum
};

class TRootTreeNodeInfo : public TTreeNodeInfo
{
public:
    // The context is the project's, and must outlive the tree.
    TRootTreeNodeInfo(const QString& Description, const TPrintContext& PrintContext, TTreeColumns Columns);

    QString Title() const { return Strings().front(); }
    const TPrintContext& PrintContext() const { return FPrintContext; }
    // The rows directly under the sections.
    int NrRows() const;
    // The widths of the window's columns; Scale is its resolution over 96 dpi. None is less than in Needed.
    std::vector<int> ResizeColums(int ClientWidth, double Scale, std::span<const int> Needed = {}) const;

    // One document of the job. Of the options, the description and the frame switch count. Throws EPrintJob.
    void OutputToPrinter(TPrintJob& Job, TTablePageOptions Options = {}) const;
    // Writes the tree as a chapter, unless the user keeps an existing file. ConvertText: for the report
    // generator. The name of the chapter ends with the step, if any. Throws EReportFile.
    void AddToReportElement(TReportResultData& Report, const QString& ChapterNr, bool ConvertText,
                            const QString& Step = {}) const;

private:
    const TPrintContext& FPrintContext;
    TTreeColumns FColumns;
};
