import { msg } from '../../../shared/i18n/descriptor.ts';
import { type CartLine, linesGross } from '../../../shared/sales/cart.ts';
import {
  type TradeGroup,
  type TradeSource,
  type TradeWorkKind,
  type TradeWorkPart,
  tradeGroups,
  tradeSourceKey,
} from '../../../shared/tradeWork/tradeWork.ts';
import type { ServiceContext } from '../../context.ts';
import { WORK_TABLES } from '../../db/references.ts';
import { updateRow } from '../../db/rows.ts';
import { saleOfWork } from '../../db/syncedColumns.ts';
import { noteWorkToSettle } from '../../db/workToSettle.ts';
import { AppError, invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import type { SoldSerial } from '../inventory/records.ts';
import { billedProduct } from './billing.ts';
import {
  activeProviders,
  findTradeProvider,
  localWorkId,
  type PartReturn,
  soldIn,
  soldWork,
  type TradeReversal,
  type TradeSettlement,
  type TradeWorkProvider,
  workUuid,
} from './providers.ts';
import type { TradeBill, TradeWorkItem } from './records.ts';

export function openWork(ctx: ServiceContext, query: ChannelData<'tradeWork.open'> = {}): TradeWorkItem[] {
  requireUser(ctx);
  const search = query.search?.trim() ?? '';
  const limit = Math.min(200, Math.max(1, query.limit ?? 50));
  return activeProviders(ctx)
    .filter(({ kind }) => !query.kinds?.length || query.kinds.includes(kind))
    .flatMap((provider) => provider.open(ctx, { search, limit }))
    .slice(0, limit * 4);
}

export function billWork(
  ctx: ServiceContext,
  { kind, id, part, amount }: TradeSource & { amount?: number | null },
): TradeBill {
  const options = part === 'deposit' ? { amount: amount ?? undefined } : {};
  const provider = requireActiveProvider(ctx, kind);
  // A trade's first bill makes the product that its work is sold as, and a refused bill must not leave that behind.
  return ctx.db.transaction(() => billOf(ctx, provider, { id, part }, options));
}

function billOf(
  ctx: ServiceContext,
  provider: TradeWorkProvider,
  { id, part }: Pick<TradeSource, 'id' | 'part'>,
  options: { amount?: number },
): TradeBill {
  const bill = provider.bill(ctx, id, part, options);
  const untaxed = bill.lines.filter(({ tax_rate }) => tax_rate === null);
  const ids = new Set(untaxed.map(({ product_id }) => product_id));
  const rates = new Map([...ids].map((product) => [product, billedProduct(ctx, product).tax_rate]));
  const lines = bill.lines.map((line) => ({
    ...line,
    tax_rate: line.tax_rate ?? rates.get(line.product_id),
  }));
  return { ...bill, lines };
}

function requireActiveProvider(ctx: ServiceContext, kind: TradeWorkKind): TradeWorkProvider {
  const provider = activeProviders(ctx).find((active) => active.kind === kind);
  if (!provider) throw new AppError('forbidden', msg('errors.trade.not_allowed'), undefined, 403);
  return provider;
}

export type PreparedBill = {
  provider: TradeWorkProvider;
  source: TradeSource;
  bill: TradeBill;
  /** The bill's lines less its discount and deposits. Below 0 when the deposits exceed the bill. */
  amount: number;
};

export type PreparedTrade = {
  /** The cart, with each piece of work replaced by the lines of its fresh bill. */
  lines: CartLine[];
  customer_id: number | null;
  /** The sale's source and reference; null unless the cart is one piece of work and nothing else. */
  source: string | null;
  source_ref_id: number | null;
  bills: PreparedBill[];
};

/** Bills the cart's work again. The till's own prices for work are never sold: they only reveal a change. */
export function prepareTradeLines(ctx: ServiceContext, cart: readonly CartLine[]): PreparedTrade {
  const billAtLine = new Map(tradeGroups(cart).map((group) => [group.lines[0], billAgain(ctx, group)]));
  const bills = [...billAtLine.values()];
  const lines = cart.flatMap((line) => {
    if (!line.source) return line;
    const work = billAtLine.get(line);
    // The fresh bill doesn't know which numbered units the cashier hands over.
    const shown = cart.filter((one) => tradeSourceKey(one.source) === tradeSourceKey(line.source));
    return (
      work?.bill.lines.map((billed, place) => ({
        ...billed,
        source: work.source,
        serials: shown[place]?.product_id === billed.product_id ? shown[place].serials : undefined,
      })) ?? []
    );
  });
  const only = bills.length === 1 && lines.every((line) => line.source) ? bills[0] : undefined;
  return {
    lines,
    customer_id: bills.find(({ bill }) => bill.customer_id)?.bill.customer_id ?? null,
    source: only?.provider.saleSource ?? null,
    source_ref_id: only?.source.id ?? null,
    bills,
  };
}

/** The till then bills the work again before anything is paid. */
export function workChanged(ref: string, details = {}): AppError {
  return new AppError('work_changed', msg('errors.trade.work_changed', { ref }), { ref, ...details }, 409);
}

function billAgain(ctx: ServiceContext, { source, lines }: TradeGroup<CartLine>): PreparedBill {
  const provider = requireActiveProvider(ctx, source.kind);
  const shown = linesGross(lines);
  const bill = billOf(ctx, provider, source, source.part === 'deposit' ? { amount: shown } : {});
  const expected = linesGross(bill.lines);
  if (expected !== shown) throw workChanged(bill.ref, { expected });
  // Another computer's sale arrives a moment before the news that the work has closed.
  if (source.part !== 'deposit' && otherSale(ctx, source, workUuid(ctx, source.kind, source.id), null)) {
    const { ref } = bill;
    throw invalid(
      bill.deposit_credit > 0
        ? msg('errors.trade.deposit_already_used', { ref })
        : msg('errors.trade.nothing_owing', { ref }),
    );
  }
  return { provider, source, bill, amount: expected - bill.prior_discount - bill.deposit_credit };
}

/** Records the money on each piece of work. Call it after the sale's lines, stock and payments are written. */
export function settleTrade(
  ctx: ServiceContext,
  trade: PreparedTrade,
  done: Omit<TradeSettlement, 'amount'>,
  /** What the sale charges for a piece of work. Without it, the work's own bill holds. */
  charged?: (source: TradeSource) => number,
): void {
  for (const { provider, source, bill, amount } of trade.bills) {
    const taken = charged ? charged(source) - bill.deposit_credit : amount;
    provider.settle(ctx, source.id, source.part, { ...done, amount: taken });
  }
}

type WorkOfSale = {
  kind: string;
  id: number | null;
  uuid: string | null;
  part: TradeWorkPart;
  amount: number;
  quantity_left: number;
  in_this_return: number;
};

/** The numbered units that were fitted in the work that a sale paid for, and that the customer still has. */
export function serialsOfSoldWork(ctx: ServiceContext, saleId: number): SoldSerial[] {
  const works = ctx.db
    .prepare<Pick<WorkOfSale, 'kind' | 'id' | 'uuid'>>(
      `SELECT DISTINCT source_kind AS kind, source_id AS id, source_uuid AS uuid
       FROM sale_items WHERE sale_id = ? AND source_kind IS NOT NULL`,
    )
    .all(saleId);
  return works.flatMap(({ kind, id, uuid }) => {
    const provider = findTradeProvider(kind);
    const work = provider?.soldSerials && localWorkId(ctx, provider.kind, id, uuid);
    return work ? provider.soldSerials!(ctx, work, saleId) : [];
  });
}

/**
 * Undoes the work that a sale paid for. A refund reverses a piece of work only with its last unit: call this after
 * `returned_quantity` is written, with the returned lines' ids. Several returns of other computers have no one id.
 */
export function reverseTradeSale(
  ctx: ServiceContext,
  saleId: number,
  by: TradeReversal['by'],
  { lines, ...returned }: { lines: readonly number[] } & Partial<PartReturn> = { lines: [] },
  depositsPaidBack: (work: TradeSource, uuid: string | null) => TradeReversal['paid_back'] = () => [],
): void {
  const works = ctx.db
    .prepare<WorkOfSale>(
      `SELECT source_kind AS kind, source_id AS id, MAX(source_uuid) AS uuid, source_part AS part,
         SUM(line_total) AS amount, ROUND(SUM(MAX(quantity - returned_quantity, 0)), 6) AS quantity_left,
         MAX(sale_items.id IN (SELECT value FROM json_each(?))) AS in_this_return
       FROM sale_items WHERE sale_id = ? AND source_kind IS NOT NULL
       GROUP BY source_kind, source_id, source_part ORDER BY MIN(sale_items.id)`,
    )
    .all(JSON.stringify(lines), saleId);
  for (const work of works) {
    if (by === 'refund' && !work.in_this_return) continue;
    const provider = findTradeProvider(work.kind);
    const id = provider && localWorkId(ctx, provider.kind, work.id, work.uuid);
    if (!provider || !id) continue;
    if (by === 'refund' && (work.quantity_left > 0 || soldWork(provider.kind).outlastsReturn)) {
      provider.returnPart?.(ctx, id, { return_id: null, serials: [], ...returned, sale_id: saleId });
      continue;
    }
    const paid_back = depositsPaidBack({ kind: provider.kind, id, part: work.part }, work.uuid);
    // Another sale of the work may owe the deposit that this one gives up now.
    if (work.uuid && isInSeveralSales(ctx, work.uuid)) noteWorkToSettle(ctx.db, work.uuid);
    if (passToOtherSale(ctx, { kind: provider.kind, id }, work.uuid, saleId)) {
      provider.passOn?.(ctx, id, { sale_id: saleId, by });
      continue;
    }
    const returned_before = by === 'refund' ? returnedBefore(ctx, saleId, work.uuid) : [];
    const reversal = {
      sale_id: saleId,
      receipt_id: null,
      return_id: returned.return_id ?? null,
      amount: work.amount,
      by,
      paid_back,
      returned_before,
    };
    provider.reverse(ctx, id, work.part, reversal);
  }
}

/**
 * For each line of some work what returns before its last one brought back: no more than was sold, though two computers may
 * both have taken a piece back. Checkout sells the lines as they were billed.
 */
function returnedBefore({ db }: ServiceContext, saleId: number, uuid: string | null): number[] {
  return db
    .prepare<{ quantity: number }>(
      `WITH back AS MATERIALIZED (
         SELECT i.id, b.quantity, r.id AS return_id, r.created_at, r.uuid
         FROM sale_items i JOIN sale_return_items b ON b.sale_item_id = i.id JOIN sale_returns r ON r.id = b.return_id
         WHERE i.sale_id = ?1 AND i.source_uuid = ?2
       )
       SELECT MIN(i.quantity, (SELECT ROUND(TOTAL(quantity), 6) FROM back WHERE back.id = i.id AND return_id <>
           (SELECT return_id FROM back ORDER BY created_at DESC, uuid DESC LIMIT 1))) AS quantity
       FROM sale_items i WHERE i.sale_id = ?1 AND i.source_uuid = ?2 ORDER BY i.id`,
    )
    .all(saleId, uuid)
    .map(({ quantity }) => quantity);
}

function otherSale(
  ctx: ServiceContext,
  { kind }: { kind: TradeWorkKind },
  uuid: string | null,
  saleId: number | null,
): number | null {
  return ctx.db
    .prepare<{ other: number | null }>(`SELECT ${saleOfWork(soldWork(kind), '?1', '?2')} AS other`)
    .get(uuid, saleId)!.other;
}

const isInSeveralSales = ({ db }: ServiceContext, uuid: string) =>
  db
    .prepare<{ several: 0 | 1 }>(
      'SELECT MIN(sale_id) <> MAX(sale_id) AS several FROM sale_items WHERE source_uuid = ?',
    )
    .get(uuid)!.several === 1;

/** Another computer may have charged the same work before it heard of this sale. Then the work stays paid, by that sale. */
function passToOtherSale(
  ctx: ServiceContext,
  work: { kind: TradeWorkKind; id: number },
  uuid: string | null,
  saleId: number,
): boolean {
  if (!uuid || soldIn(ctx, work) !== saleId) return false;
  const other = otherSale(ctx, work, uuid, saleId);
  if (!other) return false;
  updateRow(ctx, WORK_TABLES[work.kind], work.id, { sale_id: other });
  return true;
}
