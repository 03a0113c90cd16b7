import { CalendarClock } from 'lucide-react';
import { useApp } from '../core/app.ts';
import { useT } from '../core/language.ts';
import { Notice } from '../kit/index.ts';

/** Nobody looks at the date while they sell, and a sale keeps its day for good. */
export function ClockNotice({ className }: { className?: string }) {
  const { t } = useT();
  const from = useApp((app) => app.clock_fell_back_from);
  const [today, last] = [new Date(), new Date(from ?? 0)];
  if (last < today) return null;
  return (
    <div className={className} role="status" data-no-print>
      <Notice tone="warn" icon={CalendarClock}>
        {t('shell.clock_fell_back', { today, last })}
      </Notice>
    </div>
  );
}
