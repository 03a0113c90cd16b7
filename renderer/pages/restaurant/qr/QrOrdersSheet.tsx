/*
 * Shows guests' orders in a drawer, new ones first and settled ones in a section below. The rows
 * come from the parent and are not changed here, so an order moves between the two groups when the
 * parent passes new rows. Each card accepts its own order, whereas turning away goes up to the
 * sheet, which keeps the one order whose reason is being asked for.
 */
import { useState } from 'react';
import type { QrOrder } from '../../../../main/services/restaurant/records.ts';
import { lineAmount } from '../../../../shared/restaurant/tableOrder.ts';
import { call } from '../../../core/calls.ts';
import { dateTime, dotted, money, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { storedText } from '../../../core/refusals.ts';
import {
  Button,
  Drawer,
  ReasonDialog,
  Row,
  Section,
  Stack,
  StatusBadge,
  useAttempt,
  useToast,
} from '../../../kit/index.ts';
import { orderPlace } from '../labels.ts';
import { type Answers, useAcceptQrOrder } from './useAcceptQrOrder.tsx';
import './qr.css';

type Props = { rows: readonly QrOrder[]; onOpenOrder: (orderId: number) => void; onClose: () => void };

export function QrOrdersSheet({ rows, onOpenOrder, onClose }: Props) {
  const { t } = useT();
  const { push } = useToast();
  const [refused, setRefused] = useState<QrOrder | null>(null);
  // These two filters are exact opposites, so a status other than `new` lands among the settled
  // orders and none is lost or drawn twice. Both keep the order of `rows`.
  const waiting = rows.filter((order) => order.status === 'new');
  const settled = rows.filter((order) => order.status !== 'new');
  const card = (order: QrOrder) => (
    <QrOrderCard key={order.id} order={order} onOpenOrder={onOpenOrder} onTurnAway={setRefused} />
  );

  return (
    <Drawer
      title={t('restaurant.qr.title')}
      description={
        waiting.length > 0
          ? t('restaurant.qr.waiting', { count: waiting.length })
          : t('restaurant.qr.nothing_waiting')
      }
      onClose={onClose}
    >
      <Stack>
        {waiting.map(card)}
        {settled.length > 0 && <Section title={t('restaurant.qr.settled')}>{settled.map(card)}</Section>}
      </Stack>
      {refused && (
        <ReasonDialog
          title={t('restaurant.qr.reject_title')}
          description={
            refused.table_name
              ? t('restaurant.qr.reject_waiting', { table: refused.table_name })
              : t('restaurant.qr.reject_waiting_any')
          }
          label={t('restaurant.qr.why')}
          hint={t('restaurant.qr.why_hint')}
          minLength={3}
          cancelLabel={t('restaurant.qr.keep')}
          confirmLabel={t('restaurant.qr.reject')}
          failed={t('restaurant.qr.failed')}
          onConfirm={async (reason) => {
            // Awaited before the toast, so a refused call throws past it and nobody is told that
            // the order was turned away when it wasn't.
            await call('qr.reject', { id: refused.id, reason });
            push({ title: t('restaurant.qr.turned_away'), level: 'info' });
          }}
          onClose={() => setRefused(null)}
        />
      )}
    </Drawer>
  );
}

type CardProps = Pick<Props, 'onOpenOrder'> & { order: QrOrder; onTurnAway: (order: QrOrder) => void };

function QrOrderCard({ order, onOpenOrder, onTurnAway }: CardProps) {
  const translator = useT();
  const { t } = translator;
  const { attempt, busy } = useAttempt();
  const table = order.table_name;

  // Serves both the card's button and the question of whose guests they are, so either way leads
  // to the same dialog for the reason.
  const turnAway = () => onTurnAway(order);
  // Receives the finished answers from `useAcceptQrOrder`, not the press of the button.
  const accept = (answers: Answers) => {
    const work = async () => {
      // The answer may come without an order id; the sheet then opens nothing, but the acceptance
      // still counts as done.
      const { restaurant_order_id } = await call('qr.accept', { id: order.id, ...answers });
      if (restaurant_order_id) onOpenOrder(restaurant_order_id);
    };
    // Names the bill the dishes went to. If table 5 has moved to table 8 and that bill was chosen,
    // the toast names the place of the moved bill; with `bill_id` null or not given, it names
    // table 5.
    const joined = answers.bill_id && order.moved_bill ? orderPlace(translator, order.moved_bill) : table;
    const added = joined ? t('restaurant.qr.accepted', { table: joined }) : t('restaurant.qr.accepted_any');
    // The counter text wins over any table. Otherwise an order without a place gets the text that
    // names none.
    const done = order.channel === 'counter' ? t('trades.order_ahead.accepted') : added;
    void attempt(work, { done, failed: t('restaurant.qr.accept_failed') });
  };
  // `start` belongs to the accept button, and `question` must be drawn in the card, or accepting
  // would stop unseen at the first question.
  const accepting = useAcceptQrOrder(order, accept, turnAway);

  return (
    <article className="qr-order">
      <header>
        <div>
          <strong>{dotted(table ?? t('restaurant.qr.no_table'), order.customer_name)}</strong>
          <small>{dotted(dateTime(order.placed_at), order.phone)}</small>
        </div>
        <strong className="num">{money(order.total)}</strong>
      </header>
      {order.items.map((line, position) => (
        <p key={position}>
          <span>{dotted(`${number(line.quantity)} × ${line.name}`, line.note)}</span>
          <span className="num">{money(lineAmount(line))}</span>
        </p>
      ))}
      {order.note && <em>{storedText(order.note)}</em>}
      {order.status === 'new' ? (
        <Row>
          <Button type="button" variant="primary" loading={busy} onClick={accepting.start}>
            {t('restaurant.qr.accept')}
          </Button>
          <Button type="button" disabled={busy} onClick={turnAway}>
            {t('restaurant.qr.turn_away')}
          </Button>
        </Row>
      ) : (
        <Row>
          <StatusBadge status={order.status} />
          {order.reject_reason}
        </Row>
      )}
      {accepting.question}
    </article>
  );
}
