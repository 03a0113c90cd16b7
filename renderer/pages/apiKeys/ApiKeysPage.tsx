/*
 * Shows the API keys of the business and lets a user make, rotate or revoke them. The page loads
 * the list once for all cards, and each card gets its key together with the scopes on offer, which
 * supply readable labels. Making or rotating a key yields an issued key with its secret, and this
 * travels up through one callback that opens the secret dialog and reloads the list. Revoking uses
 * the same callback without a key, so it only reloads. The secret is kept in the page's state and
 * is dropped when its dialog closes.
 */
import { KeyRound, Plus } from 'lucide-react';
import { useState } from 'react';

import type { ApiKey, ApiKeyList, IssuedApiKey } from '../../../main/services/apiKeys/records.ts';
import { call } from '../../core/calls.ts';
import { dateTime, dotted, isolated } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Page } from '../../features/page/index.ts';
import {
  Actions,
  Badge,
  Button,
  Card,
  CopyButton,
  EmptyState,
  Input,
  Loaded,
  Modal,
  Notice,
  Row,
  Stack,
  Tag,
  useAttempt,
} from '../../kit/index.ts';
import { NewKey } from './NewKey.tsx';
import { RequestLog } from './RequestLog.tsx';
import './apiKeys.css';

/** How every key of the cloud service begins. */
const KEY_LEAD_IN = 'zvl_';

/** The keys with which other systems read the business's records from the cloud. */
export default function ApiKeysPage() {
  const { t } = useT();
  // The list is asked for with live turned off, so this page reloads it itself: `changed` calls
  // `revalidate` after a key is made, rotated or revoked.
  const query = useQuery('apiKeys.list', undefined, { live: false });
  const [adding, setAdding] = useState(false);
  // Holds the secret between the answer of the service and the closing of the dialog. Setting it
  // back to null unmounts the dialog, and nothing else on this page keeps a copy.
  const [issued, setIssued] = useState<IssuedApiKey | null>(null);

  // Called with a key after making or rotating, and without one after revoking. The key is stored
  // before the reload starts, so the secret dialog doesn't wait for the new list.
  function changed(newKey?: IssuedApiKey) {
    if (newKey) setIssued(newKey);
    void query.revalidate();
  }

  return (
    <Page
      title={t('trades.api_keys.title')}
      description={t('trades.api_keys.description')}
      actions={
        <Actions
          items={[
            query.data !== null && {
              label: t('trades.api_keys.new'),
              icon: Plus,
              primary: true,
              // The button is offered only once the list has loaded, because the dialog needs the
              // scopes that come with it.
              onClick: () => setAdding(true),
            },
          ]}
        />
      }
    >
      <Loaded query={query} errorTitle={t('trades.api_keys.unavailable')}>
        {({ base_url, keys, scopes }) => (
          <Stack className="api-keys">
            <Card className="api-key">
              <h2>{t('trades.api_keys.base_url')}</h2>
              <code dir="ltr">{base_url}</code>
              <p className="muted">{t('trades.api_keys.docs')}</p>
            </Card>
            {keys.length === 0 && (
              <EmptyState
                icon={KeyRound}
                title={t('trades.api_keys.empty_title')}
                message={t('trades.api_keys.empty_message')}
              />
            )}
            {keys.map((key) => (
              <KeyCard key={key.id} apiKey={key} offered={scopes} onChanged={changed} />
            ))}
          </Stack>
        )}
      </Loaded>
      {adding && query.data && (
        <NewKey offered={query.data.scopes} onSaved={changed} onClose={() => setAdding(false)} />
      )}
      {issued && <SecretDialog issued={issued} onClose={() => setIssued(null)} />}
    </Page>
  );
}

type KeyCardProps = {
  apiKey: ApiKey;
  offered: ApiKeyList['scopes'];
  onChanged: (newKey?: IssuedApiKey) => void;
};

/**
 * One key with its history and its buttons. Rotate and revoke are offered only while the status is
 * exactly 'active'; the request log can be opened whatever the status is.
 */
