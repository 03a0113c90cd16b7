import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { listPrinters, printSilently } from './printers.ts';

const path = process.env.PATH;
let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'zorvaline-printers-'));
  process.env.PATH = `${folder}${delimiter}${path}`;
});
afterEach(() => {
  process.env.PATH = path;
  rmSync(folder, { recursive: true });
});

function putProgram(name: string, script: string) {
  writeFileSync(join(folder, name), `#!/bin/sh\n${script}\n`);
  chmodSync(join(folder, name), 0o755);
}

test('the printers of the system are listed with its default one', async () => {
  putProgram(
    'lpstat',
    '[ "$1" = -e ] && printf "Till_Epson\\nOffice\\n" || echo "system default destination: Office"',
  );
  expect(await listPrinters()).toEqual([
    { name: 'Till_Epson', displayName: 'Till Epson', isDefault: false },
    { name: 'Office', displayName: 'Office', isDefault: true },
  ]);
});

test('a document goes to the named printer as it is, and a refusal comes back in its own words', async () => {
  putProgram('lp', `printf '%s|' "$@" > ${folder}/order; cat > ${folder}/document`);
  const order = { pdf: Buffer.from('%PDF'), title: '$(reboot); "Receipt"', copies: 2, printer: 'Till_Epson' };
  expect(await printSilently(order)).toBeUndefined();
  expect(readFileSync(join(folder, 'order'), 'utf8')).toBe(
    '-d|Till_Epson|-n|2|-t|$(reboot); "Receipt"|-o|print-scaling=none|-|',
  );
  expect(readFileSync(join(folder, 'document'), 'utf8')).toBe('%PDF');

  putProgram('lp', 'echo "lp: The printer is not there." >&2; exit 1');
  expect(await printSilently(order)).toBe('lp: The printer is not there.');
});
