/*
 * Collects a username with a PIN or a password, and on some screens a business code, and hands
 * them to `submit` as one `Credentials` value. Each render derives that value from the fields; it
 * is null while something is missing, which keeps the button disabled. Sending goes through
 * `signIn`, and a rejection through `refuse`, which decides what to clear, which field to open and
 * what to say. The parent owns the business code and its notice, while the card owns the other
 * fields.
 */
import { CircleUser, LockKeyhole } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import type { BootstrapPerson } from '../../../main/services/app/records.ts';
import { digitsOnly } from '../../../shared/typedNumbers.ts';
import { useT } from '../../core/language.ts';
import { readPreference } from '../../core/preferences.ts';
import { errorCode, errorMessage } from '../../core/refusals.ts';
import { trySecret } from '../../core/trySecret.ts';
import { Button, Card, Field, Input, Notice, SecretInput } from '../../kit/index.ts';
import { CardLink } from './CardLink.tsx';
import { ForgottenHelp } from './ForgottenHelp.tsx';
import { PinPad, SHORTEST_PIN } from './PinPad.tsx';
import { UsernameBox } from './UsernameBox.tsx';

/**
 * `method` tells the two shapes apart, so a PIN never travels with a password. `code` is left out
 * until a second step has been asked for.
 */
export type Credentials = { businessCode?: string } & (
  | { method: 'pin'; username: string; pin: string }
  | { method: 'password'; username: string; password: string; code?: string }
);

export type CredentialsCardProps = {
  /** Signs in, or rejects with the refusal. */
  submit: (credentials: Credentials) => Promise<void>;
  /** Whether anybody could sign in with a PIN. */
  pinAvailable: boolean;
  /** Offered while a name is typed. */
  people?: readonly BootstrapPerson[];
  /** Adds a field for the business code. `onComplete` gets six digits that came before the rest was filled in. */
  businessCode?: { value: string; onChange: (code: string) => void; onComplete: (code: string) => void };
  /** Shown where a refusal would be. */
  notice?: string;
  /** Further links under the card. */
  footer?: ReactNode;
};

