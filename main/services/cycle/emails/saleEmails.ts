/*
 * Lays out the e-mails about a completed sale, a large discount, a void and a refund. The first
 * three differ in headline, opening and summary, and take their details from `saleBlocks`, so a
 * change there shows in all three. A refund has its own record and lines and reads the sale only
 * for its receipt, customer and outlet. Amounts stay numbers until `money` writes them.
 */
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import type { EmailBlock } from '../../documents/email/content.ts';
import { saleLinesTable } from '../../documents/email/parts.ts';
import { receiptAmounts } from '../../documents/receipt/amounts.ts';
import { readSale, saleItems, salePayments } from '../../sales/queries.ts';
import { asHandedOver } from '../../sales/receipts/context.ts';
import { type EmailContent, type Formatting, knownFacts, outletOf } from './formatting.ts';

/**
 * Has no undefined result, unlike the refund: a sale that can't be read ends in an exception, and
 * `eventEmail` catches it.
 */
export function saleCompletedEmail(ctx: ServiceContext, format: Formatting, id: number): EmailContent {
  const { t, money, when } = format;
  const { sale, blocks, outlet, cashier, lines } = saleBlocks(ctx, format, id);
  const amount = money(sale.total);
  // The outlet can be null, so there is a second sentence without it.
  const intro = outlet
    ? t('notifications.email.sale.intro_at', { cashier, amount, outlet })
    : t('notifications.email.sale.intro', { cashier, amount });
  return {
    headline: t('notifications.email.sale.headline', { receipt_no: sale.receipt_no, amount }),
    intro: [intro],
    preheader: intro,
    summary: {
      label: t('notifications.email.total'),
      value: amount,
      caption: `${when(sale.created_at)} · ${t('printing.receipt.lines', { count: lines })}`,
    },
    blocks,
  };
}

export function largeDiscountEmail(ctx: ServiceContext, format: Formatting, id: number): EmailContent {
  const { t, money } = format;
  // The number stays in `before`, which leaves the name `subtotal` free for the written amount.
  const { sale, blocks, cashier, ...before } = saleBlocks(ctx, format, id);
  const discount = money(sale.discount_total);
  const subtotal = money(before.subtotal);
  // 500 off 2000 gives 25. A subtotal of 0 gives 0%, where the division would give NaN or
  // Infinity.
  const percent = before.subtotal ? Math.round((sale.discount_total / before.subtotal) * 100) : 0;
  const intro = t('notifications.email.discount.intro', { discount, subtotal, percent, cashier });
  return {
    headline: t('notifications.email.discount.headline', { receipt_no: sale.receipt_no }),
    intro: [intro],
    preheader: intro,
    summary: {
      label: t('printing.receipt.discount'),
      value: discount,
      caption: t('notifications.email.discount.caption', { percent, subtotal }),
    },
    blocks,
  };
}

export function saleVoidedEmail(ctx: ServiceContext, format: Formatting, id: number): EmailContent {
  const { t, money, when } = format;
  const { sale, blocks } = saleBlocks(ctx, format, id);
  const amount = money(sale.total);
  // A void may come without a reason, and the sentence must not end in a gap.
  const intro = sale.void_reason
    ? t('notifications.email.void.intro_reason', { amount, reason: sale.void_reason })
    : t('notifications.email.void.intro', { amount });
  return {
    headline: t('notifications.email.void.headline', { receipt_no: sale.receipt_no }),
    intro: [intro],
    preheader: intro,
    summary: {
      label: t('notifications.email.void.cancelled'),
      value: amount,
      caption: sale.voided_at && when(sale.voided_at),
    },
    blocks,
  };
}

/**
 * Reads the sale once and returns it with its blocks, so that the headline and summary of a caller
 * agree with the details below them.
 */
