/*
 * Builds trees of text rows and turns them into plain text, drawings, printed pages and report
 * chapters. A parent owns its children, and the text type of a column decides whether Layout reads
 * the text as plain or as markup, or whether the node draws it in UserDraw. The root offers two
 * ways out: OutputToPrinter hands the tree to PrintTree, and AddToReportElement saves the result
 * of ToString.
 */
#include "tablekit/tree/TreeNodeInfo.h"

#include "core/text/CellText.h"
#include "core/text/MarkupText.h"
#include "core/text/WrapText.h"
#include "printing/ReportResultData.h"
#include "tablekit/tree/TreePrinter.h"

#include <QFontMetricsF>
#include <QRegularExpression>

#include <numeric>

namespace {

// A column beyond the node's texts gives the layout of an empty text; a self-drawn one is laid out
// as plain text.
TMarkupLayout Layout(const TTreeNodeInfo& Node, int Column, const QFont& Font, const QPaintDevice* Device)
{
    return {Node.Strings().value(Column), Font, Node.GetTextType(Column) == ttSorvik ? mmMarkup : mmPlain,
            Device};
}

} // namespace

void TTreeNodeInfo::SetTextType(int Column, TTextType Type)
{
    Q_ASSERT(Column >= 0);
    // Skipped columns become plain, which is also what GetTextType returns beyond the end of the
    // list.
    if (Column >= FTextType.size())
        FTextType.resize(Column + 1, ttPlain);
    FTextType[Column] = Type;
}

int TTreeNodeInfo::IndexOfChild(const TTreeNodeInfo& Node) const
{
    // Compares addresses, so nodes with equal texts are told apart.
    const auto Found = std::ranges::find(FChildList, &Node, &std::unique_ptr<TTreeNodeInfo>::get);
    return Found == FChildList.end() ? -1 : int(Found - FChildList.begin());
}

TTreeNodeInfo& TTreeNodeInfo::AddChild(std::unique_ptr<TTreeNodeInfo> Node)
{
    Node->FParent = this;
    // The node keeps its address on the heap when FChildList grows, so callers may hold on to the
    // reference until the child is deleted.
    return *FChildList.emplace_back(std::move(Node));
}

TTreeNodeInfo& TTreeNodeInfo::AddChild(const QStringList& Strings, std::initializer_list<int> MarkupColumns)
{
    TTreeNodeInfo& Node = AddChild(std::make_unique<TTreeNodeInfo>(Strings));
    for (const int Column : MarkupColumns)
        Node.SetTextType(Column, ttSorvik);
    return Node;
}

void TTreeNodeInfo::DeleteChild(const TTreeNodeInfo& Node)
{
    // Destroys the node with everything below it, so the caller's reference dangles afterwards.
    if (const int Index = IndexOfChild(Node); Index >= 0)
        FChildList.erase(FChildList.begin() + Index);
}

QString TTreeNodeInfo::ToString(const TTextConversionFunction& Convert) const
{
    // The pair "\r\n" comes first in the pattern, or it would match as two line breaks and leave
    // an empty line.
    static const QRegularExpression LineBreak("\r\n|\r|\n");
    QStringList Texts = FStrings;
    // Without Convert the loop does not run, and the texts skip CellText as well.
    for (int Column = 0; Convert && Column < Texts.size(); ++Column)
        Texts[Column] = CellText(GetTextType(Column) == ttSorvik ? Convert(Texts[Column]) : Texts[Column]);
    QString Result = Texts.join(u'\t').replace(LineBreak, "\r\n") + "\r\n";
    for (const auto& Child : FChildList)
        Result += Child->ToString(Convert);
    return Result;
}

void TTreeNodeInfo::DrawCell(QPainter& Canvas, int Column, const QRectF& Rect) const
{
    if (Column >= FStrings.size())
        return;
    if (GetTextType(Column) == ttUser)
        UserDraw(Canvas, Column, Rect);
    else
        Layout(*this, Column, Canvas.font(), Canvas.device())
            .Draw(Canvas, {Rect.left(), Rect.center().y()}, maCenterY);
}

double TTreeNodeInfo::TextWidth(int Column, const QFont& Font, const QPaintDevice* Device) const
{
    return Layout(*this, Column, Font, Device).Width();
}

