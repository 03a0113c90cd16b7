/** SQL for whether goods (?1), or one variant of them (?2), were counted in a warehouse (?3) after one moment and before another. */
export const countedBetween = (since: string, until: string) =>
  `SELECT 1 FROM stock_count_items i JOIN stock_counts c ON c.id = i.count_id
   WHERE i.product_id = ?1 AND IFNULL(i.variant_id, 0) = ?2 AND c.warehouse_id = ?3
     AND i.applied_at > ${since} AND i.applied_at < ${until}`;
