/*
 * Turns the command line into the routes to visit, the steps on each, the views to picture and the
 * kind of shop to open. `readOptions` walks through the parsed tokens in the order they were
 * typed, because a step belongs to the route before it. The step names come from the keys of
 * `STEPS`, so a new step there is accepted here without a change. An unknown view, business type
 * or module throws, and the caller prints that message above `USAGE`.
 */
import { parseArgs } from 'node:util';
import { BUSINESS_TYPES } from '../../shared/business/businessTypes.ts';
import { MODULE_KEYS } from '../../shared/business/modules.ts';
import { STEPS, type Step } from './steps.ts';

/**
 * `name` ends the picture's file name. A view without `language` is shown in English, one without
 * `dark` in the light scheme.
 */
export type View = { name: string; width: number; height: number; dark?: boolean; language?: string };

const TILL = { width: 1366, height: 768 };
/**
 * All of these are used when `--view` is missing. The first one is also the size in which the
 * steps are done.
 */
const VIEWS: readonly View[] = [
  { name: 'till', ...TILL },
  { name: 'wide', width: 1920, height: 1080 },
  { name: 'dark', ...TILL, dark: true },
  { name: 'arabic', ...TILL, language: 'ar' },
  { name: 'phone', width: 390, height: 844 },
];

export const USAGE = `npm run -s look -- /route [steps] [/another [steps]] … [options]

Steps, done in order after the route before them:
  --press NAME        a button, tab, link or entry, by its name or the start of it
  --fill LABEL=TEXT   a field, by its label
  --write TEXT        types where the focus is
  --key Control+k     also Enter, Escape, F2 …
  --hover NAME, --click CSS, --wait TEXT, --eval JS (prints the value)
  --shot              takes the pictures here too, and goes on

Options:
  --view a,b          ${VIEWS.map(({ name }) => name).join(', ')} (default: all), or a size such as 1366x2000
  --as ROLE           a role's code (default: owner), or "nobody" for the sign-in screen
  --type TYPE         one business type (default: retail with all the others beside it)
  --modules a,b       only these beside the type's own; "none" for none (default: all)
  --empty             a shop without records
  --busy              a shop with work in every domain (without --type and --modules)
  --new               no shop at all: the set-up
  --call 'CHANNEL {"a":1}'  a request of the owner before the window opens; may be repeated
  --seed FILE.ts      its default export is called with the Shop before the window opens
  --text              prints the page's text
  --axe               prints what the accessibility check finds
  --name NAME         begins the pictures' file names`;

export type Visit = { route: string; steps: (Step | 'shot')[] };

const text = { type: 'string' } as const;
const flag = { type: 'boolean' } as const;

export function readOptions(args: string[]) {
  const { values, tokens } = parseArgs({
    args,
    allowPositionals: true,
    tokens: true,
    options: {
      ...Object.fromEntries(Object.keys(STEPS).map((name) => [name, text])),
      ...{ view: text, as: text, type: text, modules: text, seed: text, name: text },
      ...{ shot: flag, empty: flag, busy: flag, new: flag, text: flag, axe: flag, help: flag },
      call: { type: 'string', multiple: true },
    },
  });
  const visits: Visit[] = [];
  for (const token of tokens) {
    // `#/sales`, `/sales` and `sales` all become `/sales`. A shell that rewrites a leading slash
    // can thus be avoided by leaving it out.
    if (token.kind === 'positional') visits.push({ route: token.value.replace(/^#?\/?/, '/'), steps: [] });
    else if (token.kind === 'option' && (token.name === 'shot' || isStep(token.name))) {
      const { name, value = '' } = token;
      const visit = visits.at(-1);
      // A step typed before the first route has no page to act on.
      if (!visit) throw new Error(`--${name} needs a route before it.`);
      visit.steps.push(isStep(name) ? { name, value } : 'shot');
    }
  }
  // Three cases: "none" gives an empty list, `a,b` gives two keys, and a missing option stays
  // undefined, which `openSampleShop` takes as all modules.
  const modules = values.modules === 'none' ? [] : values.modules?.split(',');
  return {
    ...values,
    visits,
    views: values.view?.split(',').map(readView) ?? VIEWS,
    type: values.type === undefined ? undefined : oneOf(BUSINESS_TYPES, values.type, 'business type'),
    modules: modules?.map((key) => oneOf(MODULE_KEYS, key, 'module')),
  };
}

export type LookOptions = ReturnType<typeof readOptions>;

/**
 * `hasOwn` keeps inherited names such as `toString` from passing as steps.
 */
const isStep = (name: string): name is Step['name'] => Object.hasOwn(STEPS, name);

/**
 * A size is its own name: `1366x2000` gives a view 1366 wide and 2000 high, whose pictures end in
 * `-1366x2000`.
 */
function readView(name: string): View {
  const size = /^(\d+)x(\d+)$/.exec(name);
  if (size) return { name, width: Number(size[1]), height: Number(size[2]) };
  const view = VIEWS.find((known) => known.name === name);
  if (!view) throw new Error(`There is no view "${name}".`);
  return view;
}

/**
 * Returns the entry found in the list rather than the text typed, which gives the caller the
 * narrow type without a cast.
 */
function oneOf<Known extends string>(known: readonly Known[], value: string, what: string): Known {
  const found = known.find((one) => one === value);
  if (!found) throw new Error(`There is no ${what} "${value}". Known: ${known.join(', ')}`);
  return found;
}
