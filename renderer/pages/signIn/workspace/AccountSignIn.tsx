/*
 * Opens a business in the browser with the owner's email and password, and with a second code if
 * the host wants one. The form starts without the code field; a refusal that asks for the code
 * makes it appear, and the next submit sends all three. Other refusals are kept whole, because
 * both their message and their code decide what is shown. Staff can go over to the business code
 * instead.
 */
import { type FormEvent, useState } from 'react';

import { BUILD } from '../../../../shared/build.ts';
import { chooseLanguage, useT } from '../../../core/language.ts';
import { errorCode, errorMessage } from '../../../core/refusals.ts';
import { signInToWorkspace } from '../../../core/workspace.ts';
import { Button, Card, Notice, TextField } from '../../../kit/index.ts';
import { CardLink } from '../CardLink.tsx';
import { PadHeading } from '../Pad.tsx';

/**
 * Each value is the end of a text key, `auth.workspace.handoff_expired` for one, so a further
 * value needs its own text.
 */
export type HandoffNotice = 'expired' | 'failed';

/** The owner opens the business with their Zorvaline account. */
export function AccountSignIn({
  handoff,
  onUseCode,
}: {
  /**
   * Shown only while there is no failure from this form, so two notices never stand together.
   */
  handoff: HandoffNotice | null;
  onUseCode: () => void;
}) {
  const { t } = useT();
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');
  /** Undefined until the web host asks for one. */
  const [code, setCode] = useState<string>();
  // Holds the refusal itself and not its message, since wrong credentials add a hint about the
  // username.
  const [failure, setFailure] = useState<unknown>(null);
  const [busy, setBusy] = useState(false);
  // A light check before sending: the email needs an @, and a code, once asked for, at least six
  // characters without its outer spaces. "12345" keeps the button disabled, " 123456 " does not.
  const ready = email.includes('@') && password !== '' && (code === undefined || code.trim().length >= 6);

  async function submit(event: FormEvent) {
    event.preventDefault();
    // Checked here as well as on the button, so a submit during a running call does nothing.
    if (!ready || busy) return;
    setBusy(true);
    setFailure(null);
    try {
      // Email and code lose their outer spaces, but the password goes exactly as typed, since a
      // space may be part of it.
      await signInToWorkspace({ email: email.trim(), password, ...(code && { code: code.trim() }) });
      chooseLanguage();
    } catch (refusal) {
      const why = errorCode(refusal);
      // Both cases leave the field open and empty, and an empty code fails `ready`, so nothing can
      // be sent until a new one is typed.
      if (why === 'workspace_mfa_required' || why === 'workspace_mfa_invalid') setCode('');
      // Being asked for a code is the next step and not an error, so no notice appears; a wrong
      // code does get one.
      if (why !== 'workspace_mfa_required') setFailure(refusal);
    }
    // Reached after success and refusal alike, because the catch does not rethrow.
    setBusy(false);
  }

  return (
    <div className="pad">
      <PadHeading title={t('auth.workspace.title')} productMark>
        <p>{t('auth.workspace.lead')}</p>
      </PadHeading>
      <Card className="credentials">
        <form noValidate onSubmit={submit}>
          {handoff && failure === null && (
            <Notice tone="warn">{t(`auth.workspace.handoff_${handoff}`)}</Notice>
          )}
          <TextField
            type="email"
            dir="ltr"
            autoFocus
            autoComplete="username"
            placeholder="owner@example.com"
            label={t('auth.workspace.email')}
            value={email}
            onChange={setEmail}
          />
          <TextField
            type="password"
            autoComplete="current-password"
            label={t('auth.workspace.password')}
            value={password}
            onChange={setPassword}
          />
          {code !== undefined && (
            <TextField
              dir="ltr"
              autoFocus
              autoComplete="one-time-code"
              label={t('auth.workspace.code')}
              hint={t('auth.workspace.code_hint')}
              value={code}
              onChange={setCode}
            />
          )}
          {failure !== null && <Notice tone="bad">{errorMessage(failure)}</Notice>}
          {errorCode(failure) === 'workspace_invalid_credentials' && (
            <p className="credentials-note">{t('auth.workspace.username_hint')}</p>
          )}
          <Button type="submit" variant="primary" size="lg" block loading={busy} disabled={!ready}>
            {t(busy ? 'auth.workspace.opening' : 'auth.workspace.submit')}
          </Button>
        </form>
      </Card>
      <div className="card-links">
        <CardLink onClick={onUseCode}>{t('auth.org.use_code')}</CardLink>
        <CardLink accent outside href={BUILD.passwordResetPage}>
          {t('auth.workspace.forgot')}
        </CardLink>
      </div>
    </div>
  );
}
