/*
 * Shows the time in the top bar and a button that opens the panel of the person's working day. One
 * ticking `now` drives it all: the clock text, the day that is asked for and the time worked since
 * clocking in. An open entry in the answer switches the button between its two faces, and the same
 * answer is handed to the panel.
 */
import { Clock } from 'lucide-react';
import { lazy, Suspense, useState } from 'react';

import { localDate } from '../../../shared/days.ts';
import { shiftDurationIn, shiftMinutes } from '../../../shared/durations.ts';
import { businessZone, clockTime, longDate } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useNow } from '../../core/useNow.ts';
import { Button, useSurface } from '../../kit/index.ts';
import './myDay.css';

/**
 * Loaded when the panel is first drawn, so the bar starts without its code. The `Suspense` below
 * has no fallback, and shows nothing meanwhile.
 */
const MyDayPanel = lazy(() => import('./MyDayPanel.tsx'));

/** The time of the business, and the button that opens "My day". */
export function TopBarClock() {
  const translator = useT();
  const { t } = translator;
  const { isPhone, isCompact } = useSurface();
  const now = useNow(isPhone ? 60_000 : 5000, shownMinutes);
  // The day is reckoned in the zone of the business, not of the computer, so the argument changes
  // by itself once `now` passes midnight there.
  const day = useQuery('staff.myDay', { day: localDate(now, businessZone()) }, { keepPrevious: true });
  const [open, setOpen] = useState(false);
  const entry = day.data?.open;
  // Undefined or null without an open entry, which is how the button below tells the two cases
  // apart. The `null` stands for the missing clock-out: time counts up to `now`.
  const worked = entry && shiftDurationIn(translator, entry.clock_in, null, now);
  const time = clockTime(now);

  /** The time's own minute, and the one that the worked time has reached. */
  function shownMinutes(at: Date): string {
    // Both parts are needed because they can turn at different seconds: the clock on the full
    // minute, the worked time on the second of clocking in. Without an entry the second part is a
    // constant word.
    return `${Math.floor(at.getTime() / 60_000)} ${entry && shiftMinutes(entry.clock_in, null, at)}`;
  }

  return (
    <>
      {!isCompact && (
        <span
          role="timer"
          className="top-bar-time num"
          title={longDate(now)}
          aria-label={t('staff.my_day.time_is', { time })}
        >
          {time}
        </span>
      )}
      <Button
        variant="subtle"
        icon={Clock}
        iconOnly={isPhone}
        className="my-day-button"
        data-on-clock={worked ? '' : undefined}
        title={worked ? t('staff.my_day.title_on', { worked }) : t('staff.my_day.clock_in')}
        aria-label={worked ? t('staff.my_day.button_on', { worked }) : t('staff.my_day.button_off')}
        onClick={() => {
          // The panel opens at once with the answer already held, while a fresh one is fetched
          // without waiting.
          setOpen(true);
          void day.revalidate();
        }}
      >
        {!isPhone && (worked || t('staff.my_day.clock_in'))}
      </Button>
      <Suspense>{open && <MyDayPanel day={day.data} onClose={() => setOpen(false)} />}</Suspense>
    </>
  );
}
