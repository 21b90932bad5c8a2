#include <QDirIterator>
#include <QFile>

#include <cstdint>
#include <iostream>

// Takes the place of clang's fuzzer: gives its target each file of the folders on the command line once.

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* Data, std::size_t Size);

int main(int ArgumentCount, char** Arguments)
{
    int Count = 0;
    for (int Index = 1; Index < ArgumentCount; ++Index)
        for (QDirIterator Seeds(Arguments[Index], QDir::Files); Seeds.hasNext(); ++Count) {
            QFile Seed(Seeds.next());
            if (!Seed.open(QIODevice::ReadOnly))
                return 1;
            const QByteArray Bytes = Seed.readAll();
            LLVMFuzzerTestOneInput(reinterpret_cast<const std::uint8_t*>(Bytes.constData()),
                                   std::size_t(Bytes.size()));
        }
    std::cout << Count << " files read\n";
    return Count > 0 ? 0 : 1;
}
