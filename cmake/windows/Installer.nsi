; For all users if the one who runs it may change their programs, else, or with /CurrentUser, for him alone.
Unicode true
Target amd64-unicode
SetCompressor /SOLID lzma
RequestExecutionLevel highest
ManifestDPIAware true
AllowSkipFiles off
BrandingText " "
Name "Sorvik Output"
OutFile "${BUILD}/sorvik-output-setup.exe"
InstallDir "\Sorvik Output" ; "Browse..." appends this name, and .onInit puts a folder before it
VIProductVersion ${VERSION}.0
VIAddVersionKey ProductName "Sorvik Output"
VIAddVersionKey FileDescription "Sorvik Output Setup"
VIAddVersionKey FileVersion ${VERSION}
VIAddVersionKey CompanyName Sorvik
VIAddVersionKey LegalCopyright ""

!include MUI2.nsh
!include FileFunc.nsh
!include LogicLib.nsh
!define MUI_ICON "${BUILD}/logo.ico"
!define MUI_UNICON "${BUILD}/logo.ico"
!define MUI_WELCOMEFINISHPAGE_BITMAP "${BUILD}/logo.bmp"
!define MUI_FINISHPAGE_RUN
!define MUI_FINISHPAGE_RUN_FUNCTION Start
!insertmacro MUI_PAGE_DIRECTORY
!insertmacro MUI_PAGE_INSTFILES
!insertmacro MUI_PAGE_FINISH
!insertmacro MUI_UNPAGE_CONFIRM
!insertmacro MUI_UNPAGE_INSTFILES
!insertmacro MUI_LANGUAGE English ; for all languages that are not here
!insertmacro MUI_LANGUAGE Spanish
!insertmacro MUI_LANGUAGE Japanese
!insertmacro MUI_LANGUAGE SimpChinese
LangString IsOpen ${LANG_ENGLISH} "Sorvik Output is open. Please close it, and then choose Retry."
LangString IsOpen ${LANG_SPANISH} "Sorvik Output está abierto. Ciérrelo y elija Reintentar."
LangString IsOpen ${LANG_JAPANESE} "Sorvik Output が起動しています。終了してから［再試行］を選んでください。"
LangString IsOpen ${LANG_SIMPCHINESE} "Sorvik Output 正在运行。请先关闭它，然后选择“重试”。"
LangString IsThereForAll ${LANG_ENGLISH} "Sorvik Output is already installed for all users of this computer. Only an administrator can update it."
LangString IsThereForAll ${LANG_SPANISH} "Sorvik Output ya está instalado para todos los usuarios de este equipo. Solo un administrador puede actualizarlo."
LangString IsThereForAll ${LANG_JAPANESE} "Sorvik Output はすでにこのコンピューターのすべてのユーザー用にインストールされています。更新できるのは管理者だけです。"
LangString IsThereForAll ${LANG_SIMPCHINESE} "Sorvik Output 已为此计算机的所有用户安装。只有管理员才能更新它。"
LangString OwnIsRemoved ${LANG_ENGLISH} "Your own copy was removed."
LangString OwnIsRemoved ${LANG_SPANISH} "Se ha eliminado su propia copia."
LangString OwnIsRemoved ${LANG_JAPANESE} "ご自身用のコピーは削除されました。"
LangString OwnIsRemoved ${LANG_SIMPCHINESE} "您自己的副本已被删除。"
LangString CannotWrite ${LANG_ENGLISH} "Sorvik Output can't be installed in this folder: you may not write there, or its drive is full. Nothing was changed."
LangString CannotWrite ${LANG_SPANISH} "Sorvik Output no se puede instalar en esta carpeta: usted no puede escribir en ella o la unidad está llena. No se ha cambiado nada."
LangString CannotWrite ${LANG_JAPANESE} "このフォルダーには Sorvik Output をインストールできません。書き込む権限がないか、ドライブの空き容量が足りません。何も変更されていません。"
LangString CannotWrite ${LANG_SIMPCHINESE} "无法将 Sorvik Output 安装到此文件夹：您没有写入权限，或驱动器已满。未作任何更改。"
LangString NeedsNewerWindows ${LANG_ENGLISH} "Sorvik Output needs Windows 10, version 1809, or later."
LangString NeedsNewerWindows ${LANG_SPANISH} "Sorvik Output necesita Windows 10, versión 1809, o posterior."
LangString NeedsNewerWindows ${LANG_JAPANESE} "Sorvik Output には Windows 10 バージョン 1809 以降が必要です。"
LangString NeedsNewerWindows ${LANG_SIMPCHINESE} "Sorvik Output 需要 Windows 10 版本 1809 或更高版本。"
!include "${BUILD}/Types.nsh"

