import { foldCase } from '../../../platform/importRows.ts';

/** Units of which nobody sells a single one as a piece, unlike boxes, packets and bags. */
const PACKS =
  `carton ctn case crate bale dozen doz dz caisse douzaine cartón docena fardo dúzia engradado katoni dazeni kreti kwali dozin
  كرتون كرتونة دزينة कार्टन दर्जन पेटी 箱 打`.split(/\s+/);

/** The "cartons" of "2 cartons". */
export function unitAfter(quantity: string): string {
  return /\d\s*(\p{L}[\p{L}\p{M}]*)\.?$/u.exec(quantity)?.[1] ?? '';
}

/** Whether the word names the unit, also in the plural. */
export function isCalled(unit: string | null | undefined, word: string): boolean {
  if (!unit) return false;
  const name = foldCase(unit);
  return [name, `${name}s`, `${name}es`].includes(foldCase(word));
}

/** Whether a unit is a pack of goods that are kept in another one: two cartons are no two pieces. */
export function isPack(unit: string, goods: string, kept: readonly (string | null)[] = []): boolean {
  if (kept.some((own) => isCalled(own, unit))) return false;
  // "Water (carton of 12)" is sold by the carton.
  return PACKS.some((pack) => isCalled(pack, unit) && !foldCase(goods).includes(pack));
}
