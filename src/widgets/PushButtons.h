#pragma once

#include <QBoxLayout>
#include <QPushButton>

#include <functional>

// Appends a button to a dialog's row of buttons. Name is its object name.
inline QPushButton* AddPushButton(QBoxLayout& Row, const char* Name, const QString& Text,
                                  std::function<void()> Run)
{
    auto* Button = new QPushButton(Text);
    Button->setObjectName(Name);
    QObject::connect(Button, &QPushButton::clicked, Button, std::move(Run));
    Row.addWidget(Button);
    return Button;
}
