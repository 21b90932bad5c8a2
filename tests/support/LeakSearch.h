#pragma once

// For the main file of a program that is tested with the address sanitizer, which searches for leaks when it
// ends. A leak counts unless a function of these libraries is in its stack trace.

#ifdef __SANITIZE_ADDRESS__
extern "C" const char* __lsan_default_suppressions()
{
    // An exception that passes through Qt leaves behind what its QPointers have counted.
    return "leak:QtSharedPointer::ExternalRefCountData::getAndRef\n"
           "leak:libdbus-1.so\n"
           "leak:libQt6DBus.so\n"
           "leak:libfontconfig.so\n";
}
// The search must still find the libraries at the end.
extern "C" int dlclose(void*)
{
    return 0;
}
#endif
