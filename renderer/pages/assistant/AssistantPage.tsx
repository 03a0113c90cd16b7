/*
 * Chooses between the chat, the request for consent and a card that says why the assistant is
 * unavailable, all from one status query. The chat comes first and brings its own page frame; the
 * other two share the frame here. Consent puts the new status straight into the query, so the page
 * moves on by drawing itself again.
 */
import { Bot } from 'lucide-react';

import type { RelayStatus } from '../../../main/services/assistant/records.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Page } from '../../features/page/index.ts';
import { Card, EmptyState, Loaded, Spinner } from '../../kit/index.ts';
import { Chat } from './Chat.tsx';
import { Consent } from './Consent.tsx';
import './assistant.css';

/** Without a connection the conversations can still be read. */
const opensChat = ({ available, code }: RelayStatus) => available || code === 'offline' || code === 'timeout';

export default function AssistantPage() {
  const { t } = useT();
  const query = useQuery('ai.status', undefined, { live: false });
  const status = query.data;
  // Stands before the shared frame because `Chat` draws a `Page` of its own. Each `onAnswered`
  // reads the status again, which also renews the allowance that the chat shows.
  if (status?.consented && opensChat(status.relay))
    return <Chat status={status} onAnswered={query.revalidate} />;
  return (
    <Page title={t('ai.title')} description={t('ai.lead')}>
      <Loaded query={query} waiting={<Spinner />}>
        {({ consented, can_manage, relay }) =>
          consented ? (
            <Unavailable relay={relay} />
          ) : (
            <Consent canManage={can_manage} onChange={query.setData} />
          )
        }
      </Loaded>
    </Page>
  );
}

/**
 * The title falls back from the code's own text to the generic one. The body tries the relay's
 * message in between.
 */
function Unavailable({ relay: { code, message } }: { relay: RelayStatus }) {
  const { t, has, tk } = useT();
  // Not every code has its own texts, so the key is looked up first. Undefined, unlike an empty
  // string, lets `??` go on to the fallback.
  const own = (part: string) => {
    const key = `ai.unavailable.${code}.${part}`;
    return has(key) ? tk(key) : undefined;
  };
  return (
    <Card>
      <EmptyState
        icon={Bot}
        title={own('title') ?? t('ai.unavailable.generic.title')}
        message={own('body') ?? message ?? t('ai.unavailable.generic.body')}
      />
    </Card>
  );
}
