/*
 * Turns the cells and sort values of `useCustomFieldColumns` into columns for a `List`, matching
 * rows to answers by their `uuid`.
 */
import type { CustomFieldModuleKey } from '../../../shared/customFields/modules.ts';
import { NUMBER_TYPES } from '../../../shared/customFields/types.ts';
import type { ListColumn } from '../../kit/index.ts';
import { useCustomFieldColumns } from './useCustomFieldColumns.ts';

/** The custom fields that show in lists, as columns to spread into those of a `List`. */
export function useCustomColumns<Row extends { uuid: string | null; updated_at?: string | null }>(
  module: CustomFieldModuleKey | '',
  rows: readonly Row[] | null | undefined,
): ListColumn<Row>[] {
  // Rows still being read count as none.
  const shown = rows ?? [];
  // The joined `updated_at` values serve as refresh key: saving a row changes its time, and so the
  // answers are read again.
  const { fields, cell, sortValue } = useCustomFieldColumns(
    module,
    shown.map((row) => row.uuid),
    shown.map((row) => row.updated_at).join(),
  );
  // Any type that is neither money nor a number leaves `as` undefined.
  return fields.map((field) => ({
    title: field.label,
    as:
      field.field_type === 'currency'
        ? 'money'
        : NUMBER_TYPES.includes(field.field_type)
          ? 'number'
          : undefined,
    cell: (row) => cell(row.uuid, field),
    sortValue: (row) => sortValue(row.uuid, field),
  }));
}
