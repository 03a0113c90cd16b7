import { createContext, type ReactNode, useCallback, useContext, useId, useRef, useState } from 'react';
import { useT } from '../../core/language.ts';
import { Button } from '../buttons/Button.tsx';
import { Field } from '../inputs/Field.tsx';
import { Input } from '../inputs/Input.tsx';
import { Sheet } from './Sheet.tsx';

export type ConfirmOptions = {
  title?: string;
  message?: ReactNode;
  confirmLabel?: string;
  cancelLabel?: string;
  /** Danger unless "primary". */
  tone?: 'primary' | 'danger';
  /** Puts the focus on Cancel, as the danger tone does: for a question that comes up by itself. */
  focusCancel?: boolean;
  /** A word the person must type first. */
  requireText?: string;
  /** The dialog closes without an answer, which counts as Cancel unless this says otherwise. */
  onClosed?: () => void;
};

type Confirm = (options: ConfirmOptions) => Promise<boolean>;

const ConfirmContext = createContext<Confirm | null>(null);

/** Asks a question; true when the person confirms, false however else the dialog closes. */
export function useConfirm(): Confirm {
  const confirm = useContext(ConfirmContext);
  if (!confirm) throw new Error('useConfirm needs a ConfirmProvider above it');
  return confirm;
}

type Question = ConfirmOptions & { answer: (yes: boolean) => void };

/** Holds the window's one confirmation dialog. */
export function ConfirmProvider({ children }: { children: ReactNode }) {
  const { t } = useT();
  const formId = useId();
  const [question, setQuestion] = useState<Question | null>(null);
  const [asked, setAsked] = useState(0);
  const [typed, setTyped] = useState('');
  const pending = useRef<Question | null>(null);

  const confirm = useCallback<Confirm>(
    (options) =>
      new Promise((resolve) => {
        // A newer question takes the older one's place; its screen must not wait for ever.
        pending.current?.answer(false);
        pending.current = { ...options, answer: resolve };
        setTyped('');
        setAsked((count) => count + 1);
        setQuestion(pending.current);
      }),
    [],
  );

  function settle(yes: boolean) {
    pending.current?.answer(yes);
    pending.current = null;
    setQuestion(null);
  }

  const required = question?.requireText;
  const primary = question?.tone === 'primary';
  const focusConfirm = primary && !question.focusCancel;
  return (
    <ConfirmContext value={confirm}>
      {children}
      {/* With buttons of its own, or a double press on the last question's would answer this one unseen. */}
      <Sheet
        key={asked}
        open={question !== null}
        size="sm"
        title={question?.title ?? ''}
        onClose={() => {
          question?.onClosed?.();
          settle(false);
        }}
        footer={
          <>
            <Button type="button" autoFocus={!focusConfirm && !required} onClick={() => settle(false)}>
              {question?.cancelLabel ?? t('common.actions.cancel')}
            </Button>
            <Button
              type="submit"
              form={formId}
              variant={primary ? 'primary' : 'danger'}
              autoFocus={focusConfirm && !required}
              disabled={required !== undefined && typed.trim() !== required}
            >
              {question?.confirmLabel ?? t('common.actions.confirm')}
            </Button>
          </>
        }
      >
        <form
          id={formId}
          className="confirm"
          onSubmit={(event) => {
            event.preventDefault();
            settle(true);
          }}
        >
          {question?.message && <div>{question.message}</div>}
          {required && (
            <Field label={t('common.confirm.type_to_confirm', { text: required })}>
              <Input autoFocus value={typed} onChange={(event) => setTyped(event.target.value)} />
            </Field>
          )}
        </form>
      </Sheet>
    </ConfirmContext>
  );
}
