/* Zorvaline.exe: starts the program that lies beside it, without a console window. */
#include <windows.h>
#include <wchar.h>

#define LONGEST 32767

static wchar_t folder[LONGEST], cache[LONGEST], command[LONGEST];

static int fail(const wchar_t *message) {
  MessageBoxW(NULL, message, L"Zorvaline", MB_OK | MB_ICONERROR);
  return 1;
}

/* What follows the program's own name, exactly as it was written. */
static const wchar_t *arguments(const wchar_t *line) {
  int quoted = 0;
  for (; *line && (quoted || (*line != L' ' && *line != L'\t')); line++) {
    if (*line == L'"') quoted = !quoted;
  }
  return line;
}

int WINAPI wWinMain(HINSTANCE instance, HINSTANCE previous, wchar_t *line, int show) {
  DWORD length = GetModuleFileNameW(NULL, folder, LONGEST);
  if (length == 0 || length == LONGEST) return fail(L"The program's folder could not be found.");
  *wcsrchr(folder, L'\\') = 0;

  /* The compiled program is kept, so that later starts are quicker. */
  length = GetEnvironmentVariableW(L"LOCALAPPDATA", cache, LONGEST - 32);
  if (length > 0 && length < LONGEST - 32) {
    wcscat(cache, L"\\Zorvaline\\Cache");
    SetEnvironmentVariableW(L"NODE_COMPILE_CACHE", cache);
  }

  const wchar_t *rest = arguments(GetCommandLineW());
  if (wcslen(folder) * 2 + wcslen(rest) + 128 > LONGEST) return fail(L"The command line is too long.");
  wcscpy(command, L"\"");
  wcscat(command, folder);
  wcscat(command, L"\\runtime\\node.exe\" --enable-source-maps --report-exclude-env \"");
  wcscat(command, folder);
  wcscat(command, L"\\dist\\main\\main.js\"");
  wcscat(command, rest);

  STARTUPINFOW startup = {.cb = sizeof startup};
  PROCESS_INFORMATION process;
  if (!CreateProcessW(NULL, command, NULL, NULL, FALSE, CREATE_NO_WINDOW, NULL, NULL, &startup, &process)) {
    return fail(L"Zorvaline could not be started. Unpack its whole folder, then try again.");
  }
  CloseHandle(process.hThread);
  CloseHandle(process.hProcess);
  return 0;
}