!define UNINSTALL_KEY "Software\Microsoft\Windows\CurrentVersion\Uninstall\SorvikOutput"
!define CLASSES "Software\Classes"

; Windows lets nobody write to the file of a program that runs.
!macro WaitUntilClosed Folder
  ${DoWhile} ${FileExists} "${Folder}\sorvik-output.exe"
    ClearErrors
    FileOpen $0 "${Folder}\sorvik-output.exe" a
    ${IfNot} ${Errors}
      FileClose $0
      ${Break}
    ${EndIf}
    ${If} ${Cmd} `MessageBox MB_RETRYCANCEL|MB_ICONEXCLAMATION $(IsOpen) /SD IDCANCEL IDCANCEL`
      Abort
    ${EndIf}
  ${Loop}
!macroend

!macro RemoveProgram Folder
  !insertmacro WaitUntilClosed ${Folder}
  ExecWait '"${Folder}\uninstall.exe" /S _?=${Folder}' ; in its own place
  Delete "${Folder}\uninstall.exe"
  RMDir "${Folder}"
!macroend

!macro AddType Type
  WriteRegStr SHCTX "${CLASSES}\SorvikOutput.${Type}" "" "$(${Type})"
  WriteRegStr SHCTX "${CLASSES}\SorvikOutput.${Type}\DefaultIcon" "" "$INSTDIR\sorvik-output.exe"
  WriteRegStr SHCTX "${CLASSES}\SorvikOutput.${Type}\shell\open\command" "" '"$INSTDIR\sorvik-output.exe" "%1"'
!macroend
!macro RemoveType Type
  DeleteRegKey SHCTX "${CLASSES}\SorvikOutput.${Type}"
!macroend
; What opens with another program still does. This one then stands in the menu "Open with".
!macro AddExtension Type Extension
  ReadRegStr $0 HKCR ${Extension} ""
  ${If} $0 == ""
    WriteRegStr SHCTX "${CLASSES}\${Extension}" "" SorvikOutput.${Type}
  ${EndIf}
  WriteRegNone SHCTX "${CLASSES}\${Extension}\OpenWithProgids" SorvikOutput.${Type}
!macroend
!macro RemoveExtension Type Extension
  ReadRegStr $0 SHCTX "${CLASSES}\${Extension}" ""
  ${If} $0 == SorvikOutput.${Type}
    DeleteRegValue SHCTX "${CLASSES}\${Extension}" ""
  ${EndIf}
  DeleteRegValue SHCTX "${CLASSES}\${Extension}\OpenWithProgids" SorvikOutput.${Type}
  DeleteRegKey /ifempty SHCTX "${CLASSES}\${Extension}\OpenWithProgids"
  DeleteRegKey /ifempty SHCTX "${CLASSES}\${Extension}"
!macroend

!macro Unregister
  !insertmacro ForTypes Remove
  ${RefreshShellIcons}
  Delete "$SMPROGRAMS\Sorvik Output.lnk"
  DeleteRegKey SHCTX "${UNINSTALL_KEY}"
!macroend

Function .onInit
  GetWinVer $0 Build
  ${If} $0 < 17763
    MessageBox MB_ICONSTOP $(NeedsNewerWindows) /SD IDOK
    Abort
  ${EndIf}
  UserInfo::GetAccountType
  Pop $0
  ${GetParameters} $1
  ${GetOptions} $1 /CurrentUser $1 ; an error if it isn't there
  StrCpy $1 "$LOCALAPPDATA\Programs"
  ${If} ${Errors}
    ${If} $0 == Admin
      SetShellVarContext all
      StrCpy $1 $PROGRAMFILES64
    ${Else}
      ReadRegStr $0 HKLM "${UNINSTALL_KEY}" InstallLocation
      ${If} ${FileExists} "$0\sorvik-output.exe"
        ; An own copy would go on opening projects, and nobody could update it.
        ReadRegStr $1 HKCU "${UNINSTALL_KEY}" InstallLocation
        StrCpy $2 ""
        ${If} $1 != ""
          !insertmacro RemoveProgram $1
          StrCpy $2 "$(OwnIsRemoved) "
        ${EndIf}
        !insertmacro Unregister ; what is left if he has deleted its folder himself
        MessageBox MB_ICONINFORMATION "$2$(IsThereForAll)" /SD IDOK
        Abort
      ${EndIf}
    ${EndIf}
  ${EndIf}
  ${If} $INSTDIR == "\Sorvik Output" ; not chosen with /D=
    ReadRegStr $INSTDIR SHCTX "${UNINSTALL_KEY}" InstallLocation
    ${If} $INSTDIR == ""
      StrCpy $INSTDIR "$1\Sorvik Output"
    ${EndIf}
  ${EndIf}
