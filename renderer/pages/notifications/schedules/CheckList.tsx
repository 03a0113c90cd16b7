/*
 * Lists end-of-day checks, each with an icon and a text built from the check itself. The run
 * history shows them all, the preview only those that are not ok.
 */
import { CircleCheck, CircleX, TriangleAlert } from 'lucide-react';

import type { EndOfDayCheck } from '../../../../shared/reports/endOfDay.ts';
import { useT } from '../../../core/language.ts';
import { Icon } from '../../../kit/index.ts';
import { checkText } from './scheduleTexts.ts';
import './schedules.css';

/**
 * A status that is not listed here falls back to the error icon when drawn.
 */
const ICONS = { ok: CircleCheck, warning: TriangleAlert, error: CircleX };

/** The checks of an end-of-day summary. */
export function CheckList({
  checks,
  onlyProblems,
}: {
  checks: readonly EndOfDayCheck[];
  onlyProblems?: boolean;
}) {
  const translator = useT();
  const shown = checks.filter(({ status }) => !onlyProblems || status !== 'ok');
  // With nothing to show it renders no list at all, so a preview whose checks are all ok has no
  // empty gap.
  if (shown.length === 0) return null;
  return (
    <ul className="eod-checks">
      {shown.map((check) => (
        <li key={check.key} data-status={check.status}>
          <Icon icon={ICONS[check.status] ?? CircleX} />
          {checkText(translator, check)}
        </li>
      ))}
    </ul>
  );
}
