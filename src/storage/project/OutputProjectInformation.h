#pragma once

#include <QByteArray>
#include <QString>

#include <cstdint>
#include <vector>

class TIniFile;

// The contents of the project information file (.OPI): the project and its phases. A field that the file
// lacks keeps the default given here.

struct TOPIProjectInformation
{
    QString Title;
    int Version = 0; // of the data that the kernel wrote
    int GravityDirection = 2;
    QString Comment;
    QString PreviewFile;
    QString UnitLength = "m";
    QString UnitForce = "kN";
    QString UnitTime = "s";
    QString UnitMass = "kg";
    QString UnitTemperature = "K";
};

enum TOPIPorePressureType : std::uint8_t {
    opipptPhreaticLine,
    opipptGWFlowSteadyState,
    opipptGWFlowTransient,
    opipptFromPrevCalcStep,
    opipptGWFlowSteadyStateWithTime
};

struct TOPIPhase
{
    int ID = 0;
    int PreviousPhase = -1;
    QString Description;
    QString PreviewFile;
    std::int16_t CalcType = -1;
    std::int16_t LoadInput = -1;
    std::uint8_t PorePressureType = 255; // a TOPIPorePressureType when known
    std::uint8_t CalcStatus = 255;
    int StartStep = -1;
    int EndStep = -1;
    QByteArray LogInfo;
};

struct TOutputProjectInformation
{
    TOPIProjectInformation ProjectInformation;
    std::vector<TOPIPhase> PhaseList;

    // Returns false, and changes nothing, if the file is missing or describes no project.
    bool Load(const QString& OPIFilename);
    // Throws EIniFile if the file cannot be written.
    void Save(const QString& OPIFilename) const;
};
