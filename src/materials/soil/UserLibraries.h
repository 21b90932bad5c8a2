#pragma once

#include <QString>

#include <optional>
#include <vector>

// What a library of user-defined soil models declares about them.
struct TUserParam
{
    QString Name;
    QString Units; // as its author writes it: "F/L^2#"
};
struct TUserModel
{
    QString Name;
    std::vector<TUserParam> Parameters;
    std::vector<TUserParam> StateVariables;
};
struct TUserDLL
{
    QString Name; // of the file, without its folder
    std::vector<TUserModel> Models;
    // Stands for the models of other names if it crashed when asked for a name.
    std::optional<TUserModel> UnnamedModel;

    bool IsHealthy() const { return !UnnamedModel; }
};

// The libraries in a folder. Each is queried in separate processes, so a crash or hang loses only one answer.
// Names are compared case-insensitively and without extension, since a project may name another platform's
// library.
class TUserDLLs
{
public:
    // The libraries in the folder "udsm" beside the program, scanned on first use.
    static const TUserDLLs& Installed();
    explicit TUserDLLs(const QString& Folder);

    const std::vector<TUserDLL>& Libraries() const { return FLibraries; }
    // Null if there is none of that name.
    const TUserDLL* FindUserDLL(const QString& DLLName) const;
    const TUserModel* UserModel(const QString& DLLName, const QString& UserModelName) const;
    // Resolves an 8.3 short name ("MYMODE~1.DLL") to its library; other names are returned unchanged.
    QString UnMangleFileName(const QString& MangledFileName) const;

private:
    std::vector<TUserDLL> FLibraries;
};
