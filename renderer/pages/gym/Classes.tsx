/*
 * Lists the gym's classes from a chosen day on and opens one in a drawer, or an empty editor for a
 * new one. The filter values are the input of the query, so changing the day fetches another list.
 * The drawer is fed from that same list through the id of the opened row.
 */
import { CalendarPlus } from 'lucide-react';
import { useState } from 'react';
import { useApp } from '../../core/app.ts';
import { today } from '../../core/dates.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { PageActions } from '../../features/page/index.ts';
import { Badge, Button, filter, List, Tag, useFilters } from '../../kit/index.ts';
import { ClassDrawer } from './ClassDrawer.tsx';
import { ClassEditor } from './ClassEditor.tsx';

export function Classes() {
  const { t } = useT();
  const mayManage = useApp((app) => app.can('gym.manage_classes'));
  const filters = useFilters({
    from: {
      ...filter.date({ label: t('trades.gym.week_from'), initial: today() }),
      // Falls back to today when no day is set, the same day the filter starts with.
      format: (day?: string) => day ?? today(),
    },
  });
  // Keeps the former rows on screen while the list for another day is loading, instead of blanking
  // the table.
  const classes = useQuery('gym.classes', filters.values, { keepPrevious: true });
  const [creating, setCreating] = useState(false);
  const [openId, setOpenId] = useState<number | null>(null);
  // Looked up on each render, where a row kept in state would go stale: after a booking, the
  // refreshed list gives the open drawer its new numbers. If the class isn't in the loaded list
  // this is undefined and no drawer is drawn, although `openId` is still set.
  const opened = classes.data?.find(({ id }) => id === openId);

  return (
    <>
      {mayManage && (
        <PageActions>
          <Button variant="primary" icon={CalendarPlus} onClick={() => setCreating(true)}>
            {t('trades.gym.new_class')}
          </Button>
        </PageActions>
      )}
      <List
        query={classes}
        rows={classes.data}
        label={t('trades.gym.tab.classes')}
        filters={filters}
        onOpen={({ id }) => setOpenId(id)}
        empty={{
          icon: CalendarPlus,
          title: t('trades.gym.no_classes_title'),
          message: t('trades.gym.no_classes_message'),
        }}
        columns={[
          { title: t('trades.gym.starts_at'), field: 'starts_at', as: 'dateTime', phone: 'bare' },
          { title: t('trades.gym.class_name'), field: 'name', main: true },
          {
            title: t('trades.gym.trainer'),
            cell: ({ trainer_name }) => trainer_name ?? t('trades.gym.no_trainer'),
            phone: 'bare',
          },
          { title: t('trades.gym.location'), field: 'location' },
          {
            title: t('trades.gym.capacity'),
            field: 'booked',
            // A cancelled class shows a badge in place of its places. Otherwise 20 booked of 20
            // gets the warning tone, as would 21, while 19 stays neutral.
            cell: ({ status, booked, capacity }) =>
              status === 'cancelled' ? (
                <Badge tone="bad">{t('trades.gym.class_cancelled')}</Badge>
              ) : (
                <Tag tone={booked >= capacity ? 'warn' : 'neutral'}>
                  {t('trades.gym.places', { booked, capacity })}
                </Tag>
              ),
            phone: 'end',
          },
        ]}
      />
      {opened && <ClassDrawer gymClass={opened} onClose={() => setOpenId(null)} />}
      {creating && <ClassEditor gymClass={null} onClose={() => setCreating(false)} />}
    </>
  );
}
