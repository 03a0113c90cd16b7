// Two tills in network namespaces of their own, joined by one cable and without a route to anywhere else.
import { deepStrictEqual, ok, rejects, strictEqual } from 'node:assert';
import { execFile, execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';

import { assertConsistent } from '../../main/testing/consistency.ts';
import { until } from '../../main/testing/linkedTills.ts';
import { openShop, SHOP_PASSWORD } from '../../main/testing/shop.ts';
import { tillOf } from '../../main/testing/till.ts';
import { startTillProcess, type TillProcess } from '../../main/testing/tillProcess.ts';
import { DEFAULT_PORT } from '../../shared/link/ports.ts';

// Checked before the shop is opened or a namespace is made, so nothing needs cleaning up when this
// throws.
if (process.platform !== 'linux' || process.getuid?.() !== 0) {
  throw new Error('Network namespaces need Linux and root.');
}
process.env.PATH = `${process.env.PATH}:/usr/sbin`;

/**
 * The process id keeps two runs on one computer from using the same namespaces.
 */
const [MAIN, SECOND] = [`zvl-main-${process.pid}`, `zvl-second-${process.pid}`];
const MAIN_ADDRESS = '10.77.0.1';

const inside = (namespace: string) => ['ip', 'netns', 'exec', namespace];
/**
 * With `-e` the shell stops at the first command that fails, and the error is thrown here.
 */
const run = (line: string) => execFileSync('sh', ['-ec', line], { encoding: 'utf8' });
const runIn = (namespace: string, line: string) => run(`${inside(namespace).join(' ')} ${line}`);

/** Replaces the rule for the packets that arrive in a namespace. Without one, all of them pass. */
function filter(namespace: string, rule = ''): void {
  const chain = `chain input { type filter hook input priority 0; ${rule && `${rule};`} }`;
  // The quotes keep the shell from splitting the rules at their semicolons. nft applies the flush
  // and the new table together, so there is no moment between the old rule and the new, and
  // counters start again from zero.
  runIn(namespace, `nft 'flush ruleset; table inet cable { ${chain}; }'`);
}

const shop = openShop();
const desk = tillOf(shop);
const tills: TillProcess[] = [];
/**
 * Read straight from the main till's database, so the count can be followed even while the cable
 * is blocked or that till is dead.
 */
const sales = () => desk.value('SELECT COUNT(*) FROM sales');

async function start(namespace: string): Promise<TillProcess> {
  // The main till works in the very folder that `shop` has open. The second gets a folder of its
  // own below it.
  const till = await startTillProcess(
    namespace === MAIN ? shop.folder : join(shop.folder, 'second'),
    inside(namespace),
  );
  // Tills that were killed stay in the list, so `kill` is called on them again at the end.
  tills.push(till);
  return till;
}

const isConnected = async (till: TillProcess) => (await till.call('lan.status')).status.connected;

try {
  run(`ip netns add ${MAIN}; ip netns add ${SECOND}
    ip link add cable netns ${MAIN} type veth peer name cable netns ${SECOND}
    ip -n ${MAIN} address add ${MAIN_ADDRESS}/24 broadcast + dev cable
    ip -n ${SECOND} address add 10.77.0.2/24 broadcast + dev cable
    for till in ${MAIN} ${SECOND}; do ip -n $till link set lo up; ip -n $till link set cable up; done`);
  const tea = await desk.product({ opening_stock: 100 });
  const checkout = (idempotency_key: string) => ({
    lines: [desk.line(tea)],
    payments: [desk.pay('cash', 1000)],
    idempotency_key,
  });

  let main = await start(MAIN);
  await main.call('auth.loginPassword', { username: 'owner', password: SHOP_PASSWORD });
  await main.call('lan.setMode', { mode: 'server', name: 'Counter' });
  let second = await start(SECOND);
  const found = await second.call('lan.discover');
  deepStrictEqual(
    found.map(({ name, address }) => [name, address]),
    [['Counter', MAIN_ADDRESS]],
  );
  const { code } = await main.call('lan.startPairing');
  await second.call('lan.link', { address: MAIN_ADDRESS, port: DEFAULT_PORT, code });
  // Restarted straight after pairing, so the connection awaited below has to come from what the
  // till has stored.
  await second.kill();
  second = await start(SECOND);
  await until(() => isConnected(second), 'the second till is connected');
  await second.call('auth.loginPassword', { username: 'cashier', password: SHOP_PASSWORD });
  await second.call('cash.openShift', { opening_float: 0 });
  console.log('  found and paired without a default route');

  // The request is written, is lost, and arrives after all: by then Pay was pressed again.
  filter(MAIN, 'meta length > 300 counter drop');
  const first = checkout('cable-pulled');
  const pressed = [second.call('sales.checkout', first)];
  // Waits for a counter of at least 2, which means that a repeat was dropped as well. The space
  // after the digit keeps a count such as 12 from being taken for 1.
  await until(() => !/packets [01] /.test(runIn(MAIN, 'nft list ruleset')), 'the request was lost twice');
  filter(MAIN, 'drop');
  pressed.push(second.call('sales.checkout', first));
  // Both presses are now under way and neither has reached the main till.
  strictEqual(sales(), 0);
  filter(MAIN);
  const [late, again] = await Promise.all(pressed);
  // Both calls carry the same key, so both must be answered with the one sale.
  ok(late?.kind === 'sale' && again?.kind === 'sale' && late.sale.id === again.sale.id);
  strictEqual(sales(), 1);
  console.log('  cable pulled during a checkout: one sale');

  // The sale is made, its answer is lost, and the main till loses power before it can send it again.
  filter(SECOND, 'meta length > 100 drop');
  const cutOff = checkout('answer-cut-off');
  // The expectation is attached before the main till is killed, so the rejection already has a
  // handler when it comes. It is awaited further down.
  const unanswered = rejects(second.call('sales.checkout', cutOff), { code: 'lan_unanswered' });
  // Only answers coming into the second till are dropped. The request still gets out, and the main
  // till has to be killed after the sale is stored, not before.
  await until(() => sales() === 2, 'the sale is made');
  await main.kill();
  // The kernel would go on sending for the dead process. A computer that has restarted resets the connection.
  filter(MAIN, 'meta l4proto tcp reject with tcp reset');
  await unanswered;
  strictEqual(await isConnected(second), false);
  // Both rules go before the restart, or the new main till would refuse or lose the second till's
  // packets.
  filter(MAIN);
  filter(SECOND);
  main = await start(MAIN);
  await until(() => isConnected(second), 'the second till has come back by itself');
  // The key is the one from the unanswered checkout, so the restarted till has to find the stored
  // sale, still under the cashier's name, and the count stays at 2.
  const repeated = await second.call('sales.checkout', cutOff);
  ok(repeated.kind === 'sale' && repeated.sale.user_id === desk.personId('cashier'));
  strictEqual(sales(), 2);
  console.log('  answer cut off, main till restarted, Pay pressed again: one sale');

  // A stranger's connections that say nothing, or half a request, are closed. Meanwhile the cable is out for long.
  const stranger = `for (const text of ['', 'POST /lan/invoke HTTP/1.1\\r\\nHost'])
    require('net').connect(${DEFAULT_PORT}, '127.0.0.1').resume().write(text)`;
  // The stranger ends by itself only once both of its connections are closed. If the till kept one
  // open for 30 seconds, the program would be killed and this promise would reject.
  const strangerLeft = promisify(execFile)(
    'ip',
    [...inside(MAIN).slice(1), process.execPath, '-e', stranger],
    { timeout: 30_000 },
  );
  // The stranger connects through the loopback interface, so a rule for the cable alone leaves it
  // undisturbed. Dropping gives silence, not a reset, so each till has to notice by itself.
  for (const namespace of [MAIN, SECOND]) filter(namespace, 'iifname cable drop');
  await strangerLeft;
  const listedAsConnected = async () => (await main.call('lan.status')).devices[0]?.connected;
  await until(
    async () => !(await isConnected(second)) && !(await listedAsConnected()),
    'both notice the silence',
  );
  for (const namespace of [MAIN, SECOND]) filter(namespace);
  await until(async () => (await isConnected(second)) && (await listedAsConnected()), 'the link is up again');
  await second.call('sales.checkout', checkout('after-healing'));
  strictEqual(sales(), 3);
  // Three sales of one each leave 97 of the 100. A repeated press that took stock again would show
  // here.
  strictEqual(desk.stock(tea), 97);
  assertConsistent(shop.db);
  console.log('  idle connections closed; a silent cable noticed at both ends, and healed');
} finally {
  // The tills end before their namespaces are deleted and the folder they work in is closed. `||
  // true` lets the second deletion go ahead if the first fails, and keeps a failed set-up's own
  // error from being replaced.
  await Promise.all(tills.map((till) => till.kill()));
  run(`ip netns delete ${MAIN} || true; ip netns delete ${SECOND} || true`);
  shop.close();
}