function KeyCard({ apiKey, offered, onChanged }: KeyCardProps) {
  const { t, tk } = useT();
  const { attempt, busy } = useAttempt();
  const [showingLog, setShowingLog] = useState(false);
  const { id, name, prefix, scopes, status, created_at, created_by, last_used_at, rate_limit, expires_at } =
    apiKey;
  // The pieces of the grey line under the key. The first two are present in every case, with a
  // dash for an unknown date or maker. A limit or an expiry that is null or zero leaves a falsy
  // entry in place of a text.
  const history = [
    t('trades.api_keys.made', {
      at: created_at ? dateTime(created_at) : '—',
      by: created_by ? isolated(created_by) : '—',
    }),
    last_used_at
      ? t('trades.api_keys.last_used', { at: dateTime(last_used_at) })
      : t('trades.api_keys.never_used'),
    rate_limit && t('trades.api_keys.per_minute', { count: rate_limit }),
    expires_at && t('trades.api_keys.expires', { at: dateTime(expires_at) }),
  ];

  // Builds a click handler and runs nothing by itself: the request is made inside `attempt`, which
  // is given the question to ask. The action name picks the texts, so 'rotate' reads
  // `trades.api_keys.rotate_title`, `rotate_message` and `rotate`. A new action needs all three
  // keys.
  const confirmed = (action: 'rotate' | 'revoke', work: () => Promise<unknown>) => () =>
    attempt(work, {
      ask: {
        title: t(`trades.api_keys.${action}_title`, { name }),
        message: t(`trades.api_keys.${action}_message`),
        confirmLabel: t(`trades.api_keys.${action}`),
      },
      failed: t('common.toast.did_not_work'),
    });
  // The answer is handed on as it is, because a rotated key has a new secret that must be shown
  // now.
  const rotate = confirmed('rotate', () => call('apiKeys.rotate', { id }).then(onChanged));
  // The answer is dropped on purpose. `changed` takes whatever truthy value it gets for an issued
  // key, and would open the secret dialog for it.
  const revoke = confirmed('revoke', () => call('apiKeys.revoke', { id }).then(() => onChanged()));

  return (
    <Card className="api-key">
      <Row>
        <h2>{name}</h2>
        <code dir="ltr">{`${KEY_LEAD_IN}${prefix}_…`}</code>
        <Badge tone={status === 'active' ? 'ok' : 'neutral'}>
          {tk(`trades.api_keys.status.${status}`, undefined, status)}
        </Badge>
      </Row>
      <Row gap="xs">
        {scopes.map((code) => (
          <Tag key={code}>{offered.find(({ scope }) => scope === code)?.label ?? code}</Tag>
        ))}
      </Row>
      <p className="muted">{dotted(...history)}</p>
      <Row>
        <Button type="button" size="sm" onClick={() => setShowingLog(true)}>
          {t('trades.api_keys.requests')}
        </Button>
        {status === 'active' && (
          <>
            <Button type="button" size="sm" disabled={busy} onClick={rotate}>
              {t('trades.api_keys.rotate')}
            </Button>
            <Button type="button" size="sm" variant="danger" disabled={busy} onClick={revoke}>
              {t('trades.api_keys.revoke')}
            </Button>
          </>
        )}
      </Row>
      {showingLog && <RequestLog apiKey={apiKey} onClose={() => setShowingLog(false)} />}
    </Card>
  );
}

/** The only time that a key's secret is shown. */
function SecretDialog({ issued: { key, secret }, onClose }: { issued: IssuedApiKey; onClose: () => void }) {
  // The secret comes in through the props and is not fetched here, so the dialog can't be opened
  // again for a key once the page has let go of it. Focusing the field selects the whole secret,
  // ready for copying by hand.
  const { t } = useT();
  const title = t('trades.api_keys.shown_title', { name: key.name });
  return (
    <Modal
      title={title}
      onClose={onClose}
      footer={
        <>
          <CopyButton
            size="base"
            text={secret}
            label={t('trades.api_keys.copy')}
            done={t('trades.api_keys.copied')}
          />
          <Button type="button" variant="primary" onClick={onClose}>
            {t('trades.api_keys.shown_done')}
          </Button>
        </>
      }
    >
      <Stack>
        <Notice tone="warn">{t('trades.api_keys.shown_once')}</Notice>
        <Input
          readOnly
          autoFocus
          dir="ltr"
          className="api-code"
          aria-label={title}
          value={secret}
          onFocus={(event) => event.target.select()}
        />
      </Stack>
    </Modal>
  );
}
