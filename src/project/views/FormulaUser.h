#pragma once

// A document that refers to the project's formulas by their position.
class TFormulaUser
{
public:
    virtual void DeletingFormula(int Index) = 0;

protected:
    ~TFormulaUser() = default;
};
