#pragma once

#include <any>
#include <map>
#include <typeindex>

// What the user last chose in the dialogs about a project, for as long as it is open, also across "Reload".
class TLastChoices
{
public:
    // Of one dialog, which alone knows the struct. It has its default values at first.
    template <typename T> T& Of()
    {
        std::any& Choices = FChoices[typeid(T)];
        if (!Choices.has_value())
            Choices = T();
        return *std::any_cast<T>(&Choices);
    }

private:
    std::map<std::type_index, std::any> FChoices;
};
