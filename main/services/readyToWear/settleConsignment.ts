/*
 * Books what a partner reports about goods on consignment, and undoes such a report. Both ways run
 * in one transaction: they read the consignment, adjust its lines, stock, journal and the
 * partner's account, then set the status from what is still out. asSent supplies the cost and
 * warehouse of the sending to both, so that sold pieces are booked out and back at the same cost.
 * checkedReports vets the whole input before settleConsignment writes anything, and takeBack puts
 * returned pieces on the shelf.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import { asSameAct, isDoneElsewhere } from '../../db/sameAct.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { changeAccountBalance } from '../customers/balance.ts';
import { batchAt } from '../inventory/batches.ts';
import { moveEntered } from '../inventory/counts/lateDocuments.ts';
import type { BeforeCount } from '../inventory/counts/questions.ts';
import { stockCost } from '../inventory/goods.ts';
import { defaultWarehouseId } from '../inventory/places.ts';
import { moveStock } from '../inventory/portions.ts';
import { handOverSerials, landSerials, sendAgain } from '../inventory/serials.ts';
import { postJournal, signedLine } from '../ledger/posting.ts';
import { getConsignment } from './consignments.ts';
import type { ConsignmentDetail, ConsignmentLine } from './records.ts';

type Settlement = ChannelData<'rtw.settleConsignment'>;

/** Records what the partner sold and sent back since the last report, and charges their account for what was sold. */
export function settleConsignment(ctx: ServiceContext, input: Settlement): ConsignmentDetail {
  requireUser(ctx);
  const { id } = input;
  return ctx.db.transaction(() => {
    const { consignment, lines } = getConsignment(ctx, id);
    const { consignment_no, partner_customer_id } = consignment;
    if (consignment.status !== 'open')
      throw invalid(msg('errors.rtw.consignment_no_settled', { consignment_no }));

    // Taken once, so that all rows of this settlement carry the same time.
    const created_at = now();
    let revenue = 0;
    let cost = 0;
    // checkedReports returns a finished array, so a bad line further down is refused before the
    // first line is written.
    for (const { line, sold, returned, ...serials } of checkedReports(lines, input.lines)) {
      const { product_id, variant_id } = line;
      const { unitCost, warehouseId } = asSent(ctx, id, line);
      const back = { product_id, variant_id, warehouse_id: warehouseId, quantity: returned };
      // The serial lists may be shorter than the quantities, or empty, since numbers are optional
      // in a report.
      landSerials(ctx, back, serials.returned_serials);
      handOverSerials(ctx, product_id, serials.sold_serials, partner_customer_id);
      const { before_count } = input;
      // Just the returned pieces move stock. Sold ones left the warehouse when the consignment was
      // sent, so moving them here would count them twice.
      if (returned > 0)
        takeBack(ctx, consignment, line, { quantity: returned, unitCost, warehouseId, before_count });
      // The revenue below is the difference of two rounded running totals. At 9.99 with money in
      // cents, selling 0.3, 0.3 and 0.4 charges 3.00, 2.99 and 4.00, together 9.99; rounding each
      // report by itself would charge 10.00.
      const qty_sold = tidyQuantity(line.qty_sold + sold);
      updateRow(
        ctx,
        'consignment_lines',
        line.id,
        { qty_sold, qty_returned: tidyQuantity(line.qty_returned + returned) },
        false,
      );
      // Sold and returned numbers go into one list, so the report tells which pieces it named but
      // not which way each went.
      const named = [...serials.sold_serials, ...serials.returned_serials];
      const serials_json = named.length > 0 ? JSON.stringify(named) : null;
      const report = { consignment_id: id, line_id: line.id, sold, returned, created_at, serials_json };
      insertRow(ctx, 'consignment_reports', report, false);
      // From the running total, so that the charges for fractions add up to the line's value.
      revenue += roundMoney(qty_sold * line.unit_price) - roundMoney(line.qty_sold * line.unit_price);
      // Cost is rounded for each report and not from the running total. takeReportBack rounds the
      // same product, so both arrive at one figure as long as asSent finds the sending.
      cost += roundMoney(sold * unitCost);
    }

    // A report with returns alone charges nothing, so it also goes through for a consignment
    // without a partner account.
    if (revenue > 0) {
      if (!partner_customer_id) throw notFound(msg('errors.missing.customer'));
      changeAccountBalance(ctx, partner_customer_id, revenue);
    }
    // Two pairs, each with one figure on both sides, so the entry balances whatever the revenue
    // and cost are.
    postJournal(ctx, {
      memo: english('finance.memo.consignment_sold', { number: consignment_no }),
      reference_type: 'consignment',
      reference_id: id,
      lines: [
        { account: '1100', debit: revenue },
        { account: '4000', credit: revenue },
        { account: '5000', debit: cost },
        { account: '1200', credit: cost },
      ],
    });
    // Has to follow the line updates, because the status is worked out from the lines as they are
    // read again.
    updateStatus(ctx, id);
    audit(ctx, 'consignment.settled', 'consignment', id, null, { revenue, lines: input.lines });
    return getConsignment(ctx, id);
  });
}

