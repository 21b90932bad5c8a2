# "cmake --install": the program in a folder of its own, where it also looks for the files that lie beside it
# (libraries of soil models, manuals, a company's logo), with a link among the user's programs, an entry in the
# desktop's menu and its icon.
include(GNUInstallDirs)
set(program_folder ${CMAKE_INSTALL_LIBDIR}/sorvik-output)
install(TARGETS sorvik-output sorvik-udsm RUNTIME DESTINATION ${program_folder})
install(DIRECTORY DESTINATION ${program_folder}/udsm)

file(RELATIVE_PATH program /${CMAKE_INSTALL_BINDIR} /${program_folder}/sorvik-output)
install(DIRECTORY DESTINATION ${CMAKE_INSTALL_BINDIR})
install(CODE "file(CREATE_LINK ${program} \"\$ENV{DESTDIR}\${CMAKE_INSTALL_PREFIX}/${CMAKE_INSTALL_BINDIR}/sorvik-output\"
              SYMBOLIC)")

install(FILES resources/desktop/sorvik-output.desktop DESTINATION ${CMAKE_INSTALL_DATADIR}/applications)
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
