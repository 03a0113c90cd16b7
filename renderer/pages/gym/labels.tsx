/*
 * Small pieces shared by the gym pages: coloured tags for a standing and for the outcome at the
 * door, and a line of texts joined by dots.
 */
import type { DoorOutcome, Standing } from '../../../shared/gym/gym.ts';
import { useT } from '../../core/language.ts';
import { Badge } from '../../kit/index.ts';

const STANDING_TONE = {
  active: 'ok',
  expiring: 'warn',
  expired: 'bad',
  frozen: 'info',
  cancelled: 'neutral',
  used_up: 'bad',
  pending: 'info',
  none: 'neutral',
} as const;

const OUTCOME_TONE = { ok: 'ok', warned: 'warn', override: 'warn', refused: 'bad' } as const;

export function StandingTag({ standing }: { standing: Standing }) {
  return <Badge tone={STANDING_TONE[standing]}>{useT().t(`trades.gym.standing.${standing}`)}</Badge>;
}

export function OutcomeTag({ outcome }: { outcome: DoorOutcome }) {
  return <Badge tone={OUTCOME_TONE[outcome]}>{useT().t(`trades.gym.outcome_short.${outcome}`)}</Badge>;
}

/** The texts that are there, with a dot between them. Each keeps its own writing direction. */
export function Dotted({ texts }: { texts: readonly (string | null | false)[] }) {
  // Null, false and empty texts are dropped before places are counted, so no dot is left over:
  // 'A', null, 'B' reads "A · B".
  return (
    <span>
      {texts.filter(Boolean).map((text, place) => (
        <span key={place}>
          {place > 0 && ' · '}
          <bdi>{text}</bdi>
        </span>
      ))}
    </span>
  );
}
