#pragma once

#include "model/phases/PhaseData.h"
#include "model/phases/PhaseDataSorvFlow.h"

// The record formats in the project files of the older kinds. Classic records have texts in fixed fields of
// single-byte characters, wide ones end with UTF-16 texts. A record that is too short ends in zeros.

struct TGeneralFlags
{
    std::uint8_t Model = 0, Elements = 0;
    double XAccel = 0, YAccel = 0;
    std::uint8_t DynLoadSystem = 0, B2 = 0;
    std::int32_t unLength = 0, unForce = 0, unTime = 0; // unit codes, of wide records only
};

struct TGeneralStrings
{
    QString User, Company, Title, Comments;
    QString UnitL, UnitF, UnitT, UnitTemp, UnitMass;
};

struct TGeneralRecord
{
    TGeneralFlags Flags;
    TGeneralStrings Strings;
    bool HasUnits = false; // the record reaches as far as the units of length, force and time
};

TGeneralRecord ReadClassicGeneralRecord(const QByteArray& Bytes);
// Its units of length, force and time are those of the unit codes; it has no others.
TGeneralRecord ReadWideGeneralRecord2D(const QByteArray& Bytes);
TGeneralRecord ReadWideGeneralRecord3D(const QByteArray& Bytes);

struct TPhaseRecord
{
    TPhaseParameters Parameters;
    TPhaseParameterStrings Strings;
};

TPhaseRecord ReadClassicPhaseRecord(const QByteArray& Bytes);
TPhaseRecord ReadWidePhaseRecord2D(const QByteArray& Bytes);
TPhaseRecord ReadWidePhaseRecord3D(const QByteArray& Bytes);

TGWFParams ReadFlowParameters(const QByteArray& Bytes);
