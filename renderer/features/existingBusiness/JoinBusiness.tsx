/*
 * Signs in to an existing business with its code, a username and a password or PIN, then waits
 * until one of its tills has supplied the database. The shared join state decides what is drawn: a
 * spinner while it is unknown, the form, the waiting panel, or the spinner before the restart. The
 * form's request and the waiting panel's polls both write their answers into that state, which
 * moves the screen on. 'ready' starts the restart, from wherever it was set.
 */
import { Building2, Clock } from 'lucide-react';
import { type FormEvent, useEffect, useState } from 'react';
import type { JoinState } from '../../../main/services/cloudBackups/records.ts';
import { digitsOnly, latinDigits } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { errorMessage } from '../../core/refusals.ts';
import { Button, Field, FormGrid, Icon, Notice, Segmented, Spinner, TextField } from '../../kit/index.ts';
import { NO_JOIN, setJoinState, useJoinState } from './joinState.ts';
import { openSignInAfterRestart } from './restart.ts';
import './existingBusiness.css';

/**
 * Milliseconds between two polls; the first one is sent after one full interval, since the waiting
 * panel doesn't ask on opening.
 */
const POLL_MS = 4000;

type JoinBusinessProps = {
  /**
   * Only the first value counts, as it seeds a state; a later change of this prop doesn't reach
   * the field.
   */
  initialCode?: string;
  /** For a host that knows the business code already. */
  lockedCode?: boolean;
  onBack?: () => void;
};

/** Asks one of the business's open tills for a copy of its database, and waits for it. */
export function JoinBusiness({ initialCode = '', lockedCode = false, onBack }: JoinBusinessProps) {
  const { t } = useT();
  const join = useJoinState();
  // Kept here, so that they are still filled in after a refusal.
  const [code, setCode] = useState(initialCode);
  const [username, setUsername] = useState('');
  // A plain boolean as the effect's dependency: a new state object that is still 'ready' doesn't
  // start the restart a second time.
  const ready = join?.state === 'ready';
  useEffect(() => {
    if (ready) void openSignInAfterRestart();
  }, [ready]);

  if (!join) return <Spinner label={t('onboarding.join.checking')} />;
  if (ready) return <Spinner label={t('onboarding.join.opening', { business: businessOf(join) })} />;
  if (join.state === 'waiting') return <Waiting join={join} />;
  return <JoinForm {...{ join, code, setCode, username, setUsername, lockedCode, onBack }} />;
}

function businessOf(join: JoinState): string {
  return join.business_name ?? '';
}

function Waiting({ join }: { join: JoinState }) {
  const { t } = useT();
  const business = businessOf(join);
  useEffect(() => {
    // Cleared with the timer, because a poll may still be under way then. Without it, a late
    // 'waiting' answer could bring this panel back after a cancel.
    let waiting = true;
    const timer = setInterval(async () => {
      // A failed poll is ignored: the main process may be restarting.
      const answer = await call('onboarding.joinStatus').catch(() => null);
      if (!waiting || !answer) return;
      // "ready" can be lost in the restart, after which the request is gone.
      setJoinState(answer.state === 'none' ? { state: 'ready', business_name: business } : answer);
    }, POLL_MS);
    return () => {
      waiting = false;
      clearInterval(timer);
    };
  }, [business]);

  function cancel() {
    // Set before the call, so the form returns at once and a main process that doesn't answer
    // can't hold the person here. A failed cancel is ignored.
    setJoinState(NO_JOIN);
    call('onboarding.joinCancel').catch(() => {});
  }

  // Being offline comes first, since the count of open tills says little then. An unknown count
  // isn't 0 and gets the general hint.
  const hint = join.offline
    ? t('onboarding.join.offline')
    : join.tills_online === 0
      ? t('onboarding.join.no_till_open', { business })
      : t('onboarding.join.waiting_hint');
  return (
    <div className="existing-panel waiting">
      <Icon icon={Clock} size={28} />
      <h2>{t('onboarding.join.waiting_title', { business })}</h2>
      <p>{hint}</p>
      <Spinner label={t('onboarding.join.waiting', { person: join.user_name ?? '' })} />
      <Button type="button" size="lg" onClick={cancel}>
        {t('common.actions.cancel')}
      </Button>
    </div>
  );
}

