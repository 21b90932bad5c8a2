#include "matviews/UserLibraryNotices.h"

#include "core/program/Toggles.h"
#include "core/text/Translate.h"
#include "materials/soil/SoilMaterial.h"

#include <set>

QString TakeBrokenLibrariesReport(const TUserDLLs& Libraries)
{
    static std::set<QString> Reported;
    if (IsToggleOn("NO_WARNING_FOR_INVALID_UDSM_DLL"))
        return {};
    QStringList Lines;
    for (const TUserDLL& Library : Libraries.Libraries())
        if (!Library.IsHealthy() && Reported.insert(Library.Name).second)
            Lines << TranslateFormat(
                "The soil model library %s crashed or did not respond. The parameters of "
                "its models may be shown without their names and units.",
                Library.Name);
    return Lines.join(u'\n');
}

QString MissingLibraryNotice(const TSvkMaterialListFilter& Sets)
{
    for (const TSvkMaterial* Set : Sets)
        if (Set->SoilModel() == smvUserDefined && !static_cast<const TMatSoil*>(Set)->UserModel())
            return TranslateFormat(
                "The parameters cannot be shown: this model of the library %s is not installed.",
                Set->Text(ppUserDLLName));
    return {};
}
