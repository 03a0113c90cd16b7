import { Dumbbell } from 'lucide-react';
import { useState } from 'react';
import type { GymMember } from '../../../main/services/gym/records.ts';
import { MEMBERS_FOUND, MEMBERS_LISTED } from '../../../shared/gym/gym.ts';
import { date } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { filter, List, useFilters } from '../../kit/index.ts';
import { Dotted, StandingTag } from './labels.tsx';
import { MemberDrawer } from './MemberDrawer.tsx';

const FILTERED = ['active', 'expiring', 'expired', 'frozen', 'used_up', 'cancelled'] as const;

export function Members() {
  const { t } = useT();
  const [opened, setOpened] = useState<GymMember | null>(null);
  const filters = useFilters({
    search: filter.search({ placeholder: t('trades.gym.find_member') }),
    standing: filter.select({
      label: t('trades.gym.standing_label'),
      all: t('trades.gym.every_standing'),
      options: FILTERED.map((value) => ({ value, label: t(`trades.gym.standing.${value}`) })),
    }),
  });
  const members = useQuery('gym.members', filters.values, { keepPrevious: true });
  const limit = filters.values.search.trim() ? MEMBERS_FOUND : MEMBERS_LISTED;
  // The standing is tested after the limit, so a filtered list may be cut however short it is.
  const mayBeCut = members.data?.length === limit || filters.values.standing !== undefined;

  return (
    <>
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
      {opened && (
        <MemberDrawer customerId={opened.customer_id} name={opened.name} onClose={() => setOpened(null)} />
      )}
    </>
  );
}
