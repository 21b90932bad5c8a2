#pragma once

#include <QWidget>

// A label whose caption is markup, vertically centred.
class TSvkLabel : public QWidget
{
    Q_OBJECT
public:
    explicit TSvkLabel(const QString& Caption = {}, QWidget* Parent = nullptr);

    QString Caption() const { return FCaption; }
    void SetCaption(const QString& Caption);
    // Left, right or centred.
    void SetAlignment(Qt::Alignment Alignment);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

protected:
    void paintEvent(QPaintEvent* Event) override;

private:
    QString FCaption;
    Qt::Alignment FAlignment = Qt::AlignLeft;
};
