/*
 * Offers to restore a backup in place of setting up: one that was found, if there is any, or a
 * file the user chooses. Both buttons run the same restore, which covers the screen while it works
 * and moves on to the sign-in when it succeeds. A counter tells a running attempt whether it has
 * been cancelled.
 */
import { DatabaseBackup } from 'lucide-react';
import { useRef, useState } from 'react';

import { call } from '../../core/calls.ts';
import { dateTime } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { failureNotice } from '../../core/refusals.ts';
import { openSignInAfterRestart, PreparingBackup } from '../../features/existingBusiness/index.ts';
import { Button, Notice, useToast } from '../../kit/index.ts';

/** For an owner whose computer was lost, or whose database is gone: a backup takes the place of the set-up. */
export function BackupOffer() {
  const { t } = useT();
  const toast = useToast();
  const { data: found } = useQuery('onboarding.findBackup', {}, { live: false });
  const [isRestoring, setRestoring] = useState(false);
  // The number of the newest attempt. If attempt 1 is running and the user cancels, this becomes
  // 2, so a late failure of attempt 1 shows no message and leaves the screen alone. A ref fits
  // because the running function must read the current number, not the one from its render.
  const latest = useRef(0);

  async function restore(source: 'found' | 'chosen') {
    const own = ++latest.current;
    try {
      // Closing the file choice without a file ends here, before the waiting screen is shown.
      if (source === 'chosen' && !(await call('onboarding.chooseBackup')).chosen) return;
      setRestoring(true);
      const { restored } = await call('onboarding.restoreBackup', { source });
      // Leaves the waiting screen up, since the sign-in follows.
      if (restored) return void openSignInAfterRestart();
    } catch (failure) {
      if (latest.current !== own) return;
      toast.push(failureNotice(t('onboarding.backup.not_restored'), failure));
    }
    if (latest.current === own) setRestoring(false);
  }

  function cancel() {
    // Counted up before the stop is sent, so a failure that the stop itself brings about is
    // already out of date.
    latest.current += 1;
    setRestoring(false);
    call('onboarding.stopRestore').catch(() => {});
  }

  return (
    <>
      {found && (
        <Notice
          action={
            <Button type="button" variant="primary" icon={DatabaseBackup} onClick={() => restore('found')}>
              {t('onboarding.backup.restore_found')}
            </Button>
          }
        >
          {t('onboarding.backup.found', { business: found.business_name, when: dateTime(found.created_at) })}
        </Notice>
      )}
      <Notice
        action={
          <Button type="button" icon={DatabaseBackup} onClick={() => restore('chosen')}>
            {t('settings.backup.restore_file')}
          </Button>
        }
      >
        {t('onboarding.backup.offer')} {t('onboarding.bring_in.replaces')}
      </Notice>
      {isRestoring && <PreparingBackup onCancel={cancel} />}
    </>
  );
}
