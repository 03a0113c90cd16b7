/*
 * Makes sure that a session with several outlets has one chosen. It first tries the outlet
 * remembered for the branch, silently, and opens the modal only when there is none or that try
 * failed. `switchOutlet` puts the new session into the app store, so `outlet_id` gets set,
 * `unchosen` turns false and the modal closes without further code here.
 */
import { Store } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';

import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { errorMessage } from '../../core/refusals.ts';
import { Button, Modal, useToast } from '../../kit/index.ts';
import { useWhenNotBusy } from '../useWhenNotBusy.ts';
import { rememberedOutlet, switchOutlet } from './outlets.ts';

/** A till in a branch with several selling outlets always sells for one of them: the remembered one, or it asks. */
export function OutletPicker() {
  const { t } = useT();
  const toast = useToast();
  const session = useApp((app) => app.session);
  const [busy, setBusy] = useState<number | null>(null);
  // Holds the key of the failed attempt instead of a flag, so a failure in one branch does not
  // open the question for another.
  const [failed, setFailed] = useState<string | null>(null);
  const tried = useRef(new Set<string>());

  const outlets = session?.outlets ?? [];
  const unchosen = outlets.length > 1 && !session?.outlet_id;
  // Another outlet starts with an empty cart, so an outlet that was added during a sale waits for its end.
  const needed = useWhenNotBusy(unchosen, { atOnce: true }) && unchosen;
  const remembered = needed && session?.branch_id ? rememberedOutlet(session.branch_id) : null;
  // A remembered outlet may no longer be on offer: with outlets 3 and 5 and a remembered 9 this is
  // null, and the person is asked.
  const known = outlets.some(({ id }) => id === remembered) ? remembered : null;
  // Session 12 in branch 4 with outlet 7 gives "12:4:7", so a new session or branch gets its own
  // try.
  const attempt = known ? `${session?.id}:${session?.branch_id}:${known}` : null;

  useEffect(() => {
    if (!known || !attempt || tried.current.has(attempt)) return;
    // Noted before the call, so that a second run of the effect cannot send the same switch again.
    tried.current.add(attempt);
    switchOutlet(known).catch(() => setFailed(attempt));
  }, [known, attempt]);

  async function choose(id: number) {
    setBusy(id);
    try {
      await switchOutlet(id);
    } catch (failure) {
      toast.push({
        title: t('shell.account.could_not_switch'),
        body: errorMessage(failure),
        level: 'error',
      });
    } finally {
      setBusy(null);
    }
  }

  return (
    <Modal
      open={needed && (attempt === null || attempt === failed)}
      onClose={() => {}}
      dismissible={false}
      size="sm"
      title={t('shell.outlets.which')}
      description={t('shell.outlets.why')}
    >
      <div className="outlet-choices">
        {outlets.map(({ id, name }) => (
          <Button
            key={id}
            size="lg"
            block
            icon={Store}
            loading={busy === id}
            disabled={busy !== null}
            onClick={() => choose(id)}
          >
            {name}
          </Button>
        ))}
      </div>
    </Modal>
  );
}