function saleBlocks(ctx: ServiceContext, { t, translator, locale, money, when }: Formatting, id: number) {
  const sale = readSale(ctx, id);
  const { items, subtotal, taxIncluded } = receiptAmounts(sale, saleItems(ctx, id));
  const tax = taxIncluded ? t('printing.receipt.includes_tax') : t('printing.receipt.tax');
  const outlet = outletOf(ctx, sale.branch_id, sale.warehouse_id);
  // Returns a list of one or none, so that a row with an amount of 0 disappears when it is spread
  // into the totals.
  const total = (label: string, amount: number, sign?: string) =>
    amount ? [{ label, value: money(amount, sign) }] : [];
  // Shows what was handed over and not only what was kept: for a sale of 1000 paid with 1500 the
  // lines read 15.00 and a change of 5.00. Change and balance due appear only above zero.
  const payment = knownFacts(
    ...asHandedOver(ctx, salePayments(ctx, id), sale.change_due).map(
      ({ method_name, amount }) => [method_name || t('printing.receipt.payment'), money(amount)] as const,
    ),
    [t('printing.receipt.change'), sale.change_due > 0 && money(sale.change_due)],
    [t('printing.receipt.balance_due'), sale.balance_due > 0 && money(sale.balance_due)],
  );
  // Each remark that is filled in gets a block of its own further down, after the payment.
  const remarks = knownFacts(
    [t('notifications.email.discount_reason'), sale.discount_reason],
    [t('notifications.email.note'), sale.note],
  );
  // Where the tax goes depends on the prices. On top of them it is part of the sum and stands
  // before the total, as 1200 and 240 make 1440. Already inside them it stands after the total as
  // information, because the rows above would otherwise seem not to add up.
  const blocks: EmailBlock[] = [
    {
      facts: knownFacts(
        [t('notifications.email.receipt_no'), sale.receipt_no],
        // `sale_date` is a day without a time.
        [t('printing.receipt.date'), when(sale.created_at)],
        [t('notifications.email.outlet'), outlet],
        [t('notifications.email.cashier'), sale.cashier_name],
        [t('printing.receipt.customer'), sale.customer_name ?? t('printing.receipt.walk_in')],
      ),
    },
    {
      title: t('printing.receipt.items'),
      table: saleLinesTable(translator, items, money, locale),
      totals: [
        { label: t('printing.receipt.subtotal'), value: money(subtotal) },
        ...total(t('printing.receipt.discount'), sale.discount_total, '−'),
        ...total(t('sales.list.detail.points'), sale.points_discount, '−'),
        ...(taxIncluded ? [] : total(tax, sale.tax_total)),
        { label: t('notifications.email.total'), value: money(sale.total), strong: true },
        ...(taxIncluded ? total(tax, sale.tax_total) : []),
      ],
    },
    ...(payment.length > 0 ? [{ title: t('printing.receipt.payment'), facts: payment }] : []),
    ...remarks.map((fact) => ({ facts: [fact] })),
  ];
  // The opening sentence needs someone to name, while the facts above just leave out a missing
  // cashier.
  const cashier = sale.cashier_name ?? t('notifications.email.someone');
  return { sale, subtotal, blocks, outlet, cashier, lines: items.length };
}

type Refund = Tables['sale_returns'] & { processed_by: string | null; method: string | null };

export function refundEmail(
  ctx: ServiceContext,
  { t, money, when, num }: Formatting,
  id: number,
): EmailContent | undefined {
  // Left joins, so a refund without a known user or payment method is still found, with null for
  // the name.
  const refund = ctx.db
    .prepare<Refund>(
      `SELECT r.*, u.full_name AS processed_by, m.name AS method FROM sale_returns r
       LEFT JOIN users u ON u.id = r.user_id LEFT JOIN payment_methods m ON m.id = r.refund_method_id WHERE r.id = ?`,
    )
    .get(id);
  if (!refund) return undefined;
  const sale = readSale(ctx, refund.sale_id);
  // The quantity and amount are those of the return, which may be only part of the line sold; the
  // sale item gives just the name.
  const lines = ctx.db
    .prepare<{ name: string; quantity: number; amount: number }>(
      `SELECT i.name, r.quantity, r.amount FROM sale_return_items r JOIN sale_items i ON i.id = r.sale_item_id
       WHERE r.return_id = ? ORDER BY r.id`,
    )
    .all(id);
  const amount = money(refund.refund_total);
  // The rest came off what the customer owes.
  const { payout } = refund;
  // Stays false when the payout is unknown or equals the whole refund. For 1000 refunded with a
  // payout of 0 it says that 0 was paid back.
  const paidBack =
    payout !== null &&
    payout !== refund.refund_total &&
    t('sales.list.detail.paid_back', { amount: money(payout) });
  const customer = sale.customer_name ?? t('printing.receipt.walk_in');
  const intro = t('notifications.email.refund.intro', { amount, customer, receipt_no: sale.receipt_no });
  // The refund's own branch goes before that of the sale, since goods can come back somewhere
  // else. The method is left out for a payout of 0, because no money moved, and a partial payout
  // shows both the method and the amount.
  const facts = knownFacts(
    [t('notifications.email.refund.number'), refund.return_no],
    [t('notifications.email.refund.original'), sale.receipt_no],
    [t('printing.receipt.date'), when(refund.created_at)],
    [t('notifications.email.outlet'), outletOf(ctx, refund.branch_id ?? sale.branch_id, sale.warehouse_id)],
    [t('notifications.email.refund.by'), refund.processed_by],
    [t('printing.receipt.customer'), customer],
    [
      t('notifications.email.refund.method'),
      [payout !== 0 && refund.method, paidBack].filter(Boolean).join(' · '),
    ],
    [
      t('notifications.email.refund.restocked'),
      t(refund.restock ? 'notifications.email.yes' : 'notifications.email.no'),
    ],
    [t('notifications.email.reason'), refund.reason],
  );
  const items: EmailBlock = {
    title: t('notifications.email.refund.items'),
    table: {
      columns: [
        { label: t('printing.receipt.item') },
        { label: t('printing.receipt.qty'), align: 'center' },
        { label: t('printing.receipt.amount'), align: 'end' },
      ],
      rows: lines.map((line) => ({ cells: [line.name, num(line.quantity), money(line.amount)] })),
    },
  };
  // A refund without lines keeps its facts but gets no empty table.
  return {
    headline: t('notifications.email.refund.headline', { return_no: refund.return_no, amount }),
    intro: [intro],
    preheader: intro,
    summary: {
      label: t('notifications.email.refund.total'),
      value: amount,
      caption: when(refund.created_at),
    },
    blocks: lines.length > 0 ? [{ facts }, items] : [{ facts }],
  };
}
