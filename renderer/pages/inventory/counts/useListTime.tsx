import { type ComponentProps, useRef, useState } from 'react';
import { daysAgo, today } from '../../../core/dates.ts';
import { clockTime } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { readPreference, savePreference } from '../../../core/preferences.ts';
import { DateTimeField, toIso } from '../../../kit/index.ts';

/** When the list on paper was filled in that was typed last on this computer, after the id of its count. */
const LIST_STORE = 'zvl.counts.list';

function lastListOf(countId: number): string {
  const [id, filledIn = ''] = readPreference(LIST_STORE)?.split(' ') ?? [];
  return id === String(countId) ? filledIn : '';
}

/** Long enough to look for the next line, and too short to go and count a shelf. */
const PAUSE_MS = 30_000;

/** The moment that is entered, or '' for none and for a day without its time. */
export const listMoment = (filledIn: string) => (filledIn.split('T')[1] && toIso(filledIn)) || '';

/** The time of the list on paper whose figures are being typed. */
export function useListTime(countId: number) {
  const { t } = useT();
  const [filledIn, setFilledIn] = useState(() => lastListOf(countId));
  const at = listMoment(filledIn);
  /** When the last figure of the list was typed, or its time. */
  const usedAt = useRef(0);
  return {
    filledIn,
    at,
    timeMissing: filledIn && !at ? t('common.date.time_unreadable', { example: clockTime() }) : undefined,
    enter(filledIn: string) {
      setFilledIn(filledIn);
      usedAt.current = Date.now();
      savePreference(LIST_STORE, `${countId} ${filledIn}`);
    },
    /** Whether somebody who types now may have gone to the shelves since then. */
    isApart(): boolean {
      const isApart = at !== '' && Date.now() - usedAt.current > PAUSE_MS;
      if (!isApart) usedAt.current = Date.now();
      return isApart;
    },
  };
}

type Props = Pick<ComponentProps<typeof DateTimeField>, 'error' | 'value' | 'onChange'>;

export function ListTimeField(props: Props) {
  const { t } = useT();
  return (
    <DateTimeField
      {...props}
      label={t('inventory.counts.sheet.counted_at')}
      hint={t('inventory.counts.sheet.counted_at_hint')}
      happened
      // Nobody may guess it: what was sold on that day would be missing twice, or come back.
      defaultTime=""
      min={daysAgo(100)}
      max={today()}
    />
  );
}
