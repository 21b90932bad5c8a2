/*
 * Shows the statistics of a rendered frame as a two-column list in a single tool window.
 * ShowDisplayInfo creates the window at its first call and shows it again later; UpdateDisplayInfo
 * replaces all rows with those of the given frame. Both find the window through the shared
 * Instance pointer.
 */
#include "views/dialogs/OpenGLPropForm.h"

#include "core/text/LocalNumber.h"
#include "core/text/Translate.h"

#include <QHeaderView>
#include <QPointer>
#include <QTreeWidget>
#include <QVBoxLayout>

namespace {

// The owner window deletes the dialog along with itself. QPointer then becomes null, so the next
// ShowDisplayInfo makes a new one instead of using a dead pointer.
QPointer<TFormOpenGLProp> Instance;

QString PointText(const TSvkPoint& Point)
{
    return QStringList{FormatFixed(Point.X, 3), FormatFixed(Point.Y, 3), FormatFixed(Point.Z, 3)}.join(" / ");
}

// With 12 normal and 3 selection items the text is "15 12/3", the total first; without selection
// items it is just "12".
QString PassesText(int Normal, int Selection)
{
    return Selection == 0 ? QString::number(Normal)
                          : FormatText(u"%d %d/%d", Normal + Selection, Normal, Selection);
}

} // namespace

TFormOpenGLProp::TFormOpenGLProp(QWidget* Owner) : TPlacedDialog(Owner, Qt::Tool), FValueList(new QTreeWidget)
{
    setWindowTitle(TranslateText("OpenGL properties"));
    setAttribute(Qt::WA_ShowWithoutActivating);
    FValueList->setObjectName("ValueListEditor");
    FValueList->setColumnCount(2);
    FValueList->setHeaderHidden(true);
    FValueList->setRootIsDecorated(false);
    FValueList->header()->setSectionResizeMode(0, QHeaderView::ResizeToContents);
    FValueList->setMinimumSize(fontMetrics().averageCharWidth() * 48, fontMetrics().height() * 18);
    (new QVBoxLayout(this))->addWidget(FValueList);
    FinishConstruction();
}

// While the window exists it keeps its first owner, even if another view asks for it.
void TFormOpenGLProp::ShowDisplayInfo(QWidget& View)
{
    if (!Instance)
        Instance = new TFormOpenGLProp(View.window());
    Instance->show();
}

bool TFormOpenGLProp::IsShown()
{
    return Instance && Instance->isVisible();
}

void TFormOpenGLProp::UpdateDisplayInfo(const TOpenGLDisplayInfo& Info)
{
    if (!Instance)
        return;
    QTreeWidget& List = *Instance->FValueList;
    List.clear();
    const auto Add = [&](const QString& Name, const QString& Value) {
        // The item adds itself to the list given as its parent, which owns it and deletes it in
        // clear().
        new QTreeWidgetItem(&List, {Name, Value});
    };
    // Elapsed is divided by 1000 to get seconds: 16 shows as 0.016 s.
    Add("Elapsed", FormatFixed(Info.Elapsed / 1000.0, 3) + " s");
    if (Info.HasMemoryInfo)
        Add("Memory", FormatText(u"%d of %d Mb", Info.FreemMemory / 1024, Info.TotalMemory / 1024));
    Add("Renderers", QString::number(Info.RendererCount));
    Add("Areas", QString::number(Info.AreaCount));
    Add("Lines", QString::number(Info.LineCount));
    Add("Symbols", QString::number(Info.SymbolCount));
    Add("Arrows", QString::number(Info.ArrowCount));
    Add("CallLists", PassesText(Info.CallListsCount, Info.SelectCallListsCount));
    Add("VBOs", PassesText(Info.VBOCount, Info.SelectVBOCount));
    Add("Camera", PointText(Info.CameraPos));
    Add("Look At", PointText(Info.LookAtPos));
    Add("VUV", PointText(Info.VUV));
    Add("FOV", FormatFixed(Info.FOV, 3));
    Add("Clip", FormatFixed(Info.ClipNear, 3) + " / " + FormatFixed(Info.ClipFar, 3));
    Add("Screen size", FormatText(u"%d / %d", Info.ScreenX, Info.ScreenY));
}
