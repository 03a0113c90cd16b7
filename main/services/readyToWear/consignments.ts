/*
 * Sends goods to partner stores and tells what is still with them. Sending writes a header and
 * then, line by line, prices the goods, picks a place, takes serial numbers and batches and moves
 * the stock out, all in one transaction. Nothing stores how many pieces are with the partner: both
 * readers derive it from the sent, sold and returned quantities of a line. Serial numbers work the
 * same way, as those sent less those in reports that still stand.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { english } from '../../../shared/i18n/english.ts';
import { LARGEST_AMOUNT, roundMoney } from '../../../shared/money.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import type { ServiceContext } from '../../context.ts';
import { findRow, insertRow, requireRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { memberPrice } from '../customers/groupPrices.ts';
import { moveEntered } from '../inventory/counts/lateDocuments.ts';
import { assertWholeUnits, requireGoods } from '../inventory/goods.ts';
import { placeToTakeFrom } from '../inventory/placeToTakeFrom.ts';
import { portionsToSend, recordPortions, takenOut } from '../inventory/portions.ts';
import { serialsOf, takeSerials } from '../inventory/serials.ts';
import { mayOversell } from '../settings/modules.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';
import { requirePriceRight } from '../users/priceRights.ts';
import type { Consignment, ConsignmentDetail, ConsignmentLine } from './records.ts';

/**
 * SQL text for the queries below, which must call consignment_lines l. They round it to six
 * decimals, since fractions may leave a tiny remainder where nothing is left.
 */
const WITH_PARTNER = 'l.qty_sent - l.qty_sold - l.qty_returned';

/** Newest first. */
export function listConsignments(ctx: ServiceContext): Consignment[] {
  // Over-reporting is judged by the lowest line and not by the sum: lines with 2 and -1 left add
  // up to 1, yet the consignment is flagged. Without lines the minimum is null and counts as 0.
  return ctx.db
    .prepare<Consignment>(
      `SELECT c.*, ROUND(TOTAL(${WITH_PARTNER}), 6) AS with_partner, TOTAL(l.qty_sold * l.unit_price) AS sold_value,
         COALESCE(MIN(ROUND(${WITH_PARTNER}, 6)), 0) < 0 AS over_reported
       FROM consignments c LEFT JOIN consignment_lines l ON l.consignment_id = c.id
       WHERE c.deleted_at IS NULL GROUP BY c.id ORDER BY c.id DESC`,
    )
    .all();
}

export function getConsignment(ctx: ServiceContext, id: number): ConsignmentDetail {
  const consignment = requireRow(ctx, 'consignments', id, msg('errors.missing.consignment'));
  // Reports that were taken back are read as well, because the history lists them; only the serial
  // numbers below leave them out.
  const written = ctx.db
    .prepare<Tables['consignment_reports']>(
      'SELECT * FROM consignment_reports WHERE consignment_id = ? ORDER BY created_at DESC, line_id',
    )
    .all(id);
  // The key joins line and serial number, so a report on one line does not remove the same number
  // from another.
  const reported = new Set(
    written
      .filter(({ taken_back_at }) => !taken_back_at)
      .flatMap((report) => serialsOf(report).map((serial) => `${report.line_id} ${serial}`)),
  );
  const lines = ctx.db
    .prepare<ConsignmentLine>(
      `SELECT l.*, p.name AS product_name, v.name AS variant_name, ROUND(${WITH_PARTNER}, 6) AS with_partner
       FROM consignment_lines l JOIN products p ON p.id = l.product_id LEFT JOIN product_variants v ON v.id = l.variant_id
       WHERE l.consignment_id = ? ORDER BY l.id`,
    )
    .all(id)
    .map((line) => ({
      ...line,
      serials: serialsOf(line).filter((serial) => !reported.has(`${line.id} ${serial}`)),
    }));
  // The value is rounded per line before it is added, so each line counts in whole money units:
  // 0.3 pieces at 5 are 2, not 1.5.
  const totals = {
    with_partner: lines.reduce((sum, line) => tidyQuantity(sum + line.with_partner), 0),
    sold_value: lines.reduce((sum, line) => sum + roundMoney(line.qty_sold * line.unit_price), 0),
  };
  // A report has one row for each line it names, all with the same created_at, and that time is
  // what groups them. A Map keeps the order of insertion, so the newest report stays first.
  const reports = [...Map.groupBy(written, ({ created_at }) => created_at)].map(([reported_at, of]) => ({
    reported_at,
    taken_back_at: of[0]!.taken_back_at,
    lines: of.map(({ id, line_id, sold, returned }) => ({ id, line_id, sold, returned })),
  }));
  return { consignment, lines, totals, reports };
}

