#pragma once

#include <QString>

// The user's input for a hardening-soil set; stresses in any one unit.
struct THardeningSoilParameters
{
    double EoedPerE50 = 1;
    double K0nc = -1; // negative: 1 - sin phi
    double Power = 0.5;
    double Rf = 0.9;
    double Pref = 100;
    double Phi = 30; // degrees
    double Nu = 0.2; // of unloading and reloading
    double Eur = 0;
    double E50 = 0;
};

// The two internal parameters of the model's cap, fitted so that a simulated oedometer test reproduces K0nc
// and Eoed.
struct THardeningSoilFit
{
    double ShapeFactor = 1;    // of the cap
    double StiffnessRatio = 5; // of the elastic to the plastic bulk modulus
    double Gi0 = 0;            // initial shear stiffness at the reference pressure
    double EoedPerE50 = -1;    // achieved by the fit
    double K0nc = 0;           // achieved by the fit

    // 0 passed; -1 to -6 a limit of the model, 1 Eoed too low, 2 Eoed too high; 3 no result.
    int Code = 0;
    QString Message; // empty when passed; translated advice otherwise
    bool Passed() const { return Code == 0 && Message.isEmpty(); }
};

// Checks the limits of the model and fits the cap. Results are cached, since copies of a set repeat the call.
THardeningSoilFit CheckHardeningSoilParameters(const THardeningSoilParameters& Parameters);

// K0 and Eoed of a simulated oedometer test with a given cap; the calibration of E50 may change
// StiffnessRatio.
struct THardeningSoilTest
{
    double K0 = 0;
    double Eoed = 0;
    double Ei = 0;        // initial Young's modulus at the reference pressure
    bool Limited = false; // the stiffness ratio was changed to match E50
};
THardeningSoilTest SimulateHardeningSoil(const THardeningSoilParameters& Parameters, double ShapeFactor,
                                         double& StiffnessRatio);
