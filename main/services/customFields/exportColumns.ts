import type { TextContent } from '../../../shared/csvField.ts';
import { formatCustomValue } from '../../../shared/customFields/format.ts';
import { type CustomFieldType, NUMBER_TYPES } from '../../../shared/customFields/types.ts';
import { fromMinor } from '../../../shared/money.ts';
import type { ServiceContext } from '../../context.ts';
import { type CsvCell, textCell } from '../../platform/csv.ts';
import { formFields, valuesForMany } from './answers.ts';

export type ExportColumns = {
  columns: { key: string; label: string; holds: TextContent | undefined }[];
  /** The text of every cell, by record key and then by column key. */
  cells: Map<string, Map<string, string>>;
  /** A record's answers for a CSV file, in the order of the columns. */
  csvCells(recordKey: string): CsvCell[];
};

function contentOf(type: CustomFieldType): TextContent | undefined {
  if (type === 'phone') return 'phones';
  return NUMBER_TYPES.includes(type) ? 'figures' : undefined;
}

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
  const columns = fields.map(({ field_key, label, field_type }) => ({
    key: field_key,
    label,
    holds: contentOf(field_type),
  }));
  return {
    columns,
    cells,
    csvCells: (recordKey) => columns.map(({ key, holds }) => textCell(cells.get(recordKey)?.get(key), holds)),
  };
}
