import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { useT } from '../core/language.ts';
import { Button } from './Button.tsx';
import { Field } from './Field.tsx';
import { Textarea } from './Input.tsx';
import { Modal } from './Sheet.tsx';
import { Notice } from './states.tsx';
import { type AttemptOptions, useAttempt } from './useAttempt.ts';

export type ReasonDialogProps = Pick<AttemptOptions, 'failed'> & {
  /** Leave it out and draw the dialog only while it is open, and it starts empty each time. */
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
  confirmLabel: string;
  cancelLabel?: string;
  /** Danger unless "primary". */
  tone?: 'primary' | 'danger';
  /** Does the work with the trimmed reason. The dialog stays open if it throws or answers false (no approver came). */
  onConfirm: (reason: string) => Promise<unknown>;
};

/** Asks why before something is voided, turned down or cancelled. A refusal leaves the typed reason in place. */
export function ReasonDialog(props: ReasonDialogProps) {
  const { minLength = 1, onClose } = props;
  const { t } = useT();
  const formId = useId();
  const { busy, error, attempt } = useAttempt();
  const [reason, setReason] = useState('');
  const ready = reason.trim().length >= minLength;

  function submit(event: FormEvent) {
    event.preventDefault();
    if (!ready || busy) return;
    void attempt(
      async () => {
        if ((await props.onConfirm(reason.trim())) === false) return;
        setReason('');
        onClose();
      },
      { failed: props.failed },
    );
  }

  return (
    <Modal
      open={props.open}
      size="sm"
      title={props.title}
      description={props.description}
      onClose={() => !busy && onClose()}
      footer={
        <>
          <Button type="button" disabled={busy} onClick={onClose}>
            {props.cancelLabel ?? t('common.actions.cancel')}
          </Button>
          <Button
            type="submit"
            form={formId}
            variant={props.tone ?? 'danger'}
            loading={busy}
            disabled={!ready}
          >
            {props.confirmLabel}
          </Button>
        </>
      }
    >
      <form id={formId} className="stack" data-gap="m" onSubmit={submit}>
        {props.children && <div>{props.children}</div>}
        <Field
          required
          label={props.label ?? t('common.reason.label')}
          hint={props.hint ?? (minLength > 1 && t('common.reason.at_least', { count: minLength }))}
        >
          <Textarea
            autoFocus
            rows={3}
            placeholder={props.placeholder}
            value={reason}
            onChange={(event) => setReason(event.target.value)}
            onKeyDown={(event) => event.key === 'Enter' && (event.ctrlKey || event.metaKey) && submit(event)}
          />
        </Field>
        {error && <Notice tone="bad">{error}</Notice>}
      </form>
    </Modal>
  );
}
