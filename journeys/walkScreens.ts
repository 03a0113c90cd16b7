import type { Page } from 'puppeteer-core';
import type { TestWindow } from '../main/testing/window.ts';
import { EN } from '../shared/locales/en/index.ts';
import { effectiveNav } from '../shared/navigation/menu.ts';
import { isNavVisible } from '../shared/navigation/visibility.ts';
import { accessibilityProblems } from './accessibilityProblems.ts';

const PATIENCE_MS = 60_000;

/** The addresses of the signed-in person's menu. */
export async function menuAddresses(window: TestWindow): Promise<string[]> {
  const { profile, modules, settings, session } = await window.ask('app.bootstrap');
  const viewer = {
    modules,
    settings,
    permissions: session?.permissions ?? [],
    isSuperAdmin: session?.is_super_admin === true,
  };
  const entries = effectiveNav(profile, modules).filter((item) => isNavVisible(item, viewer));
  return [...new Set(entries.map(({ path }) => path))];
}

/** The addresses of all pages that need no record, also of those outside the menu. */
export async function pageAddresses(): Promise<string[]> {
  // The screens are compiled for a browser, and this file is not: so the compiler must not follow the import.
  const list = '../renderer/pages/routes.ts';
  const { ROUTES } = (await import(list)) as { ROUTES: readonly { path: string }[] };
  const addresses = ROUTES.map(({ path }) => path.replace(/\/(:\w+\?|\*)$/, ''));
  return addresses.filter((address) => !address.includes(':'));
}

export async function settingsAddresses({ page }: TestWindow): Promise<string[]> {
  await go(page, '/settings');
  await page.waitForSelector('.settings-content');
  const links = `[...document.querySelectorAll('.settings-sections a')].map((link) => link.hash.slice(1))`;
  return (await page.evaluate(links)) as string[];
}

/** A page as a person finds it: open, or closed to them. */
export type Screen = { address: string; tab?: string; closed: boolean };

/** Opens each address and each of its tabs in turn. Answers the faults there, each after its place. */
export async function walkScreens(
  { page }: TestWindow,
  addresses: readonly string[],
  onScreen?: (screen: Screen) => unknown,
): Promise<string[]> {
  const faults: string[] = [];
  let place = '';
  const note = (fault: string) => void faults.push(`${place}: ${fault}`);
  const onError = (error: unknown) => note(`error: ${error}`);
  const onConsole = (message: { type(): string; text(): string }) => {
    // The bridge is offered to every frame, and one that shows a document rightly refuses it.
    const sandboxed = message.text().startsWith("Blocked script execution in 'about:srcdoc'");
    if (message.type() === 'error' && !sandboxed) note(`logged: ${message.text()}`);
  };
  page.on('pageerror', onError);
  page.on('console', onConsole);
  // Nothing has to be waited for that only moves.
  await page.emulateMediaFeatures([{ name: 'prefers-reduced-motion', value: 'reduce' }]);
  await page.evaluate(NOTE_REQUESTS);

  async function look(address: string, tab?: string) {
    place = tab ? `${address}, ${tab}` : address;
    if (!(await page.evaluate(COMES_TO_REST))) note('never comes to rest');
    const shown = (await page.evaluate(WHAT_SHOWS)) as { faults: string[]; closed: boolean };
    shown.faults.forEach(note);
    if (!shown.closed) ((await accessibilityProblems(page, 'main')) as string[]).forEach(note);
    await onScreen?.({ address, tab, closed: shown.closed });
  }

  for (const address of addresses) {
    await go(page, address);
    await look(address);
    const seen = [(await page.evaluate(OPEN_TAB)) as string];
    for (;;) {
      const tab = (await page.evaluate(pressNextTab(seen))) as string | null;
      if (tab === null) break;
      seen.push(tab);
      await look(address, tab);
    }
  }
  page.off('pageerror', onError);
  page.off('console', onConsole);
  return faults;
}

