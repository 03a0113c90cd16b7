/*
 * Reads the list fields of a kind and their answers for many records, and offers lookups for the
 * text and sort value of each cell. It works in two steps: the first effect loads the fields, and
 * only if some show in lists does the second load answers. Both ignore replies that come after
 * their inputs have changed.
 */
import { useEffect, useMemo, useState } from 'react';
import type { FormField } from '../../../main/services/customFields/records.ts';
import { isEmptyValue } from '../../../shared/customFields/answers.ts';
import type { CustomFieldModuleKey } from '../../../shared/customFields/modules.ts';
import { call } from '../../core/calls.ts';
import { displayCustomValue } from './displayCustomValue.ts';

/**
 * Record key first, then field key, then the answer.
 */
type Cells = ReadonlyMap<string, ReadonlyMap<string, unknown>>;

type RecordKey = string | null | undefined;

export type CustomFieldColumns = {
  fields: readonly FormField[];
  cell(recordKey: RecordKey, field: FormField): string;
  /** For the cell's `data-sort-value`: amounts and dates sort by what they are, not by how they read. */
  sortValue(recordKey: RecordKey, field: FormField): string | number | undefined;
};

const NO_FIELDS: readonly FormField[] = [];
/** The most that "customFields.valuesFor" accepts. */
const KEYS_PER_REQUEST = 5000;

/**
 * The fields that show in the list of a kind, one column each, and the text of every cell. `recordKeys` are those
 * of the rows on screen; answers are read again when they or `refreshKey` change.
 */
export function useCustomFieldColumns(
  module: CustomFieldModuleKey | '',
  recordKeys: readonly RecordKey[],
  refreshKey?: string | number | null,
): CustomFieldColumns {
  const [fields, setFields] = useState(NO_FIELDS);
  const [cells, setCells] = useState<Cells>(new Map());

  useEffect(() => {
    let wanted = true;
    const show = (form: readonly FormField[]) =>
      wanted && setFields(form.filter((field) => field.config.show_in_list));
    // Takes the former kind's columns away at once, before the new ones are known. They also stay
    // away if the request fails.
    show(NO_FIELDS);
    if (module) call('customFields.form', { module }).then(show, () => {});
    return () => {
      wanted = false;
    };
  }, [module]);

  // Callers pass a new array on each render, so the effect compares this text instead. Sorting and
  // removing blanks and duplicates keep it equal when rows only change places: ["b", null, "a",
  // "b"] gives the text ["a","b"].
  const asked = JSON.stringify([...new Set(recordKeys.filter(Boolean))].sort());
  const shown = fields.length > 0;
  useEffect(() => {
    const record_keys: string[] = JSON.parse(asked);
    if (!module || !shown || record_keys.length === 0) return;
    let wanted = true;
    // 12,000 keys make three requests: two of 5,000 and one of 2,000.
    const requests = Array.from({ length: Math.ceil(record_keys.length / KEYS_PER_REQUEST) }, (_, n) =>
      call('customFields.valuesFor', {
        module,
        record_keys: record_keys.slice(n * KEYS_PER_REQUEST, (n + 1) * KEYS_PER_REQUEST),
      }),
    );
    // All or nothing: if one request fails, the cells stay as they were.
    Promise.all(requests).then(
      (answers) => {
        if (!wanted) return;
        const read = answers
          .flatMap((answer) => Object.entries(answer))
          .map(([key, values]) => [key, new Map(Object.entries(values))] as const);
        setCells(new Map(read));
      },
      () => {},
    );
    return () => {
      wanted = false;
    };
  }, [module, asked, shown, refreshKey]);

  // The lookups change only with the fields or the answers.
  return useMemo(() => {
    const answerOf = (recordKey: RecordKey, field: FormField) =>
      cells.get(recordKey ?? '')?.get(field.field_key);
    return {
      fields,
      cell(recordKey, field) {
        const answer = answerOf(recordKey, field);
        // The `||` also turns a formatted text that came out empty into the dash.
        return (!isEmptyValue(answer) && displayCustomValue(field, answer)) || '—';
      },
      sortValue(recordKey, field) {
        const answer = answerOf(recordKey, field);
        // Ticks, lists and files have no sort value.
        return typeof answer === 'number' || typeof answer === 'string' ? answer : undefined;
      },
    };
  }, [fields, cells]);
}
