/*
 * Runs the assistant from its channels to a test relay and back. Each test scripts the relay with
 * cloud.ai.play, where every argument is the event list for one request, and then reads
 * cloud.ai.turns to see what was really sent. Shop, cloud and assistant are made anew for each
 * test, so neither scripts nor recorded turns carry over.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import { switchOnAssistant, type TestAssistant } from '../../testing/assistant.ts';
import { calls, type RelayEvent, says } from '../../testing/cloud/ai.ts';
import { startCloud, type TestCloud } from '../../testing/cloud/index.ts';
import { Refusal } from '../../testing/cloud/server.ts';
import { openLinkedTill, startMainTill, until } from '../../testing/linkedTills.ts';
import { openShop, type Shop } from '../../testing/shop.ts';
import { tillOf } from '../../testing/till.ts';

let shop: Shop;
let cloud: TestCloud;
let assistant: TestAssistant;

beforeEach(async () => {
  shop = openShop({ modules: ['ai_assistant', 'ai_intelligence'] });
  cloud = await startCloud();
  assistant = await switchOnAssistant(shop, cloud);
});
afterEach(async () => {
  await cloud.close();
  shop.close();
});

const said = (role: string, text: string) => ({ role, content: [{ type: 'text', text }] });
/**
 * Settles only when the connection closes, which holds an answer in the middle of being written
 * until something stops it.
 */
const forever: RelayEvent = (response) => new Promise((closed) => response.on('close', closed));

/** An answer that has said its first word and goes no further. */
async function startAnswer() {
  cloud.ai.play([['text', { delta: 'Sales' }], forever]);
  const { conversation_id } = await shop.call('ai.send', { text: 'How are sales?' });
  // Sending returns before the answer is written, so this waits for the first word; tests can then
  // count on a running answer with known content.
  await expect
    .poll(async () => (await shop.call('ai.poll', { conversation_id })).message.content)
    .toBe('Sales');
  return conversation_id;
}

// Three scripts serve two questions: the first takes two requests, because the tool's result goes
// back to the relay, and the second takes one. The alias arrives split as "Custo" and "mer 1", so
// names must be put back across pieces.
test('the relay hears aliases, the tool and the person get names, and the next question goes on from the words alone', async () => {
  await tillOf(shop).customer({ name: 'Ngozi Eze', phone: '08031234567' });
  cloud.ai.play(
    [
      ['text', { delta: 'Looking.' }],
      ['usage', { input_tokens: 7, output_tokens: 'x' }],
      ...calls(['customer_detail', { customer: 'Customer 1' }]),
    ],
    [['usage', { input_tokens: 3, output_tokens: 2 }], ...says('Custo', 'mer 1 owes nothing.')],
    says('No.'),
  );
  const context = {
    screen: '/sales?search=Ngozi+Eze%200803%20123%204567',
    report: { key: 'a-b', filters: { phone: '1', q: 'Chi Cashier' } },
  };
  // The name is in small letters here, unlike the customer's record, and must still be found.
  const answer = await assistant.ask('What does ngozi eze (08031234567) owe?', { context, language: 'fr' });
  expect(answer).toMatchObject({
    status: 'done',
    content: 'Looking.\n\nNgozi Eze owes nothing.',
    steps: [{ status: 'done' }],
  });
  // The address is decoded before it is masked, so the plus and the %20 hide nothing. The phone
  // filter is left out, and the report's key loses its hyphen.
  expect(cloud.ai.turns[0]!.context).toMatch(
    /code "fr".*\n.*"\/sales\?search=Customer 1 ", with the report ab \(q=Staff 1\)\./,
  );
  // Input adds up over both requests, 7 + 3 = 10. The output of "x" is no number and counts as
  // nothing, which leaves 2.
  expect(
    tillOf(shop).value(
      `SELECT input_tokens || '/' || output_tokens FROM ai_messages WHERE id = ?`,
      answer.id,
    ),
  ).toBe('10/2');

  await assistant.ask('Has Ngozi Eze ever?', { conversation_id: answer.conversation_id });
  // The tool call and its result are not repeated, and the first question goes back in its masked
  // form.
  expect(cloud.ai.turns[2]!.messages).toEqual([
    said('user', 'What does Customer 1 ) owe?'),
    said('assistant', 'Looking.\n\nCustomer 1 owes nothing.'),
    said('user', 'Has Customer 1 ever?'),
  ]);
  expect(JSON.stringify(cloud.ai.turns)).not.toMatch(/ngozi|0803|Chi Cashier|Ada Owner/i);
});

