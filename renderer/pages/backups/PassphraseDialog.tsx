/*
 * Sets, replaces or removes the passphrase through one call, where text sets it and null takes it
 * away. Saving runs through the form and removing through an attempt of its own, but after a
 * success both tell the parent and close the dialog.
 */
import { KEY_LENGTH, validPassphrase } from '../../../shared/cloud/backups.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { Button, FormDialog, TextField, useAttempt, useForm } from '../../kit/index.ts';
import { useIsLinked } from './useIsLinked.ts';

type PassphraseDialogProps = { isSet: boolean; onChanged: () => void; onClose: () => void };

export function PassphraseDialog({ isSet, onChanged, onClose }: PassphraseDialogProps) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  // Only the last part of a translation key, which the description below completes; both variants
  // need a text there.
  const explanation = useIsLinked() ? 'explain_on_main_till' : 'explain';
  const failed = t('common.toast.could_not_save');
  const form = useForm({
    initial: { passphrase: '' },
    // The form's values are sent as they are, so the name of the field is also the name in the
    // request.
    save: (values) => call('backup.setPassphrase', values),
    done: t('settings.backup.cloud.toast.passphrase_saved'),
    failed,
    onSaved: onChanged,
    onClose,
  });

  async function remove() {
    const done = t('settings.backup.cloud.toast.passphrase_removed');
    // A falsy result means that the call failed and the toast was shown. The dialog then stays
    // open and the parent is not told of any change.
    if (!(await attempt(() => call('backup.setPassphrase', { passphrase: null }), { done, failed }))) return;
    onChanged();
    form.close();
  }

  return (
    <FormDialog
      form={form}
      title={t('settings.backup.cloud.passphrase.title')}
      description={t(`settings.backup.cloud.passphrase.${explanation}`)}
      saveLabel={t('settings.backup.cloud.passphrase.save')}
      canSave={validPassphrase(form.values.passphrase)}
      actions={
        isSet && (
          <Button type="button" variant="subtle" loading={busy} onClick={remove}>
            {t('settings.backup.cloud.passphrase.remove')}
          </Button>
        )
      }
    >
      <TextField
        {...form.field('passphrase')}
        required
        type="password"
        autoFocus
        autoComplete="new-password"
        maxLength={KEY_LENGTH}
        label={t('settings.backup.cloud.passphrase.field')}
        hint={t('settings.backup.cloud.passphrase.hint')}
      />
    </FormDialog>
  );
}
