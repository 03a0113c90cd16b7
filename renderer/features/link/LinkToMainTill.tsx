/*
 * Offers the main tills that a network search finds, takes an address, a port and a code, and asks
 * the main process to link. What was typed or picked is kept apart from what the search suggests,
 * and the two are merged on each render. Submitting first tries without `force`; a refusal over
 * unsynced data becomes a question, and a yes repeats the call with `force`. Success hands the new
 * overview to `onLinked`, while other refusals appear under the code field.
 */
import { Link2, Search } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import type { LanOverview } from '../../../main/services/link/records.ts';
import { DEFAULT_PORT, isUsablePort } from '../../../shared/link/ports.ts';
import { digitsOnly } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { errorCode, errorMessage } from '../../core/refusals.ts';
import { Button, ChoiceTile, ChoiceTiles, Field, Input, Notice, Row, useConfirm } from '../../kit/index.ts';
import './link.css';

/**
 * Both the limit on what can be typed and the length at which the form counts as complete, so the
 * two cannot drift apart.
 */
const CODE_LENGTH = 6;

/** Finds the main tills on the network, and links this till to one by the code on its screen. */
export function LinkToMainTill({ onLinked }: { onLinked(overview: LanOverview): void }) {
  const { t } = useT();
  const confirm = useConfirm();
  const search = useQuery('lan.discover', undefined, { live: false, keepPrevious: true });
  // `undefined` means untouched, which is not the same as emptied. Clearing the field stores an
  // empty text, which `??` keeps, so the address of the found till does not jump back in while
  // somebody is typing another.
  const [typedAddress, setAddress] = useState<string>();
  const [typedPort, setPort] = useState<string>();
  const [code, setCode] = useState('');
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');

  const found = search.data ?? [];
  // A single till fills in the fields by itself. With two found, `only` is undefined: the address
  // stays empty and the port shows `DEFAULT_PORT` until a tile is picked or something is typed.
  const only = found.length === 1 ? found[0] : undefined;
  const address = typedAddress ?? only?.address ?? '';
  const port = typedPort ?? String(only?.port ?? DEFAULT_PORT);
  const isComplete = address.trim() !== '' && code.length === CODE_LENGTH && isUsablePort(Number(port));

  // Calls itself at most once: with `force` set, a failure is shown and no second question is
  // asked. Saying no to the question leaves the form as it was, without an error.
  async function link(force: boolean): Promise<void> {
    try {
      onLinked(await call('lan.link', { address: address.trim(), port: Number(port), code, force }));
    } catch (failure) {
      const message = errorMessage(failure);
      if (force || errorCode(failure) !== 'lan_unsynced') return setError(message);
      const title = t('settings.lan.unsynced_title');
      if (await confirm({ title, message, confirmLabel: t('settings.lan.link_anyway') })) await link(true);
    }
  }

  async function onSubmit(event: FormEvent) {
    event.preventDefault();
    // `busy` also covers the time that the question is open, since `link` waits for its answer. A
    // second submit in that time is dropped.
    if (busy || !isComplete) return;
    setBusy(true);
    setError('');
    await link(false);
    setBusy(false);
  }

  return (
    <form className="lan-link" noValidate onSubmit={onSubmit}>
      <div className="lan-found">
        <header>
          <h3>{t('settings.lan.found_title')}</h3>
          <Button type="button" size="sm" icon={Search} loading={search.loading} onClick={search.refresh}>
            {t('settings.lan.look_again')}
          </Button>
        </header>
        {search.error && <Notice tone="bad">{search.error}</Notice>}
        {found.length === 0 ? (
          <p role="status">{t(search.loading ? 'settings.lan.looking' : 'settings.lan.none_found')}</p>
        ) : (
          <ChoiceTiles least={260}>
            {found.map((hub) => (
              <ChoiceTile
                key={hub.hub_id}
                label={hub.name}
                pressed={hub.address === address.trim() && String(hub.port) === port}
                onClick={() => {
                  // Address and port are set together, so that a port typed for another till is
                  // not combined with this one's address. The tile looks pressed only while both
                  // still match the fields.
                  setAddress(hub.address);
                  setPort(String(hub.port));
                }}
              >
                <small>
                  <bdi dir="ltr">{`${hub.address}:${hub.port}`}</bdi>
                  {' · '}
                  {t('settings.lan.version', { version: hub.version })}
                </small>
              </ChoiceTile>
            ))}
          </ChoiceTiles>
        )}
      </div>
      <div className="lan-with-port">
        <Field label={t('settings.lan.address')} hint={t('settings.lan.address_hint')}>
          <Input
            dir="ltr"
            placeholder="192.168.1.20"
            value={address}
            onChange={({ target }) => setAddress(target.value)}
          />
        </Field>
        <Field label={t('settings.lan.port')}>
          <Input
            dir="ltr"
            inputMode="numeric"
            maxLength={5}
            value={port}
            onChange={({ target }) => setPort(digitsOnly(target.value))}
          />
        </Field>
      </div>
      <Field label={t('settings.lan.code')} hint={t('settings.lan.code_hint')} error={error}>
        <Input
          className="lan-code-input"
          dir="ltr"
          inputMode="numeric"
          autoComplete="one-time-code"
          placeholder="000000"
          value={code}
          onChange={({ target }) => setCode(digitsOnly(target.value, CODE_LENGTH))}
        />
      </Field>
      <Row>
        <Button type="submit" variant="primary" icon={Link2} loading={busy} disabled={!isComplete}>
          {t('settings.lan.link')}
        </Button>
      </Row>
    </form>
  );
}