/** Undoes a report that was a mistake, or that another computer had written down too: what it sold, and what it put back. */
export function takeReportBack(
  ctx: ServiceContext,
  { id, reported_at }: ChannelData<'rtw.takeReportBack'>,
): ConsignmentDetail {
  requireUser(ctx);
  return ctx.db.transaction(() => {
    const { consignment, lines, reports } = getConsignment(ctx, id);
    const report = reports.find((one) => one.reported_at === reported_at);
    // Named by the consignment's uuid and the report's time instead of a local row id, so that the
    // act can be recognised on another computer.
    const act = [consignment.uuid, 'take back', reported_at];
    // An unknown report, one already taken back here and one taken back elsewhere all end in the
    // same message.
    if (!report || report.taken_back_at || isDoneElsewhere(ctx, act))
      throw invalid(msg('errors.rtw.report_taken_back'));

    const memo = english('finance.memo.consignment_taken_back', { number: consignment.consignment_no });
    const taken_back_at = now();
    let revenue = 0;
    let cost = 0;
    let lost = 0;
    asSameAct(ctx, act, () => {
      for (const { id: reportId, line_id, sold, returned } of report.lines) {
        const line = lines.find((one) => one.id === line_id)!;
        const { unitCost, warehouseId } = asSent(ctx, id, line);
        // More than was sent never came back, and is off the shelf already.
        const back = tidyQuantity(returned - Math.max(0, line.qty_returned - line.qty_sent));
        // Example: 5 sent, and two reports returned 4 and 3, so qty_returned is 7. Taking back the
        // 3 removes 3 - (7 - 5) = 1 piece from the shelf, and qty_returned falls to 4.
        if (back > 0) {
          // The pieces leave the shelf at what stock costs today, which may differ from the cost
          // at which they were sent.
          const costNow = stockCost(ctx, line);
          moveStock(ctx, {
            product_id: line.product_id,
            variant_id: line.variant_id,
            warehouse_id: warehouseId,
            movement_type: 'transfer_out',
            quantity: -back,
            unit_cost: costNow,
            reference_type: 'consignment',
            reference_id: id,
            note: memo,
            // Somebody may have sold pieces that never came.
            allow_negative: true,
          });
          // The difference between the two costs. Two pieces that cost 12 now and 10 when sent
          // give 24 - 20 = 4; if the cost has fallen since, the figure is negative.
          lost += roundMoney(back * costNow) - roundMoney(back * unitCost);
        }
        // `line` was read before the loop and keeps the old counts, which the revenue below needs
        // for its difference.
        const qty_sold = tidyQuantity(line.qty_sold - sold);
        // The report row is marked and not deleted, and that mark is what stops a second undo.
        updateRow(ctx, 'consignment_reports', reportId, { taken_back_at }, false);
        const left = { qty_sold, qty_returned: tidyQuantity(line.qty_returned - returned) };
        updateRow(ctx, 'consignment_lines', line_id, left, false);
        revenue += roundMoney(line.qty_sold * line.unit_price) - roundMoney(qty_sold * line.unit_price);
        cost += roundMoney(sold * unitCost);
      }
      // Mirrors the entry of settleConsignment with the sides swapped. The last two lines carry
      // `lost` with opposite signs, so the entry still balances.
      postJournal(ctx, {
        memo,
        reference_type: 'consignment',
        reference_id: id,
        lines: [
          { account: '4000', debit: revenue },
          { account: '1100', credit: revenue },
          { account: '1200', debit: cost },
          { account: '5000', credit: cost },
          // With the partner, the pieces are worth what they cost when they left.
          signedLine('5100', lost),
          signedLine('1200', -lost),
        ],
      });
    });
    // The `!` holds because settleConsignment refuses to charge revenue when there is no partner
    // account.
    if (revenue > 0) changeAccountBalance(ctx, consignment.partner_customer_id!, -revenue);
    // Two computers may have reported the same pieces, so only those that no other report names are with the partner.
    for (const line of getConsignment(ctx, id).lines) {
      const before = lines.find((one) => one.id === line.id)!;
      // Compares the numbers with the partner before and after the undo. If A1 was there before
      // and A1 and A2 are now, just A2 is sent again; a number that another report still names
      // doesn't turn up.
      const again = new Set(line.serials).difference(new Set(before.serials));
      sendAgain(ctx, line.product_id, again);
    }
    updateStatus(ctx, id);
    audit(ctx, 'consignment.report_taken_back', 'consignment', id, null, { revenue, lines: report.lines });
    return getConsignment(ctx, id);
  });
}

/** Also writes the consignment when it stays open: its lines reach the other devices inside it. */
function updateStatus(ctx: ServiceContext, id: number): void {
  // One line with pieces left is enough to keep it open, so undoing a report can open a settled
  // consignment again.
  const isOpen = getConsignment(ctx, id).lines.some(({ with_partner }) => with_partner > 0);
  updateRow(ctx, 'consignments', id, { status: isOpen ? 'open' : 'settled' });
}

