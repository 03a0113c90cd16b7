import type { MonoBitmap } from '../../main/services/printing/commands.ts';

/** The pages in the ZPL that the Zebra driver of CUPS writes: each is one compressed "download graphic". */
export function decodeZebraPages(zpl: string): MonoBitmap[] {
  return [...zpl.matchAll(/~DGR:CUPS\.GRF,\d+,(\d+),\s*([^^]*)/g)].map(([, rowBytes, data]) => {
    const bytesPerRow = Number(rowBytes);
    const rows = expandRows(data!, bytesPerRow * 2);
    return { bytesPerRow, height: rows.length, bits: Buffer.from(rows.join(''), 'hex') };
  });
}

/** G to Y repeat the next digit 1 to 19 times, g to z 20 to 400 times; "," and "!" fill a row, ":" repeats one. */
function expandRows(data: string, digits: number): string[] {
  const rows: string[] = [];
  let row = '';
  let repeat = 0;
  for (const character of data) {
    const code = character.charCodeAt(0);
    if (/[G-Y]/.test(character)) repeat += code - 70;
    else if (/[g-z]/.test(character)) repeat += (code - 102) * 20;
    else if (/[\dA-F]/.test(character)) [row, repeat] = [row + character.repeat(repeat || 1), 0];
    else if (character === ',') row = row.padEnd(digits, '0');
    else if (character === '!') row = row.padEnd(digits, 'F');
    else if (character === ':') row = rows.at(-1) ?? '';
    if (row.length < digits) continue;
    rows.push(row);
    row = '';
  }
  return rows;
}