FunctionEnd

Function un.onInit
  ReadRegStr $0 HKLM "${UNINSTALL_KEY}" InstallLocation
  ${If} $0 == $INSTDIR
    SetShellVarContext all
    UserInfo::GetAccountType
    Pop $0
    ${If} $0 != Admin
      ${If} ${Silent}
        Abort
      ${EndIf}
      ExecShell runas "$INSTDIR\uninstall.exe" ; Windows asks for an administrator
      Quit
    ${EndIf}
  ${Else}
    ReadRegStr $0 HKCU "${UNINSTALL_KEY}" InstallLocation
    ${If} $0 != $INSTDIR ; others may have files of the same names there
      Abort
    ${EndIf}
  ${EndIf}
FunctionEnd

; As the user, whom an administrator may have helped.
Function Start
  Exec '"$WINDIR\explorer.exe" "$INSTDIR\sorvik-output.exe"'
FunctionEnd

Section
  ReadRegStr $1 SHCTX "${UNINSTALL_KEY}" InstallLocation
  ; Into a folder of its own, because files of other programs may have the same names.
  ${GetFileName} $INSTDIR $0
  ${If} $0 != "Sorvik Output"
  ${AndIf} $INSTDIR != $1
    StrCpy $INSTDIR "$INSTDIR\Sorvik Output"
  ${EndIf}

  ; The former program stays unless there is room for this one.
  SectionGetSize 0 $2
  IntOp $2 $2 * 1024
  ClearErrors
  CreateDirectory $INSTDIR
  FileOpen $0 "$INSTDIR\room" w
  FileSeek $0 $2
  FileWriteByte $0 0
  FileClose $0
  StrCpy $2 room
  ${If} ${Errors}
    StrCpy $2 ""
  ${EndIf}
  ${For} $0 1 240 ; a virus scanner may have it for a minute
    ClearErrors
    Delete "$INSTDIR\room"
    ${IfNot} ${Errors}
      ${Break}
    ${EndIf}
    Sleep 250
  ${Next}
  ${If} $2 == ""
    RMDir $INSTDIR
    MessageBox MB_ICONSTOP $(CannotWrite) /SD IDOK
    Abort
  ${EndIf}
  RMDir $INSTDIR ; nothing changes while the former program is open

  ${If} $1 != ""
    !insertmacro RemoveProgram $1
  ${EndIf}

  SetOutPath "$INSTDIR"
  File /r "${BUILD}/installed/*"
  WriteUninstaller "$INSTDIR\uninstall.exe"
  CreateShortcut "$SMPROGRAMS\Sorvik Output.lnk" "$INSTDIR\sorvik-output.exe"
  !insertmacro ForTypes Add
  ${RefreshShellIcons}

  ; Who creates this table may change it for all users, in other programs, too. One beside the program counts only without it.
  ${If} ${ShellVarContextAll}
  ${AndIfNot} ${FileExists} "$APPDATA\Sorvik\Units\units.ini"
  ${AndIfNot} ${FileExists} "$INSTDIR\units.ini"
    SetOutPath "$APPDATA\Sorvik\Units"
    File "${SOURCE}/resources/units.ini"
  ${EndIf}

  WriteRegStr SHCTX "${UNINSTALL_KEY}" DisplayName "Sorvik Output"
  WriteRegStr SHCTX "${UNINSTALL_KEY}" DisplayVersion ${VERSION}
  WriteRegStr SHCTX "${UNINSTALL_KEY}" DisplayIcon "$INSTDIR\sorvik-output.exe"
  WriteRegStr SHCTX "${UNINSTALL_KEY}" Publisher Sorvik
  WriteRegStr SHCTX "${UNINSTALL_KEY}" InstallLocation "$INSTDIR"
  WriteRegStr SHCTX "${UNINSTALL_KEY}" UninstallString '"$INSTDIR\uninstall.exe"'
  WriteRegStr SHCTX "${UNINSTALL_KEY}" QuietUninstallString '"$INSTDIR\uninstall.exe" /S _?=$INSTDIR' ; else it returns at once, always 0
  WriteRegDWORD SHCTX "${UNINSTALL_KEY}" NoModify 1
  WriteRegDWORD SHCTX "${UNINSTALL_KEY}" NoRepair 1
  SectionGetSize 0 $0
  WriteRegDWORD SHCTX "${UNINSTALL_KEY}" EstimatedSize $0
SectionEnd

Section Uninstall
  !insertmacro WaitUntilClosed $INSTDIR
  !insertmacro Unregister
  !include "${BUILD}/Removal.nsh"
  Delete "$INSTDIR\uninstall.exe"
  RMDir "$INSTDIR"
SectionEnd
