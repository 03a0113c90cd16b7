/*
 * Shows the atelier's orders as a tabbed list or as a stage board, and opens one order over
 * either. The tab comes from the address, while the open order starts from the id in the path and
 * can then change by a click or a looked-up code. Pressing Enter in the search looks the text up
 * as a code and leads to the order detail or to the workshop dialog, depending on what the user
 * may do. Closing an order also cleans the address, so it isn't opened again from there.
 */
import { Columns3, List as ListIcon, Plus, ScanLine, Scissors, Users } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useNavigate, useParams } from 'react-router';
import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import type { WorkshopOrder } from '../../../main/services/atelier/records.ts';
import type { MessageKey } from '../../../shared/i18n/keys.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { orderTypeWord, priorityWord, RiskTag, stageWord, statusWord } from '../../features/atelier/index.ts';
import { useCustomColumns } from '../../features/customFields/index.ts';
import { Page } from '../../features/page/index.ts';
import {
  Actions,
  Button,
  FilterBar,
  type Filters,
  filter,
  List,
  Tag,
  useAddress,
  useAttempt,
  useFilters,
  useResetOnChange,
  useToast,
} from '../../kit/index.ts';
import { dueWords } from './dueDates.ts';
import { OrderDetail } from './order/OrderDetail.tsx';
import { WorkshopDialog } from './order/WorkshopDialog.tsx';
import { Ageing, StageBoard } from './overviews.tsx';
import './atelier.css';

/**
 * The filter that the orders channel accepts, without the undefined of a call that has no input.
 */
type OrderFilter = NonNullable<ChannelInput<'atelier.orders'>>;

/**
 * The first entry is also the fallback for a missing or unknown tab. Each "shows" is sent as the
 * query's filter, so ready, at_risk and late are narrower views of the open orders. With "as const
 * satisfies" the keys stay literal while labels and filters are still checked.
 */
const TABS = [
  { key: 'open', label: 'fashion.atelier.tab.open', shows: { status: 'open' } },
  { key: 'ready', label: 'fashion.atelier.tab.ready', shows: { status: 'open', stage: 'ready' } },
  { key: 'at_risk', label: 'fashion.risk.at_risk', shows: { status: 'open', risk: 'at_risk' } },
  { key: 'late', label: 'fashion.risk.late', shows: { status: 'open', risk: 'late' } },
  { key: 'owing', label: 'fashion.atelier.tab.owing', shows: { status: 'all', owing: true } },
  { key: 'delivered', label: 'fashion.atelier.tab.delivered', shows: { status: 'delivered' } },
  { key: 'cancelled', label: 'fashion.atelier.tab.cancelled', shows: { status: 'cancelled' } },
] as const satisfies readonly { key: string; label: MessageKey; shows: OrderFilter }[];

/** "?tab=all" has no tab of its own. */
const EVERY_ORDER = { key: 'all', shows: { status: 'all' } } as const;

/**
 * Longer text is cut for the query alone; the search field keeps what was typed.
 */
const LONGEST_SEARCH = 120;

