/*
 * Keeps one registry and replaces it on the first request after the data model has moved on. A
 * request asks the held registry whether it is still current; if not, a new one is read, stored
 * and announced to the handlers of OnModelChanged. Reading tries the explorer file first and falls
 * through to the fixed layout.
 */
#include "entities/tree/EntityModel.h"

#include "core/program/ScopedTimer.h"
#include "core/program/Toggles.h"
#include "core/text/TextCodecs.h"
#include "entities/tree/EntityTreeBuilder.h"
#include "platform/HeldFiles.h"
#include "platform/ProjectFs.h"
#include "storage/project/ProjectDir.h"

#include <QFile>

std::shared_ptr<const TEntityRegistry> TEntityModel::EntityRegistry()
{
    if (!FRegistry || !FRegistry->IsCurrent()) {
        // Handlers may still hold entities of the former tree until they return.
        const auto Former = std::exchange(FRegistry, ReadModel());
        // FRegistry already holds the new tree here, so a handler that calls EntityRegistry gets
        // it without a second rebuild.
        OnModelChanged.Notify(*this);
    }
    return FRegistry;
}

std::shared_ptr<const TEntityRegistry> TEntityModel::ReadModel() const
{
    const TScopedTimer Timer("[TEntityModel.ReadModel] - BuildEntityHierarchy");
    const TCodePageInUse CodePage(FProjectDir.CodePage());
    const QString FileName = IsToggleOn("MODEL_EXPLORER_NO_JSON")
                                 ? QString()
                                 : ProjectFs::Find(FProjectDir.EXX(FDataModel.LoadedStep.Phase));
    if (!FileName.isEmpty()) {
        try {
            QFile File(FileName);
            if (!OpenToRead(File))
                throw EModelException(File.errorString());
            if (auto Registry = BuildEntityHierarchy(FDataModel, File.readAll()))
                return Registry;
        } catch (const ESvkException& Error) {
            qWarning("The model explorer file %s is not used: %s", qUtf8Printable(FileName), Error.what());
        }
    }
    return BuildLegacyEntityHierarchy(FDataModel);
}
