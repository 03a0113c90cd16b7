/** `npm run look -- /route`: pictures of pages in the real program, and what went wrong on them. */
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { RECEIVE_FUNCTION } from '../../bridge/pos.ts';
import { accessibilityProblems } from '../../journeys/accessibilityProblems.ts';
import type { Channel } from '../../main/ipc/contract.ts';
import { workInEveryDomain } from '../../main/testing/busyShop.ts';
import { SHOP_PASSWORD, type Shop } from '../../main/testing/shop.ts';
import { personWithRole } from '../../main/testing/staff.ts';
import { type Program, startProgram, type TestWindow } from '../../main/testing/window.ts';
import { buildWhatChanged, installBrowser, stop } from '../setup.mjs';
import { type LookOptions, readOptions, USAGE, type View, type Visit } from './options.ts';
import { openSampleShop } from './sampleShop.ts';
import { STEPS, settle } from './steps.ts';

/**
 * Problems already printed. A repeat is not printed again, and a single entry is enough to make
 * the run exit with 1.
 */
const reported = new Set<string>();
/**
 * Picture names taken in this run, so that a second set of pictures of one route does not
 * overwrite the first.
 */
const fileNames = new Set<string>();
let options: LookOptions;
let shop: Shop | undefined;
let program: Program | undefined;
let username: string | undefined;
/**
 * The language the window shows now. `show` compares with it and changes the setting only when a
 * view wants another.
 */
let language = 'en';

try {
  options = readOptions(process.argv.slice(2));
} catch (error) {
  stop(`${messageOf(error)}\n\n${USAGE}`);
}
if (options.help || options.visits.length === 0) stop(USAGE);
installBrowser();
buildWhatChanged();

for (const signal of ['SIGINT', 'SIGTERM']) {
  // `once` removes the handler after the first signal, so a second Ctrl+C does not start a second
  // clean-up.
  process.once(signal, () => cleanUp().finally(() => process.exit(1)));
}
try {
  // With `--new` both `shop` and `username` stay undefined: the program starts without a shop, and
  // `look` does not sign in.
  if (!options.new) await prepareShop();
  program = await startProgram({ shop, headless: true });
  const window = await program.window();
  window.page.on('pageerror', (error) => report(`Page error: ${messageOf(error)}`));
  window.page.on('console', (message) => {
    // The bridge is offered to every frame, and one that shows a document rightly refuses it.
    const sandboxed = message.text().startsWith("Blocked script execution in 'about:srcdoc'");
    if (message.type() === 'error' && !sandboxed)
      report(`Console error: ${message.text()} ${message.location().url ?? ''}`);
  });
  for (const visit of options.visits) await look(window, visit);
} catch (error) {
  report(messageOf(error));
} finally {
  // Takes a log line marked as an error together with up to three indented lines after it, such as
  // the start of a stack trace. `program` is still undefined here when the start itself failed.
  for (const line of program?.log().match(/^.*\[error\].*(\n\s.*){0,3}/gim) ?? []) report(`Log: ${line}`);
  await cleanUp();
}
process.exit(reported.size > 0 ? 1 : 0);

/**
 * The program closes before the shop it works on. Either may be undefined when the run failed
 * early.
 */
async function cleanUp(): Promise<void> {
  await program?.close();
  shop?.close();
}

async function prepareShop(): Promise<void> {
  shop = await openSampleShop(options);
  if (options.busy) await workInEveryDomain(shop);
  // Without `--as` this is the owner. "nobody" leaves `username` unset, which is how `look` knows
  // to stay signed out.
  if (options.as !== 'nobody') username = await personWithRole(shop, options.as ?? 'owner');
  for (const request of options.call ?? []) {
    // Only the first space separates channel and JSON. `a.b {"x": 1}` splits into three parts, and
    // the last two are joined again to `{"x": 1}`. A channel alone gets `{}`.
    const [channel, ...payload] = request.split(' ');
    await shop.call(channel as Channel, JSON.parse(payload.join(' ') || '{}'));
  }
  // `import()` would read a relative path from this module's folder, so the path is first resolved
  // against the working directory.
  if (options.seed) await (await import(pathToFileURL(resolve(options.seed)).href)).default(shop);
}

