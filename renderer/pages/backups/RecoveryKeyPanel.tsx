/*
 * Shows the recovery key on request, hides it again and lets it be replaced. One state in the
 * panel holds the fetched keys, and null means hidden. Both the fetch and a saved change fill it,
 * so a replaced key is on the screen as soon as it is saved. Hiding drops the keys, so showing
 * them again takes another call.
 */
import { KeyRound } from 'lucide-react';
import { useState } from 'react';

import type { RecoveryKeySet } from '../../../main/services/cloudBackups/records.ts';
import { validKey } from '../../../shared/cloud/backups.ts';
import { call } from '../../core/calls.ts';
import { dateTime } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { KEY_INPUT } from '../../features/existingBusiness/index.ts';
import {
  Button,
  CopyButton,
  FormDialog,
  Icon,
  Row,
  TextField,
  useAttempt,
  useForm,
} from '../../kit/index.ts';
import { useIsLinked } from './useIsLinked.ts';

/** The keys are fetched only when the owner asks, since every look is audited. */
export function RecoveryKeyPanel({ hasPassphrase }: { hasPassphrase: boolean }) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  const [keys, setKeys] = useState<RecoveryKeySet | null>(null);
  const [changing, setChanging] = useState(false);
  const isLinked = useIsLinked();
  // A passphrase comes first: on a linked till that has one, the text about the passphrase is
  // chosen and not the one about the main till.
  const explanation = hasPassphrase ? 'explain_passphrase' : isLinked ? 'explain_on_main_till' : 'explain';
  // The keys are stored only when the call succeeds. After a failure they stay null, so the button
  // goes on offering to show them.
  const show = () =>
    attempt(() => call('backup.recoveryKey').then(setKeys), {
      failed: t('settings.backup.cloud.toast.key_failed'),
    });

  return (
    <section className="recovery-key">
      <h3>
        <Icon icon={KeyRound} />
        {t('settings.backup.cloud.recovery.title')}
      </h3>
      <p className="settings-note">{t(`settings.backup.cloud.recovery.${explanation}`)}</p>
      <Row>
        <Button type="button" loading={busy} onClick={keys ? () => setKeys(null) : show}>
          {t(keys ? 'settings.backup.cloud.recovery.hide' : 'settings.backup.cloud.show_recovery_key')}
        </Button>
        <Button type="button" variant="subtle" onClick={() => setChanging(true)}>
          {t('settings.backup.cloud.recovery.change')}
        </Button>
      </Row>
      {keys && <ShownKeys {...keys} />}
      {changing && <ChangeKeyDialog onSaved={setKeys} onClose={() => setChanging(false)} />}
    </section>
  );
}

/**
 * The earlier keys are listed in the order in which they come, and until serves as the React key,
 * so no two of them may end at the same moment. The keys are set left to right, which keeps their
 * characters in order in a right-to-left language. The parts for earlier and legacy keys are left
 * out when there are none.
 */
function ShownKeys({ recovery_key, since, previous, legacy_key }: RecoveryKeySet) {
  const { t } = useT();
  return (
    <>
      <Row gap="m">
        <output
          className="recovery-key-current"
          dir="ltr"
          aria-label={t('settings.backup.cloud.recovery_key')}
        >
          {recovery_key}
        </output>
        <CopyButton
          text={recovery_key}
          label={t('settings.backup.cloud.recovery.copy')}
          done={t('settings.backup.cloud.recovery.copied')}
        />
      </Row>
      <p className="settings-note">{t('settings.backup.cloud.recovery.since', { date: dateTime(since) })}</p>
      {previous.length > 0 && (
        <div className="settings-note">
          <p>{t('settings.backup.cloud.recovery.earlier')}</p>
          <ul>
            {previous.map(({ key, from, until }) => (
              <li key={until}>
                <code dir="ltr">{key}</code>
                {' · '}
                {t('settings.backup.cloud.recovery.earlier_row', {
                  from: dateTime(from),
                  until: dateTime(until),
                })}
              </li>
            ))}
          </ul>
        </div>
      )}
      {legacy_key && (
        <div className="settings-note">
          <p>{t('settings.backup.cloud.recovery.legacy')}</p>
          <code dir="ltr">{legacy_key}</code>
        </div>
      )}
    </>
  );
}

function ChangeKeyDialog({
  onSaved,
  onClose,
}: {
  /**
   * Takes the whole set that the call answers with, since the panel puts it in place of the one it
   * was showing.
   */
  onSaved: (keys: RecoveryKeySet) => void;
  onClose: () => void;
}) {
  const { t } = useT();
  const form = useForm({
    initial: { key: '' },
    // An empty field is a request of its own: ' ABC ' is sent as 'ABC', but nothing or only spaces
    // is sent as null, for which the save button offers to make a new key.
    save: ({ key }) => call('backup.setRecoveryKey', { key: key.trim() || null }),
    done: t('settings.backup.cloud.recovery.saved'),
    failed: t('common.toast.could_not_save'),
    onSaved,
    onClose,
  });
  // The button's label and the check both use the trimmed text, as the request does, so what is
  // judged here is what will be sent.
  const typed = form.values.key.trim();
  // Empty counts as valid, or the form could not be saved without a key of one's own.
  const valid = !typed || validKey(typed);
  const hint = t('settings.backup.cloud.recovery.own_hint');
  // The onChange has to stay after the spread properties, because the later one wins in JSX. It
  // puts typed letters in upper case, so abc is already held as ABC when the key is checked.
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('settings.backup.cloud.recovery.change_title')}
      description={t('settings.backup.cloud.recovery.change_explain')}
      saveLabel={t(typed ? 'settings.backup.cloud.recovery.save' : 'settings.backup.cloud.recovery.make_new')}
      canSave={valid}
    >
      <TextField
        {...form.field('key')}
        {...KEY_INPUT}
        maxLength={12}
        label={t('settings.backup.cloud.recovery.own')}
        hint={hint}
        error={!valid && hint}
        onChange={(key) => form.set({ key: key.toUpperCase() })}
      />
    </FormDialog>
  );
}
