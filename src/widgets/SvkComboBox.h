#pragma once

#include <QComboBox>
#include <QStyledItemDelegate>

// Shows the texts of a list, table or tree as markup.
class TMarkupDelegate : public QStyledItemDelegate
{
    Q_OBJECT
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void paint(QPainter* Painter, const QStyleOptionViewItem& Option,
               const QModelIndex& Index) const override;
    QSize sizeHint(const QStyleOptionViewItem& Option, const QModelIndex& Index) const override;
};

// A drop-down list whose items are markup.
class TSvkComboBox : public QComboBox
{
    Q_OBJECT
public:
    explicit TSvkComboBox(QWidget* Parent = nullptr);

    QSize sizeHint() const override;

protected:
    void paintEvent(QPaintEvent* Event) override;
};
