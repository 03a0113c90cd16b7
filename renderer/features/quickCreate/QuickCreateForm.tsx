import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { useT } from '../../core/language.ts';
import { errorMessage } from '../../core/refusals.ts';
import { Button, Field, Input, Modal, useResetOnChange, useToast } from '../../kit/index.ts';
import { type CustomFieldFormState, RequiredFields } from '../customFields/index.ts';
import './quickCreate.css';

export type QuickCreateProps<Made> = {
  open: boolean;
  /** What the person had typed when nothing was found. */
  initialName?: string;
  onClose: () => void;
  onCreated: (made: Made) => void;
};

/** Another number for every opening: as the key of a form it starts that form afresh, and lets a closing one be. */
export function useOpenings(open: boolean): number {
  const [openings, setOpenings] = useState(0);
  useResetOnChange(open, () => open && setOpenings(openings + 1));
  return openings;
}

type FormProps<Made> = QuickCreateProps<Made> & {
  title: string;
  lead: string;
  own: CustomFieldFormState;
  save: (name: string) => Promise<Made>;
  tellMade: (name: string) => string;
  children: ReactNode;
};

/** The dialog around the few fields of a new record: its name first, what must be answered last. */
export function QuickCreateForm<Made extends { name: string }>(props: FormProps<Made>) {
  const { open, initialName = '', onClose, own, children } = props;
  const { t } = useT();
  const toast = useToast();
  const formId = useId();
  const [name, setName] = useState(initialName);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');

  async function save(event: FormEvent<HTMLFormElement>) {
    event.preventDefault();
    // The dialog may stand inside the form of the screen that opened it.
    event.stopPropagation();
    if (busy) return;
    const fields = [...event.currentTarget.elements];
    // A price that can't be read must not be saved as none. The field itself says what is wrong.
    const unread = fields.find(
      (field): field is HTMLInputElement => field instanceof HTMLInputElement && field.validity.customError,
    );
    if (name.trim().length < 2) {
      setError(t('common.quick_create.name_needed'));
      return;
    }
    if (unread) return unread.focus();
    if (!own.validate()) return;
    setBusy(true);
    setError('');
    try {
      const made = await props.save(name.trim());
      toast.push({ title: props.tellMade(made.name), level: 'success' });
      props.onCreated(made);
      onClose();
    } catch (failure) {
      if (!own.takeError(failure)) setError(errorMessage(failure));
    } finally {
      setBusy(false);
    }
  }

  return (
    <Modal
      open={open}
      onClose={onClose}
      title={props.title}
      description={props.lead}
      widthPx={500}
      footer={
        <>
          <Button type="button" onClick={onClose}>
            {t('common.actions.cancel')}
          </Button>
          <Button type="submit" form={formId} variant="primary" loading={busy} disabled={own.loading}>
            {t('common.quick_create.create_and_use')}
          </Button>
        </>
      }
    >
      <form id={formId} className="quick-create" onSubmit={save} noValidate>
        <Field label={t('common.quick_create.name')} required error={error}>
          <Input
            autoFocus
            data-scan-input="false"
            value={name}
            onChange={(event) => setName(event.target.value)}
          />
        </Field>
        {children}
        <RequiredFields state={own} />
      </form>
    </Modal>
  );
}
