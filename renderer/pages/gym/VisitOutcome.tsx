/*
 * Shows how a check-in ended and, for those who may check members in, a button that removes it
 * again. A refused visit has no such button.
 */
import { Undo2 } from 'lucide-react';
import type { GymCheckin } from '../../../main/services/gym/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { IconButton, singlePress, useAttempt } from '../../kit/index.ts';
import { OutcomeTag } from './labels.tsx';

type Props = { visit: GymCheckin; onUndone?: () => void };

export function VisitOutcome({ visit: { id, outcome, customer_name: name }, onUndone }: Props) {
  const { t } = useT();
  const mayUndo = useApp((app) => app.can('gym.check_in'));
  const { busy, attempt } = useAttempt();

  // onUndone runs after the call has succeeded. A failure skips it and passes on to attempt, which
  // is given the message to show.
  async function undo() {
    await call('gym.removeCheckIn', { id });
    onUndone?.();
  }

  return (
    <>
      <OutcomeTag outcome={outcome} />
      {mayUndo && outcome !== 'refused' && (
        <IconButton
          icon={Undo2}
          label={t('trades.gym.undo_check_in', { name })}
          disabled={busy}
          onClick={singlePress(() => attempt(undo, { failed: t('trades.update_failed') }))}
        />
      )}
    </>
  );
}
