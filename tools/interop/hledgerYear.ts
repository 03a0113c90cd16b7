// A year of trading in every domain adds up each month, and hledger agrees with its statements.
import assert from 'node:assert/strict';

import { trade } from '../../main/testing/tradingYear/tradingYear.ts';
import { addDays } from '../../shared/days.ts';
import { assertSameStatements, journalText } from './statements.ts';

const YEAR = 2026;
const MONTHS = Array.from({ length: 12 }, (_, month) => `${YEAR}-${String(month + 1).padStart(2, '0')}-01`);
const nextYear = `${YEAR + 1}-01-01`;

const { shop, neverDone } = await trade({
  seed: Number(process.env.SEED ?? 1),
  from: MONTHS[0]!,
  until: nextYear,
  actionsADay: 25,
});
try {
  assert.deepEqual(neverDone, []);
  const months = MONTHS.map((first, month) => [first, addDays(MONTHS[month + 1] ?? nextYear, -1)] as const);
  await assertSameStatements(shop, journalText(shop), [...months, [MONTHS[0]!, `${YEAR}-12-31`]]);
} finally {
  shop.close();
}
