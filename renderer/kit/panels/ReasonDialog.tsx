import type { ReactNode } from 'react';
import { useT } from '../../core/language.ts';
import { FormDialog } from '../form/Form.tsx';
import { TextareaField } from '../form/fields.tsx';
import { useForm } from '../form/useForm.ts';

export type ReasonDialogProps = {
  /** Given, the reason is kept while the dialog is closed. Drawn only while open, it starts empty each time. */
  open?: boolean;
  onClose: () => void;
  title: string;
  description?: ReactNode;
  /** What will happen, above the field. */
  children?: ReactNode;
  label?: string;
  hint?: string;
  placeholder?: string;
  /** The shortest reason that counts, after trimming. */
  minLength?: number;
  /** False while `children` ask for something else. */
  canConfirm?: boolean;
  confirmLabel: string;
  cancelLabel?: string;
  /** Danger unless "primary". */
  tone?: 'primary' | 'danger';
  /** The toast after it went well. */
  done?: string | { title: string; body: string };
  /** Makes a refusal a toast of this title. */
  failed?: string;
  /** Does the work with the trimmed reason. The dialog stays open if it throws or answers false (no approver came). */
  onConfirm: (reason: string) => Promise<unknown>;
};

/** Asks why before something is voided, turned down or cancelled. A refusal leaves the typed reason in place. */
export function ReasonDialog(props: ReasonDialogProps) {
  const { open, minLength = 1, canConfirm = true, done, failed, onClose } = props;
  const { t } = useT();
  const form = useForm({
    initial: { reason: '' },
    // A reason that is kept is not lost by closing.
    untracked: open === undefined ? [] : ['reason'],
    save: ({ reason }) => props.onConfirm(reason.trim()),
    onSaved: (): void => form.reset(),
    done,
    failed,
    onClose,
  });

  if (open === false) return null;
  return (
    <FormDialog
      form={form}
      size="sm"
      title={props.title}
      description={props.description}
      saveLabel={props.confirmLabel}
      cancelLabel={props.cancelLabel}
      danger={props.tone !== 'primary'}
      canSave={canConfirm && form.values.reason.trim().length >= minLength}
    >
      {props.children && <div>{props.children}</div>}
      <TextareaField
        {...form.field('reason')}
        required
        autoFocus
        rows={3}
        label={props.label ?? t('common.reason.label')}
        hint={props.hint ?? (minLength > 1 && t('common.reason.at_least', { count: minLength }))}
        placeholder={props.placeholder}
      />
    </FormDialog>
  );
}
