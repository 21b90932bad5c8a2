#pragma once

#include "materials/Material.h"

#include <initializer_list>

// One validation run over the values of one material case. An error, or a warning that the callback rejects,
// makes the set invalid. Once the callback returns false, nothing more is reported.
class TSvkMaterial::TValidation
{
public:
    TValidation(const TSvkMaterial& Material, int MaterialCase, const TValidateEventFunc& OnEvent)
        : FMaterial(Material), FMaterialCase(MaterialCase), FOnEvent(OnEvent)
    {
    }

    int MaterialCase() const { return FMaterialCase; }
    bool Result() const { return FResult; }
    bool Continues() const { return FContinue; }

    // The values that are checked, in display units.
    double Value(TMatPropKind Kind, int Indexer = -1) const
    {
        return FMaterial.GetLoadCaseParameterValue(Kind, FMaterialCase, Indexer);
    }

    // Reports when Condition holds; Text is translated already.
    void Error(bool Condition, const QString& Text, TMatPropKind Parameter, int Indexer = -1)
    {
        Report(Condition, veError, Text, Parameter, Indexer);
    }
    void Warning(bool Condition, const QString& Text, TMatPropKind Parameter, int Indexer = -1)
    {
        Report(Condition, veWarning, Text, Parameter, Indexer);
    }

private:
    void Report(bool Condition, TValidateEventType Type, const QString& Text, TMatPropKind Parameter,
                int Indexer)
    {
        if (!Condition || !FContinue)
            return;
        FContinue = !FOnEvent || FOnEvent({Type, Text, Parameter, FMaterialCase, Indexer});
        FResult = FResult && Type == veWarning && FContinue;
    }

    const TSvkMaterial& FMaterial;
    int FMaterialCase;
    TValidateEventFunc FOnEvent;
    bool FResult = true;
    bool FContinue = true;
};

// Translated lines of a message.
QString TranslatedLines(std::initializer_list<const char*> Lines);
