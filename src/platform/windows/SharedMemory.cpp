/*
 * Shares named blocks of memory between processes through file mappings that the paging file
 * backs. Create and Open each pass a mapping handle to a TMappedMemory, which owns the handle and
 * its view until it is destroyed. Create gives null for a name that is already in use. Reads are
 * cut to the size of the view, while a write that does not fit throws.
 */
#include "platform/SharedMemory.h"

#include "platform/windows/WideString.h"

#include <algorithm>
#include <cstring>

#include <windows.h>

namespace {

class TMappedMemory : public TSharedMemory
{
public:
    explicit TMappedMemory(HANDLE Mapping)
        : FMapping(Mapping),
          FBytes(static_cast<char*>(MapViewOfFile(Mapping, FILE_MAP_READ | FILE_MAP_WRITE, 0, 0, 0)))
    {
        // A mapping doesn't tell its size, so it is taken from the view's region. A block created
        // with 100 bytes thus has 4096 where pages are that large.
        MEMORY_BASIC_INFORMATION Memory = {};
        VirtualQuery(FBytes, &Memory, sizeof Memory);
        // Without a view, the query describes whatever lies at address zero, so its size must not
        // be used.
        FSize = FBytes ? qsizetype(Memory.RegionSize) : 0;
    }
    ~TMappedMemory() override
    {
        if (FBytes)
            UnmapViewOfFile(FBytes);
        CloseHandle(FMapping);
    }
    Q_DISABLE_COPY_MOVE(TMappedMemory)

    QByteArray Read(int Offset, int Size) const override
    {
        // With an FSize of 4096, Read(4000, 200) returns 96 bytes, and an offset past the end
        // returns none.
        const qsizetype Start = std::clamp<qsizetype>(Offset, 0, FSize);
        return QByteArray(FBytes + Start, std::clamp<qsizetype>(Size, 0, FSize - Start));
    }
    void Write(int Offset, const QByteArray& Bytes) override
    {
        if (Offset < 0 || Offset + Bytes.size() > FSize)
            throw ESharedMemory("A block of shared memory could not be written.");
        std::memcpy(FBytes + Offset, Bytes.constData(), std::size_t(Bytes.size()));
    }

private:
    const HANDLE FMapping;
    char* const FBytes;
    qsizetype FSize = 0; // in whole pages
};

} // namespace

std::unique_ptr<TSharedMemory> TSharedMemory::Create(const QString& Name, int Size)
{
    // Open also looks in the global namespace, which the call below would not notice.
    if (Open(Name))
        return nullptr;
    const HANDLE Mapping = CreateFileMappingW(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0, DWORD(Size),
                                              WideString("Local\\Sorvik_" + Name));
    // An existing mapping also yields a valid handle; only the last error tells the difference, so
    // it is fetched before other calls can change it.
    const DWORD Error = GetLastError();
    if (!Mapping)
        throw ESharedMemory(QString("%1: %2").arg(Name, qt_error_string(int(Error))));
    // Takes the handle before the result is decided, so that it is closed even when null is
    // returned.
    auto Block = std::make_unique<TMappedMemory>(Mapping);
    return Error == ERROR_ALREADY_EXISTS ? nullptr : std::move(Block);
}

// The input program may have been started for all sessions.
std::unique_ptr<TSharedMemory> TSharedMemory::Open(const QString& Name)
{
    for (const char* Space : {"Global", "Local"})
        if (const HANDLE Mapping = OpenFileMappingW(FILE_MAP_READ | FILE_MAP_WRITE, FALSE,
                                                    WideString(QString("%1\\Sorvik_%2").arg(Space, Name))))
            return std::make_unique<TMappedMemory>(Mapping);
    return nullptr;
}
