import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { StockMovementType } from '../../../../shared/inventory/stockMovements.ts';
import type { ServiceContext } from '../../../context.ts';
import { findRow, updateRow } from '../../../db/rows.ts';
import { AppError } from '../../../errors.ts';
import { dayOf } from '../../settings/clock.ts';
import { postUntilEntered } from '../stockValue.ts';
import { uncountedForMonths } from './corrections.ts';
import { COUNT_LINES, movedSince, requireCount } from './counts.ts';
import { isFarMoreThanReturned } from './lateDocuments.ts';
import { type BeforeCount, saidOf, whetherOthersSeen } from './questions.ts';

/** The goods of one line that a document moved after they were counted. */
type Entered = {
  /** The document by its number, and the movements of these goods that it made. */
  document: string;
  movements: string;
  name: string;
  /** When the shelf was counted, and by how much it differed. */
  at: string;
  found: number;
  /** How much of what the document moved that is. */
  share: number;
  quantity: number;
  movement_type: StockMovementType;
  entered_at: string;
  /** The day that a delivery is dated with. */
  received_on: string | null;
  /** Nobody had counted these goods for months, so that losses may hide all of a delivery. */
  yearly: number;
};

/** How much of some goods of a document a count must have found for people to be asked about it. Losses hide the rest. */
const ASKED_FROM = 0.25;
const SURE_FROM = 0.5;

/** The goods of one list on paper have the same time, but for how long it took to save them. */
const SAME_LIST_MS = 60_000;

const GOODS = 'product_id = i.product_id AND variant_id IS i.variant_id AND warehouse_id = ?1';

/**
 * What the till sells moves at that moment; other papers are entered when somebody has the time. So are voids and returns:
 * what was only rung up by mistake was on the shelf all the time. Whoever said that goods had moved after another count was
 * asked before they typed this one.
 */
const ENTERED_SINCE = `SELECT *, found / quantity AS share FROM (
    SELECT m.note AS document, json_group_array(m.id) AS movements, i.name, i.counted_at AS at,
      ROUND(i.counted_quantity + ${movedSince()} - IFNULL(l.quantity, 0), 6) AS found, SUM(m.quantity) AS quantity, m.movement_type,
      MIN(m.id) AS first, m.created_at AS entered_at,
      (SELECT received_on FROM goods_receipts WHERE m.reference_type = 'goods_receipt' AND id = m.reference_id) AS received_on,
      ${uncountedForMonths(GOODS, 'i.counted_at')} AS yearly
    FROM ${COUNT_LINES}
    JOIN stock_movements m ON m.product_id = i.product_id AND m.created_at > i.counted_at AND m.variant_id IS i.variant_id
      AND m.warehouse_id = ?1
    WHERE i.count_id = ?2 AND i.applied_at IS NULL AND i.counted_quantity IS NOT NULL
      AND IFNULL(m.moved_at > i.counted_at AND m.moved_at < i.changed_at, TRUE) AND NOT m.counted
      AND m.movement_type NOT IN ('sale', 'count', 'opening_stock')
      AND (m.movement_type NOT IN ('void', 'return') OR (SELECT created_at FROM sales WHERE id = CASE m.reference_type
        WHEN 'sale' THEN m.reference_id
        WHEN 'sale_return' THEN (SELECT sale_id FROM sale_returns WHERE id = m.reference_id) END) < i.counted_at)
    GROUP BY i.id, m.note)
  ORDER BY first`;

/**
 * A list on paper is often typed hours after the count. What was entered in between may have been on the shelf before, or
 * gone: where a good part of it is too much or missing, and its date doesn't tell, the person says so, one document after
 * the other.
 */
export function askAboutEntered(ctx: ServiceContext, countId: number, { before_count }: BeforeCount): void {
  if (before_count === undefined) return;
  const { warehouse_id } = requireCount(ctx, countId);
  for (;;) {
    const entered = ctx.db.prepare<Entered>(ENTERED_SINCE).all(warehouse_id, countId);
    const documents = [...Map.groupBy(entered, ({ document }) => document).values()];
    const there = documents.map((lines) => linesThere(ctx, lines, before_count));
    // What is known to have been there explains what was found, and nobody is asked about it for another document.
    const known = there.filter(Array.isArray).find((lines) => lines.length > 0);
    if (!known) {
      const question = there.find((lines) => lines instanceof AppError);
      if (question) throw question;
      return;
    }
    ctx.db.transaction(() => {
      for (const line of known)
        for (const id of JSON.parse(line.movements)) {
          const moved = findRow(ctx, 'stock_movements', id)!;
          postUntilEntered(ctx, moved, line.at, moved.moved_at ?? moved.created_at);
          updateRow(ctx, 'stock_movements', id, { moved_at: line.at });
        }
    });
  }
}

const isFound = (line: Entered) => line.share > ASKED_FROM && !isFarMoreThanReturned(line.found, line);

/**
 * Those of a document's goods that were there already when they were counted, or the question that tells it. People leave today's
 * date on papers of the last weeks, so only another one counts.
 */
function linesThere(
  ctx: ServiceContext,
  lines: Entered[],
  before_count: BeforeCount['before_count'],
): Entered[] | AppError {
  const { document, entered_at, received_on } = lines[0]!;
  const said = saidOf(before_count, document);
  if (said === false) return [];
  const date = received_on && received_on < dayOf(ctx, entered_at) ? received_on : null;
  const isAfterDate = ({ at }: Entered) => date !== null && date < dayOf(ctx, at);
  const found = lines.filter((line) => isFound(line) && (date === null || date <= dayOf(ctx, line.at)));
  if (found[0] && !said && !found.some((line) => isAfterDate(line) && line.share > SURE_FROM)) {
    const { name, at, found: quantity } = found[0];
    const details = { document, name, at, found: quantity, asked: document };
    return new AppError('before_count', msg('errors.inventory.before_count'), details);
  }
  const since = Math.min(...found.map(({ at }) => Date.parse(at))) - SAME_LIST_MS;
  const there = lines.filter((line) => Date.parse(line.at) >= since || (line.yearly && isAfterDate(line)));
  // The others may have made up for losses, or still have been in their boxes.
  const others = there.filter((line) => !found.includes(line) && !isAfterDate(line));
  if (!said || !others[0]) return there;
  const asked = `others ${document}`;
  const wereThere = saidOf(before_count, asked);
  if (wereThere === undefined) return whetherOthersSeen(others[0].name, others[0].at, asked);
  return wereThere ? there : there.filter((line) => !others.includes(line));
}
