/*
 * Measures what the assistant costs the person at the screen, with a scripted relay giving the
 * answers. The first half asks questions and runs tools on a large shop, and limits how long each
 * may hold up the main thread. The second half starts the whole program with a small shop and
 * counts the frames its window drops while an answer streams in. Both close what they started even
 * when a check fails.
 */
import { ok, strictEqual } from 'node:assert';
import { setTimeout as sleep } from 'node:timers/promises';

import { switchOnAssistant } from '../../main/testing/assistant.ts';
import { calls, type RelayEvent, says } from '../../main/testing/cloud/ai.ts';
import { startCloud } from '../../main/testing/cloud/index.ts';
import { openShop } from '../../main/testing/shop.ts';
import { tillOf } from '../../main/testing/till.ts';
import { startProgram } from '../../main/testing/window.ts';
import type { BenchRow } from './bench.ts';
import { droppedFrames } from './frames.ts';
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

export async function benchAssistant(): Promise<BenchRow[]> {
  // The array is filled in order, so the window starts only after the questions are done and their
  // shop is closed, and neither disturbs the other's figures.
  return [...(await timeQuestions()), await paintStreamedAnswer()];
}

/** What a whole question costs the main thread, masking and the stand-in relay's own work included. */
async function timeQuestions(): Promise<BenchRow[]> {
  const shop = await openLargeShop({ modules: ['ai_assistant', 'ai_intelligence'] });
  const cloud = await startCloud();
  try {
    const assistant = await switchOnAssistant(shop, cloud, { pollEveryMs: 250 });
    const name = tillOf(shop).value<string>(
      'SELECT name FROM customers WHERE is_walk_in = 0 ORDER BY updated_at DESC',
    );
    const rows = await timeRead(shop, {
      name: 'a question that names a customer and a barcode',
      mainThreadLimit: LONGEST_STALL,
      // The relay's reply is queued within read, so that each run has one of its own. It says
      // "Customer 1", the name that the relay knows the customer by.
      read() {
        cloud.ai.play(says('Customer 1'));
        return assistant.ask(`What does ${name} owe for 5012345678900?`);
      },
      // Passes only if "Customer 1" has become the real name again on its way back.
      check: ({ content }) => strictEqual(content, name),
    });
    for (const [tool, input] of TOOLS) {
      rows.push(
        ...(await timeRead(shop, {
          name: `a question with ${tool}`,
          mainThreadLimit: LONGEST_STALL,
          read: () => assistant.useTools([[tool, input]]),
          // A tool that fails or finds next to nothing is quick, so an error or a reply of 500
          // characters or fewer doesn't count as a result.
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

/** 600 words arrive over six seconds, above a chart of 120 days. */
async function paintStreamedAnswer(): Promise<BenchRow> {
  (await import('../setup.mjs')).buildWhatChanged();
  const shop = openShop({ modules: ['ai_assistant'] });
  const cloud = await startCloud();
  // The variable points the program at the relay started above, which must therefore be running
  // first.
  const program = await startProgram({ shop, env: { ZVL_AI_RELAY_URL: cloud.url } });
  try {
    // Each of the 60 pieces has ten words and a pause of 100 ms, which makes the 600 words and six
    // seconds. The blank line at its end makes each piece a paragraph, so the page grows all the
    // while.
    const words = Array.from({ length: 60 }, (): RelayEvent[] => [
      ['text', { delta: 'Takings were **well above** a usual day of that week.\n\n' }],
      () => sleep(100),
    ]);
    // Two replies are queued: the first calls the tool whose figures the chart shows, the second
    // is the text that streams below it.
    cloud.ai.play(calls(['project_figures', { days_ahead: 120 }]), [...words.flat(), ...says('The end.')]);
    const window = await program.window();
    await window.signIn();
    await window.ask('ai.consent', { agree: true });
    await window.open('/assistant');
    await window.press('What will takings look like over the next 30 days?');
    // Counting starts once the chart is there, so frames lost before it appears stay out of the
    // figure.
    await window.page.waitForSelector('.ai-chart');
    const value = await droppedFrames(window.page, () =>
      window.page.waitForSelector('.ai-answer[aria-busy=false]'),
    );
    return { name: 'frames dropped while an answer streams', value, unit: 'frames', limit: 0 };
  } finally {
    // The program goes first, as it still uses the relay and the shop until it ends.
    await program.close();
    await cloud.close();
    shop.close();
  }
}
