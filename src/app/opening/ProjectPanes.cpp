#include "app/opening/ProjectPanes.h"

#include "core/text/Translate.h"

#include <QPainter>

TFrmProjectPreview::TFrmProjectPreview(QWidget* Parent) : QFrame(Parent)
{
    setFrameShape(QFrame::StyledPanel);
    setBackgroundRole(QPalette::Base);
    setAutoFillBackground(true);
    SetPreview({});
}

void TFrmProjectPreview::InitializePreview()
{
    SetPreview({});
    FMessage = TranslateText("Not a Sorvik project file");
}

void TFrmProjectPreview::SetPreview(const QImage& Picture, const QString& Caption)
{
    FPicture = Picture;
    FCaption = Picture.isNull() ? QString() : Caption;
    FMessage = Picture.isNull() ? TranslateText("No preview available") : QString();
    update();
}

QSize TFrmProjectPreview::sizeHint() const
{
    return QSize(16, 12) * fontMetrics().height();
}

void TFrmProjectPreview::paintEvent(QPaintEvent* Event)
{
    QFrame::paintEvent(Event);
    QPainter Painter(this);
    QRect Room = contentsRect().adjusted(4, 4, -4, -4);
    if (FPicture.isNull()) {
        Painter.setPen(palette().color(QPalette::PlaceholderText));
        Painter.drawText(Room, Qt::AlignCenter | Qt::TextWordWrap, FMessage);
        return;
    }
    Painter.drawText(Room, Qt::AlignTop, fontMetrics().elidedText(FCaption, Qt::ElideMiddle, Room.width()));
    Room.setTop(Room.top() + fontMetrics().height() + 2);
    QRect Target({}, FPicture.size().scaled(Room.size(), Qt::KeepAspectRatio));
    Target.moveCenter(Room.center());
    Painter.drawImage(Target, FPicture.scaled(Target.size() * devicePixelRatio(), Qt::IgnoreAspectRatio,
                                              Qt::SmoothTransformation));
}

TFrmProjectListView::TFrmProjectListView(QWidget* Parent)
    : TPhaseTreeView(TPhaseTreeModel::TPurpose::Open, Parent)
{
    setExpandsOnDoubleClick(false); // it opens the row
    connect(selectionModel(), &QItemSelectionModel::currentRowChanged, this, [this](const QModelIndex& Row) {
        if (Row.isValid())
            Q_EMIT PhaseFocused(Model().PhaseOf(Row).ID);
    });
}

void TFrmProjectListView::LoadList(std::unique_ptr<TProjectOutline> Project)
{
    Clear();
    FProject = std::move(Project);
    if (!FProject)
        return;
    const TPhaseDataList& Phases = FProject->PhaseList();
    Model().LoadList(Phases, FProject->ProjectDir());
    const int Calculated = Phases.GetLastPhaseIDWithResults();
    setCurrentIndex(
        Model().index(Calculated >= 0 ? Phases.GetIndexOfPhase(Calculated) : Phases.Count() - 1, 0));
}

std::optional<TStepChoice> TFrmProjectListView::Step() const
{
    if (!currentIndex().isValid())
        return {};
    if (const TStepData* Step = Model().StepOf(currentIndex()))
        return TStepChoice{catCalculationResults, Step->Step};
    return FProject->StepOfPhase(Model().PhaseOf(currentIndex()).ID);
}
