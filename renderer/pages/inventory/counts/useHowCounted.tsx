import { type ComponentProps, useRef, useState } from 'react';
import { daysAgo, today } from '../../../core/dates.ts';
import { clockTime } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { readPreference, savePreference } from '../../../core/preferences.ts';
import { DateTimeField, Field, Segmented, toIso } from '../../../kit/index.ts';

/** At the shelves, or from a list on paper that was filled in before. */
type How = 'shelves' | 'paper';
/** When the list on paper was filled in that was typed last on this computer, after the id of its count. */
const LIST_STORE = 'zvl.counts.list';

function lastListOf(countId: number): string {
  const [id, filledIn = ''] = readPreference(LIST_STORE)?.split(' ') ?? [];
  return id === String(countId) ? filledIn : '';
}

/** Long enough to look for the next line, and too short to go and count a shelf. */
const PAUSE_MS = 30_000;
/** Long enough to serve some customers between two shelves. */
const AWAY_MS = 15 * 60_000;

/** The moment that is entered, or '' for none and for a day without its time. */
const listMoment = (filledIn: string) => (filledIn.split('T')[1] && toIso(filledIn)) || '';

/**
 * How the figures that are being typed are counted. Only the person knows, and what is sold meanwhile depends on it. Whoever comes back
 * says it again: they may have counted at the shelves before, and now have a list.
 */
export function useHowCounted(countId: number) {
  const { t } = useT();
  const [how, setHow] = useState<How | null>(null);
  const [filledIn, setFilledIn] = useState(() => lastListOf(countId));
  const lastList = listMoment(filledIn);
  const at = how === 'paper' ? lastList : '';
  /** When the last figure of the list was typed, or its time. */
  const usedAt = useRef(0);
  const typedAt = useRef(0);
  const [asked, setAsked] = useState(false);
  const say = (how: How, filledIn: string) => {
    setHow(how);
    setFilledIn(filledIn);
    setAsked(false);
    usedAt.current = Date.now();
    typedAt.current = Date.now();
    savePreference(LIST_STORE, `${countId} ${filledIn}`);
  };
  const timeMissing = how === 'paper' && !at && t('common.date.time_unreadable', { example: clockTime() });
  return {
    at,
    /** The time of the list that was typed last: whoever has counted at the shelves since may have gone on with it. */
    lastList,
    missing: how === null ? t('inventory.counts.sheet.say_how') : timeMissing,
    ask: () => setAsked(true),
    /** Whether what is typed now is counted at the shelves. Whoever was away may have come back with a list, and says it again. */
    isAtShelves(isScanned: boolean): boolean {
      const isBack = Date.now() - typedAt.current > AWAY_MS && !isScanned;
      typedAt.current = Date.now();
      if (how !== 'shelves') return false;
      if (isBack) setHow(null);
      return !isBack;
    },
    /** Whether somebody who types now may have gone to the shelves since then. */
    isApart(): boolean {
      const isApart = at !== '' && Date.now() - usedAt.current > PAUSE_MS;
      if (!isApart) usedAt.current = Date.now();
      return isApart;
    },
    howField: (
      <>
        <div className="how-counted">
          <Field
            group
            label={t('inventory.counts.sheet.how')}
            error={asked && how === null && t('common.placeholder.choose')}
          >
            <Segmented
              options={[
                { value: 'shelves', label: t('inventory.counts.sheet.how_shelves') },
                { value: 'paper', label: t('inventory.counts.sheet.how_paper') },
              ]}
              value={how ?? ''}
              onChange={(how) => say(how as How, filledIn)}
            />
          </Field>
        </div>
        {how === 'paper' && (
          <ListTimeField
            value={filledIn}
            onChange={(filledIn) => say(how, filledIn)}
            error={(asked || filledIn) && timeMissing}
          />
        )}
      </>
    ),
  };
}

type Props = Pick<ComponentProps<typeof DateTimeField>, 'error' | 'value' | 'onChange'>;

function ListTimeField(props: Props) {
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
