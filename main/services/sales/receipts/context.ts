/*
 * Collects from the database what a sale's receipt and a deposit's receipt show, each as one
 * object, and writes nothing. Both start from the stored record and the head for the chosen
 * printer, then turn stored payments into what the customer handed over and leave out a walk-in
 * customer. A sale's lines also get their serials and units, and money paid ahead for trade work
 * moves from the payments to the work that it was for.
 */
import { sayAgain } from '../../../../shared/i18n/sayAgain.ts';
import { roundMoney } from '../../../../shared/money.ts';
import { withPaper } from '../../../../shared/printing/receiptLayoutRules.ts';
import type { PaperSize } from '../../../../shared/settings/receipt.ts';
import type { TradeWorkKind, TradeWorkPart } from '../../../../shared/tradeWork/tradeWork.ts';
import type { ServiceContext } from '../../../context.ts';
import { copyLabelText } from '../../documents/docWords.ts';
import { businessContact, resolveReceiptLogo } from '../../documents/letterhead.ts';
import { receiptHead } from '../../printing/documentPaper.ts';
import { moduleEnabled } from '../../settings/modules.ts';
import { localWorkId, workReference } from '../../tradeWork/providers.ts';
import { getDeposit } from '../deposits.ts';
import { getSaleFor } from '../queries.ts';
import type {
  DepositReceiptContext,
  ReceiptContext,
  ReceiptItem,
  ReceiptWork,
  SaleItem,
  SalePayment,
} from '../records.ts';
import { paymentMethods, sumOf } from '../tenders.ts';

/** The renderers never read the database: everything that a receipt prints is gathered here. */

export type ReceiptOptions = {
  /**
   * Both kinds of receipt pass this through copyLabelText in the language of the receipt.
   */
  copyLabel?: string | null;
  /**
   * Takes precedence over the paper in the settings. A sale's receipt gets its settings adapted to
   * it, a deposit's receipt only the size.
   */
  paper?: PaperSize | null;
  /** The printer that it is for, if that isn't the usual one. */
  printer_profile_id?: number | null;
};

/**
 * Deposits are left out of the payments because workOnReceipt shows them with their work. If that
 * work no longer exists, salePayments gives no source_uuid, and the deposit is listed like any
 * other payment.
 */
export function receiptContext(
  ctx: ServiceContext,
  saleId: number,
  options: ReceiptOptions = {},
): ReceiptContext {
  // Reads as the person who asks: getSaleFor also checks that they may open this sale, which
  // getSale alone would not.
  const { sale, items, payments, account_payments, returns } = getSaleFor(ctx, saleId);
  const head = receiptHead(ctx, sale, options.printer_profile_id);
  const customer = registeredCustomer(ctx, sale.customer_id);
  const isOnline = sale.source === 'woocommerce';
  return {
    ...head,
    settings: options.paper ? withPaper(head.settings, options.paper) : head.settings,
    sale,
    items: withSerialsAndUnits(ctx, saleId, items).map((item) => {
      // On a website's order the note is our own mark for what is no goods, such as "shipping".
      const isOurText = item.source_kind || (isOnline && item.note);
      // Names that the program wrote itself are said again in the receipt's language, while names
      // of goods stay as they were sold. An online order prints no notes at all.
      return {
        ...item,
        name: isOurText ? sayAgain(head.t, item.name) : item.name,
        note: isOnline ? null : item.note,
      };
    }),
    payments: [
      ...asHandedOver(
        ctx,
        payments.filter((payment) => !payment.source_uuid),
        sale.change_due,
      ),
      // A copy may be printed after some of the debt was paid, and has to add up as well.
      ...account_payments,
    ],
    returns,
    work: workOnReceipt(ctx, saleId, payments),
    cashier: isOnline ? head.t.tk('reports.value.online_store') : (sale.cashier_name ?? '—'),
    customer: customer && {
      ...customer,
      loyalty_points: moduleEnabled(ctx.db, 'loyalty') ? customer.loyalty_points : 0,
    },
    copyLabel: copyLabelText(head.t, options.copyLabel),
  };
}

/**
 * Texts that are empty become null, and the address and phone of the organization give way to
 * those that businessContact chooses from the settings.
 */
export function depositContext(
  ctx: ServiceContext,
  depositId: number,
  options: ReceiptOptions = {},
): DepositReceiptContext {
  const deposit = getDeposit(ctx, depositId);
  const { t, organization, settings, branding, currency } = receiptHead(
    ctx,
    deposit,
    options.printer_profile_id,
  );
  const { address, phone } = businessContact(organization, settings);
  const customer = registeredCustomer(ctx, deposit.customer_id);
  return {
    t,
    deposit: {
      ...deposit,
      lines: deposit.lines.map((line) => ({ ...line, title: line.title && sayAgain(t, line.title) })),
      payments: asHandedOver(ctx, deposit.payments, deposit.change_due),
    },
    organization: { ...organization, address, phone },
    paper: options.paper ?? settings.paper_width,
    header: settings.header || null,
    footer: settings.footer || null,
    logo: resolveReceiptLogo(settings, branding, organization.logo_path),
    currency,
    customer: customer && { name: customer.name, phone: customer.phone },
    copyLabel: copyLabelText(t, options.copyLabel),
  };
}

/**
 * The fields for foreign money are optional, so payments of sales and of deposits both fit.
 */
type StoredTender = { payment_method_id: number; amount: number } & Partial<
  Pick<SalePayment, 'currency' | 'foreign_amount' | 'exchange_rate'>
