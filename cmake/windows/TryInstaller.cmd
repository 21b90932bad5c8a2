@rem Installs the program for all users, asks it for its version, and removes it. Fails if it doesn't start or leaves anything.
@set PATH=%SystemRoot%\system32
@set folder=%ProgramFiles%\Sorvik Output
@sorvik-output-setup.exe /S || exit 1
@"%folder%\sorvik-output.exe" --version || exit 2
@"%folder%\uninstall.exe" /S _?=%folder%
@del "%folder%\uninstall.exe" 2>nul
@rmdir "%folder%" 2>nul
@if exist "%folder%" exit 3
@reg query HKLM\Software\Classes\SorvikOutput.project >nul 2>nul && exit 4
@exit 0
