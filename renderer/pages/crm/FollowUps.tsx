/*
 * Lists the follow-up activities that are due and opens the lead of a chosen one in a drawer above
 * the list. The filter starts on the user's own follow-ups, and its value is a parameter of the
 * query, so switching it asks for another list.
 */
import { Check } from 'lucide-react';
import { useState } from 'react';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Card, EmptyState, FilterBar, filter, Loaded, useFilters } from '../../kit/index.ts';
import { ActivityList } from './ActivityList.tsx';
import { LeadDrawer } from './LeadDrawer.tsx';

export function FollowUps() {
  const { t } = useT();
  const filters = useFilters({ mine: filter.toggle({ label: t('trades.crm.only_mine'), initial: true }) });
  const { mine } = filters.values;
  const [openId, setOpenId] = useState<number | null>(null);
  // keepPrevious leaves the old list in place while the one for the changed filter loads.
  const followUps = useQuery('crm.activities', { due_only: true, mine }, { keepPrevious: true });
  return (
    <Card padded={false}>
      <FilterBar filters={filters} />
      <div className="card-content">
        <Loaded query={followUps}>
          {(items) =>
            items.length > 0 ? (
              <ActivityList items={items} onOpenLead={setOpenId} />
            ) : (
              <EmptyState
                icon={Check}
                title={t('trades.crm.no_followups_title')}
                message={t('trades.crm.no_followups_message')}
              />
            )
          }
        </Loaded>
      </div>
      {openId && <LeadDrawer id={openId} onClose={() => setOpenId(null)} />}
    </Card>
  );
}
