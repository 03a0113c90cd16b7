import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { findRow, updateRow } from '../../../db/rows.ts';
import { AppError } from '../../../errors.ts';
import { postUntilEntered } from '../stockValue.ts';
import { COUNT_LINES, movedSince, requireCount } from './counts.ts';
import { type BeforeCount, saidOf } from './lateMovements.ts';

type Entered = {
  /** The document by its number, and the movements of these goods that it made. */
  document: string;
  movements: string;
  name: string;
  /** When the shelf was counted, and by how much it differed. */
  at: string;
  found: number;
};

/**
 * What the till sells moves at that moment; other papers are entered when somebody has the time. So are voids and returns:
 * what was only rung up by mistake was on the shelf all the time. Whoever said that goods had moved after another count was
 * asked before they typed this one.
 */
const ENTERED_SINCE = `SELECT m.note AS document, json_group_array(m.id) AS movements, i.name, i.counted_at AS at,
    ROUND(i.counted_quantity + ${movedSince()} - IFNULL(l.quantity, 0), 6) AS found
  FROM ${COUNT_LINES}
  JOIN stock_movements m ON m.product_id = i.product_id AND m.created_at > i.counted_at AND m.variant_id IS i.variant_id
    AND m.warehouse_id = ?1
  WHERE i.count_id = ?2 AND i.applied_at IS NULL AND i.counted_quantity IS NOT NULL
    AND IFNULL(m.moved_at > i.counted_at AND m.moved_at < i.changed_at, TRUE) AND NOT m.counted
    AND m.movement_type NOT IN ('sale', 'count', 'opening_stock')
    AND (m.movement_type NOT IN ('void', 'return') OR (SELECT created_at FROM sales WHERE id = CASE m.reference_type
      WHEN 'sale' THEN m.reference_id
      WHEN 'sale_return' THEN (SELECT sale_id FROM sale_returns WHERE id = m.reference_id) END) < i.counted_at)
  GROUP BY i.id, m.note HAVING found / SUM(m.quantity) > 0.25 ORDER BY MIN(m.id)`;

/**
 * A list on paper is often typed hours after the count. What was entered in between may have been on the shelf before, or
 * gone: where a good part of it is too much or missing, the person says so, one document after the other. Losses hide the rest.
 */
export function askAboutEntered(ctx: ServiceContext, countId: number, { before_count }: BeforeCount): void {
  if (before_count === undefined) return;
  const { warehouse_id } = requireCount(ctx, countId);
  for (;;) {
    const entered = ctx.db
      .prepare<Entered>(ENTERED_SINCE)
      .all(warehouse_id, countId)
      .filter(({ document }) => saidOf(before_count, document) !== false);
    if (!entered[0]) return;
    const { document, name, at, found } = entered[0];
    const details = { document, name, at, found, asked: document };
    if (!saidOf(before_count, document))
      throw new AppError('before_count', msg('errors.inventory.before_count'), details);
    ctx.db.transaction(() => {
      for (const line of entered.filter((one) => one.document === document))
        for (const id of JSON.parse(line.movements)) {
          const moved = findRow(ctx, 'stock_movements', id)!;
          postUntilEntered(ctx, moved, line.at, moved.moved_at ?? moved.created_at);
          updateRow(ctx, 'stock_movements', id, { moved_at: line.at });
        }
    });
  }
}
