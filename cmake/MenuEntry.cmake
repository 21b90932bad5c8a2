# Lets the installed menu entry name the program with its folder, because a desktop doesn't search every prefix.
if(program MATCHES "[^-A-Za-z0-9_./+]")
  string(REGEX REPLACE "([\"`$])" "\\\\\\\\\\1" program "${program}")
  string(REPLACE % %% program "\"${program}\"")
endif()
file(READ "${menu_entry}" text)
string(REPLACE Exec=sorvik-output "Exec=${program}" text "${text}")
file(WRITE "${menu_entry}" "${text}")
