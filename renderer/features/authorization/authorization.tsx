/*
 * Gets an approval for an action that needs more rights than the person at the screen has shown.
 * `authorize` opens the dialog and returns a promise; the dialog has a PIN or a password checked
 * by `auth.authorize`, and its answer settles that promise with the approver's id, or with null
 * when it is closed. `withApproval` puts this around a send that may be refused. One question is
 * open at a time, and the screen must draw the returned dialog, or nobody could answer the
 * promise.
 */
import { ShieldCheck } from 'lucide-react';
import { type FormEvent, type ReactNode, useCallback, useId, useRef, useState } from 'react';

import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import { digitsOnly } from '../../../shared/typedNumbers.ts';
import { useApp } from '../../core/app.ts';
import type { AuthorizationRequest, Authorize } from '../../core/approval.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { errorCode, errorMessage, needsAuthorization } from '../../core/refusals.ts';
import { trySecret } from '../../core/trySecret.ts';
import { Button, Field, Icon, Input, Modal, NumberPad, useResetOnChange } from '../../kit/index.ts';
import './authorization.css';

type Authorization = {
  authorize: Authorize;
  /** Drawn once, anywhere on the screen that asks. */
  dialog: ReactNode;
};

/** Lets a supervisor approve one action on the spot with their PIN or password. */
export function useAuthorization(): Authorization {
  const [request, setRequest] = useState<AuthorizationRequest | null>(null);
  // Resolves the promise of the question that is now open; null while there is none. It is a ref
  // because changing it needs no new drawing.
  const pending = useRef<((approver: number | null) => void) | null>(null);

  // Answers the waiting screen and closes the dialog. The resolver is dropped after its call, so
  // settling a second time reaches nobody.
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

/** `sendWithApproval` where the refusal stands when nobody approves. */
export function useApproval(): {
  /**
   * The first send goes without an approver. After an approval `send` runs a second time with the
   * approver's id, so it must be fit to be called twice.
   */
  withApproval<Answer>(send: (authorizedBy?: number) => Promise<Answer>): Promise<Answer>;
  dialog: ReactNode;
} {
  const { authorize, dialog } = useAuthorization();
  return {
    dialog,
    async withApproval(send) {
      try {
        return await send();
      } catch (failure) {
        const permission = needsAuthorization(failure);
        const approver = permission && (await authorize({ permission, message: errorMessage(failure) }));
        // When the failure names no permission, or the dialog was closed without an approval, the
        // caller gets the first failure unchanged.
        if (!approver) throw failure;
        // This stands outside the try, so a failure of the second send goes to the caller and does
        // not open the dialog again.
        return send(approver);
      }
    },
  };
}

const SHORTEST_PIN = 4;
const LONGEST_PIN = 8;

/** Whoever holds the right and has no PIN approves with their password: in a small shop nobody else could. */
function mayApproveWithoutPin(permission: PermissionCode): boolean {
  const { can, session, users } = useApp.getState();
  // A user list that is not there, or that lacks this user, gives undefined, which also counts as
  // having no PIN.
  return can(permission) && users?.find(({ id }) => id === session?.id)?.has_pin !== 1;
}

type AuthorizeDialogProps = {
  request: AuthorizationRequest | null;
  onDone: (approver: number | null) => void;
};

export function AuthorizeDialog({ request, onDone }: AuthorizeDialogProps) {
  const { t } = useT();
  const formId = useId();
  const session = useApp((app) => app.session);
  const [byPassword, setByPassword] = useState(false);
  const [username, setUsername] = useState('');
  const [password, setPassword] = useState('');
  const [pin, setPin] = useState('');
  const [pinRefused, setPinRefused] = useState(false);
  const pinBox = useRef<HTMLInputElement>(null);
  const [refusal, setRefusal] = useState<string | null>(null);
  const [busy, setBusy] = useState(false);
  const form = useRef<HTMLFormElement>(null);
  // Holds the request of the latest drawing, so that a submit that is still waiting can tell
  // whether its own question is the one shown.
  const current = useRef(request);
  current.current = request;
  useResetOnChange(request, () => {
    // Closing changes the request too, so a typed PIN or password does not stay in the state after
    // the answer. Whoever approves alone finds their username filled in and the focus on the
    // password.
    const approvesAlone = request !== null && mayApproveWithoutPin(request.permission);
    setByPassword(approvesAlone);
    setUsername((approvesAlone && session?.username) || '');
    setPassword('');
    typePin('');
    setRefusal(null);
    setBusy(false);
  });
  // A PIN needs four digits: "123" keeps the button disabled and "1234" enables it. Typing is cut
  // off at LONGEST_PIN.
  const ready = byPassword ? username.trim() !== '' && password !== '' : pin.length >= SHORTEST_PIN;

  function typePin(text: string) {
    setPin(text);
    setPinRefused(false);
  }

  async function submit(event: FormEvent) {
    event.preventDefault();
    // The number pad's Enter submits the form without the button, so disabling the button does not
    // cover this case.
    if (!request || busy || !ready) return;
    setBusy(true);
    setRefusal(null);
    try {
      const { permission } = request;
      const proof = byPassword ? { username: username.trim(), password } : { pin };
      const { id } = await trySecret(
        () => call('auth.authorize', { permission, ...proof }),
        (reason) => current.current === request && setRefusal(reason),
      );
      // `busy` stays set on success; the reset that follows the change of request clears it.
      if (current.current === request) onDone(id);
    } catch (failure) {
      // The fields were reset for a newer question or for closing, so a late failure must not
      // write its message there or clear `busy`.
      if (current.current !== request) return;
      setRefusal(errorMessage(failure));
      // It can be corrected, and nobody sees that a new one would be typed behind it.
      setPinRefused(true);
      // With the refused PIN selected, the next key typed in the box replaces it. The password
      // form has no such box, and this does nothing there.
      pinBox.current?.select();
      // Whoever shares the PIN must not approve as the supervisor, so only a password helps.
      if (errorCode(failure) === 'pin_shared') setByPassword(true);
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
          <Button type="submit" form={formId} variant="primary" loading={busy} disabled={!ready}>
            {t('staff.authorize.authorize')}
          </Button>
        </>
      }
    >
      <form ref={form} id={formId} className="authorize" onSubmit={submit}>
        <p>
          <Icon icon={ShieldCheck} size={20} />
          {request?.message ?? t(byPassword ? 'staff.authorize.message_password' : 'staff.authorize.message')}
        </p>
        {byPassword ? (
          <>
            <Field label={t('auth.login.username')}>
              <Input
                autoFocus={username === ''}
                autoComplete="off"
                autoCapitalize="off"
                spellCheck={false}
                value={username}
                onChange={(event) => setUsername(event.target.value)}
              />
            </Field>
            <Field label={t('auth.login.password')} error={refusal}>
              <Input
                autoFocus={username !== ''}
                type="password"
                autoComplete="off"
                value={password}
                onChange={(event) => setPassword(event.target.value)}
              />
            </Field>
          </>
        ) : (
          <>
            <Field label={t('staff.authorize.pin')} hint={t('staff.authorize.pin_hint')} error={refusal}>
              <Input
                ref={pinBox}
                autoFocus
                className="authorize-pin"
                type="password"
                inputMode="numeric"
                autoComplete="off"
                placeholder="••••"
                value={pin}
                onChange={(event) => typePin(digitsOnly(event.target.value, LONGEST_PIN))}
              />
            </Field>
            <NumberPad
              value={pin}
              suggested={pinRefused}
              onChange={(typed) => typePin(typed.slice(0, LONGEST_PIN))}
              onEnter={() => form.current?.requestSubmit()}
              allowDecimal={false}
              size={52}
              secret
            />
          </>
        )}
        <Button
          type="button"
          variant="quiet"
          onClick={() => {
            // What was typed in either form is kept. The refusal goes, as it belonged to the other
            // way of approving.
            setByPassword(!byPassword);
            setRefusal(null);
          }}
        >
          {t(byPassword ? 'auth.login.use_pin' : 'auth.login.use_password')}
        </Button>
      </form>
    </Modal>
  );
}
