/*
 * Shows the assistant's drafts in two groups cut from a single query. Open ones come first and can
 * renew the query after a decision; decided ones follow in a section of their own. The query is
 * passed in, so a caller can use the same data for something else, such as a count.
 */
import type { DraftCard } from '../../../main/services/assistant/records.ts';
import { useT } from '../../core/language.ts';
import { type Query, useQuery } from '../../core/queries.ts';
import { Loaded, Section, Spinner } from '../../kit/index.ts';
import { ProposalCard } from './ProposalCard.tsx';

/**
 * Limits the decided cards only; every open draft is shown.
 */
const DECIDED_SHOWN = 10;

/**
 * Asks for all statuses at once, since the list needs both groups.
 */
export const useDrafts = (live = false) => useQuery('ai.proposals.list', { status: 'all' }, { live });

/** Those that wait for a decision, then the latest that have one. */
export function DraftList({ query }: { query: Query<DraftCard[]> }) {
  const { t } = useT();
  return (
    <Loaded query={query} waiting={<Spinner />}>
      {(cards) => {
        // Takes the first ten in the order of the query, so "latest" holds only if the newest come
        // first. Of 14 decided cards the last 4 are left out.
        const decided = cards.filter(({ status }) => status !== 'draft').slice(0, DECIDED_SHOWN);
        return (
          <>
            {cards.length === 0 && <p>{t('ai.settings.drafts.empty')}</p>}
            {cards.map(
              (card) =>
                card.status === 'draft' && (
                  <ProposalCard key={card.id} card={card} onChange={query.revalidate} />
                ),
            )}
            {decided.length > 0 && (
              <Section title={t('ai.settings.drafts.decided')}>
                {decided.map((card) => (
                  <ProposalCard key={card.id} card={card} />
                ))}
              </Section>
            )}
          </>
        );
      }}
    </Loaded>
  );
}
