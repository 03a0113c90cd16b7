/*
 * Supplies the pieces with which laundry tickets are shown: stage names and badges, small marks
 * for trips and express, the description of a garment and the rows of the price summary. The
 * components translate through `useT`, whereas `priceRows` is a plain function that gets its
 * translator from the caller. The ticket editor uses the garment description and the price rows
 * for lines that may not be saved yet.
 */
import { Bike, Truck, Zap } from 'lucide-react';
import type { LaundryTicket, LaundryTicketItem } from '../../../main/services/laundry/records.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { isStarched, type TicketTotals } from '../../../shared/laundry/pricing.ts';
import type { LaundryStatus } from '../../../shared/laundry/stages.ts';
import { dotted, titleCase } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { StageBadge } from '../../features/tradeWork/index.ts';
import { Icon, type TotalRow } from '../../kit/index.ts';
import './laundry.css';

/**
 * Returns a function, so a component can name many stages with one hook call. A stage without a
 * translation falls back to its status in title case.
 */
export function useStageName(): (status: LaundryStatus) => string {
  const { tk } = useT();
  return (status) => tk(`trades.laundry.stage.${status}`, undefined, titleCase(status));
}

export function TicketStage({ status }: { status: LaundryStatus }) {
  return <StageBadge status={status}>{useStageName()(status)}</StageBadge>;
}

export function TicketMarks({
  ticket,
}: {
  ticket: Pick<LaundryTicket, 'intake' | 'return_mode' | 'express'>;
}) {
  const { t } = useT();
  // Drop-off and collection get no mark, so an ordinary ticket shows none. Express alone has a
  // tone.
  const marks = [
    { shown: ticket.intake === 'pickup', icon: Bike, label: t('trades.laundry.intake.pickup') },
    { shown: ticket.return_mode === 'delivery', icon: Truck, label: t('trades.laundry.return.delivery') },
    { shown: ticket.express, icon: Zap, label: t('trades.laundry.express'), tone: 'warn' },
  ];
  // The icons carry no text, so the label is given for screen readers and as a tooltip. It is also
  // the key, which requires the three labels to differ.
  return (
    <span className="ticket-marks">
      {marks
        .filter(({ shown }) => shown)
        .map(({ icon, label, tone }) => (
          <span key={label} role="img" aria-label={label} title={label} data-tone={tone}>
            <Icon icon={icon} size={15} />
          </span>
        ))}
    </span>
  );
}

/**
 * Limited to what the description reads, so that both a stored item and an unsaved line fit.
 */
export type DescribedItem = Pick<
  LaundryTicketItem,
  'garment_name' | 'service_name' | 'color' | 'brand' | 'starch' | 'finish' | 'stain_notes' | 'damage_notes'
>;

/** A garment with its service, and the notes on it. */
export function ItemDescription({ item }: { item: DescribedItem }) {
  const { t, tk } = useT();
  const { starch, finish, damage_notes } = item;
  // Worked out for unstarched items too, but it enters the notes only if `isStarched` agrees.
  const level = tk(`trades.laundry.starch_level.${starch}`, undefined, starch ?? '');
  // Damage is left out here because it gets its own line below, in a warning tone.
  const notes = dotted(
    item.color,
    item.brand,
    isStarched(item) && t('trades.laundry.starch_note', { level }),
    finish && tk(`trades.laundry.finish_${finish}`, undefined, finish),
    item.stain_notes,
  );
  return (
    <div className="laundry-item">
      <div>
        <bdi>{item.garment_name}</bdi>
        <small>
          {' '}
          · <bdi>{item.service_name}</bdi>
        </small>
      </div>
      {notes && <small>{notes}</small>}
      {damage_notes && (
        <small data-tone="bad">{t('trades.laundry.damage_note', { note: damage_notes })}</small>
      )}
    </div>
  );
}

/** The rows from the subtotal to the total. */
export function priceRows(
  { t }: Pick<Translator, 't'>,
  { returned = 0, charged, ...totals }: TicketTotals & { returned?: number; charged?: number },
): (TotalRow | false)[] {
  // The names serve both as keys of the totals and as the ends of the translation keys, in the
  // order shown.
  const fees = ['express_fee', 'pickup_fee', 'delivery_fee'] as const;
  const total = charged ?? totals.total;
  // Whatever the charged total leaves unexplained counts as discount, so the rows still add up.
  // With a subtotal of 1000, a discount of 100, a total of 900, 200 returned and 650 charged, it
  // is 100 + 900 - 200 - 650 = 150, and 1000 - 150 - 200 gives 650. With nothing returned or
  // charged separately, it is the plain discount.
  const discount = totals.discount + totals.total - returned - total;
  // Amounts of 0 leave false in place of a row, which the return type allows. Discount and returns
  // are negated to show as deductions.
  return [
    { label: t('trades.subtotal'), amount: totals.subtotal },
    ...fees.map((fee) => totals[fee] > 0 && { label: t(`trades.laundry.${fee}`), amount: totals[fee] }),
    discount > 0 && { label: t('trades.discount'), amount: -discount },
    returned > 0 && { label: t('sales.list.refund.col_already_returned'), amount: -returned },
    { label: t('trades.total'), amount: total, strong: true },
  ];
}
