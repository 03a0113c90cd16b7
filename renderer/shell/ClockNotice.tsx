import { CalendarClock } from 'lucide-react';
import { useApp } from '../core/app.ts';
import { appKind } from '../core/hostVersion.ts';
import { useT } from '../core/language.ts';
import { Notice } from '../kit/index.ts';

/** What a clock may drift by unnoticed. A wrong time zone or day is further off. */
const TOLERATED_MS = 20 * 60_000;

/**
 * Nobody looks at the date while they sell, and a sale keeps its day for good. What was changed by a clock that is ahead
 * also replaces later changes of other computers.
 */
export function ClockNotice({ className }: { className?: string }) {
  const { t } = useT();
  const lastUse = useApp((app) => app.clock_fell_back_from);
  // A linked till, a browser and a phone hear of another computer's clock.
  const ahead = useApp((app) => (appKind() === 'desktop' && !app.lan && app.sync?.clock_ahead_ms) || 0);
  const [today, last] = [new Date(), new Date(lastUse ?? 0)];
  const isOff = Math.abs(ahead) > TOLERATED_MS;
  if (!isOff && last < today) return null;
  return (
    <div className={className} role="status" data-no-print>
      <Notice tone="warn" icon={CalendarClock}>
        {isOff
          ? t('shell.clock_off', { here: today, right: new Date(today.getTime() - ahead) })
          : t('shell.clock_fell_back', { today, last })}
      </Notice>
    </div>
  );
}
