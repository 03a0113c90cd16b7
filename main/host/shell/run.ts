import { execFile } from 'node:child_process';

export interface RunResult {
  /** 0 when it went well; undefined when the program isn't there or took too long. */
  status: number | undefined;
  output: string;
  problem: string;
}

/** Runs a program of the system with its arguments as they are: no shell reads them. Never fails. */
export function runProgram(
  program: string,
  args: readonly string[],
  { timeout = 0, input }: { timeout?: number; input?: Uint8Array } = {},
): Promise<RunResult> {
  return new Promise((resolve) => {
    const child = execFile(
      program,
      args,
      // Its answers are read, so they come in the one language that never changes.
      { timeout, windowsHide: true, maxBuffer: 16 * 1024 * 1024, env: { ...process.env, LC_ALL: 'C.UTF-8' } },
      (error, output, problem) => {
        const status = error === null ? 0 : typeof error.code === 'number' ? error.code : undefined;
        resolve({ status, output: output.trim(), problem: problem.trim() || (error?.message ?? '') });
      },
    );
    child.stdin?.on('error', () => {});
    child.stdin?.end(input);
  });
}

/**
 * A short script for Windows PowerShell, and what it printed; an empty text when anything goes wrong. Values from
 * outside go through `quoteForPowershell`.
 */
export async function powershell(script: string, timeoutMs: number): Promise<string> {
  const args = ['-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-Command', script];
  const { status, output } = await runProgram('powershell.exe', args, { timeout: timeoutMs });
  return status === 0 ? output : '';
}

/** Inside single quotes PowerShell expands nothing; it takes the typographic quotes for single ones too. */
export function quoteForPowershell(text: string): string {
  return `'${text.replace(/['‘’‚‛]/g, '$&$&')}'`;
}
