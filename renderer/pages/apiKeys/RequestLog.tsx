/*
 * Lists the requests made with one API key in a drawer. The query runs when the drawer is mounted,
 * for the id of that key, and the list takes its rows and its state from the same query.
 */
import { History } from 'lucide-react';

import type { ApiKey, ApiKeyRequest } from '../../../main/services/apiKeys/records.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Drawer, List, Tag } from '../../kit/index.ts';

export function RequestLog({ apiKey: { id, name }, onClose }: { apiKey: ApiKey; onClose: () => void }) {
  const { t } = useT();
  const query = useQuery('apiKeys.requests', { id }, { live: false });
  const title = t('trades.api_keys.requests_for', { name });
  return (
    <Drawer size="lg" title={title} onClose={onClose}>
      <List<ApiKeyRequest>
        label={title}
        query={query}
        rows={query.data?.requests}
        empty={{ icon: History, title: t('trades.api_keys.no_requests') }}
        columns={[
          { title: t('trades.api_keys.when'), field: 'created_at', as: 'dateTime' },
          {
            title: t('trades.api_keys.request'),
            field: 'path',
            main: true,
            cell: ({ method, path }) => <code dir="ltr" className="api-code">{`${method} ${path}`}</code>,
            sub: ({ ip }) => ip && <bdi dir="ltr">{ip}</bdi>,
          },
          {
            title: t('trades.api_keys.result'),
            field: 'status',
            phone: 'end',
            // Below 300 counts as a success and 429, too many requests, as a warning. The rest is
            // bad, redirects included: 204 is ok, 429 is warn, and 304 and 404 are bad.
            cell: ({ status }) => (
              <Tag tone={status < 300 ? 'ok' : status === 429 ? 'warn' : 'bad'}>{status}</Tag>
            ),
            // The no-break space keeps the number and its unit on one line.
            sub: ({ duration_ms }) => <bdi>{`${duration_ms}\u00a0ms`}</bdi>,
          },
        ]}
      />
    </Drawer>
  );
}
