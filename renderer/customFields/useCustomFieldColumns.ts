/*
 * Loads the extra columns of a list in two steps: first the form of the module, then the answers
 * for the rows on screen. The second request waits until the first has found a field to show. Both
 * effects drop an answer that arrives after their inputs have changed, and a failed request leaves
 * the state as it is.
 */
import { useCallback, useEffect, useState } from 'react';
import type { FormField } from '../../main/services/customFields/records.ts';
import { isEmptyValue } from '../../shared/customFields/answers.ts';
import type { CustomFieldModuleKey } from '../../shared/customFields/modules.ts';
import { call } from '../core/calls.ts';
import { displayCustomValue } from './displayCustomValue.ts';

/**
 * Record key, then field key, then the raw answer.
 */
type Cells = ReadonlyMap<string, ReadonlyMap<string, unknown>>;

const NO_FIELDS: readonly FormField[] = [];

/**
 * The fields that show in the list of a kind, one column each, and the text of every cell. `recordKeys` are those
 * of the rows on screen; answers are read again when they or `refreshKey` change.
 */
export function useCustomFieldColumns(
  module: CustomFieldModuleKey | '',
  recordKeys: readonly (string | null | undefined)[],
  refreshKey?: string | number | null,
): {
  fields: readonly FormField[];
  cell: (recordKey: string | null | undefined, field: FormField) => string;
} {
  const [fields, setFields] = useState(NO_FIELDS);
  const [cells, setCells] = useState<Cells>(new Map());

  useEffect(() => {
    let wanted = true;
    const show = (form: readonly FormField[]) =>
      wanted && setFields(form.filter((field) => field.config.show_in_list));
    // Columns of the previous module go at once, before the new form arrives.
    show(NO_FIELDS);
    if (module) call('customFields.form', { module }).then(show, () => {});
    return () => {
      wanted = false;
    };
  }, [module]);

  // Callers may pass a new array on each render, so the effect depends on a string instead. ['b',
  // null, 'a', 'b'] becomes '["a","b"]', and neither a new order nor a duplicate asks again.
  const asked = JSON.stringify([...new Set(recordKeys.filter(Boolean))].sort());
  const shown = fields.length > 0;
  useEffect(() => {
    const record_keys: string[] = JSON.parse(asked);
    if (!module || !shown || record_keys.length === 0) return;
    let wanted = true;
    call('customFields.valuesFor', { module, record_keys }).then(
      (answers) => {
        if (!wanted) return;
        const read = Object.entries(answers).map(
          ([key, values]) => [key, new Map(Object.entries(values))] as const,
        );
        // The whole map is replaced, so earlier cells stay readable until the new ones are here.
        setCells(new Map(read));
      },
      () => {},
    );
    return () => {
      wanted = false;
    };
  }, [module, asked, shown, refreshKey]);

  const cell = useCallback(
    (recordKey: string | null | undefined, field: FormField) => {
      const answer = cells.get(recordKey ?? '')?.get(field.field_key);
      // A blank answer and one that displays as an empty string both end as a dash.
      return (!isEmptyValue(answer) && displayCustomValue(field, answer)) || '—';
    },
    [cells],
  );
  return { fields, cell };
}
