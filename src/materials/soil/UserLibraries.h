#pragma once

#include <QString>

#include <functional>
#include <vector>

// What a library of user-defined soil models tells about them.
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
    bool IsHealthy = true; // otherwise it broke down, and its models are alike and stand for any name
};

// The libraries in a folder. Each is asked in a process of its own: one that crashes or hangs costs only its
// names. Names are compared without extension and letter case, since projects name the library of another
// system.
class TUserDLLs
{
public:
    // Those in the folder "udsm" beside the program, looked for when first asked.
    static const TUserDLLs& Installed();
    explicit TUserDLLs(const QString& Folder);

    const std::vector<TUserDLL>& Libraries() const { return FLibraries; }
    // Nothing when there is none of the name.
    const TUserDLL* FindUserDLL(const QString& DLLName) const;
    const TUserModel* UserModel(const QString& DLLName, const QString& UserModelName) const;
    // The library that a name stands for which an old system cut short ("MYMODE~1.DLL"); other names as they
    // are.
    QString UnMangleFileName(const QString& MangledFileName) const;

private:
    std::vector<TUserDLL> FLibraries;
};

// Asks one library in this process. Tells first that it is one, then each of its models, in lines of their
// own; nothing for other files.
void DescribeUserLibrary(const QString& FileName, const std::function<void(const QByteArray&)>& Write);
