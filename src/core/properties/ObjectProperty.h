#pragma once

#include "core/properties/IntrinsicProperty.h"

// A reference to another model object by its ID. It reads as null while that object does not exist.
class TIPSvkObject : public TSvkIntrinsicProperty
{
    SVK_CLASS(TIPSvkObject, TSvkIntrinsicProperty, "Object")

public:
    virtual TSvkObject* Value() const;
    // An object of a class that the declaration doesn't allow throws EIntrinsicPropertyAssign.
    virtual void SetValue(TSvkObject* Object);

    const TUniqueID& ValueID() const { return FValueID; }
    // For file readers: the object may be created later.
    void SetValueID(const TUniqueID& ID);
    bool IsCompatibleValue(const TSvkObject* Object) const;

    bool IsEmpty() const override { return FValueID.IsEmpty(); }
    bool HasSameValueAs(const TSvkIntrinsicProperty& Other) const override;
    bool SaveValue(TVarRec& Value) const override;
    bool LoadValue(const TVarRec& Value) override;
    int CompareValue(const TVarRec& Value) const override;

protected:
    void DoAssign(const TSvkObject& Source) override;

private:
    TUniqueID FValueID;
};

// Base of references that follow from the owner and can't be set.
class TIPDerivedObject : public TIPSvkObject
{
public:
    void SetValue(TSvkObject*) override {}
    bool ReadOnly() const override { return true; }
    bool IsDerived() const override { return true; }
    bool RevertEnabled() const override { return false; }
};

// The owner's user features.
class TIPSvkObservableUserFeaturesList : public TIPDerivedObject
{
    SVK_CLASS(TIPSvkObservableUserFeaturesList, TIPSvkObject)

public:
    TSvkObject* Value() const override;
};

// The object that the owner, a user feature, extends.
class TIPUserFeatureParent : public TIPDerivedObject
{
    SVK_CLASS(TIPUserFeatureParent, TIPSvkObject)

public:
    TSvkObject* Value() const override;
};
