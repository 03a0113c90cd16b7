import { type ComponentProps, useRef, useState } from 'react';
import { daysAgo, today } from '../../../core/dates.ts';
import { clockTime } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { readPreference, savePreference } from '../../../core/preferences.ts';
import { DateTimeField, Field, Segmented, toIso } from '../../../kit/index.ts';

/** At the shelves, or from a list on paper that was filled in before. */
type How = 'shelves' | 'paper';
/** What was said last on this computer, and when the list was filled in, after the id of its count. */
const HOW_STORE = 'zvl.counts.how';

function lastSaidOf(countId: number): { how: How | null; filledIn: string } {
  const [id, how, filledIn = ''] = readPreference(HOW_STORE)?.split(' ') ?? [];
  return id === String(countId) ? { how: how as How, filledIn } : { how: null, filledIn: '' };
}

/** Long enough to look for the next line, and too short to go and count a shelf. */
const PAUSE_MS = 30_000;

/** The moment that is entered, or '' for none and for a day without its time. */
const listMoment = (filledIn: string) => (filledIn.split('T')[1] && toIso(filledIn)) || '';

/** How the figures that are being typed are counted. Only the person knows, and what is sold meanwhile depends on it. */
export function useHowCounted(countId: number) {
  const { t } = useT();
  const [{ how, filledIn }, setSaid] = useState(() => lastSaidOf(countId));
  const at = how === 'paper' ? listMoment(filledIn) : '';
  /** When the last figure of the list was typed, or its time. */
  const usedAt = useRef(0);
  const [asked, setAsked] = useState(false);
  const say = (how: How, filledIn: string) => {
    setSaid({ how, filledIn });
    setAsked(false);
    usedAt.current = Date.now();
    savePreference(HOW_STORE, `${countId} ${how} ${filledIn}`);
  };
  const timeMissing = how === 'paper' && !at && t('common.date.time_unreadable', { example: clockTime() });
  return {
    how,
    at,
    missing: how === null ? t('inventory.counts.sheet.say_how') : timeMissing,
    ask: () => setAsked(true),
    countAtShelves: () => say('shelves', ''),
    /** Whether somebody who types now may have gone to the shelves since then. */
    isApart(): boolean {
      const isApart = at !== '' && Date.now() - usedAt.current > PAUSE_MS;
      if (!isApart) usedAt.current = Date.now();
      return isApart;
    },
    howField: (
      <>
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
