#pragma once

#include <QBoxLayout>
#include <QPushButton>

#include <functional>

// Gives up what was entered, so a field that loses the focus to it doesn't complain about its text.
class TCancelButton : public QPushButton
{
    using QPushButton::QPushButton;
};

// Appends a button to a dialog's row of buttons. Name is its object name.
template <typename TButton = QPushButton>
TButton* AddPushButton(QBoxLayout& Row, const char* Name, const QString& Text, std::function<void()> Run)
{
    auto* Button = new TButton(Text);
    Button->setObjectName(Name);
    QObject::connect(Button, &QPushButton::clicked, Button, std::move(Run));
    Row.addWidget(Button);
    return Button;
}
