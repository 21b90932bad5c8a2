/*
 * Turns a tree of storages and byte streams into the bytes of a compound file, built in memory
 * with libgsf. Of the root only the children are written: its own name and bytes are not used.
 */
#include "platform/CompoundFileWriter.h"

#include <gsf/gsf.h>

namespace {
void WriteElements(GsfOutfile* Target, const TCompoundElement& Storage)
{
    for (const TCompoundElement& Child : Storage.Children) {
        GsfOutput* Output = gsf_outfile_new_child(Target, Child.Name.toUtf8().constData(), Child.IsStorage);
        if (Child.IsStorage)
            WriteElements(GSF_OUTFILE(Output), Child);
        else
            gsf_output_write(Output, Child.Bytes.size(),
                             reinterpret_cast<const guint8*>(Child.Bytes.constData()));
        gsf_output_close(Output);
        g_object_unref(Output);
    }
}
} // namespace

QByteArray CompoundFileOf(const TCompoundElement& Root)
{
    gsf_init();
    GsfOutput* Memory = gsf_output_memory_new();
    GsfOutfile* File = gsf_outfile_msole_new(Memory);
    WriteElements(File, Root);
    // Closing completes the file's tables, so the bytes can be fetched only after it.
    gsf_output_close(GSF_OUTPUT(File));
    // This copies the bytes, because the buffer belongs to Memory and goes with it.
    const QByteArray Contents(
        reinterpret_cast<const char*>(gsf_output_memory_get_bytes(GSF_OUTPUT_MEMORY(Memory))),
        gsf_output_size(Memory));
    g_object_unref(File);
    g_object_unref(Memory);
    return Contents;
}
