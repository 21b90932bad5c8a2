# Read by cpack. Without the time, apt would take every package for the one that is installed.
string(TIMESTAMP time "%Y%m%d.%H%M%S" UTC)
string(APPEND CPACK_PACKAGE_VERSION +${time})
