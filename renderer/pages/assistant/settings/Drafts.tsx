import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import { Loaded, Section, Spinner } from '../../../kit/index.ts';
import { ProposalCard } from '../ProposalCard.tsx';

const DECIDED_SHOWN = 10;

export function Drafts() {
  const { t } = useT();
  const query = useQuery('ai.proposals.list', { status: 'all' }, { live: false });
  return (
    <SettingsCard title={t('ai.settings.drafts.title')} description={t('ai.settings.drafts.lead')}>
      <Loaded query={query} waiting={<Spinner />}>
        {(cards) => {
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
    </SettingsCard>
  );
}
