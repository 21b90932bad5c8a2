if(WIN32)
  include(windows/Installer)
  return()
endif()

# "cmake --install": the program in a folder of its own, where it also looks for the files that lie beside it
# (libraries of soil models, manuals, a company's logo), with a link among the user's programs, an entry in the
# desktop's menu and its icon.
include(GNUInstallDirs)
set(program_folder ${CMAKE_INSTALL_LIBDIR}/sorvik-output)
install(TARGETS sorvik-output sorvik-udsm RUNTIME DESTINATION ${program_folder})
install(DIRECTORY DESTINATION ${program_folder}/udsm)

file(RELATIVE_PATH program /${CMAKE_INSTALL_BINDIR} /${program_folder}/sorvik-output)
file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/install)
file(CREATE_LINK ${program} ${CMAKE_BINARY_DIR}/install/sorvik-output SYMBOLIC)
install(FILES ${CMAKE_BINARY_DIR}/install/sorvik-output DESTINATION ${CMAKE_INSTALL_BINDIR})

# The licences of the libraries ask for these with every copy.
install(FILES resources/texts/notices.txt DESTINATION ${CMAKE_INSTALL_DATADIR}/doc/sorvik-output RENAME copyright)
install(FILES /usr/share/common-licenses/GPL-3 /usr/share/common-licenses/LGPL-3 /usr/share/common-licenses/LGPL-2.1
        DESTINATION ${CMAKE_INSTALL_DATADIR}/doc/sorvik-output)

install(FILES resources/desktop/sorvik-output.desktop DESTINATION ${CMAKE_INSTALL_DATADIR}/applications)
install(CODE "set(program \"\${CMAKE_INSTALL_PREFIX}/${CMAKE_INSTALL_BINDIR}/sorvik-output\")
set(menu_entry \"\$ENV{DESTDIR}\${CMAKE_INSTALL_PREFIX}/${CMAKE_INSTALL_DATADIR}/applications/sorvik-output.desktop\")")
install(SCRIPT cmake/MenuEntry.cmake)
install(FILES resources/pictures/logo.svg DESTINATION ${CMAKE_INSTALL_DATADIR}/icons/hicolor/scalable/apps
        RENAME sorvik-output.svg)
install(FILES resources/desktop/sorvik-output.xml DESTINATION ${CMAKE_INSTALL_DATADIR}/mime/packages)
# The file manager knows the types of the projects, and this program for them, once these lists are renewed. Packages
# leave that to the system on which they are installed.
install(CODE "
  if(\"\$ENV{DESTDIR}\" STREQUAL \"\")
    foreach(renew \"update-mime-database;mime\" \"update-desktop-database;applications\")
      list(GET renew 0 tool)
      list(GET renew 1 folder)
      find_program(\${tool} \${tool})
      if(\${tool})
        execute_process(COMMAND \${\${tool}} \${CMAKE_INSTALL_PREFIX}/${CMAKE_INSTALL_DATADIR}/\${folder})
      endif()
    endforeach()
  endif()")

# The list of installed files, which CMake writes at the end. It may be that of "sudo cmake --install".
install(CODE "file(REMOVE \"${CMAKE_BINARY_DIR}/install_manifest.txt\")")

# "cpack": a Debian package. The libraries that are linked are found by themselves.
set(CPACK_GENERATOR DEB)
set(CPACK_PACKAGE_NAME sorvik-output)
set(CPACK_PACKAGE_CONTACT Sorvik)
set(CPACK_PACKAGE_DESCRIPTION_SUMMARY "Viewer for the results of finite-element calculations of soil and rock")
set(CPACK_PACKAGE_DIRECTORY ${CMAKE_BINARY_DIR})
set(CPACK_SET_DESTDIR ON) # the menu entry names the folder where the program will be
set(CPACK_INSTALL_PREFIX /usr)
set(CPACK_STRIP_FILES ON) # crash reports name functions also without debug information
set(CPACK_PROJECT_CONFIG_FILE ${CMAKE_SOURCE_DIR}/cmake/PackageVersion.cmake)
set(CPACK_DEBIAN_FILE_NAME sorvik-output.deb)
set(CPACK_DEBIAN_PACKAGE_SECTION science)
set(CPACK_DEBIAN_PACKAGE_SHLIBDEPS ON)
# Loaded at run time: Qt's reader of the pictures, and Mesa's drivers.
set(CPACK_DEBIAN_PACKAGE_DEPENDS "qt6-svg-plugins | libqt6svg6 (<< 6.7.2-5~), libgl1-mesa-dri")
# Texts of standard dialogs in the user's language, what opens manuals and reports, and what tells file managers that
# this program opens projects.
set(CPACK_DEBIAN_PACKAGE_RECOMMENDS "qt6-translations-l10n, xdg-utils, desktop-file-utils")
include(CPack)