/** The pieces leave the warehouse but stay the house's goods, so nothing is posted until they are reported sold. */
export function sendConsignment(
  ctx: ServiceContext,
  input: ChannelData<'rtw.sendConsignment'>,
): ConsignmentDetail {
  requireUser(ctx);
  if (input.lines.length === 0) throw invalid(msg('errors.rtw.add_what_going'));
  // One transaction for everything: when a later line is short, the document number, the header
  // and the lines already moved are undone.
  return ctx.db.transaction(() => {
    const partner = findRow(ctx, 'customers', input.partner_customer_id);
    // A walk-in customer is refused like an unknown one.
    if (!partner || partner.is_walk_in) throw invalid(msg('errors.rtw.choose_partner_store'));
    const consignment_no = nextDocumentNumber(ctx, 'consignment');
    // The header goes in before the lines because the stock movements and the lines refer to its
    // id.
    const id = insertRow(ctx, 'consignments', {
      consignment_no,
      partner_customer_id: partner.id,
      partner_name: partner.name,
      status: 'open',
      sent_at: now(),
      notes: input.notes || null,
    });

    let value = 0;
    let listValue = 0;
    let belowCost = 0;
    for (const { product_id, variant_id = null, ...line } of input.lines) {
      const quantity = tidyQuantity(line.quantity);
      // Tested after tidying, so an amount too small to survive the rounding is refused as well.
      if (quantity <= 0) throw invalid(msg('errors.rtw.each_line_needs_quantity'));
      const style = requireGoods(
        ctx,
        { product_id, variant_id },
        msg('errors.missing.style'),
        msg('errors.missing.size_colour'),
      );
      assertWholeUnits(ctx, { product_id, name: style.name }, quantity);
      // An agreed price of 0 stands, since ?? falls back to the price of the customer's group only
      // when none is given.
      const unit_price = line.unit_price ?? memberPrice(ctx, style, partner.customer_group_id);
      value += quantity * unit_price;
      listValue += quantity * style.selling_price;
      // Added up line by line and never below 0, so a gain on one line does not hide a loss on
      // another. Two pieces that cost 2000 and go at 1500 add 1000.
      belowCost += quantity * Math.max(0, style.cost_price - unit_price);
      if (value > LARGEST_AMOUNT) throw invalid(msg('errors.sales.amount_too_large'));

      const warehouse_id = placeToTakeFrom(ctx, { product_id, variant_id, quantity }, line.serials);
      const goods = { product_id, variant_id, warehouse_id, quantity };
      // The list that comes back is stored on the line, not the input, so the numbers are spelled
      // as registered.
      const serials = takeSerials(ctx, goods, line.serials ?? [], 'in_transit');
      // Worked out before the stock moves, while the batches still hold the pieces, and recorded
      // with the movement below. That record lets returned pieces go back into the batches they
      // left.
      const portions = takenOut(portionsToSend(ctx, goods));
      // The movement keeps the cost of this day, so a later change of the product's cost does not
      // alter what the pieces away are worth.
      const movement = {
        ...goods,
        movement_type: 'transfer_out',
        quantity: -quantity,
        unit_cost: style.cost_price,
        reference_type: 'consignment',
        reference_id: id,
        note: english('finance.memo.consigned_to', { name: partner.name }),
        allow_negative: mayOversell(ctx.db),
      } as const;
      // The input goes along for its before_count answer, which matters when the shelf was counted
      // after the pieces had left.
      moveEntered(ctx, movement, input, (moved) => recordPortions(ctx, moved, portions));
      const sent = { consignment_id: id, product_id, variant_id, qty_sent: quantity, unit_price };
      const serials_json = serials.length > 0 ? JSON.stringify(serials) : null;
      insertRow(ctx, 'consignment_lines', { ...sent, serials_json }, false);
    }
    // Asked once for the whole consignment, since the amount below cost is known only after the
    // last line. A refusal here still undoes all that was written.
    const authorized_by = requirePriceRight(ctx, { given: belowCost }, input.authorized_by);
    audit(ctx, 'consignment.sent', 'consignment', id, null, {
      consignment_no,
      partner: partner.name,
      lines: input.lines.length,
      value: roundMoney(value),
      list_value: roundMoney(listValue),
      ...(belowCost > 0 && { authorized_by }),
    });
    // Read inside the transaction, so the answer already holds the new lines.
    return getConsignment(ctx, id);
  });
}