TCommentTreeNodeInfo::TCommentTreeNodeInfo(QStringList Strings) : TTreeNodeInfo(std::move(Strings))
{
    SetTextType(1, ttUser);
}

void TCommentTreeNodeInfo::UserDraw(QPainter& Canvas, int Column, const QRectF& Rect) const
{
    const QFontMetricsF Metrics(Canvas.font(), Canvas.device());
    // The wrapping must agree with UserHeight in font, device and width, or the height of the row
    // would not suit the lines.
    const QStringList Lines = WrapText(Strings().value(Column), Canvas.font(), Rect.width(), Canvas.device());
    const QRectF Shown = Canvas.hasClipping() ? Canvas.clipBoundingRect() : Rect;
    // Two lines of 8 in a height of 22 start 3 below the top; a text taller than Rect starts at
    // its top.
    double Top = Rect.top() + std::max(0.0, Rect.height() - double(Lines.size()) * Metrics.lineSpacing()) / 2;
    for (const QString& Line : Lines) {
        // Only the lines of this page, when the comment runs over several.
        if (Top + Metrics.ascent() > Shown.top() && Top + Metrics.descent() < Shown.bottom())
            Canvas.drawText(QPointF(Rect.left(), Top + Metrics.ascent()), Line);
        Top += Metrics.lineSpacing();
    }
}

double TCommentTreeNodeInfo::UserHeight(const QFont& Font, const QPaintDevice* Device, double Width) const
{
    return double(WrapText(Strings().value(1), Font, Width, Device).size()) *
           QFontMetricsF(Font, Device).lineSpacing();
}

TRootTreeNodeInfo::TRootTreeNodeInfo(const QString& Description, const TPrintContext& PrintContext,
                                     TTreeColumns Columns)
    : TTreeNodeInfo({Description}), FPrintContext(PrintContext), FColumns(std::move(Columns))
{
    // Must precede the assertion, which checks Stretched against Window.
    if (FColumns.Window.empty())
        FColumns.Window = FColumns.Printed;
    Q_ASSERT(!FColumns.Printed.empty() && FColumns.Stretched < std::ssize(FColumns.Window));
}

int TRootTreeNodeInfo::NrRows() const
{
    int Rows = 0;
    for (int Section = 0; Section < ChildCount(); ++Section)
        Rows += GetChild(Section).ChildCount();
    return Rows;
}

std::vector<int> TRootTreeNodeInfo::ResizeColums(int ClientWidth, double Scale,
                                                 std::span<const int> Needed) const
{
    std::vector<int> Widths = FColumns.Window;
    for (std::size_t Column = 0; Column < Widths.size(); ++Column)
        Widths[Column] =
            std::max(qRound(Widths[Column] * Scale), Column < Needed.size() ? Needed[Column] : 0);
    // With Window {100, 50}, Scale 1.5 and Needed {180}, the widths are 180 and 75; a ClientWidth
    // of 400 then stretches column 1 to 220. Nothing shrinks when the sum is already wider.
    if (FColumns.Stretched >= 0)
        Widths[FColumns.Stretched] += std::max(0, ClientWidth - std::reduce(Widths.begin(), Widths.end()));
    return Widths;
}

void TRootTreeNodeInfo::OutputToPrinter(TPrintJob& Job, TTablePageOptions Options) const
{
    Options.Output = Title();
    Options.ShowStep = false;
    PrintTree(*this, FColumns.Printed, Job, FPrintContext.TablePageSetup(std::move(Options)));
}

void TRootTreeNodeInfo::AddToReportElement(TReportResultData& Report, const QString& ChapterNr,
                                           bool ConvertText, const QString& Step) const
{
    const QString Description = ChapterNr + ' ' + Title() + (Step.isEmpty() ? QString() : ", " + Step);
    const QString FileName = Report.ChapterFileName(Description, ".TXT");
    // When the file may not be written, the chapter is still added to the report under its name.
    if (Report.CanWriteFile(FileName))
        SaveReportText(FileName, ToString(ConvertText ? MarkupToReportText : MarkupToCellText));
    Report.Add(ChapterNr, Description, FileName);
}
