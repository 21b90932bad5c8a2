# The program's file with icon, version and manifest; "cmake --install", which puts all that the program needs into one
# folder; and the target "installer", which packs that folder.
set_target_properties(sorvik-output PROPERTIES WIN32_EXECUTABLE ON) # without a console
set(logo ${CMAKE_SOURCE_DIR}/resources/pictures/logo.svg)
set(icon ${CMAKE_BINARY_DIR}/logo.ico)
add_custom_command(OUTPUT ${icon} DEPENDS ${logo} VERBATIM
  COMMAND rsvg-convert -w 256 ${logo} -o ${CMAKE_BINARY_DIR}/logo.png
  COMMAND magick ${CMAKE_BINARY_DIR}/logo.png -define icon:auto-resize=256,48,32,24,16 ${icon}
  COMMAND magick ${CMAKE_BINARY_DIR}/logo.png -resize 100 -background \#e4eef5 -gravity center -extent 164x314
          BMP3:${CMAKE_BINARY_DIR}/logo.bmp) # beside the installer's last page
configure_file(cmake/windows/Program.rc.in Program.rc)
set_source_files_properties(${CMAKE_BINARY_DIR}/Program.rc PROPERTIES
                            OBJECT_DEPENDS "${icon};${CMAKE_SOURCE_DIR}/cmake/windows/Program.manifest")
target_sources(sorvik-output PRIVATE ${CMAKE_BINARY_DIR}/Program.rc)

install(TARGETS sorvik-output sorvik-udsm RUNTIME DESTINATION .)
install(PROGRAMS $<TARGET_FILE_DIR:sorvik-udsm>/sorvik-udsm32.exe DESTINATION .)
install(DIRECTORY DESTINATION udsm)
install(FILES ${QT6_INSTALL_PREFIX}/bin/opengl32sw.dll DESTINATION .) # for computers without a driver
install(DIRECTORY ${QT6_INSTALL_PREFIX}/plugins DESTINATION .
        REGEX "/(generic|networkinformation|tls)$|/q(direct2d|minimal|offscreen)\\.dll$" EXCLUDE)

# Texts of Qt's own dialogs in the languages of the program.
file(GLOB languages RELATIVE ${CMAKE_SOURCE_DIR}/resources/locale resources/locale/*.po)
list(TRANSFORM languages REPLACE "(.*)\\.po" "/usr/share/qt6/translations/qtbase_\\1*.qm")
file(GLOB texts ${languages})
install(FILES ${texts} DESTINATION translations)

# The licences of the libraries ask for these with every copy.
install(FILES resources/texts/notices.txt DESTINATION licences)
install(DIRECTORY ${QT6_INSTALL_PREFIX}/licences DESTINATION . PATTERN benchmark.txt EXCLUDE)
foreach(package gcc-mingw-w64-base mingw-w64-x86-64-dev libz-mingw-w64)
  install(FILES /usr/share/doc/${package}/copyright DESTINATION licences RENAME ${package}.txt)
endforeach()
foreach(licence GPL-3 LGPL-3 LGPL-2.1 Apache-2.0)
  install(FILES /usr/share/common-licenses/${licence} DESTINATION licences RENAME ${licence}.txt)
endforeach()

install(CODE "set(objdump ${CMAKE_OBJDUMP})
set(strip ${CMAKE_STRIP})
set(library_folder \"${QT6_INSTALL_PREFIX}/bin\")
set(removal_file \"${CMAKE_BINARY_DIR}/Removal.nsh\")")
install(SCRIPT cmake/windows/Contents.cmake)

# The installer opens the types of files that desktops know.
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS resources/desktop/sorvik-output.xml)
file(STRINGS resources/desktop/sorvik-output.xml lines ENCODING UTF-8)
set(language_ ENGLISH)
set(language_es SPANISH)
set(language_ja JAPANESE)
set(language_zh SIMPCHINESE)
foreach(line ${lines})
  if(line MATCHES "<mime-type type=\"application/x-sorvik-(.+)\"")
    string(REPLACE - "" type ${CMAKE_MATCH_1})
    string(APPEND types "!insertmacro \${Do}Type ${type}\n")
  elseif(line MATCHES "<comment( xml:lang=\"(..)\")?>(.+)</comment>")
    string(APPEND names "LangString ${type} \${LANG_${language_${CMAKE_MATCH_2}}} \"${CMAKE_MATCH_3}\"\n")
  elseif(line MATCHES "<glob pattern=\"\\*(.+)\"")
    string(APPEND types "!insertmacro \${Do}Extension ${type} ${CMAKE_MATCH_1}\n")
  endif()
endforeach()
file(WRITE ${CMAKE_BINARY_DIR}/Types.nsh "${names}!macro ForTypes Do\n${types}!macroend\n")

configure_file(cmake/windows/TryInstaller.cmd TryInstaller.cmd COPYONLY)
add_custom_target(installer DEPENDS sorvik-output sorvik-udsm VERBATIM
  COMMAND ${CMAKE_COMMAND} -E rm -rf ${CMAKE_BINARY_DIR}/installed
  COMMAND ${CMAKE_COMMAND} --install ${CMAKE_BINARY_DIR} --prefix ${CMAKE_BINARY_DIR}/installed
  COMMAND makensis -V2 -INPUTCHARSET UTF8 -DBUILD=${CMAKE_BINARY_DIR} -DSOURCE=${CMAKE_SOURCE_DIR}
          -DVERSION=${PROJECT_VERSION} ${CMAKE_SOURCE_DIR}/cmake/windows/Installer.nsi
  COMMAND ${CMAKE_SOURCE_DIR}/scripts/display ${CMAKE_CROSSCOMPILING_EMULATOR} cmd /c TryInstaller.cmd)
