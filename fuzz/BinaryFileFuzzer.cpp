/*
 * Feeds arbitrary bytes to the reader of binary block files, in the form that libFuzzer calls.
 * Each input is written to a file, opened in two cache modes and read through by ReadAll; in
 * memory it may also be saved and read again. EBinaryFile is the accepted answer to a bad file,
 * while any other exception or an abort counts as a finding.
 */
#include "FastFolder.h"
#include "storage/blocks/BinaryFile.h"

#include <QCoreApplication>
#include <QFile>
#include <QTemporaryDir>

#include <cstdlib>

namespace {

// Goes down into containers. Of a data block only the last value is read, the one nearest the end
// of the data: a count of 5 asks for value 4, and an empty block for none.
void ReadAll(const TBlocksContainer& Container)
{
    for (qint64 I = 0; I < Container.Count(); ++I) {
        const TVirtualBlock& Block = Container.Get(I);
        if (const auto* Inner = dynamic_cast<const TContainerBlock*>(&Block))
            ReadAll(*Inner);
        else if (const auto* Data = dynamic_cast<const TDataBlock*>(&Block); Data->Count() > 0)
            Data->GetAccurateStringValue(Data->Count() - 1);
        if (const auto* Bytes = dynamic_cast<const TByteBlock*>(&Block))
            Bytes->StringsFromValues();
    }
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* Bytes, std::size_t Size)
{
    // Static, because the function is called many times in one process and the application and
    // folder are to be made once.
    static int ArgumentCount = 1;
    static char Name[] = "fuzz-binary-file";
    static char* Arguments[] = {Name, nullptr};
    static const QCoreApplication Application(ArgumentCount, Arguments);
    static const QTemporaryDir Folder(FastFolder("fuzz"));
    static const bool Home = qputenv("XDG_RUNTIME_DIR", Folder.path().toLocal8Bit()) &&
                             qputenv("XDG_CONFIG_HOME", Folder.path().toLocal8Bit());
    static const QString FileName = Folder.filePath("input"), Saved = Folder.filePath("saved");
    if (!Home)
        std::abort();
    {
        // The inner block closes the file, and so writes it out, before it is opened for reading.
        QFile File(FileName);
        File.open(QIODevice::WriteOnly);
        File.write(reinterpret_cast<const char*>(Bytes), qint64(Size));
    }
    for (const TCacheMode CacheMode : {cmIndexOnDemand, cmInMemory}) {
        try {
            TBinaryFile File(FileName, CacheMode);
            ReadAll(File);
            // What could be read can be saved, and comes back; but a header that says "text" is believed.
            if (CacheMode == cmInMemory && Size % 16 == 0 && !File.Header().contains("HUMANE")) {
                File.SaveAsBinary(Saved);
                const TBinaryFile Again(Saved);
                // Only the number of blocks at the top level is compared, not their contents.
                if (Again.Count() != File.Count())
                    std::abort();
            }
        } catch (const EBinaryFile&) {
        }
    }
    return 0;
}