type JoinFormProps = Omit<JoinBusinessProps, 'initialCode'> & {
  join: JoinState;
  code: string;
  setCode: (code: string) => void;
  username: string;
  setUsername: (username: string) => void;
};

function JoinForm({ join, code, setCode, username, setUsername, lockedCode, onBack }: JoinFormProps) {
  const { t } = useT();
  const [kind, setKind] = useState<'password' | 'pin'>('password');
  const [password, setPassword] = useState('');
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const byPin = kind === 'pin';
  // The field also accepts spaces and hyphens, so the code is reduced to its digits before it is
  // counted and sent: "123-456" becomes "123456".
  const digits = digitsOnly(code);
  // Needs exactly six digits, a username that isn't blank, and at least 4 characters for a PIN or
  // 1 for a password. A PIN is cut to 8 digits as it is typed.
  const valid = digits.length === 6 && username.trim() !== '' && password.length >= (byPin ? 4 : 1);

  async function ask(event: FormEvent) {
    event.preventDefault();
    if (!valid || busy) return;
    // An email address is turned down before anything is sent, and `busy` is still false at this
    // point, so the form stays usable.
    if (username.includes('@')) return setError(t('onboarding.join.not_email'));
    setBusy(true);
    setError('');
    try {
      // The answer isn't examined here: 'waiting' replaces this form with the waiting panel, while
      // 'refused' and 'expired' show their notice above the fields.
      setJoinState(
        await call('license.joinBusiness', { org_code: digits, username: username.trim(), password }),
      );
    } catch (failure) {
      setError(errorMessage(failure));
    }
    // Reached after success and failure alike, so a refused request can be sent again.
    setBusy(false);
  }

  return (
    <form className="existing-panel" onSubmit={ask}>
      <p>{t('onboarding.join.lead')}</p>
      {join.state === 'refused' && <Notice tone="bad">{join.message || t('onboarding.join.refused')}</Notice>}
      {join.state === 'expired' && (
        <Notice tone="bad">{t('onboarding.join.expired', { business: businessOf(join) })}</Notice>
      )}
      <FormGrid>
        <TextField
          className="spaced-digits"
          label={t('onboarding.join.code')}
          hint={t('onboarding.join.code_hint')}
          dir="ltr"
          inputMode="numeric"
          autoComplete="off"
          placeholder="123456"
          maxLength={9}
          readOnly={lockedCode}
          autoFocus={!lockedCode}
          value={code}
          onChange={(text) => setCode(latinDigits(text).replace(/[^\d -]/g, ''))}
        />
        <TextField
          label={t('onboarding.join.username')}
          hint={t('onboarding.join.username_hint')}
          autoComplete="off"
          autoCapitalize="off"
          autoCorrect="off"
          spellCheck={false}
          autoFocus={lockedCode}
          value={username}
          onChange={setUsername}
        />
        <Field label={t('onboarding.join.sign_in_with')}>
          <Segmented
            options={(['password', 'pin'] as const).map((value) => ({
              value,
              label: t(`onboarding.join.kind_${value}`),
            }))}
            value={kind}
            onChange={(next) => {
              // The secret is emptied with the change of kind, so that letters of a password never
              // end up in the PIN field, which filters only what is typed into it.
              setKind(next);
              setPassword('');
            }}
          />
        </Field>
        <TextField
          key={kind}
          type="password"
          autoComplete="off"
          label={t(`onboarding.join.${kind}`)}
          {...(byPin && {
            className: 'spaced-digits',
            inputMode: 'numeric',
            hint: t('onboarding.join.pin_hint'),
          })}
          value={password}
          onChange={(text) => setPassword(byPin ? digitsOnly(text, 8) : text)}
        />
      </FormGrid>
      {error && <Notice tone="bad">{error}</Notice>}
      <p className="existing-note">
        <Icon icon={Building2} />
        {t('onboarding.join.who')}
      </p>
      <footer>
        {onBack && (
          <Button type="button" size="lg" disabled={busy} onClick={onBack}>
            {t('common.actions.back')}
          </Button>
        )}
        <Button type="submit" variant="primary" size="lg" loading={busy} disabled={!valid}>
          {t('onboarding.join.submit')}
        </Button>
      </footer>
    </form>
  );
}