export default function AtelierPage() {
  const { t } = useT();
  const { push } = useToast();
  const { attempt } = useAttempt();
  const navigate = useNavigate();
  const address = useAddress();
  const mayOrder = useApp((app) => app.can('atelier.order'));
  const mayScan = useApp((app) => app.can('atelier.stage'));
  const { id } = useParams();
  // Takes whole positive numbers without leading zeros: "12" gives 12, while "0", "012", "abc" or
  // no id give null and open nothing.
  const linkedId = /^[1-9]\d*$/.test(id ?? '') ? Number(id) : null;
  const [openId, setOpenId] = useState(linkedId);
  // The state is set just once from the address, so a later change of the linked id has to be
  // carried over here.
  useResetOnChange(linkedId, () => setOpenId(linkedId));
  const [inWorkshop, setInWorkshop] = useState<WorkshopOrder | null>(null);
  const [onBoard, setOnBoard] = useState(false);
  // With "?tab=all" the active key matches none of the drawn tabs, so none is marked.
  const tab = [...TABS, EVERY_ORDER].find(({ key }) => key === address.params.get('tab')) ?? TABS[0];
  // Held here and not in the list, so the search text survives a switch to the board and back.
  const filters = useFilters(
    {
      q: filter.search({
        placeholder: t('fashion.atelier.search'),
        onEnter: (text) => void openCode(text.trim()),
      }),
    },
    { local: true },
  );

  // Opens the order that a code belongs to. One code can match several open orders: the found one
  // is shown at once, and a warning offers each of the others as a button.
  async function openCode(code: string): Promise<void> {
    const lookUp = async () => {
      const found = await call('atelier.lookup', { code });
      if (!found) return push({ title: t('fashion.atelier.no_code_match'), level: 'warning' });
      // Otherwise the code would stay in the search and keep the list narrowed to it.
      filters.clear();
      // The workshop dialog is for those who may move stages but may not open this order.
      // Everybody else gets the detail.
      if (found.may_open || !mayScan) setOpenId(found.order_id);
      else setInWorkshop(found);
      // The found order can be in this list itself, so it is taken out: with orders 4 and 9 open
      // and 4 found, the warning offers 9.
      const others = found.open.filter(({ order_id }) => order_id !== found.order_id);
      if (others.length === 0) return;
      push({
        title: t('errors.atelier.printed_twice', { scan_code: code }),
        level: 'warning',
        actions: others.map((other) => ({
          label: dotted(other.customer_name, other.code),
          // Runs the whole lookup again with the other order's code, so the same choice between
          // detail and dialog applies.
          onClick: () => void openCode(other.code),
        })),
      });
    };
    await attempt(lookUp, { failed: t('fashion.atelier.lookup_failed') });
  }

  // Removes the id and "pay" from the address but keeps the other parameters:
  // /atelier/12?tab=late&pay=1 becomes /atelier?tab=late. An order opened by a click left neither
  // behind, so nothing is navigated. The entry is replaced so that Back doesn't return to the
  // closed order.
  function closeOrder() {
    setOpenId(null);
    const query = new URLSearchParams(address.params);
    query.delete('pay');
    if (id || address.params.has('pay'))
      void navigate({ pathname: '/atelier', search: query.toString() }, { replace: true });
  }

  const viewSwitch = (
    <Button
      icon={onBoard ? ListIcon : Columns3}
      aria-label={t(onBoard ? 'fashion.atelier.show_list' : 'fashion.atelier.show_board')}
      onClick={() => setOnBoard(!onBoard)}
    >
      {t(onBoard ? 'fashion.atelier.list' : 'fashion.atelier.board')}
    </Button>
  );
  const tabs = {
    tabs: TABS.map(({ key, label }) => ({ key, label: t(label) })),
    active: tab.key,
    // The open tab is the default, so it is stored as no parameter at all.
    onChange: (key: string) => address.set({ tab: key === 'open' ? null : key }),
  };

  return (
    <Page
      title={t('fashion.atelier.title')}
      description={t('fashion.atelier.description')}
      tabs={onBoard ? undefined : tabs}
      actions={
        <Actions
          items={[
            mayScan && {
              label: t('fashion.atelier.workshop_scan'),
              icon: ScanLine,
              onClick: () => navigate('/atelier/scan'),
            },
            { label: t('fashion.atelier.groups'), icon: Users, onClick: () => navigate('/atelier/groups') },
            mayOrder && {
              label: t('fashion.atelier.new_order'),
              icon: Plus,
              primary: true,
              onClick: () => navigate('/atelier/new'),
            },
          ]}
        />
      }
    >
      {onBoard ? (
        <>
          <FilterBar filters={filters} end={viewSwitch} />
          <StageBoard onOpen={setOpenId} />
        </>
      ) : (
        <>
          {tab.key === 'owing' && <Ageing />}
          <OrderList shows={tab.shows} filters={filters} barEnd={viewSwitch} onOpen={setOpenId} />
        </>
      )}
      {inWorkshop && <WorkshopDialog order={inWorkshop} onClose={() => setInWorkshop(null)} />}
      {openId && (
        <OrderDetail
          key={openId}
          id={openId}
          payFirst={address.params.get('pay') === '1'}
          onClose={closeOrder}
        />
      )}
    </Page>
  );
}

type OrderListProps = {
  shows: OrderFilter;
  filters: Filters<{ q: string }>;
  barEnd: ReactNode;
  onOpen: (id: number) => void;
};

/**
 * Combines the tab's filter with the search text in one query, so a search stays within the chosen
 * tab. The view's custom columns follow the built-in ones.
 */
function OrderList({ shows, filters, barEnd, onOpen }: OrderListProps) {
  const words = useT();
  const { t } = words;
  const orders = useQuery(
    'atelier.orders',
    { ...shows, q: filters.values.q.slice(0, LONGEST_SEARCH) },
    { keepPrevious: true },
  );
  const custom = useCustomColumns('atelier_orders', orders.data);
  return (
    <List
      label={t('fashion.atelier.title')}
      query={orders}
      rows={orders.data}
      filters={filters}
      barEnd={barEnd}
      onOpen={({ id }) => onOpen(id)}
      empty={{
        icon: Scissors,
        title: t('fashion.atelier.empty_title'),
        message: t('fashion.atelier.empty_message'),
      }}
      columns={[
        {
          title: t('fashion.col.order'),
          field: 'order_no',
          // The priority is tagged only when it is out of the ordinary, which keeps most of the
          // column plain.
          cell: ({ order_no, priority }) => (
            <span className="atelier-tagged">
              <code>{order_no}</code>
              {priority !== 'normal' && <Tag tone="accent">{priorityWord(words, priority)}</Tag>}
            </span>
          ),
          // The order type stands in when no occasion was given.
          sub: ({ occasion, order_type }) => occasion ?? orderTypeWord(words, order_type),
        },
        {
          title: t('fashion.col.client'),
          field: 'customer_name',
          // Set left to right, so that a phone number keeps its order in a right-to-left language.
          sub: ({ customer_phone }) => customer_phone && <bdi dir="ltr">{customer_phone}</bdi>,
          phone: 'bare',
        },
        {
          title: t('fashion.col.stage'),
          // The stage matters while an order is open; after that the status is shown in its place.
          cell: ({ status, stage, stage_label }) =>
            status === 'open' ? stageWord(words, stage, stage_label) : statusWord(words, status),
        },
        {
          title: t('fashion.col.due'),
          field: 'expected_at',
          cell: ({ expected_at, risk }) => (
            <span className="atelier-tagged">
              {expected_at ? dueWords(expected_at) : '—'}
              <RiskTag risk={risk} />
            </span>
          ),
        },
        { title: t('fashion.col.total'), field: 'total', as: 'money' },
        { title: t('fashion.col.balance'), field: 'balance_due', as: 'money', strong: true, phone: 'end' },
        ...custom,
      ]}
    />
  );
}
