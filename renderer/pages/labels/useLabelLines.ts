/*
 * Keeps the lines to print labels for and fills them from product ids carried by the address.
 * Clearing the parameter afterwards changes the effect's dependency, so it runs once more and
 * stops at the empty id list.
 */
import { useEffect, useEffectEvent, useState } from 'react';

import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { errorMessage } from '../../core/refusals.ts';
import { useAddress, useToast } from '../../kit/index.ts';
import { handedOverIds, type LabelLine, lineOf } from './labelLines.ts';

/** The chosen lines. Products named in the address replace them, and then leave the address. */
export function useLabelLines() {
  const { t } = useT();
  const { push } = useToast();
  const address = useAddress();
  const [lines, setLines] = useState<LabelLine[]>([]);
  const handedOver = address.params.get('products') ?? '';

  const done = useEffectEvent(() => address.set({ products: null }));
  const fail = useEffectEvent((failure: unknown) =>
    push({ level: 'error', title: t('common.toast.did_not_work'), body: errorMessage(failure) }),
  );

  useEffect(() => {
    const ids = handedOverIds(handedOver);
    if (ids.length === 0) return;
    let current = true;
    call('products.list', { ids, status: 'all', pageSize: ids.length })
      .then(({ rows }) => {
        // The answer may come in another order than the ids: for ids 7, 3 and rows 3, 7 the lines
        // become 7, 3.
        const inOrder = rows.toSorted((a, b) => ids.indexOf(a.id) - ids.indexOf(b.id));
        if (current) setLines(inOrder.map((product) => lineOf(product)));
      })
      .catch((failure) => current && fail(failure))
      .finally(() => current && done());
    // After a changed parameter or an unmount, a late answer sets no lines, shows no error and
    // leaves the address alone.
    return () => {
      current = false;
    };
  }, [handedOver]);

  return [lines, setLines] as const;
}