/** The old page stays until the new one has loaded, and would be looked at in its place. */
async function go(page: Page, address: string): Promise<void> {
  const leaves = await page.evaluate(`(() => {
    const [path] = location.hash.slice(1).split('?');
    window.left = document.querySelector('.settings-content') ?? document.querySelector('h1');
    location.hash = ${JSON.stringify(address)};
    return left && path !== ${JSON.stringify(address.split('?')[0])};
  })()`);
  if (leaves) await page.waitForFunction('!left.isConnected', { timeout: PATIENCE_MS });
}

const OPEN_TAB = `document.querySelector('#page .tab[aria-pressed=true]')?.firstChild.textContent`;

/** Presses the first tab that is not in `seen`, and answers its name. */
const pressNextTab = (seen: string[]) => `(() => {
  const seen = ${JSON.stringify(seen)};
  for (const tab of document.querySelectorAll('#page .tab')) {
    const name = tab.firstChild.textContent;
    if (seen.includes(name)) continue;
    tab.click();
    return name;
  }
  return null;
})()`;

/** Nothing can stand between the page and its bridge, but every request and its answer pass through JSON. */
const NOTE_REQUESTS = `(() => {
  if (window.refusals) return;
  window.refusals = [];
  window.asked = new Map();
  const { parse, stringify } = JSON;
  JSON.stringify = (value, ...rest) => {
    if (value?.kind === 'invoke') asked.set(value.id, value.channel);
    return stringify(value, ...rest);
  };
  JSON.parse = (text, ...rest) => {
    const value = parse(text, ...rest);
    if (value?.kind !== 'answer') return value;
    // Without a cloud account, what needs the cloud service rightly says so.
    if (!value.ok && value.error?.code !== 'offline')
      refusals.push(asked.get(value.id) + ' is refused: ' + value.error?.message);
    asked.delete(value.id);
    return value;
  };
})()`;

/**
 * At rest, the page has its heading, every request is answered, nothing loads, and several turns of the event loop have
 * changed nothing.
 */
const COMES_TO_REST = `(async () => {
  let quiet = 0;
  const observer = new MutationObserver(() => { quiet = 0; });
  observer.observe(document, { subtree: true, childList: true, attributes: true, characterData: true });
  const busy = () =>
    asked.size > 0 ||
    !document.querySelector('h1') ||
    document.querySelector('.spinner, .skeleton, [aria-busy=true]') ||
    document.fonts.status === 'loading';
  const until = performance.now() + ${PATIENCE_MS};
  while (quiet < 4 && performance.now() < until) {
    quiet = busy() ? 0 : quiet + 1;
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
  observer.disconnect();
  return quiet === 4;
})()`;

const NAMESPACES = [...new Set(Object.keys(EN).map((key) => key.split('.')[0]))];
const CLOSED = [EN['shell.closed.module.title'], EN['shell.closed.permission.title']];

/** What a person would take for a fault: a value that is none, a key in place of its text, a page without a heading. */
const WHAT_SHOWS = `(() => {
  const named = [...document.querySelectorAll('[aria-label], [title], [placeholder]')];
  const labels = named.flatMap((element) => [element.ariaLabel, element.title, element.placeholder]);
  const text = [document.body.innerText, ...labels.filter(Boolean)].join('\\n');
  const broken = [
    /.*(?:\\b(?:undefined|NaN|Invalid Date)\\b|\\[object ).*/g,
    /(?<![\\w.@/-])(?:${NAMESPACES.join('|')})(?:\\.[a-z0-9_]+)+(?![\\w.@/-])/g,
  ];
  const faults = refusals.splice(0);
  const codes = new Set([...document.querySelectorAll('code')].map((element) => element.textContent));
  for (const pattern of broken)
    for (const [shown] of text.matchAll(pattern)) if (!codes.has(shown)) faults.push('shows "' + shown + '"');
  const heading = document.querySelector('h1')?.textContent;
  if (!heading) faults.push('has no heading');
  return { faults, closed: ${JSON.stringify(CLOSED)}.includes(heading) };
})()`;
