import type { SystemPrinter } from '../records.ts';
import { powershell, runProgram } from './run.ts';

/** The printers that this computer's system knows; none when it can't be asked. */
export async function listPrinters(): Promise<SystemPrinter[]> {
  if (process.platform === 'win32') return listWindowsPrinters();
  const [names, chosen] = await Promise.all([
    runProgram('lpstat', ['-e'], { timeout: 5000 }),
    runProgram('lpstat', ['-d'], { timeout: 5000 }),
  ]);
  const standard = /destination: (\S+)/.exec(chosen.output)?.[1];
  return names.output
    .split('\n')
    .filter((name) => name && names.status === 0)
    .map((name) => ({ name, displayName: name.replaceAll('_', ' '), isDefault: name === standard }));
}

export interface PrintOrder {
  pdf: Uint8Array;
  title: string;
  copies: number;
  /** The system's name of the printer; without one its default printer takes the order. */
  printer?: string;
}

/** Hands a finished document to the system's printer without asking anybody; answers what went wrong, or nothing. */
export async function printSilently({
  pdf,
  title,
  copies,
  printer,
}: PrintOrder): Promise<string | undefined> {
  if (process.platform === 'win32') return 'Windows prints no PDF without a program for it';
  const { status, problem } = await runProgram(
    'lp',
    [
      ...(printer ? ['-d', printer] : []),
      ...['-n', String(copies), '-t', title],
      // The page is already as large as the paper.
      ...['-o', 'print-scaling=none', '-'],
    ],
    { timeout: 30_000, input: pdf },
  );
  return status === 0 ? undefined : problem || 'The printer did not accept the job';
}

async function listWindowsPrinters(): Promise<SystemPrinter[]> {
  const script =
    '[Console]::OutputEncoding=[Text.Encoding]::UTF8;' +
    'ConvertTo-Json @(Get-CimInstance Win32_Printer | Select-Object Name,Default)';
  const found: { Name: string; Default: boolean }[] = JSON.parse((await powershell(script, 15_000)) || '[]');
  return found.map(({ Name, Default }) => ({ name: Name, displayName: Name, isDefault: Default }));
}
