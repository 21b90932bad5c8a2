#pragma once

#include <QString>

#include <vector>

class TSvkObject;

enum TCommandErrorCode : std::uint8_t {
    cecNoError,
    cecCouldNotExecute,
    cecPatternNotImplemented,
    cecZeroCommandMatches,
    cecZeroPatternMatches,
    cecMultipleCommandMatches,
    cecMultiplePatternMatches,
    cecInvalidParameters,
    cecExecutionFailed
};

// The outcome of a command. Lines of its texts are separated by CR LF.
struct TCommandOutput
{
    TCommandErrorCode ErrorCode = cecNoError;
    QString AdditionalInfo{};
    QString AdditionalComments{};
    std::vector<TSvkObject*> ResultObjects{};

    bool HasError() const { return ErrorCode != cecNoError; }
    // Null if there is none.
    TSvkObject* LastResultObject() const { return ResultObjects.empty() ? nullptr : ResultObjects.back(); }

    // Both also clear the comments and the result objects.
    void InitializeAsOK(const QString& Info = {}) { *this = {cecNoError, Info}; }
    void InitializeAsError(const QString& Info = {}) { *this = {cecCouldNotExecute, Info}; }

    void AddAdditionalInfoLine(const QString& Line);
    // Comments start with "@@ ". An empty line is ignored.
    void AddAdditionalCommentLine(const QString& Line);
};
