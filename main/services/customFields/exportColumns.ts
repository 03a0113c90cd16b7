import { formatCustomValue } from '../../../shared/customFields/format.ts';
import { fromMinor } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { type CsvCell, phoneCell } from '../../platform/csv.ts';
import { formFields, valuesForMany } from './answers.ts';

export type ExportColumns = {
  columns: { key: string; label: string; phone: boolean }[];
  /** The text of every cell, by record key and then by column key. */
  cells: Map<string, Map<string, string>>;
  /** A record's answers for a CSV file, in the order of the columns. */
  csvCells(recordKey: string): CsvCell[];
};

/** The fields that the person may see, as columns of a file. `decimals` are those of the shop's currency. */
export function exportColumns(
  ctx: ServiceContext,
  moduleKey: string,
  recordKeys: readonly (string | number | null | undefined)[],
  decimals: number,
): ExportColumns {
  const fields = formFields(ctx, moduleKey);
  const format = { money: (amount: number) => fromMinor(amount, decimals).toFixed(decimals) };
  const rows = Object.entries(valuesForMany(ctx, moduleKey, recordKeys)).map(([key, values]) => {
    const answers = new Map(Object.entries(values));
    const texts = fields.map(
      (field) => [field.field_key, formatCustomValue(field, answers.get(field.field_key), format)] as const,
    );
    return [key, new Map(texts)] as const;
  });
  const cells = new Map(rows);
  return {
    columns: fields.map(({ field_key, label, field_type }) => ({
      key: field_key,
      label,
      phone: field_type === 'phone',
    })),
    cells,
    csvCells: (recordKey) =>
      fields.map(({ field_key, field_type }) => {
        const text = cells.get(recordKey)?.get(field_key);
        return field_type === 'phone' ? phoneCell(text) : text;
      }),
  };
}
