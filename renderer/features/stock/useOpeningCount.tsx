import { type ReactNode, useState } from 'react';
import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Checkbox } from '../../kit/index.ts';

/** Asks whoever first counts some goods in a place whether they were there before their stock was kept. */
export function useOpeningCount(goods: ChannelInput<'inventory.isFirstCount'>): {
  is_opening: boolean;
  openingTick: ReactNode;
} {
  const { t } = useT();
  const first = useQuery('inventory.isFirstCount', goods).data;
  const [said, setSaid] = useState<boolean>();
  const is_opening = Boolean(first && (said ?? first.were_there));
  const openingTick = first && (
    <Checkbox
      label={t('inventory.counts.opening')}
      hint={t('inventory.counts.opening_hint')}
      checked={is_opening}
      onChange={setSaid}
    />
  );
  return { is_opening, openingTick };
}
