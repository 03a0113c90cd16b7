import { useState } from 'react';

import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { errorMessage } from '../../core/refusals.ts';
import { BrandMark, Button, Card, Field, Input, Notice, SecretInput } from '../../kit/index.ts';

/** Name and password. */
export default function SignInPage() {
  const { t } = useT();
  const [username, setUsername] = useState('');
  const [password, setPassword] = useState('');
  const [refusal, setRefusal] = useState<string>();
  const [busy, setBusy] = useState(false);

  async function signIn() {
    setBusy(true);
    setRefusal(undefined);
    try {
      const business = await call('auth.loginPassword', { username, password });
      useApp.getState().applyBootstrap(business);
    } catch (failure) {
      setRefusal(errorMessage(failure));
      setBusy(false);
    }
  }

  return (
    <main className="gate">
      <Card>
        <form
          className="gate-form"
          onSubmit={(event) => {
            event.preventDefault();
            void signIn();
          }}
        >
          <BrandMark placement="login" size={56} />
          {refusal && <Notice tone="bad">{refusal}</Notice>}
          <Field label={t('auth.login.username')}>
            <Input autoFocus value={username} onChange={(event) => setUsername(event.target.value)} />
          </Field>
          <Field label={t('auth.login.password')}>
            <SecretInput value={password} onChange={(event) => setPassword(event.target.value)} />
          </Field>
          <Button type="submit" variant="primary" size="lg" block loading={busy}>
            {t('auth.login.sign_in')}
          </Button>
        </form>
      </Card>
    </main>
  );
}
