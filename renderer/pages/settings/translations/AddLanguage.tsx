/*
 * Asks for the code, name and writing direction of a new language and stores it. Saving sends the
 * language to the main process, reloads the bootstrap data and then passes the code on to
 * `onAdded`.
 */
import { reloadBootstrap } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { FormDialog, SelectField, TextField, useForm } from '../../../kit/index.ts';

const DIRECTIONS = ['ltr', 'rtl'] as const;

type Values = { code: string; name: string; dir: (typeof DIRECTIONS)[number] };

/**
 * Both the check and the save go through here, so the code that was tested is the code that is
 * sent: " FR" becomes "fr".
 */
const codeOf = ({ code }: Values) => code.trim().toLowerCase();

export function AddLanguage({ onAdded, onClose }: { onAdded: (code: string) => void; onClose: () => void }) {
  const { t } = useT();
  const form = useForm<Values, string>({
    initial: { code: '', name: '', dir: 'ltr' },
    // The reload is awaited before the code is returned, so the caller hears of the language only
    // once the reload has finished.
    async save(values) {
      await call('i18n.addLanguage', { code: codeOf(values), name: values.name.trim(), dir: values.dir });
      await reloadBootstrap();
      return codeOf(values);
    },
    done: t('translations.language_added'),
    failed: t('common.toast.could_not_save'),
    onSaved: onAdded,
    onClose,
  });
  // The pattern takes two or three letters: "fr" passes, "f" and "f1" do not. A name of blanks
  // alone keeps the button off.
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('translations.add_language')}
      description={t('translations.add_language_hint')}
      saveLabel={t('common.actions.add')}
      canSave={/^[a-z]{2,3}$/.test(codeOf(form.values)) && form.values.name.trim() !== ''}
    >
      <TextField
        {...form.field('code')}
        required
        autoFocus
        dir="ltr"
        maxLength={3}
        label={t('translations.language_code')}
        hint={t('translations.language_code_hint')}
      />
      <TextField {...form.field('name')} required label={t('translations.language_name')} />
      <SelectField
        {...form.field('dir')}
        label={t('translations.language_dir')}
        options={DIRECTIONS.map((value) => ({ value, label: t(`translations.dir.${value}`) }))}
      />
    </FormDialog>
  );
}