>;

/** Cash is stored less its change. The receipt shows what was handed over, so that its payments less the change add up. */
export function asHandedOver<Payment extends StoredTender>(
  ctx: ServiceContext,
  payments: Payment[],
  change: number,
): Payment[] {
  const methods = paymentMethods(ctx);
  const isCash = (payment: Payment) => methods.get(payment.payment_method_id)?.kind === 'cash';
  // The change that no payment accounts for yet. Foreign notes take their share first, and the
  // shop's own cash gets the rest.
  let left = change;
  const whole = payments.map((payment) => {
    // Of 20 notes at a rate of 100, stored as 1500, the receipt shows 2000, and 500 of the change
    // is accounted for.
    if (!payment.foreign_amount || !payment.exchange_rate) return payment;
    const amount = roundMoney(payment.foreign_amount * payment.exchange_rate);
    left -= amount - payment.amount;
    return { ...payment, amount };
  });
  // Only the first payment in own cash is raised, or the change would be added twice. With 1700
  // stored and 300 change it shows 2000.
  const cash = whole.find((payment) => isCash(payment) && !payment.foreign_amount);
  if (cash)
    return whole.map((payment) => (payment === cash ? { ...cash, amount: cash.amount + left } : payment));
  // All of the shop's own notes went back, and left no payment.
  const foreign = left > 0 && whole.find(isCash);
  // For 1500, somebody hands over foreign notes worth 2000 and 100 in own cash, and gets 600 back.
  // Stored is only 1500 in foreign money, so 600 - 500 = 100 is left and gets a line of its own:
  // 2100 less 600 is 1500 again.
  return foreign ? [{ ...foreign, amount: left, currency: null, foreign_amount: null }, ...whole] : whole;
}

/** The trade work that a sale pays for, in the order of its lines. */
function workOnReceipt(ctx: ServiceContext, saleId: number, payments: readonly SalePayment[]): ReceiptWork[] {
  // Several lines for the same part of a work become one entry. MAX skips NULL, so a uuid on any
  // of those lines is found.
  return ctx.db
    .prepare<{ kind: TradeWorkKind; id: number; part: TradeWorkPart; uuid: string | null }>(
      `SELECT source_kind AS kind, source_id AS id, source_part AS part, MAX(source_uuid) AS uuid
       FROM sale_items WHERE sale_id = ? AND source_kind IS NOT NULL
       GROUP BY source_kind, source_id, source_part ORDER BY MIN(sale_items.id)`,
    )
    .all(saleId)
    .map(({ kind, id, part, uuid }) => {
      // The stored id may not be the one that the work has in this database. If the work isn't
      // found, the receipt prints the stored id as its reference.
      const localId = localWorkId(ctx, kind, id, uuid);
      return {
        kind,
        id,
        part,
        ref: (localId && workReference(ctx, kind, localId)) || String(id),
        deposits_paid: sumOf(
          payments.filter(({ source_uuid, amount }) => source_uuid && source_uuid === uuid && amount > 0),
        ),
      };
    });
}

function withSerialsAndUnits(ctx: ServiceContext, saleId: number, items: readonly SaleItem[]): ReceiptItem[] {
  const serials = ctx.db
    .prepare<{ line: number | null; goods: string; serial: string }>(
      `SELECT sale_item_id AS line, product_id || ':' || COALESCE(variant_id, '') AS goods, serial
       FROM product_serials WHERE sale_id = ? ORDER BY id`,
    )
    .all(saleId);
  // Goods without a unit drop out of this join and end up with null. An empty abbreviation gives
  // way to the unit's full name.
  const units = ctx.db
    .prepare<{ id: number; unit: string }>(
      `SELECT i.id, COALESCE(NULLIF(u.abbreviation, ''), u.name) AS unit
       FROM sale_items i JOIN products p ON p.id = i.product_id JOIN units u ON u.id = p.unit_id WHERE i.sale_id = ?`,
    )
    .all(saleId);
  // Keys are line ids as numbers, or goods as text such as "7:" or "7:3", so the two kinds can't
  // collide in one map.
  const left = Map.groupBy(serials, ({ line, goods }) => line ?? goods);
  // Numbers sold before they named their line: two lines of the same goods share them out, in their order.
  const serialsOf = ({ id, product_id, variant_id, quantity, returned_quantity }: SaleItem) =>
    [
      ...(left.get(id) ?? []),
      ...(left.get(`${product_id}:${variant_id ?? ''}`)?.splice(0, Math.ceil(quantity - returned_quantity)) ??
        []),
    ].map(({ serial }) => serial);
  const unitOf = new Map(units.map(({ id, unit }) => [id, unit]));
  // Has to run once for each line and in order, since serialsOf takes what it hands out from the
  // shared list. Of A, B and C, a line of two gets A and B, and the next line of the same goods
  // gets C.
  return items.map((item) => ({
    ...item,
    serials: serialsOf(item),
    unit: unitOf.get(item.id) ?? null,
  }));
}

/**
 * Null for a sale without a customer as well as for a walk-in: an id of NULL matches no row.
 */
function registeredCustomer(ctx: ServiceContext, id: number | null): ReceiptContext['customer'] {
  const customer = ctx.db
    .prepare<NonNullable<ReceiptContext['customer']>>(
      'SELECT name, phone, loyalty_points FROM customers WHERE id = ? AND is_walk_in = 0',
    )
    .get(id);
  return customer ?? null;
}
