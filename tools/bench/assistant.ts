import { ok, strictEqual } from 'node:assert';

import { switchOnAssistant } from '../../main/testing/assistant.ts';
import { says } from '../../main/testing/cloud/ai.ts';
import { startCloud } from '../../main/testing/cloud/index.ts';
import { tillOf } from '../../main/testing/till.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { LONGEST_STALL, timeRead } from './measure.ts';

const TOOLS = [
  ['business_overview', {}],
  ['business_insights', {}],
  ['project_figures', { history_days: 365 }],
  ['explain_change', { by: 'product' }],
  ['run_report', { report: 'sales_list', limit: 100 }],
  ['reorder_suggestions', {}],
] as const;

/** What a whole question costs the main thread, masking and the stand-in relay's own work included. */
export async function benchAssistant(): Promise<BenchRow[]> {
  const shop = await openLargeShop({ modules: ['ai_assistant', 'ai_intelligence'] });
  const cloud = await startCloud();
  try {
    const assistant = await switchOnAssistant(shop, cloud, { pollEveryMs: 250 });
    const name = tillOf(shop).value<string>(
      'SELECT name FROM customers WHERE is_walk_in = 0 ORDER BY updated_at DESC',
    );
    const rows = await timeRead(shop, {
      name: 'a question that names a customer',
      mainThreadLimit: LONGEST_STALL,
      read() {
        cloud.ai.play(says('Customer 1'));
        return assistant.ask(`What does ${name} owe?`);
      },
      check: ({ content }) => strictEqual(content, name),
    });
    for (const [tool, input] of TOOLS) {
      rows.push(
        ...(await timeRead(shop, {
          name: `a question with ${tool}`,
          mainThreadLimit: LONGEST_STALL,
          read: () => assistant.useTools([[tool, input]]),
          check: ({ replies: [reply] }) => ok(!reply!.is_error && reply!.content.length > 500),
        })),
      );
    }
    return rows;
  } finally {
    await cloud.close();
    shop.close();
  }
}
