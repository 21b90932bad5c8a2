/*
 * Prints a tree as one ruled table that may run over several pages. The constructor fits the
 * columns to the page; Print then walks the sections and draws each node through PrintSlice, which
 * moves FOffsetY down by the height it drew. Headings and rows first compare FOffsetY with
 * FBottomOfPage, and ContinueOnNewPage closes a full page and starts the next with the texts of
 * the root as its heading. The first page has no such heading.
 */
#include "tablekit/tree/TreePrinter.h"

#include "tablekit/tree/TreeNodeInfo.h"

#include <QFontMetricsF>

#include <numeric>

namespace {

constexpr int StandardRowHeight = 22, TextIndent = 10; // pixels at 96 dpi
constexpr double FontSize = 10;

class TTreePrinter
{
public:
    TTreePrinter(const TTreeNodeInfo& Root, std::span<const int> Columns, TPrintJob& Job,
                 const TPrinterPageSetupProcedure& PageSetup)
        : FRoot(Root), FJob(Job), FPageSetup(PageSetup)
    {
        const QRect Content = PageSetup(Job);
        // With a TableScale of 6.25, columns of 800 together and a content width of 4000, the
        // table shrinks to 0.8: FFactor is 5, the font 8 points and a row 110 high.
        const double Width = std::reduce(Columns.begin(), Columns.end());
        // Margins may leave less than nothing.
        FFactor = Job.TableScale() * std::clamp(Content.width() / Width / Job.TableScale(), 0.01, 1.0);
        FFont.setPointSizeF(FontSize * FFactor / Job.TableScale());
        FRowHeight = std::round(StandardRowHeight * FFactor);
        FEdges = {Content.x() + (Content.width() - Width * FFactor) / 2};
        for (const int Column : Columns)
            FEdges.push_back(FEdges.back() + Column * FFactor);
    }

    void Print()
    {
        FJob.Begin();
        StartPage();
        for (int Index = 0; Index < FRoot.ChildCount(); ++Index) {
            // The first section already starts at the top, where a page break would only leave an
            // empty page behind.
            const TTreeNodeInfo& Section = FRoot.GetChild(Index);
            // A heading is not left alone at the foot of a page.
            if (Index > 0 && !Fits(FRowHeight * (Section.ChildCount() > 0 ? 2 : 1)))
                ContinueOnNewPage();
            PrintHeading(Section);
            PrintChildren(Section);
            Rule();
        }
        FJob.End();
    }

private:
    QPainter& Canvas() const { return *FJob.Painter(); }
    // An exact fit counts as too high, which keeps the closing rule inside the page.
    bool Fits(double Height) const { return FOffsetY + Height < FBottomOfPage; }
    void Rule() const { Canvas().drawLine(QLineF(FEdges.front(), FOffsetY, FEdges.back(), FOffsetY)); }

    void StartPage()
    {
        const QRect Content = FPageSetup(FJob);
        FTopOfPage = FOffsetY = Content.y();
        FBottomOfPage = Content.y() + Content.height();
        Canvas().setPen(QPen(Qt::black, std::max(1.0, FFactor / 2)));
    }

    void ContinueOnNewPage()
    {
        // This rule belongs to the old page, so it must come before NewPage; StartPage then resets
        // FOffsetY for the heading.
        Rule();
        FJob.NewPage();
        StartPage();
        PrintHeading(FRoot);
    }

    // A text may run on through empty cells to its right, but not into another text.
    QRectF TextRect(const TTreeNodeInfo& Node, int Column, double Top, double Height) const
    {
        // In a tree of four columns, a node with two texts gets the space from edge 1 to edge 4
        // for column 1. A self-drawn cell keeps to its own column.
        int End = Column + 1;
        while (End + 1 < std::ssize(FEdges) && Node.GetTextType(Column) != ttUser &&
               Node.Strings().value(End).isEmpty())
            ++End;
        const double Indent = TextIndent * FFactor;
        return QRectF(FEdges[Column], Top, FEdges[End] - FEdges[Column], Height)
            .adjusted(Indent, 0, -Indent / 5, 0);
    }

    void PrintHeading(const TTreeNodeInfo& Node)
    {
        QFont Bold = FFont;
        Bold.setBold(true);
        Rule();
        PrintSlice(Node, Bold, FRowHeight, 0, FRowHeight);
    }

