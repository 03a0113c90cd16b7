/*
 * Turns a record's payload into a short label for people, built from its first usable name and
 * code, with the entity and uuid as the last resort.
 */
import { isPlainObject } from '../../shared/settings/merge.ts';

const NAME_FIELDS = ['name', 'full_name', 'title', 'display_name'];
const CODE_FIELDS = [
  'receipt_no',
  'invoice_no',
  'po_number',
  'sku',
  'code',
  'reference',
  'number',
  'barcode',
  'username',
];

/** What a person would call the record: "Tea (T-1)". */
export function describeRecord(entity: string, uuid: string, payload: unknown): string {
  const record = isPlainObject(payload) ? payload : {};
  // Blank texts are dropped here, so a missing label is undefined, as the ?? chain below needs.
  const first = (fields: string[]) => fields.map((field) => labelText(record[field])).find(Boolean);
  const name = first(NAME_FIELDS);
  const code = first(CODE_FIELDS);
  return name && code ? `${name} (${code})` : (name ?? code ?? `${entity} ${uuid}`);
}

function labelText(value: unknown): string {
  if (typeof value === 'string') return value.trim();
  return Number.isFinite(value) ? String(value) : '';
}
