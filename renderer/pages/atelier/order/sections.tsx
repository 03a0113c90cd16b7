/** The parts of the order drawer. */

import { Printer } from 'lucide-react';
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import type { AtelierOrderDetail, OrderLineDetail } from '../../../../main/services/atelier/records.ts';
import { roundMoney } from '../../../../shared/money.ts';
import { useApp, useSeesCost } from '../../../core/app.ts';
import { date, dateTime, dotted, money, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { RecordLink, useRecordLinks } from '../../../core/recordLinks.tsx';
import { storedText } from '../../../core/refusals.ts';
import { Trans } from '../../../core/Trans.tsx';
import {
  codeWord,
  orderTypeWord,
  priorityWord,
  RiskTag,
  StageTrack,
  stageWord,
  statusWord,
} from '../../../features/atelier/index.ts';
import {
  Badge,
  Button,
  Columns,
  EventHistory,
  IconButton,
  logoSrc,
  Notice,
  RecordLines,
  Row,
  Section,
  Stack,
  Tag,
  ZoomableImage,
} from '../../../kit/index.ts';
import { Amounts } from '../Amounts.tsx';

/**
 * Each section takes the whole order detail and picks out the parts it shows, so a caller can hand
 * the same object to all of them.
 */
type Props = { detail: AtelierOrderDetail };

/**
 * Draws the head of the order: badges, type and due time in one row that ends with the caller's
 * `children`, then the lines that have something to say. The stage matters only while the order is
 * open; with any other status the badge shows that status and the stage track is left out.
 */
export function OrderState({ detail: { order, stages, parent }, children }: Props & { children: ReactNode }) {
  const words = useT();
  const { t } = words;
  // Hooks must run on every render, so this one is called without a parent too, with undefined as
  // the id. The link is used only where `parent` is set.
  const parentLink = useRecordLinks('atelier', [parent?.id])(parent?.id);
  const { status, priority, occasion, measurement_date, fabric_ready_date, event_date } = order;
  const type = orderTypeWord(words, order.order_type);
  const due = order.expected_at ? dateTime(order.expected_at) : t('fashion.atelier.not_set');
  // A missing date hands its own empty value to `dotted` in place of a text. The paragraph below
  // is left out when the joined result is falsy.
  const dates = dotted(
    measurement_date && t('fashion.atelier.measured_on', { date: date(measurement_date) }),
    fabric_ready_date && t('fashion.atelier.fabric_ready_on', { date: date(fabric_ready_date) }),
    event_date && t('fashion.atelier.event_on', { date: date(event_date) }),
  );
  // Outside open orders, 'delivered' alone gets the good tone and every other status the bad one.
  // The cancel reason depends on its own field, not on the status.
  return (
    <Stack gap="s">
      <Row>
        {status === 'open' ? (
          <Badge tone="info">{stageWord(words, order.stage, order.stage_label)}</Badge>
        ) : (
          <Badge tone={status === 'delivered' ? 'ok' : 'bad'}>{statusWord(words, status)}</Badge>
        )}
        <RiskTag risk={order.risk} />
        {priority !== 'normal' && <Tag tone="accent">{priorityWord(words, priority)}</Tag>}
        <span className="atelier-grow">
          {occasion
            ? t('fashion.atelier.type_occasion_due', { type, occasion, due })
            : t('fashion.atelier.type_due', { type, due })}
        </span>
        {children}
      </Row>
      {dates && <p className="muted">{dates}</p>}
      {order.notes && <p className="atelier-notes">{storedText(order.notes)}</p>}
      {status === 'open' && <StageTrack stages={stages} current={order.stage} />}
      {order.cancel_reason && (
        <Notice tone="bad">{t('fashion.atelier.cancelled_reason', { reason: order.cancel_reason })}</Notice>
      )}
      {parent && (
        <p>
          <Trans
            k="fashion.atelier.alteration_of"
            params={{ order: parent.order_no }}
            components={{ link: <RecordLink to={parentLink} /> }}
          />
        </p>
      )}
    </Stack>
  );
}

type GarmentsProps = Props & {
  /**
   * Gets the id of the line, although the button's label shows the work order code.
   */
  onPrint: (lineId: number) => void;
  /** Absent for whoever may not change the order. */
  onFabric?: (line: OrderLineDetail) => void;
};

/**
 * Lists the ordered garments, one row a line. The button for choosing a fabric needs four things
 * at once: a caller that passes `onFabric`, an order that is not an alteration, an in-house fabric
 * source and no fabric product on the line yet.
 */
export function Garments({ detail, onPrint, onFabric }: GarmentsProps) {
  const words = useT();
  const { t } = words;
  const isAlteration = detail.order.order_type === 'alteration';
  // Describes the fabric of a line in one text. The customer's own cloth is settled first, so such
  // a line never reaches the tests for a house fabric.
  function fabricOf(line: OrderLineDetail): string {
    if (line.fabric_source === 'customer') {
      // Empty parts are dropped before joining: "Silk" and "navy" give "Silk, navy", and a missing
      // colour gives just "Silk" without a trailing comma.
      const fabric = [line.customer_fabric_desc, line.customer_fabric_colour].filter(Boolean).join(', ');
      return t('fashion.atelier.client_fabric', { fabric });
    }
    // An alteration may well have no fabric, so it stays blank where another order says that none
    // is chosen yet.
    if (!line.fabric_name) return isAlteration ? '' : t('fashion.atelier.fabric_not_chosen');
    // The quantity is that of one piece and is not multiplied: a line of 3 pieces with a
    // `fabric_qty` of 2.5 shows 2.5, not 7.5.
    return t('fashion.atelier.fabric_per_piece', { fabric: line.fabric_name, qty: number(line.fabric_qty) });
  }
  return (
    <RecordLines items={detail.lines}>
      {(line) => (
        <>
          <div>
            <strong dir="auto">{`${line.quantity} × ${line.garment_type}`}</strong>
            {line.member_name && ` · ${line.member_name}`}
            {line.style_description && <small>{line.style_description}</small>}
            <small>{fabricOf(line)}</small>
            {onFabric && !isAlteration && line.fabric_source === 'in_house' && !line.fabric_product_id && (
              <Button size="sm" variant="quiet" onClick={() => onFabric(line)}>
                {t('fashion.atelier.choose_fabric')}
              </Button>
            )}
          </div>
          <span className="atelier-garment-stage">
            <code>{line.work_order_code}</code>
            <small>{stageWord(words, line.stage, line.stage_label)}</small>
          </span>
          <span className="num atelier-amount">{money(line.line_total)}</span>
          <IconButton
            icon={Printer}
            label={t('fashion.atelier.print_code', { code: line.work_order_code })}
            onClick={() => onPrint(line.id)}
          />
        </>
      )}
    </RecordLines>
  );
}

/**
 * Shows the sums of an order in up to two lists. The first runs from the garments through the
 * total to what was settled, and the second, for those who may manage the atelier, sets costs
 * against earnings.
 */
export function OrderMoney({ detail: { order, handover, gift_card } }: Props) {
  const words = useT();
  const { t } = words;
  const maySeeCosts = useApp((app) => app.can('atelier.manage'));
  const { surcharge, discount, total, paid, deposit_required, actual_cost, warranty_until } = order;
  // What the margin is measured against. Only the discount and returns of the handover come off
  // the total here, and its storage and delivery fees are not added. With a total of 1000, a
  // handover discount of 50 and 150 returned, 800 is earned; an actual cost of 600 then gives (800
  // − 600) × 100 / 800 = 25%.
  const earned = total - handover.discount - handover.returned;
  // The rows after the total depend on how the order ended. A cancelled one shows what is kept,
  // refunded and turned into store credit; any other shows the handover's extras and reductions,
  // then paid and balance. A row whose condition fails is left in the list as false, so `Amounts`
  // has to accept such entries. Reductions are negated here because they arrive as positive sums.
  const settled =
    order.status === 'cancelled'
      ? [
          { label: t('fashion.atelier.house_keeps'), value: money(paid), strong: true },
          order.refund_amount > 0 && {
            label: t('fashion.atelier.money_back'),
            value: money(order.refund_amount),
          },
          order.store_credit > 0 && {
            label: t('fashion.atelier.store_credit'),
            value: (
              <>
                {gift_card && <Link to={`/gift-cards?q=${encodeURIComponent(gift_card)}`}>{gift_card}</Link>}{' '}
                {money(order.store_credit)}
              </>
            ),
          },
        ]
      : [
          handover.storage > 0 && { label: t('pos.work_line.storage'), value: money(handover.storage) },
          handover.delivery > 0 && {
            label: t('pos.work_line.delivery_fee'),
            value: money(handover.delivery),
          },
          handover.discount > 0 && {
            label: t('fashion.atelier.discount'),
            value: money(-handover.discount),
          },
          handover.returned > 0 && {
            label: t('sales.list.refund.col_already_returned'),
            value: money(-handover.returned),
          },
          { label: t('fashion.atelier.paid'), value: money(paid) },
          { label: t('fashion.col.balance'), value: money(order.balance_due), strong: true },
        ];
  // The deposit row is there only while the order is open and less than the deposit is paid. It
  // shows the full deposit: with 200 paid of 500 it reads 500, not 300. The margin is a dash when
  // nothing is earned, which keeps zero out of the division; a cost above the earnings gives a
  // negative percentage.
  return (
    <Columns gap="l">
      <Amounts
        rows={[
          { label: t('fashion.atelier.garments'), value: money(order.subtotal) },
          surcharge > 0 && {
            label: t('fashion.atelier.surcharge', { priority: priorityWord(words, order.priority) }),
            value: money(surcharge),
          },
          discount > 0 && { label: t('fashion.atelier.discount'), value: money(-discount) },
          { label: t('fashion.col.total'), value: money(total), strong: true },
          ...settled,
          order.status === 'open' &&
            paid < deposit_required && {
              label: t('fashion.atelier.deposit_asked'),
              value: money(deposit_required),
            },
          warranty_until !== null && {
            label: t('fashion.atelier.free_alterations_until'),
            value: date(warranty_until),
          },
        ]}
      />
      {maySeeCosts && (
        <Amounts
          rows={[
            { label: t('fashion.atelier.estimated_cost'), value: money(order.estimated_cost) },
            { label: t('fashion.atelier.cost_so_far'), value: money(actual_cost) },
            {
              label: t('fashion.atelier.margin_so_far'),
              value: earned > 0 ? `${Math.round(((earned - actual_cost) * 100) / earned)}%` : '—',
            },
          ]}
        />
      )}
    </Columns>
  );
}

/** Without `onRecord` a booked fitting only shows its status. */
export function Fittings({ detail, onRecord }: Props & { onRecord?: (fittingId: number) => void }) {
  const words = useT();
  const { t } = words;
  // A booked fitting gets the button if `onRecord` is given, and no badge. Otherwise being signed
  // off replaces the status word, but the badge's tone still follows the status alone, so only
  // 'done' is shown as good.
  return (
    <RecordLines items={detail.fittings} empty={t('fashion.atelier.none_booked')}>
      {({ id, fitting_no, scheduled_at, staff_name, adjustments, notes, status, signed_off }) => (
        <>
          <div>
            <strong>{t('fashion.atelier.fitting_n', { n: fitting_no })}</strong> ·{' '}
            {dotted(dateTime(scheduled_at), staff_name)}
            {adjustments && <small>{t('fashion.atelier.adjust', { adjustments })}</small>}
            {notes && <small>{notes}</small>}
          </div>
          {status === 'booked' && onRecord ? (
            <Button size="sm" onClick={() => onRecord(id)}>
              {t('fashion.atelier.record')}
            </Button>
          ) : (
            <Badge tone={status === 'done' ? 'ok' : 'neutral'}>
              {signed_off ? t('fashion.atelier.signed_off') : statusWord(words, status)}
            </Badge>
          )}
        </>
      )}
    </RecordLines>
  );
}

export function Payments({ detail: { payments } }: Props) {
  const words = useT();
  // Leaves out the title along with the list when there are no payments. The hook stands above
  // this return so that it runs on every render.
  if (payments.length === 0) return null;
  return (
    <Section title={words.t('fashion.atelier.payments')}>
      <RecordLines items={payments}>
        {({ created_at, kind, method_name, amount }) => (
          <>
            <div>
              {dotted(codeWord(words, 'fashion.payment_kind', kind), method_name)}
              <small>{dateTime(created_at)}</small>
            </div>
            <span className="num">{money(amount)}</span>
          </>
        )}
      </RecordLines>
    </Section>
  );
}

/**
 * Lists the materials booked on the order. The value column follows `useSeesCost`, not the
 * 'atelier.manage' permission that opens the cost list in `OrderMoney`.
 */
export function Materials({ detail: { materials } }: Props) {
  const seesCost = useSeesCost();
  const words = useT();
  if (materials.length === 0) return null;
  // The minus of a return is put in front because of its kind, so a return of 2 reads −2.
  // Quantities can be fractions, hence the rounding of quantity times unit cost to a money amount
  // before it is formatted.
  return (
    <Section title={words.t('fashion.atelier.materials')}>
      <RecordLines items={materials}>
        {({ product_name, kind, quantity, unit_cost }) => (
          <>
            <div>
              {product_name}
              <small>{codeWord(words, 'fashion.material_kind', kind)}</small>
            </div>
            <span className="num">{`${kind === 'return' ? '−' : ''}${number(quantity)}`}</span>
            {seesCost && (
              <span className="num atelier-amount">{money(roundMoney(quantity * unit_cost))}</span>
            )}
          </>
        )}
      </RecordLines>
    </Section>
  );
}

/**
 * Turns the stage changes of the order into the events that `EventHistory` draws, in the order in
 * which they arrive.
 */
export function History({ detail }: Props) {
  const words = useT();
  const { t } = words;
  const events = detail.history.map(
    ({ id, to_stage, to_label, work_order_code, user_name, created_at, note, photo_path }) => {
      const stage = stageWord(words, to_stage, to_label);
      // The photo is drawn, and can be enlarged, only if this gives a source.
      const src = logoSrc(photo_path);
      const alt = t('fashion.atelier.stage_photo', { stage });
      // The note is built only when there is a text or a photo, so an event with neither does not
      // get an empty body. An event without a user name is credited to "someone".
      return {
        key: id,
        title: dotted(stage, work_order_code),
        by: user_name ?? t('fashion.atelier.someone'),
        at: created_at,
        note: (note || src) && (
          <>
            {note && <p>{storedText(note)}</p>}
            {src && (
              <ZoomableImage src={src} alt={alt}>
                <img className="atelier-stage-photo" src={src} alt={alt} />
              </ZoomableImage>
            )}
          </>
        ),
      };
    },
  );
  return (
    <Section title={t('fashion.atelier.history')}>
      <EventHistory label={t('fashion.atelier.history')} events={events} />
    </Section>
  );
}
