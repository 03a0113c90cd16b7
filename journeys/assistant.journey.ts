/*
 * Takes the AI assistant through the program's window, with a test cloud in place of the AI
 * service. A test first queues the replies with `cloud.ai.play`, then asks, waits for the text on
 * the screen and checks what was stored or sent. The tests run in order on one shop and one
 * window: the price of tea goes from 1000 to 1200 to 1300, and the conversations of the first two
 * are the history that the third one reads.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';

import { calls, type RelayEvent, says } from '../main/testing/cloud/ai.ts';
import { startCloud, type TestCloud } from '../main/testing/cloud/index.ts';
import { openShop, type Shop } from '../main/testing/shop.ts';
import { tillOf } from '../main/testing/till.ts';
import { type Program, startProgram, type TestWindow } from '../main/testing/window.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';

let shop: Shop;
let cloud: TestCloud;
let program: Program;
let window: TestWindow;

beforeAll(async () => {
  shop = openShop({ modules: ['ai_assistant', 'ai_intelligence'] });
  const till = tillOf(shop);
  await till.openShifts();
  const tea = await till.product({ name: 'Tea' });
  // Three teas at 1000 each, paid in full, give the cashier a sale for the report to show.
  await till.sell([till.line(tea, 3)], [till.pay('cash', 3000)], { as: 'cashier' });
  cloud = await startCloud();
  // These are the numbers behind "3 of 200 questions this month" in the first test.
  cloud.ai.status.allowance = { used: 3, limit: 200, resets_at: '2999-01-01' };
  // The program learns the address of the cloud as it starts, so the cloud has to run before it.
  program = await startProgram({ shop, env: { ZVL_AI_RELAY_URL: cloud.url } });
  window = await program.window();
  await window.signIn();
});
afterAll(async () => {
  await program?.close();
  await cloud?.close();
  shop?.close();
});

/**
 * Repeats a check until it passes, for at most 30 seconds. `texts` looks just once, so what is
 * still changing has to go through here.
 */
const eventually = (check: () => Promise<void>) => vi.waitFor(check, 30_000);
const texts = (selector: string) =>
  window.page.$$eval(selector, (found) => found.map((one) => one.textContent));

/**
 * Returns once the question is sent, not when it is answered: callers wait for a text of the
 * reply.
 */
async function ask(question: string) {
  await window.fill('Your question', question);
  await window.page.keyboard.press('Enter');
}

test('the owner agrees, asks from a screen, reads charts, and approves a draft', async () => {
  await window.open('/products');
  await window.press('Ask AI');
  await window.press('I agree, switch it on');
  await window.sees('About: /products');
  await window.sees('3 of 200 questions this month');

  // Two turns for one question: the first calls three tools, the second puts the answer into
  // words. It speaks of "Staff 1", as a reply from outside would.
  cloud.ai.play(
    calls(
      ['run_report', { report: 'sales_by_cashier' }],
      ['project_figures', { measure: 'takings' }],
      ['propose_price_change', { changes: [{ product: 'Tea', new_price: 12 }], reason: 'It sells well' }],
    ),
    says('**Staff 1** sold the most.\n\n- <img src=x> [more](https://example.com)'),
  );
  await ask('How is Chi Cashier doing?');
  await window.sees('Worked out by AI');
  // The name is put back on the screen, while the image and the link stay plain text. As real
  // elements they would be further entries in this list.
  expect(await texts('.ai-prose :is(strong, li, a, img)')).toEqual([
    'Chi Cashier',
    '<img src=x> [more](https://example.com)',
  ]);
  expect(await texts('.ai-chart')).toHaveLength(3);
  expect(cloud.ai.turns[0]!.context).toContain('from the screen "/products"');
  // The question itself holds the name, so this proves that it is replaced before anything leaves
  // the program.
  expect(JSON.stringify(cloud.ai.turns)).not.toContain('Chi Cashier');
  expect(await accessibilityProblems(window.page)).toEqual([]);

  // Product 1 is the tea, the only product. The draft names 12 in whole units, which is 1200 as
  // stored, and nothing may change before the approval.
  const price = async () => (await window.ask('products.get', { id: 1 })).selling_price;
  expect(await price()).toBe(1000);
  await window.press('Approve');
  await window.sees('approved by Ada Owner');
  expect(await price()).toBe(1200);
});

