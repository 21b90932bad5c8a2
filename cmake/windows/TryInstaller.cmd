@rem Installs the program for all users, asks it for its version, moves it into a folder that can't be and then beside
@rem another program, and removes it. Fails if it doesn't start, goes too early, leaves anything, or changes the other program.
@set PATH=%SystemRoot%\system32
@set others=%SystemDrive%\Tools
@mkdir %others%
@echo theirs >%others%\Qt6Core.dll
@set folder=%ProgramFiles%\Sorvik Output
@sorvik-output-setup.exe /S || exit 1
@"%folder%\sorvik-output.exe" --version || exit 2
@echo file >"%others%\Sorvik Output"
@sorvik-output-setup.exe /S /D=%others% && exit 11
@del "%others%\Sorvik Output"
@"%folder%\sorvik-output.exe" --version || exit 12
@sorvik-output-setup.exe /S /D=%others% || exit 3
@if exist "%folder%" exit 4
@set folder=%others%\Sorvik Output
@"%folder%\uninstall.exe" /S _?=%others% && exit 5
@"%folder%\uninstall.exe" /S _?=%folder% || exit 6
@del "%folder%\uninstall.exe" || exit 7
@rmdir "%folder%" || exit 8
@find "theirs" %others%\Qt6Core.dll >nul || exit 9
@reg query HKLM\Software\Classes\SorvikOutput.project >nul 2>nul && exit 10
@exit 0
