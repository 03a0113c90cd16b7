/*
 * Checks that answers give nothing away about costs or pay to a person without the rights to see
 * them. For each secret it creates a role with other rights, records the answers twice, raises the
 * secret columns in the database and records them again. A steady answer that then differs depends
 * on the secret. Both cases share one shop, so the raised values of the first are still there in
 * the second.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { z } from 'zod';

import { MODULE_KEYS } from '../../shared/business/modules.ts';
import { PERMISSION_CODES, type PermissionCode } from '../../shared/permissions/catalog.ts';
import { SEES_COST } from '../../shared/permissions/seesCost.ts';
import { SEES_PAY } from '../../shared/permissions/seesPay.ts';
import { visibilityProblems } from '../../shared/permissions/visibility.ts';
import { REPORT_DEFINITIONS } from '../../shared/reports/catalogue/index.ts';
import { addRow } from '../testing/addRow.ts';
import { addReportRows } from '../testing/reportRows.ts';
import { openShop, type Shop, type ShopPerson } from '../testing/shop.ts';
import { addRole } from '../testing/staff.ts';
import { today } from '../testing/today.ts';
import { announcesChange } from './announcements.ts';
import type { Channel } from './contract.ts';
import { COSTS_OF_GOODS } from './costsOfGoods.ts';
import { registeredChannels } from './registry.ts';
import { schemaFor } from './schemas/index.ts';

let shop: Shop;
beforeAll(async () => {
  shop = openShop({ modules: MODULE_KEYS });
  await addReportRows(shop);
  addRow(shop.db, 'piece_rates', {}, true);
  addRow(shop.db, 'bom_labour', { bom_id: 1 }, true);
});
afterAll(() => shop.close());

/**
 * Anchored at both ends, so only a column with exactly one of these names counts.
 */
const PAY =
  /^(salary|monthly_salary|stipend|hourly_rate|commission_rate|commission|earnings|piece_earnings|gross|net)$/;
/**
 * Reaches far ahead so that rows dated now fall inside the period of the reports.
 */
const PERIOD = { from: '2024-12-01', to: '2999-12-31' };
/**
 * A column named rate counts as pay only in these tables; elsewhere this case leaves it unchanged.
 */
const PIECE_RATES = /^(piece_rates|worker_tasks|bom_labour)$/;

type Column = { table: string; name: string };

it.each<[string, readonly PermissionCode[], (column: Column) => boolean]>([
  ['what goods cost', SEES_COST, ({ name }) => COSTS_OF_GOODS.has(name)],
  [
    'what others earn',
    SEES_PAY,
    ({ table, name }) => PAY.test(name) || (name === 'rate' && PIECE_RATES.test(table)),
  ],
])(
  'no answer depends on %s for somebody who has every right but those to it',
  async (_, rights, isSecret) => {
    // Only the date stands still, so times in the answers stay equal between passes while real
    // timers go on serving the calls.
    vi.useFakeTimers({ toFake: ['Date'] });
    const person = await personWithout(rights);
    const first = await answersTo(person);
    const second = await answersTo(person);
    // Gives one row for each INTEGER or REAL column of the real tables, because the update below
    // adds a number.
    const columns = shop.db
      .prepare<Column>(
        `SELECT t.name AS "table", c.name FROM pragma_table_list t JOIN pragma_table_info(t.name) c
       WHERE t.schema = 'main' AND t.type = 'table' AND c.type IN ('INTEGER', 'REAL')`,
      )
      .all()
      .filter(isSecret);
    // A stored 250 becomes 251, while 0 and NULL stay as they are.
    for (const { table, name } of columns)
      shop.db.exec(`UPDATE ${table} SET ${name} = ${name} + 1 WHERE ${name} <> 0`);
    const third = await answersTo(person);
    // Some answers, such as the audit log, are new each time.
    const steady = [...second.keys()].filter((request) => second.get(request) === first.get(request));
    // Without this floor the next check would also pass on an empty list.
    expect(steady.length).toBeGreaterThan(300);
    expect(steady.filter((request) => third.get(request) !== second.get(request))).toEqual([]);
  },
);

async function personWithout(rights: readonly PermissionCode[]): Promise<ShopPerson> {
  const others = PERMISSION_CODES.filter((code) => !rights.includes(code));
  const opensNothing: readonly PermissionCode[] = visibilityProblems(others);
  const role = `without_${rights[0]!.replace('.', '_')}`;
  await addRole(
    shop,
    role,
    others.filter((code) => !opensNothing.includes(code)),
  );
  // The role's name also serves as the person to call as, which the type doesn't know about, hence
  // the cast.
  return role as ShopPerson;
}

/** What every channel that only reads, and every report, answers. */
async function answersTo(as: ShopPerson): Promise<Map<string, string>> {
  const found = new Map<string, string>();
  const reads = registeredChannels().filter((channel) => !announcesChange(channel, {}));
  const requests: [Channel, unknown][] = [
    ...reads.map((channel): [Channel, unknown] => [channel, leastInput(channel)]),
    ...REPORT_DEFINITIONS.map(({ key }): [Channel, unknown] => ['reports.run', { key, params: PERIOD }]),
  ];
  for (const [channel, payload] of requests) {
    // A refusal is kept as its message, so one failing call doesn't end the pass and error texts
    // are compared too.
    const answer = await shop.call(channel, payload as never, { as }).catch((error) => error.message);
    // The payload is part of the key because all reports share one channel. An undefined answer
    // has no JSON form and is kept as an empty text.
    found.set(`${channel} ${JSON.stringify(payload)}`, JSON.stringify(answer) ?? '');
  }
  return found;
}

type Schema = z.core.JSONSchema.BaseSchema;

/** The least that a channel accepts: the first record, or today. */
function leastInput(channel: Channel): unknown {
  // The input side describes what a caller sends. Parts that JSON Schema cannot express become
  // open schemas instead of throwing.
  return sample(z.toJSONSchema(schemaFor(channel), { io: 'input', unrepresentable: 'any' }));
}

/**
 * Only required properties are filled: an object with a required integer id and an optional search
 * gives { id: 1 }.
 */
function sample(schema: Schema): unknown {
  if (schema.anyOf) return sample(schema.anyOf[0] as Schema);
  if (schema.enum) return schema.enum[0];
  if (schema.type === 'object') {
    return Object.fromEntries(
      (schema.required ?? []).map((name) => [name, sample(schema.properties![name] as Schema)]),
    );
  }
  if (schema.type === 'array') return [];
  if (schema.type === 'boolean') return true;
  // Whatever matched nothing above, numbers included, becomes 1.
  return schema.type === 'string' ? today() : 1;
}
