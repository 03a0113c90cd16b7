/*
 * Asks for a reason and for confirmation, then has the main process erase a customer's details.
 * The dialog first reads the matters still open with that customer and lists them as a warning;
 * saving is possible once that list has arrived empty and a reason is filled in. The form runs the
 * call and reports success through onDone.
 */
import { FORGOTTEN_NAME } from '../../../shared/customers/contact.ts';
import { sayAgain } from '../../../shared/i18n/sayAgain.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { FormDialog, Notice, TextField, useForm } from '../../kit/index.ts';

type Props = { customer: { id: number; name: string }; onClose: () => void; onDone: () => void };

/** Erases a customer's personal details, once nothing is open with them. */
export function ForgetDialog({ customer: { id, name }, onClose, onDone }: Props) {
  // Kept whole as well as unpacked, because sayAgain takes the translator itself to word a stored
  // matter in the current language.
  const translator = useT();
  const { t } = translator;
  // Until the answer arrives data is undefined, and undefined is not equal to 0, so the save
  // button stays off while nothing is known. One open matter gives length 1 and keeps it off too.
  const matters = useQuery('customers.openMatters', { id });
  const form = useForm({
    initial: { reason: t('customers.forget.default_reason') },
    save: ({ reason }) => call('customers.forget', { id, reason }),
    done: t('customers.forget.done'),
    failed: t('customers.forget.failed'),
    onSaved: onDone,
    onClose,
  });

  return (
    <FormDialog
      form={form}
      danger
      // This cannot be undone, so it takes a press on the button.
      enterSaves={false}
      title={name ? t('customers.forget.title', { name }) : t('customers.forget.title_unknown')}
      saveLabel={t('customers.forget.confirm')}
      canSave={form.values.reason.trim() !== '' && matters.data?.length === 0}
    >
      <p>{t('customers.forget.explain', { forgotten: FORGOTTEN_NAME })}</p>
      {matters.error && <Notice tone="bad">{matters.error}</Notice>}
      {matters.data && matters.data.length > 0 && (
        <Notice tone="warn">
          <strong>{t('customers.forget.settle_first')}</strong>
          <ul className="open-matters">
            {matters.data.map((matter) => (
              <li key={matter}>{sayAgain(translator, matter)}</li>
            ))}
          </ul>
        </Notice>
      )}
      <TextField {...form.field('reason')} required maxLength={500} label={t('customers.forget.reason')} />
    </FormDialog>
  );
}
