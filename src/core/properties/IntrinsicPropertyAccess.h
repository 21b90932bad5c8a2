#pragma once

#include "core/objects/Observable.h"
#include "core/properties/PropertyAccess.h"

// TPropertyAccess for an intrinsic property. It may outlive the property's owner.
class TIntrinsicPropertyAccess : public TPropertyAccess
{
public:
    explicit TIntrinsicPropertyAccess(TSvkIntrinsicProperty& Property);

    bool Exists() const override;
    TSvkObject* Owner() const override;
    TObservable* Observable() const override;
    TPropertyKind Kind() const override;
    QString Name() const override;
    QString Caption() const override;
    bool IsPublished() const override;
    bool ReadOnly() const override;
    bool AlternativesArePossible() const override;
    const TAccessStrategyIP_Virtual* AccessStrategyClass() const override;
    bool SaveValue(TVarRec& Value) const override;
    bool LoadValue(const TVarRec& Value) override;
    int CompareValue(const TVarRec& Value) const override;
    std::vector<TPropertyChoice> Choices() const override;
    QString ChoiceText() const override;
    std::pair<double, double> Limits() const override;

private:
    TSvkIntrinsicProperty& FProperty;
    bool FHasOwner;
    TObserver FOwnerObserver; // attached for as long as the owner lives
};