/** A username, and a PIN or a password with the code that goes with it. */
export function CredentialsCard(props: CredentialsCardProps) {
  const { submit, pinAvailable, people = [], businessCode, notice, footer } = props;
  const { t } = useT();
  const [chosen, setChosen] = useState<'pin' | 'password'>('pin');
  // Starts with the name kept in the preferences, read once, at the first render.
  const [username, setUsername] = useState(() => readPreference('zorvaline.last_username') ?? '');
  const [pin, setPin] = useState('');
  const [password, setPassword] = useState('');
  /** Asked for once the password was right. */
  const [code, setCode] = useState<string>();
  const [refusal, setRefusal] = useState<string>();
  const [busy, setBusy] = useState(false);
  const [forgotten, setForgotten] = useState(false);
  // Stands beside `busy` because state changes only with the next render: two submits before that
  // would both see `busy` as false, whereas the ref blocks the second at once.
  const running = useRef(false);
  // Keeps the answer from the first render, so typing a name does not change which field asks for
  // the focus when it mounts.
  const startsEmpty = useRef(username === '').current;

  // Without PINs the password is used whatever was chosen. The choice itself is kept and counts
  // again if `pinAvailable` turns true.
  const method = pinAvailable ? chosen : 'password';
  const credentials = toCredentials();
  const ready = credentials !== null && (!businessCode || businessCode.value.length === 6);
  // The card's own refusal goes before the parent's notice.
  const alert = refusal ?? notice;

  function toCredentials(): Credentials | null {
    const name = username.trim();
    if (!name) return null;
    // Three digits give null and four give credentials, so the button wakes up at the shortest PIN
    // allowed.
    if (method === 'pin') return pin.length >= SHORTEST_PIN ? { method, username: name, pin } : null;
    // An undefined `code` means nobody asked for one, and the password is enough. An empty one
    // means it was asked for and not yet typed, so the card is not ready until it has six digits.
    if (!password || (code !== undefined && code.length !== 6)) return null;
    return { method, username: name, password, ...(code && { code }) };
  }

  // Acts by itself when the sixth digit arrives. Going from 12345 to 123456 signs in if the rest
  // is filled in, and otherwise lets the parent open the business so that the person can go on.
  function typeBusinessCode(text: string) {
    const digits = digitsOnly(text, 6);
    // Input that leaves the digits as they were stops here, so a stray letter after a full code
    // does not send it a second time.
    if (!businessCode || digits === businessCode.value) return;
    businessCode.onChange(digits);
    if (digits.length < 6) return;
    // The digits are handed over because `businessCode.value` still holds the five from this
    // render.
    if (credentials) void signIn(digits);
    else businessCode.onComplete(digits);
  }

  async function signIn(business = businessCode?.value) {
    // The keypad's Enter comes here without passing the button, so being ready is checked again.
    if (!credentials || running.current || (business !== undefined && business.length !== 6)) return;
    running.current = true;
    setBusy(true);
    setRefusal(undefined);
    try {
      await trySecret(() => submit({ ...credentials, businessCode: business }), setRefusal);
    } catch (failure) {
      refuse(failure);
    }
    running.current = false;
    setBusy(false);
  }

  function refuse(failure: unknown) {
    const why = errorCode(failure);
    // Not shown as an error: the password was accepted, and the empty string makes the code field
    // appear and take the focus.
    if (why === 'code_required') return setCode('');
    setRefusal(errorMessage(failure));
    // A refused PIN is emptied so that the next one starts from nothing; `PinPad` marks its dots
    // as refused only while they are empty. A refused password stays in its field.
    if (method === 'pin') setPin('');
    // Sets the method directly, because `switchTo` would wipe the refusal that explains the move.
    if (why === 'two_step_required') setChosen('password');
    // Keeps the field open but empty, so the wrong code cannot be sent again by mistake.
    if (why === 'invalid_code') setCode('');
  }

  function switchTo(next: 'pin' | 'password') {
    setChosen(next);
    setRefusal(undefined);
    // The code belongs to a password attempt, so after a switch it has to be asked for anew.
    setCode(undefined);
  }

  return (
    <>
      <Card className="credentials" data-method={method}>
        <form
          onSubmit={(event) => {
            event.preventDefault();
            void signIn();
          }}
        >
          <div className="credentials-who">
            {businessCode && (
              <Input
                autoFocus
                className="num"
                dir="ltr"
                inputMode="numeric"
                autoComplete="off"
                aria-label={t('auth.org.code')}
                placeholder={t('auth.org.code_placeholder')}
                value={businessCode.value}
                onFocus={(event) => event.target.select()}
                onChange={(event) => typeBusinessCode(event.target.value)}
              />
            )}
            <UsernameBox
              value={username}
              onChange={setUsername}
              people={people}
              autoFocus={startsEmpty && !businessCode}
            />
          </div>
          {method === 'pin' ? (
            <PinPad pin={pin} onChange={setPin} onEnter={() => signIn()} refusal={alert} />
          ) : (
            <div className="credentials-secret">
              <Field label={t('auth.login.password')}>
                <SecretInput
                  autoFocus={!startsEmpty || pinAvailable}
                  autoComplete="current-password"
                  value={password}
                  onChange={(event) => {
                    setPassword(event.target.value);
                    // An edited password has not been accepted yet: the code field goes away until
                    // a new attempt asks for it.
                    setCode(undefined);
                  }}
                />
              </Field>
              {code !== undefined && (
                <Field label={t('auth.login.code')} hint={t('auth.login.code_hint')}>
                  <Input
                    autoFocus
                    className="credentials-code num"
                    inputMode="numeric"
                    autoComplete="one-time-code"
                    value={code}
                    onChange={(event) => setCode(digitsOnly(event.target.value, 6))}
                  />
                </Field>
              )}
            </div>
          )}
          <div className="credentials-foot">
            {alert && method === 'password' && <Notice tone="bad">{alert}</Notice>}
            <Button type="submit" variant="primary" size="lg" block loading={busy} disabled={!ready}>
              {t('auth.login.sign_in')}
            </Button>
            {!pinAvailable && <p className="credentials-note">{t('auth.login.no_pin_yet')}</p>}
          </div>
        </form>
      </Card>
      <div className="card-links">
        {pinAvailable && method === 'pin' && (
          <CardLink icon={LockKeyhole} onClick={() => switchTo('password')}>
            {t('auth.login.use_password')}
          </CardLink>
        )}
        {pinAvailable && method === 'password' && (
          <CardLink icon={CircleUser} onClick={() => switchTo('pin')}>
            {t('auth.login.use_pin')}
          </CardLink>
        )}
        <CardLink accent expanded={forgotten} onClick={() => setForgotten(!forgotten)}>
          {t('auth.login.forgot')}
        </CardLink>
        {footer}
      </div>
      {forgotten && <ForgottenHelp />}
    </>
  );
}
