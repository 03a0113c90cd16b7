/** SQL for a sale and its goods, variant 0 for none. `sent` selects what left beside its movements: when, 0, and how much, below 0. */
type SoldGoods = { sale: string; product: string; variant: string; sent?: string };

/**
 * SQL for how much of what was sold came back before it was sent. Whatever customers bring back later are pieces that they
 * were sent, as far as any were.
 */
export const calledOff = ({ sale, product, variant, sent }: SoldGoods) => {
  const theirs = `product_id = ${product} AND IFNULL(variant_id, 0) = ${variant}`;
  return `(SELECT IFNULL(MAX(is_back * unsent), 0) FROM (SELECT is_back, SUM(quantity) OVER (ORDER BY at) AS unsent FROM (
    SELECT created_at AS at, movement_type = 'void' AS is_back, quantity FROM stock_movements
    WHERE reference_type = 'sale' AND reference_id = ${sale} AND movement_type IN ('void', 'transfer_out') AND ${theirs}
    UNION ALL SELECT created_at, 1, quantity FROM stock_movements
    WHERE reference_type = 'sale_return' AND reference_id IN (SELECT id FROM sale_returns WHERE sale_id = ${sale}) AND ${theirs}
    ${sent ? `UNION ALL ${sent}` : ''})))`;
};