    void PrintChildren(const TTreeNodeInfo& Parent)
    {
        for (int Index = 0; Index < Parent.ChildCount(); ++Index) {
            PrintRow(Parent.GetChild(Index));
            PrintChildren(Parent.GetChild(Index));
        }
    }

    void PrintRow(const TTreeNodeInfo& Node)
    {
        const double Width = FEdges.size() > 2 ? TextRect(Node, 1, 0, 0).width() : 0;
        const double Height =
            std::max(FRowHeight, Width > 0 ? Node.UserHeight(FFont, &FJob.Device(), Width) : 0);
        // A new page begins with a heading, hence the extra FRowHeight. A row that fits below it
        // moves there as a whole; a longer one starts here if a standard row still fits.
        const bool FitsNewPage = FTopOfPage + FRowHeight + Height < FBottomOfPage;
        if (!Fits(FitsNewPage ? Height : FRowHeight))
            ContinueOnNewPage();
        // A comment longer than a page is cut between its lines.
        const double Line = QFontMetricsF(FFont, &FJob.Device()).lineSpacing();
        double Done = 0;
        while (!Fits(Height - Done) && Height - Done > Line) {
            // A slice holds whole lines, and the - 1 keeps it short of the page bottom: with lines
            // of 50 and 150 left, two lines go here. At least one line is taken, so the loop
            // advances even without room.
            const double Slice = std::max(1.0, std::floor((FBottomOfPage - FOffsetY - 1) / Line)) * Line;
            PrintSlice(Node, FFont, Height, Done, Slice);
            Done += Slice;
            ContinueOnNewPage();
        }
        PrintSlice(Node, FFont, Height, Done, Height - Done);
    }

    // The part of a row of this height that lies between From and From + Slice.
    void PrintSlice(const TTreeNodeInfo& Node, const QFont& Font, double Height, double From, double Slice)
    {
        for (int Column = 0; Column + 1 < std::ssize(FEdges); ++Column) {
            Canvas().save();
            Canvas().setFont(Font);
            if (Node.GetTextType(Column) == ttUser) {
                Canvas().setClipRect(TextRect(Node, Column, FOffsetY, Slice));
                // The cell starts From above the slice and the clip hides the rest: with FOffsetY
                // 400 and From 150 it starts at 250, so what lies 150 down the cell lands on 400.
                Node.DrawCell(Canvas(), Column, TextRect(Node, Column, FOffsetY - From, Height));
            } else if (From == 0) {
                PrintText(Node, Column, TextRect(Node, Column, FOffsetY, Slice));
            }
            Canvas().restore();
        }
        for (const double X : {FEdges.front(), FEdges.back()})
            Canvas().drawLine(QLineF(X, FOffsetY, X, FOffsetY + Slice));
        FOffsetY += Slice;
    }

    // Paper has no column that could be widened: a text that is too long gets a smaller font.
    void PrintText(const TTreeNodeInfo& Node, int Column, const QRectF& Rect) const
    {
        if (Rect.width() <= 0) // almost the whole page is margin
            return;
        QFont Font = Canvas().font();
        // A text 250 wide in a space of 200 goes from 10 to 8 points. The restore in PrintSlice
        // undoes the font for the next cell.
        if (const double Width = Node.TextWidth(Column, Font, &FJob.Device()); Width > Rect.width()) {
            Font.setPointSizeF(Font.pointSizeF() * Rect.width() / Width);
            Canvas().setFont(Font);
        }
        Node.DrawCell(Canvas(), Column, Rect);
    }

    const TTreeNodeInfo& FRoot;
    TPrintJob& FJob;
    const TPrinterPageSetupProcedure& FPageSetup;
    QFont FFont;
    std::vector<double> FEdges; // of the columns
    double FFactor = 1, FRowHeight = 0;
    double FOffsetY = 0, FTopOfPage = 0, FBottomOfPage = 0;
};

} // namespace

void PrintTree(const TTreeNodeInfo& Root, std::span<const int> Columns, TPrintJob& Job,
               const TPrinterPageSetupProcedure& PageSetup)
{
    TTreePrinter(Root, Columns, Job, PageSetup).Print();
}
