/*
 * Lists gym members with a search and a standing filter, and opens a drawer for the row that is
 * chosen. The filter values go straight into the members query, so the filtering is done by the
 * call and not in this page. The same drawer opens for a customer just created in the quick
 * dialog, which leads on to selling a first membership. What is open is held as an id and a name,
 * and the drawer loads the rest itself.
 */
import { Dumbbell, Plus } from 'lucide-react';
import { useState } from 'react';
import { MEMBERS_FOUND, MEMBERS_LISTED } from '../../../shared/gym/gym.ts';
import { useApp } from '../../core/app.ts';
import { date } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useCustomerT } from '../../core/tradeTerms.ts';
import { PageActions } from '../../features/page/index.ts';
import { QuickCustomerDialog } from '../../features/quickCreate/index.ts';
import { Button, filter, List, useFilters } from '../../kit/index.ts';
import { Dotted, StandingTag } from './labels.tsx';
import { MemberDrawer } from './MemberDrawer.tsx';

/**
 * The standings offered as a filter; pending and none are left out. The literal types let each
 * value complete a translation key such as trades.gym.standing.frozen.
 */
const FILTERED = ['active', 'expiring', 'expired', 'frozen', 'used_up', 'cancelled'] as const;

export function Members() {
  const { t } = useT();
  const mayAdd = useApp((app) => app.can('customer.manage'));
  const customerT = useCustomerT();
  // Needs no more than id and name, so a list row fits as it is and a new customer can be given in
  // the same shape.
  const [opened, setOpened] = useState<{ customer_id: number; name: string } | null>(null);
  const [adding, setAdding] = useState(false);
  const filters = useFilters({
    search: filter.search({ placeholder: t('trades.gym.find_member') }),
    standing: filter.select({
      label: t('trades.gym.standing_label'),
      all: t('trades.gym.every_standing'),
      options: FILTERED.map((value) => ({ value, label: t(`trades.gym.standing.${value}`) })),
    }),
  });
  // The previous rows stay in place while a changed search or standing is being fetched.
  const members = useQuery('gym.members', filters.values, { keepPrevious: true });
  // Must follow the same rule as the call that answers the query, as the row count is compared
  // with it below. A search of blanks counts as no search, so it is measured against
  // MEMBERS_LISTED.
  const limit = filters.values.search.trim() ? MEMBERS_FOUND : MEMBERS_LISTED;
  // The standing is tested after the limit, so a filtered list may be cut however short it is.
  const mayBeCut = members.data?.length === limit || filters.values.standing !== undefined;

  return (
    <>
      {mayAdd && (
        <PageActions>
          <Button variant="primary" icon={Plus} onClick={() => setAdding(true)}>
            {customerT('customers.list.new')}
          </Button>
        </PageActions>
      )}
      <List
        query={members}
        rows={members.data}
        pagedAs="gym"
        label={t('trades.gym.tab.members')}
        filters={filters}
        barEnd={mayBeCut && <span className="gym-note">{t('trades.gym.list_limit', { count: limit })}</span>}
        rowKey={({ customer_id }) => customer_id}
        onOpen={setOpened}
        empty={{
          icon: Dumbbell,
          title: t('trades.gym.no_members_title'),
          message: t('trades.gym.no_members_message'),
        }}
        columns={[
          {
            title: t('trades.gym.member'),
            field: 'name',
            sub: ({ code, phone }) => <Dotted texts={[code, phone]} />,
          },
          { title: t('trades.gym.plan'), cell: ({ current }) => current?.plan_name ?? '—' },
          {
            title: t('trades.gym.ends'),
            cell: ({ current }) => (current ? date(current.ends_on) : '—'),
            // Sorts by the stored day, since the cell holds a formatted text or a dash. Members
            // without a current membership have no value to sort by.
            sortValue: ({ current }) => current?.ends_on,
          },
          { title: t('trades.gym.last_visit'), field: 'last_visit_at', as: 'dateTime' },
          {
            title: t('trades.gym.standing_label'),
            field: 'standing',
            cell: ({ standing }) => <StandingTag standing={standing} />,
            phone: 'end',
          },
        ]}
      />
      <QuickCustomerDialog
        open={adding}
        initialName={filters.values.search}
        onClose={() => setAdding(false)}
        onCreated={({ id, name }) => setOpened({ customer_id: id, name })}
      />
      {opened && (
        <MemberDrawer customerId={opened.customer_id} name={opened.name} onClose={() => setOpened(null)} />
      )}
    </>
  );
}
