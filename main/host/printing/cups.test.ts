/*
 * Runs the CUPS spooler against small shell scripts that stand in for lp, lpstat and lpoptions.
 * Each test gets a new folder at the front of PATH, puts its scripts there before calling the
 * spooler, and reads back the arguments or input that a script wrote into the same folder. Writing
 * a script of the same name again replaces the earlier one, which lets one test go through several
 * answers of lp.
 */
import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { cups } from './cups.ts';

/**
 * Read once before any test changes it, so each test extends the original PATH and not the one
 * left by the test before.
 */
const path = process.env.PATH;
let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zorvaline-printers-'));
  // The folder comes first so its scripts win, while the rest stays reachable because the scripts
  // themselves call cat.
  process.env.PATH = `${folder}${delimiter}${path}`;
});
afterEach(() => {
  process.env.PATH = path;
  rmSync(folder, { recursive: true });
});

function putProgram(name: string, script: string) {
  writeFileSync(join(folder, name), `#!/bin/sh\n${script}\n`);
  // A newly written file has no execute permission, and without it the script could not be started
  // by name.
  chmodSync(join(folder, name), 0o755);
}

test('the printers of the system are listed with its default one', async () => {
  // Answers both calls that list makes: the names for -e, the default for -d. Only the display
  // name loses its underscore; the name itself must stay as the queue knows it.
  putProgram(
    'lpstat',
    '[ "$1" = -e ] && printf "Till_Epson\\nOffice\\n" || echo "system default destination: Office"',
  );
  expect(await cups.list()).toEqual([
    { name: 'Till_Epson', displayName: 'Till Epson', isDefault: false },
    { name: 'Office', displayName: 'Office', isDefault: true },
  ]);
});

test('a document goes to the named printer as it is, and a refusal comes back in its own words', async () => {
  // The bar after each argument shows where it ends, so the title is proven to arrive as one
  // argument with its shell signs untouched.
  putProgram('lp', `printf '%s|' "$@" > ${folder}/order; cat > ${folder}/document`);
  const order = {
    bytes: Buffer.from('%PDF'),
    title: '$(reboot); "Receipt"',
    printer: 'Till_Epson',
    pageSize: { width: 72_000, height: 400_000 },
    dpi: null,
  };
  await cups.printPdf(order);
  expect(readFileSync(join(folder, 'order'), 'utf8')).toBe(
    '-d|Till_Epson|-t|$(reboot); "Receipt"|-o|media=Custom.72x400mm|-o|print-scaling=none|-|',
  );
  expect(readFileSync(join(folder, 'document'), 'utf8')).toBe('%PDF');

  putProgram('lp', 'echo "lp: The printer is not there." >&2; exit 1');
  await expect(cups.printPdf(order)).rejects.toThrow('The printer is not there.');
  // The empty printer name leaves out -d, and this answer of lp is replaced by a message of the
  // program's own.
  putProgram('lp', 'echo "lp: Error - No default destination." >&2; exit 1');
  await expect(cups.printPdf({ ...order, printer: '' })).rejects.toThrow('has no default printer');
  // PATH now holds nothing but a folder that doesn't exist, so lp cannot be found.
  process.env.PATH = join(folder, 'nothing');
  await expect(cups.printRaw(order)).rejects.toThrow('not available here');
});

test('the pulse for the drawer reaches a receipt printer, and prints no page on the printer of the office', async () => {
  putProgram('lpstat', '[ "$1" = -d ] && echo "system default destination: Office" || echo Office');
  putProgram('lp', `cat >> ${folder}/pulses`);
  // The star marks the paper a driver starts with, and that one decides. Till also knows A4 but
  // starts with a roll, so it counts as a receipt printer.
  const papers = { Office: 'Letter *A4 A5', Till: 'A4 *X72MMY297MM' };
  putProgram(
    'lpoptions',
    `case "$2" in ${Object.entries(papers)
      .map(([name, sizes]) => `${name}) echo "PageSize/Media Size: ${sizes}";;`)
      .join(' ')} esac`,
  );
  const pulse = (printer: string | null) =>
    cups.printRaw({ printer, title: 'Drawer', bytes: Buffer.from('1') });
  // Null must be resolved to the default printer, Office, before its paper is looked up.
  for (const office of [null, 'Office'])
    await expect(pulse(office)).rejects.toThrow('Office is not a receipt printer');
  await pulse('Till');
  await pulse('Without_a_driver');
  // The script appends, so two digits mean that just the two accepted pulses reached lp and
  // neither refused one did.
  expect(readFileSync(join(folder, 'pulses'), 'utf8')).toBe('11');
});

test('a quote is not printed on a roll, which would cut off its sides', async () => {
  putProgram('lp', `cat > ${folder}/document`);
  putProgram('lpoptions', 'echo "PageSize/Media Size: *RP80x297 RP58x297"');
  const order = { bytes: Buffer.from('%PDF'), title: 'Quote', printer: 'Till', dpi: null };
  // A named page size triggers the look at the driver's papers, none of which is a sheet here. The
  // custom size further down skips that check and prints.
  await expect(cups.printPdf({ ...order, pageSize: 'A4' })).rejects.toThrow(
    'The paper of Till is too narrow',
  );
  await cups.printPdf({ ...order, pageSize: { width: 72_000, height: 90_000 } });
  expect(readFileSync(join(folder, 'document'), 'utf8')).toBe('%PDF');
});
