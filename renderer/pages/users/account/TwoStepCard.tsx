/*
 * Takes the signed-in person through turning two-step sign-in on or off. The queried status picks
 * between the form for turning it off, a note that a password is needed first, and the set-up
 * path. Local state divides that path in two: first the password, then the QR code and key with a
 * code to confirm. Confirming and turning off both end in CodeForm, whose code goes through turn,
 * which drops the local set-up and reads the status again so that the card moves on.
 */
import { type FormEvent, type ReactNode, useState } from 'react';
import type { UserAnswers } from '../../../../main/services/users/records.ts';
import { digitsOnly } from '../../../../shared/typedNumbers.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import {
  Badge,
  Button,
  Field,
  Loaded,
  Row,
  Stack,
  TableSkeleton,
  TextField,
  useAttempt,
} from '../../../kit/index.ts';

/**
 * Serves both as the limit handed to digitsOnly and as the length the submit button waits for. If
 * the two differed, the button might never become usable.
 */
const CODE_LENGTH = 6;

export function TwoStepCard() {
  const { t } = useT();
  const status = useQuery('twoStep.status');
  const { busy, error, attempt } = useAttempt();
  const [password, setPassword] = useState('');
  // The answer of twoStep.begin, kept only in this component. After cancelling or leaving the
  // page, the password step has to be done again.
  const [setUp, setSetUp] = useState<UserAnswers['twoStep.begin'] | null>(null);

  // If the call fails, the lines after it do not run: the QR code stays on screen and CodeForm's
  // attempt receives the error. Waiting for the status keeps that attempt running until the card
  // knows its new state.
  async function turn(channel: 'twoStep.confirm' | 'twoStep.turnOff', code: string) {
    await call(channel, { code });
    setSetUp(null);
    await status.revalidate();
  }

  async function begin(event: FormEvent) {
    event.preventDefault();
    const begun = await attempt(async () => setSetUp(await call('twoStep.begin', { password })));
    // After a failure the password stays in its field, with the error beside it.
    if (begun) setPassword('');
  }

  // The stored status is looked at before the local set-up, so once two-step is on, the form for
  // turning it off shows whatever else is held here.
  function body({ enabled, has_password }: UserAnswers['twoStep.status']) {
    if (enabled) {
      return (
        <>
          <p>{t('staff.account.two_step.on_explained')}</p>
          <CodeForm action="off" send={(code) => turn('twoStep.turnOff', code)} />
        </>
      );
    }
    // Setting up starts by sending the password, so an account without one cannot go further.
    if (!has_password) return <p>{t('errors.two_step.password_first')}</p>;
    if (!setUp) {
      return (
        <>
          <p>{t('staff.account.two_step.recommended')}</p>
          <form className="settings-adder" onSubmit={begin}>
            <TextField
              type="password"
              autoComplete="current-password"
              label={t('staff.account.bio.your_password')}
              value={password}
              error={error}
              onChange={setPassword}
            />
            <Button type="submit" loading={busy} disabled={password === ''}>
              {t('staff.account.two_step.set_up')}
            </Button>
          </form>
        </>
      );
    }
    // The key is shown in groups of four for typing by hand: ABCDEFGHIJ becomes ABCD EFGH IJ. It
    // is marked left-to-right so that the groups keep their order on a right-to-left page.
    // Cancelling only drops the local set-up and makes no call.
    return (
      <>
        <ol className="two-step-steps">
          <li>{t('staff.account.two_step.step1')}</li>
          <li>{t('staff.account.two_step.step2')}</li>
          <li>{t('staff.account.two_step.step3')}</li>
        </ol>
        <Row gap="l">
          <img
            className="two-step-qr"
            src={setUp.qr}
            width={200}
            height={200}
            alt={t('staff.account.two_step.qr_alt')}
          />
          <Stack className="two-step-key">
            <Field group label={t('staff.account.two_step.key')}>
              <code dir="ltr">{setUp.secret.match(/.{1,4}/g)?.join(' ')}</code>
            </Field>
            <CodeForm action="on" send={(code) => turn('twoStep.confirm', code)}>
              <Button type="button" onClick={() => setSetUp(null)}>
                {t('common.actions.cancel')}
              </Button>
            </CodeForm>
          </Stack>
        </Row>
      </>
    );
  }

  return (
    <SettingsCard
      title={t('staff.account.two_step.title')}
      description={t('staff.account.two_step.sub')}
      action={status.data?.enabled && <Badge tone="ok">{t('staff.account.two_step.on')}</Badge>}
    >
      <Loaded query={status} waiting={<TableSkeleton rows={2} cols={2} />}>
        {body}
      </Loaded>
    </SettingsCard>
  );
}

/**
 * The send function must reject when the code is refused, because that is how the form learns of a
 * failure. Children are placed beside the submit button.
 */
type CodeFormProps = { action: 'on' | 'off'; send: (code: string) => Promise<void>; children?: ReactNode };

function CodeForm({ action, send, children }: CodeFormProps) {
  const { t } = useT();
  // Separate from the card's own attempt, so an error about the code appears at the code field and
  // not at the password.
  const { busy, error, attempt } = useAttempt();
  const [code, setCode] = useState('');
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        void attempt(() => send(code), { done: t(`staff.account.two_step.turned_${action}`) });
      }}
    >
      <Stack>
        <TextField
          className="two-step-code"
          label={t('staff.account.code_from_app')}
          inputMode="numeric"
          autoComplete="one-time-code"
          autoFocus={action === 'on'}
          value={code}
          error={error}
          onChange={(text) => setCode(digitsOnly(text, CODE_LENGTH))}
        />
        <Row>
          <Button
            type="submit"
            variant={action === 'on' ? 'primary' : 'danger'}
            loading={busy}
            disabled={code.length < CODE_LENGTH}
          >
            {t(`staff.account.two_step.turn_${action}`)}
          </Button>
          {children}
        </Row>
      </Stack>
    </form>
  );
}