// Each row holds the end of the test's name, the relay's events and the fields expected in the
// answer. An error without a code must show the general message, not the relay's own.
test.each<[string, RelayEvent[], object]>([
  ['says nothing', says(' '), { error_code: 'empty_answer' }],
  [
    'is busy',
    [['error', { code: 'provider_busy', message: 'Wait' }]],
    { error_code: 'provider_busy', error_message: 'Wait' },
  ],
  [
    'fails',
    [['error', { message: 'secret' }]],
    { error_message: 'The assistant could not answer. Try again.' },
  ],
  ['ends its stream half-way', [['text', { delta: 'Half' }]], { error_code: 'offline', content: 'Half' }],
  ['drops the connection', [['text', null], (response) => response.destroy()], { error_code: 'offline' }],
])('when the relay %s, the answer is an error and stays out of the history', async (_, events, expected) => {
  cloud.ai.play(events, says('Fine.'));
  const { conversation_id, ...answer } = await assistant.ask('One');
  expect(answer).toMatchObject({ status: 'error', ...expected });
  await assistant.ask('Two', { conversation_id });
  // Both questions are there with no answer between them, even in the case where "Half" had
  // already arrived.
  expect(cloud.ai.turns[1]!.messages).toEqual([said('user', 'One'), said('user', 'Two')]);
});

test('a tool that is unknown or beyond the asker’s role is refused, and the answer goes on', async () => {
  // Every JavaScript object inherits a constructor, so a careless lookup by name would find a tool
  // there.
  const { answer, replies } = await assistant.useTools(
    [['constructor'], ['propose_price_change'], ['how_to', 'refund']],
    'cashier',
  );
  expect(answer.steps.map(({ status }) => status)).toEqual(['refused', 'refused', 'done']);
  expect(replies[0]).toMatchObject({
    is_error: true,
    content: 'Not allowed: There is no tool called constructor.',
  });
  expect(answer.status).toBe('done');
});

test('endless tool calls end after eight steps, and calls that come with the end are not run', async () => {
  // Exactly eight scripts, each asking for another tool; a ninth request would show in the count
  // of turns below.
  cloud.ai.play(...Array.from({ length: 8 }, () => calls(['how_to'])));
  const endless = await assistant.ask('Go');
  expect(endless).toMatchObject({
    status: 'done',
    content: expect.stringContaining('more looking up'),
    steps: { length: 8 },
  });
  expect(cloud.ai.turns).toHaveLength(8);

  // The tool call comes in the same stream as the closing words, so the answer ends with no steps.
  cloud.ai.play([['tool_call', { name: 'how_to' }], ...says('Bye')]);
  expect(await assistant.ask('Go')).toMatchObject({ content: 'Bye', steps: [] });
});

