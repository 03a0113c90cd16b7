import { ShieldCheck } from 'lucide-react';
import { type FormEvent, type ReactNode, useCallback, useId, useRef, useState } from 'react';

import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { errorMessage } from '../../core/refusals.ts';
import { Button, Field, Icon, Input, Modal, useResetOnChange } from '../../kit/index.ts';
import './authorization.css';

export type AuthorizationRequest = {
  /** What the approver must be allowed to do. */
  permission: PermissionCode;
  title?: string;
  /** What is being approved, in a line. */
  message?: string;
};

/** Answers the approver's user id, to be sent as `authorized_by`; null when nobody approved. */
export type Authorize = (request: AuthorizationRequest) => Promise<number | null>;

type Authorization = {
  authorize: Authorize;
  /** Drawn once, anywhere on the screen that asks. */
  dialog: ReactNode;
};

/** Lets a supervisor approve one action on the spot with their PIN. */
export function useAuthorization(): Authorization {
  const [request, setRequest] = useState<AuthorizationRequest | null>(null);
  const pending = useRef<((approver: number | null) => void) | null>(null);

  const settle = useCallback((approver: number | null) => {
    pending.current?.(approver);
    pending.current = null;
    setRequest(null);
  }, []);

  const authorize = useCallback(
    (next: AuthorizationRequest) =>
      new Promise<number | null>((resolve) => {
        // A newer question takes the older one's place; its screen must not wait for ever.
        pending.current?.(null);
        pending.current = resolve;
        setRequest(next);
      }),
    [],
  );

  return { authorize, dialog: <AuthorizeDialog request={request} onDone={settle} /> };
}

const SHORTEST_PIN = 4;
const LONGEST_PIN = 8;

type AuthorizeDialogProps = {
  request: AuthorizationRequest | null;
  onDone: (approver: number | null) => void;
};

export function AuthorizeDialog({ request, onDone }: AuthorizeDialogProps) {
  const { t } = useT();
  const formId = useId();
  const [pin, setPin] = useState('');
  const [refusal, setRefusal] = useState<string | null>(null);
  const [busy, setBusy] = useState(false);
  const current = useRef(request);
  current.current = request;
  useResetOnChange(request, () => {
    setPin('');
    setRefusal(null);
    setBusy(false);
  });

  async function submit(event: FormEvent) {
    event.preventDefault();
    if (!request || busy || pin.length < SHORTEST_PIN) return;
    setBusy(true);
    setRefusal(null);
    try {
      const { id } = await call('auth.authorize', { permission: request.permission, pin });
      if (current.current === request) onDone(id);
    } catch (failure) {
      if (current.current !== request) return;
      setRefusal(errorMessage(failure));
      setBusy(false);
    }
  }

  return (
    <Modal
      open={request !== null}
      onClose={() => onDone(null)}
      size="sm"
      title={request?.title ?? t('staff.authorize.title')}
      footer={
        <>
          <Button onClick={() => onDone(null)}>{t('common.actions.cancel')}</Button>
          <Button
            type="submit"
            form={formId}
            variant="primary"
            loading={busy}
            disabled={pin.length < SHORTEST_PIN}
          >
            {t('staff.authorize.authorize')}
          </Button>
        </>
      }
    >
      <form id={formId} className="authorize" onSubmit={submit}>
        <p>
          <Icon icon={ShieldCheck} size={20} />
          {request?.message ?? t('staff.authorize.message')}
        </p>
        <Field label={t('staff.authorize.pin')} hint={t('staff.authorize.pin_hint')} error={refusal}>
          <Input
            autoFocus
            type="password"
            inputMode="numeric"
            autoComplete="off"
            placeholder="••••"
            value={pin}
            onChange={(event) => setPin(event.target.value.replace(/\D/g, '').slice(0, LONGEST_PIN))}
          />
        </Field>
      </form>
    </Modal>
  );
}
