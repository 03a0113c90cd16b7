import { History } from 'lucide-react';

import type { ApiKey, ApiKeyRequest } from '../../../main/services/apiKeys/records.ts';
import { dateTime } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Drawer, EmptyState, Loaded, Table, Tag } from '../../kit/index.ts';

export function RequestLog({ apiKey: { id, name }, onClose }: { apiKey: ApiKey; onClose: () => void }) {
  const { t } = useT();
  const query = useQuery('apiKeys.requests', { id }, { live: false });
  const title = t('trades.api_keys.requests_for', { name });
  return (
    <Drawer size="lg" title={title} onClose={onClose}>
      <Loaded query={query}>
        {({ requests }) =>
          requests.length === 0 ? (
            <EmptyState icon={History} title={t('trades.api_keys.no_requests')} />
          ) : (
            <Table aria-label={title}>
              <thead>
                <tr>
                  <th>{t('trades.api_keys.when')}</th>
                  <th>{t('trades.api_keys.request')}</th>
                  <th>{t('trades.api_keys.result')}</th>
                </tr>
              </thead>
              <tbody>
                {requests.map((request, place) => (
                  <RequestRow key={place} {...request} />
                ))}
              </tbody>
            </Table>
          )
        }
      </Loaded>
    </Drawer>
  );
}

function RequestRow({ created_at, method, path, ip, status, duration_ms }: ApiKeyRequest) {
  return (
    <tr>
      <td data-sort-value={created_at}>{dateTime(created_at)}</td>
      <td>
        <code dir="ltr" className="api-code">{`${method} ${path}`}</code>
        {ip && <p className="muted">{ip}</p>}
      </td>
      <td>
        <Tag tone={status < 300 ? 'ok' : status === 429 ? 'warn' : 'bad'}>{status}</Tag>
        <p className="muted">
          <bdi>{`${duration_ms}\u00a0ms`}</bdi>
        </p>
      </td>
    </tr>
  );
}
