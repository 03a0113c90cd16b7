import { OF_AN_ACT } from './sameAct.ts';

/** Where people seat guests at the table `t`, else where they set it up. An order by phone only says who collected it. */
export const BRANCH_OF_TABLE = `COALESCE((SELECT o.branch_id FROM restaurant_orders o
  WHERE o.table_id = t.id AND NOT o.${OF_AN_ACT} ORDER BY o.id DESC LIMIT 1), t.branch_id)`;

/** Two branches may both have a table 1. Those of another than the asking one come last, and its name stands above them. */
export const OTHER_BRANCH = `LEFT JOIN branches b ON b.id = ${BRANCH_OF_TABLE} AND b.id <> ?`;
export const SECTION_NAME = `NULLIF(CONCAT_WS(' · ', b.name, s.name), '') AS section_name`;

const NAME_BEFORE_NUMBER = "rtrim(t.name, '0123456789')";
/** By section and then by name, with table 2 before table 10. */
export const TABLE_ORDER = `s.sort_order, ${NAME_BEFORE_NUMBER},
  CAST(substr(t.name, LENGTH(${NAME_BEFORE_NUMBER}) + 1) AS INTEGER), t.name`;