/** The steps are done once, in English and at the first view's size; the other views are of the same page. */
async function look(window: TestWindow, { route, steps }: Visit): Promise<void> {
  const { page } = window;
  // `--press` and `--fill` look for names as the page shows them, so the language is fixed even
  // when the first view is Arabic.
  const first = { ...options.views[0]!, language: 'en' };
  if (username) await window.ask('auth.loginPassword', { username, password: SHOP_PASSWORD });
  await show(window, first);
  await window.open(route);
  await settle(page);
  for (const step of steps) {
    if (step === 'shot') {
      await takePictures(window, route, options.views);
      // The pictures leave the window in the last view's size and language. The steps that follow
      // need the first view again.
      await show(window, first);
      await settle(page);
      continue;
    }
    try {
      const answer = await STEPS[step.name](page, step.value);
      if (typeof answer === 'string') console.log(answer);
      await settle(page);
    } catch (error) {
      report(`--${step.name} ${step.value}: ${messageOf(error)}`);
      // Ends this visit only: its other steps are skipped, and the next route is still looked at.
      return takePictures(window, `${route}-failed`, [first]);
    }
  }
  if (options.text) console.log(await page.evaluate('document.body.innerText'));
  await takePictures(window, route, options.views);
}

async function takePictures(window: TestWindow, route: string, views: readonly View[]): Promise<void> {
  const { page } = window;
  const words = [options.name, route, options.as, options.type, options.empty ? 'empty' : ''].join(' ');
  // Route `/sales/new` with `--as cashier` gives `sales-new-cashier`. Route `/` without options
  // has no word in it and becomes `home`.
  const stem = words.match(/\w+/g)?.join('-') ?? 'home';
  let name = stem;
  for (let number = 2; fileNames.has(name); number++) name = `${stem}-${number}`;
  fileNames.add(name);

  for (const view of views) {
    // The set-up has no settings to change yet: its language is its first step.
    if (view.language && options.new) continue;
    await show(window, view);
    // Notes are printed beside the picture's name. Unlike a report they do not change the exit
    // code.
    const notes = (await settle(page)) ? [] : ['still loading or changing'];
    if (await page.evaluate('document.documentElement.scrollWidth > innerWidth'))
      notes.push('scrolls sideways');
    console.log([await window.screenshot(`${name}-${view.name}`), ...notes].join('  ! '));
    if (!options.axe) continue;
    for (const problem of (await accessibilityProblems(page)) as string[])
      report(`Accessibility: ${problem}`);
  }
}

async function show(
  window: TestWindow,
  { width, height, dark, language: wanted = 'en' }: View,
): Promise<void> {
  await window.page.setViewport({ width, height });
  await window.page.emulateMediaFeatures([{ name: 'prefers-color-scheme', value: dark ? 'dark' : 'light' }]);
  if (wanted === language) return;
  language = wanted;
  const { session } = await window.ask('auth.session');
  if (session) await window.ask('auth.setLanguage', { language });
  else {
    // Nobody is signed in, so the language is changed in the settings. The sign-in lasts just for
    // that request, and the page ends signed out as it began.
    await window.signIn();
    await window.ask('settings.update', { language });
    await window.ask('auth.logout');
  }
  // The page reads its settings again without a reload, so an open dialog stays open.
  const changed = { kind: 'event', event: 'event.dataChanged', payload: { channel: 'settings.update' } };
  // The inner `stringify` makes the message, the outer one turns it into a string literal inside
  // the evaluated code.
  await window.page.evaluate(`${RECEIVE_FUNCTION}(${JSON.stringify(JSON.stringify(changed))})`);
  // Without this wait a picture could still show the old language. `startsWith` also accepts a
  // longer tag such as `en-GB`.
  await window.page.waitForFunction(`document.documentElement.lang.startsWith('${language}')`);
}

function report(problem: string): void {
  if (!reported.has(problem)) console.log(`! ${problem}`);
  reported.add(problem);
}

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