/** The warehouse that the pieces left, and what one cost then: deliveries may have changed the average since. */
function asSent(
  ctx: ServiceContext,
  consignmentId: number,
  line: ConsignmentLine,
): { unitCost: number; warehouseId: number } {
  // Returns are stored under the same reference, so the lowest id is taken to get the sending. `IS
  // ?` also matches a style without a size, where `= ?` would find nothing for null. The plus sign
  // keeps SQLite from using an index on product_id for this condition.
  const sent = ctx.db
    .prepare<Pick<Tables['stock_movements'], 'unit_cost' | 'warehouse_id'>>(
      `SELECT unit_cost, warehouse_id FROM stock_movements
       WHERE reference_type = 'consignment' AND reference_id = ? AND +product_id = ? AND variant_id IS ?
       ORDER BY id LIMIT 1`,
    )
    .get(consignmentId, line.product_id, line.variant_id);
  // Without a movement to go by, today's cost and the default warehouse stand in. `??` lets a
  // recorded cost of 0 count as a cost.
  return {
    unitCost: sent?.unit_cost ?? stockCost(ctx, line),
    warehouseId: sent?.warehouse_id ?? defaultWarehouseId(ctx),
  };
}

/** One report for each line. A line that is named twice is added up before it is checked. */
function checkedReports(lines: readonly ConsignmentLine[], reported: Settlement['lines']) {
  return [...Map.groupBy(reported, ({ line_id }) => line_id)].map(([lineId, reports]) => {
    const line = lines.find(({ id }) => id === lineId);
    if (!line) throw notFound(msg('errors.missing.consignment_line'));
    // A figure left out of a report counts as 0.
    const total = (figure: 'sold' | 'returned') =>
      tidyQuantity(reports.reduce((sum, report) => sum + (report[figure] ?? 0), 0));
    const [sold, returned] = [total('sold'), total('returned')];
    // With 5 pieces at the partner, a line named twice with 3 sold each time adds up to 6 and is
    // refused, though each alone would fit. Written as a negated `<=` so that NaN is refused too,
    // which a plain `>` would let through.
    if (!(tidyQuantity(sold + returned) <= line.with_partner)) {
      const { with_partner, product_name } = line;
      throw invalid(
        msg('errors.rtw.only_partner_product_name_partner', {
          with_partner: String(with_partner),
          product_name,
        }),
      );
    }
    // Fewer numbers than pieces are accepted, more are not: three numbers for two pieces throw.
    const named = (figure: 'sold_serials' | 'returned_serials', quantity: number) => {
      const serials = reports.flatMap((report) => report[figure] ?? []);
      if (serials.length > quantity)
        throw invalid(msg('errors.serials.more_than_pieces', { quantity: String(quantity) }));
      return serials;
    };
    const sold_serials = named('sold_serials', sold);
    const returned_serials = named('returned_serials', returned);
    // Each number is struck off as it is used. That catches one that isn't with the partner, one
    // given twice, and one named as both sold and returned.
    const left = new Set(line.serials);
    for (const serial of [...sold_serials, ...returned_serials])
      if (!left.delete(serial)) throw invalid(msg('errors.serials.not_here', { serial }));
    return { line, sold, returned, sold_serials, returned_serials };
  });
}

/** Pieces go back into the batches that they left, the last picked first: the partner sells the oldest. */
function takeBack(
  ctx: ServiceContext,
  { id, partner_name }: ConsignmentDetail['consignment'],
  { product_id, variant_id }: ConsignmentLine,
  {
    quantity,
    unitCost,
    warehouseId,
    before_count,
  }: BeforeCount & { quantity: number; unitCost: number; warehouseId: number },
): void {
  // By number, because a batch that came back to another warehouse has another row there.
  const batches = ctx.db
    .prepare<{ batch_id: number | null; away: number }>(
      `SELECT MIN(m.batch_id) AS batch_id, ROUND(-SUM(m.quantity), 6) AS away
       FROM stock_movements m JOIN product_batches b ON b.id = m.batch_id
       WHERE m.reference_type = 'consignment' AND m.reference_id = ? AND +m.product_id = ? AND m.variant_id IS ?
       GROUP BY b.batch_no HAVING away > 0 ORDER BY MIN(m.id) DESC`,
    )
    .all(id, product_id, variant_id);
  // `away` is what a batch sent less what already came back: 5 out and 2 back leaves 3. Batches
  // that are fully back drop out, and so do movements without a batch, so this list can be empty.
  const gave = batches.map(({ batch_id, away }) => ({
    batch_id: batchAt(ctx, batch_id, warehouseId),
    quantity: away,
  }));
  // Valued at the cost of the sending and put into the warehouse the pieces left, not at today's
  // average.
  const back = {
    product_id,
    variant_id,
    warehouse_id: warehouseId,
    movement_type: 'transfer_in',
    quantity,
    unit_cost: unitCost,
    reference_type: 'consignment',
    reference_id: id,
    note: english('finance.memo.back_from', { name: partner_name }),
    // An oversold style may still be below zero afterwards.
    allow_negative: true,
  } as const;
  // The batches reach moveStock through the callback, because moveEntered is handed just the
  // movement and before_count.
  moveEntered(ctx, back, { before_count }, (goods) => moveStock(ctx, goods, gave));
}