test('a manager approves what somebody else had drafted', async () => {
  const changes = [{ product: 'Tea', new_price: 13 }];
  cloud.ai.play(calls(['propose_price_change', { changes, reason: 'Dearer leaves' }]), says('Drafted.'));
  await window.press('New conversation');
  await ask('Raise the tea');
  await window.sees('Drafted.');
  await window.signIn('manager');
  await window.open('/assistant');
  // The count is 1 because the draft of the first test has been decided and no longer waits.
  await window.press('Drafts 1');
  await window.sees('Why: Dearer leaves');
  expect(await accessibilityProblems(window.page, '[role="dialog"]')).toEqual([]);
  await window.press('Approve');
  await window.sees('approved by Musa Manager');
  expect((await window.ask('products.get', { id: 1 })).selling_price).toBe(1300);
  // The next test begins on this screen with the usual user.
  await window.signIn();
  await window.open('/assistant');
});

test('an answer is stopped, a failed one is asked again, and the conversation is reopened and deleted', async () => {
  // Ends only when the connection closes, so the answer hangs after its first words and there is
  // something to stop.
  const forever: RelayEvent = (response) => new Promise((closed) => response.on('close', closed));
  // One entry for each attempt: the question that is stopped, the one that fails, and the repeat
  // after "Ask again".
  cloud.ai.play(
    [['text', { delta: 'Let me see' }], forever],
    [['error', { code: 'provider_busy' }]],
    says('Second try.'),
  );
  await window.press('New conversation');
  await ask('Slow one');
  await window.sees('Let me see');
  await window.press('Stop');
  await window.sees('Stopped. Ask again');
  await ask('Once more');
  await window.sees('The AI service is busy');
  await window.press('Ask again');
  await window.sees('Second try.');

  // A conversation goes by its first question. Opened again, it still shows how its draft was
  // decided.
  await window.press('How is Chi Cashier doing?');
  await window.sees('approved by Ada Owner');
  await window.press('Delete “How is Chi Cashier doing?”');
  await window.press('Delete');
  await window.sees('Hello Ada');
  // The newest comes first. "Once more" has no entry of its own, as it was asked within "Slow
  // one", and the deleted conversation is gone.
  expect(await texts('.ai-history [aria-current]')).toEqual(['Slow one', 'Raise the tea']);
});

test('the morning brief is set up, previewed and sent once', async () => {
  await window.open('/settings/ai-assistant');
  await window.press('Morning brief');
  await window.sees('This till sends the brief.');
  await window.press('Email');
  // Stray commas and a word that is no address surround the good one, which has to come out alone.
  await window.fill('Email addresses', ', ada@example.com,, nonsense');
  await window.page.keyboard.press('Enter');
  await eventually(async () => {
    // Looks for a field that holds exactly this address, so the text as it was typed would not
    // pass.
    expect(await window.page.$$eval('input', (inputs) => inputs.map(({ value }) => value))).toContain(
      'ada@example.com',
    );
    // Goes on only when no footer is marked as changed any more, so that the preview doesn't start
    // amid unsaved settings.
    expect(await texts('footer[data-changed]')).toEqual([]);
  });
  await window.press('Preview');
  await window.sees('Morning brief: Corner Shop');
  await window.press('Chi Cashier');
  await window.press('Send today’s now');
  await window.sees('Sent to 1 recipient');
  expect((await window.ask('ai.status')).preferences.brief.user_ids).toHaveLength(1);
  // The same button again on the same day: the brief has gone out and must not go twice.
  await window.press('Send today’s now');
  await window.sees('Nothing new to send today');
  await window.sees('Recently decided');
  expect(await accessibilityProblems(window.page)).toEqual([]);
});

test('a cashier finds a guide at the till and asks for help', async () => {
  await window.signIn('cashier');
  await window.open('/pos');
  await window.press('Help');
  const search = (words: string) => window.page.locator('::-p-aria(What are you trying to do?)').fill(words);
  await search('laundry');
  await window.sees('Nothing here about that');
  // Capitals, and words that the guide's title doesn't contain, still have to find it and open it.
  await search('MONEY BACK');
  await eventually(async () =>
    expect(await texts('.help-topic[open] summary')).toEqual(['Refunds, voids and giving something away']),
  );
  expect(await accessibilityProblems(window.page)).toEqual([]);

  await window.press('Ask for help');
  await window.choose('What sort of problem', 'hardware');
  await window.fill('In a few words *', 'No receipts');
  await window.fill('What happened *', 'The printer is silent');
  await window.press('Send to support');
  await window.sees('Sent · ');
  // The note has to be gone before another user signs in.
  await eventually(async () => expect(await texts('.help-note')).toEqual([]));
  await window.signIn();
  // The request is the cashier's, but somebody else reads it here. The choice "hardware" is kept
  // under its full wording.
  expect((await window.ask('support.list', {})).rows).toMatchObject([
    { area: 'Printing or hardware', subject: 'No receipts' },
  ]);
});