test('while an answer is written, its conversation takes no question and is nobody else’s to touch', async () => {
  const id = await startAnswer();
  await expect(shop.call('ai.send', { conversation_id: id, text: 'More' })).rejects.toMatchObject({
    code: 'ai_busy',
  });
  for (const channel of [
    'ai.conversation',
    'ai.poll',
    'ai.stop',
    'ai.rename',
    'ai.delete',
    'ai.send',
  ] as const) {
    // One payload carries the fields of all six channels. The manager must get not_found even from
    // ai.send, which shows that ownership is checked before whether the conversation is busy.
    const request = shop.call(channel, { id, conversation_id: id, title: 'x', text: 'x' }, { as: 'manager' });
    await expect(request).rejects.toMatchObject({ code: 'not_found' });
  }
  await shop.call('ai.stop', { conversation_id: id });
  // Stopping does not wait for the answer to be stored, so the test has to.
  await assistant.finished(id);
  expect((await shop.call('ai.conversation', { id })).messages).toMatchObject([
    { role: 'user' },
    { status: 'stopped', content: 'Sales' },
  ]);

  // As a restart leaves it.
  shop.db.exec(`UPDATE ai_messages SET status = 'streaming' WHERE role = 'assistant'`);
  // Opening the conversation is what turns the leftover status into stopped, as no answer is
  // running any more.
  expect((await shop.call('ai.conversation', { id })).messages[1]!.status).toBe('stopped');
  expect(await shop.call('ai.delete', { id })).toEqual([]);
  expect(tillOf(shop).value('SELECT COUNT(*) FROM ai_messages')).toBe(0);
});

test('nothing is sent without consent, with questions switched off, or without a relay', async () => {
  // Consent is withdrawn while this answer is being written, and that alone must stop it.
  const id = await startAnswer();
  await shop.call('ai.consent', { agree: false });
  expect((await assistant.finished(id)).status).toBe('stopped');
  // Gives the code of the refusal. If the question were accepted, the reply itself would come back
  // and the comparison would fail.
  const refusal = () => shop.call('ai.send', { text: 'Hello' }).catch(({ code }) => code);
  expect(await refusal()).toBe('ai_not_enabled');
  // Each hurdle is cleared before the next is set, because the first one that fails decides the
  // code.
  await shop.call('ai.consent', { agree: true });
  await shop.call('ai.saveSettings', { features: { assistant: false } });
  expect(await refusal()).toBe('ai_chat_off');
  await shop.call('ai.saveSettings', { features: { assistant: true } });
  shop.app.cloud.saveAccount({});
  expect(await refusal()).toBe('ai_no_relay');
  // The only turn and the only conversation are those of the first answer: refused questions leave
  // nothing behind.
  expect(cloud.ai.turns).toHaveLength(1);
  expect(await shop.call('ai.conversations')).toHaveLength(1);
});

test('the relay’s status is cached until an answer ends, and its refusal is a status too', async () => {
  cloud.on('GET /api/ai/status', () => Promise.reject(new Refusal(503, 'ai_disabled', 'Paused')));
  // Still the earlier status, although the relay would now refuse; only the end of an answer makes
  // the next call ask again.
  expect((await shop.call('ai.status')).relay.available).toBe(true);
  cloud.ai.play(says('Hi'));
  await assistant.ask('Hi');
  expect((await shop.call('ai.status')).relay).toMatchObject({
    available: false,
    code: 'ai_disabled',
    message: 'Paused',
  });
});

test('a linked till gets its answers, and a brief switched on there is the main till’s to send', async () => {
  const main = await startMainTill(shop);
  const till = await openLinkedTill(main, 'Front');
  try {
    await till.signIn('owner');
    cloud.ai.play(calls(['stock_alerts']), says('All fine.'));
    const { conversation_id } = await till.call('ai.send', { text: 'Stock?' });
    // The till polls through the main till, where the answer is written.
    await until(async () => (await till.call('ai.poll', { conversation_id })).done, 'the answer');
    expect((await till.call('ai.poll', { conversation_id })).message).toMatchObject({
      status: 'done',
      steps: [{ status: 'done' }],
    });

    const { brief } = await till.call('ai.saveSettings', { features: { brief: true } });
    // The setting was saved from the linked till, yet it names the main till's device.
    expect(brief.device_id).toBe(shop.platform.deviceId());
    expect((await till.call('ai.brief.sendNow')).status).toBe('sent');
  } finally {
    // The till goes before the link it depends on, and both before afterEach closes the shop.
    till.close();
    shop.app.link?.stop();
  }
});
