/*
 * Runs the settings patch schema on whole settings, on single mistakes and on small partial
 * updates, and looks at what it reports. The tests share one schema, built once, and most go
 * through problemWith, which reduces a parse to the first issue's dotted path and message.
 * Undefined from it therefore means that the value was accepted. The margin test parses directly,
 * because it also needs the params that problemWith leaves out.
 */
import { expect, test } from 'vitest';

import { DEFAULT_SETTINGS } from '../../../shared/settings/settings.ts';
import { settingsPatch } from './settingsPatch.ts';

const patch = settingsPatch();

/**
 * A successful parse has no error, so the empty fallback list leaves problem undefined. Further
 * issues are ignored, which is why a row in the table below should contain a single mistake.
 */
function problemWith(value: unknown) {
  const [problem] = patch.safeParse(value).error?.issues ?? [];
  return problem && { path: problem.path.join('.'), message: problem.message };
}

test('the settings that a screen holds can be sent back as they are', () => {
  expect(problemWith(structuredClone(DEFAULT_SETTINGS))).toBeUndefined();
  // 800,000 bytes become 1,066,668 base64 characters, far above the 500 allowed for a path, so
  // only the picture-address half of the rule can accept this.
  const logo = `data:image/png;base64,${Buffer.alloc(800_000).toString('base64')}`;
  expect(problemWith({ branding: { logo_path: logo } })).toBeUndefined();
  expect(problemWith({ branding: { logo_path: `${logo}AAAA` } })).toMatchObject({
    path: 'branding.logo_path',
  });
});

// An unknown key is reported on the object that holds it, hence the empty path in the first row.
// The rows with /^Invalid/ lean on Zod's built-in wording.
test.each([
  [{ theme: 'dark' }, '', /Unrecognized|Invalid/],
  [{ receipt: { header: 'a', footer: 'b', copies: 9, show_logo: true } }, 'receipt.copies', /^Invalid/],
  [
    { receipt: { layout: { margins: { top: 2.25 } } } },
    'receipt.layout.margins.top',
    'Use at most one decimal place',
  ],
  [
    { receipt: { layout: { order: ['items', 'items'] } } },
    'receipt.layout.order',
    'Each part can be listed only once',
  ],
  [
    { dashboard: { periods: ['7', '30'], default_period: 'today' } },
    'dashboard.default_period',
    /^The period/,
  ],
  [
    { stock_issuing: { departments: ['Bar', 'bar'] } },
    'stock_issuing.departments',
    'Each department is listed once',
  ],
  [{ timezone: 'Mars/Base' }, 'timezone', 'Choose a time zone from the list'],
  [{ backup: { directory: 'Backups' } }, 'backup.directory', 'Enter the whole path of the folder'],
  [{ approval_workflows: { rent: {} } }, 'approval_workflows', /^Invalid/],
  [
    { pos: { customer_display: { mode: 'mirror', idle_seconds: 0, slide_seconds: 5 } } },
    'pos.customer_display.media',
    /^Invalid/,
  ],
  [
    { branding: { sign_in: { links: [{ label: 'x', url: 'javascript:alert(1)' }] } } },
    'branding.sign_in.links.0.url',
    /^Invalid/,
  ],
  [{ appearance: { font: 'Helvetica' } }, 'appearance.font', /^Invalid/],
])('%j is refused where it is wrong', (value, path, message) => {
  // The path must match exactly, while a plain string given as the message is used as a pattern
  // and may match just a part.
  expect(problemWith(value)).toEqual({ path, message: expect.stringMatching(message) });
});

test('margins that leave no room carry the words for it', () => {
  const margins = { left: 10, right: 10 };
  const { error } = patch.safeParse({ receipt: { paper_width: 58, layout: { margins } } });
  // The params travel beside the English message, so the text can be built again from its key and
  // values.
  expect(error?.issues[0]).toMatchObject({
    path: ['receipt', 'layout', 'margins'],
    params: { key: 'errors.receipt.no_room', params: { paper: '58 mm roll', min: 30 } },
  });
});

test('parts of a section may be left out, and newer choices pass', () => {
  const level = { name: 'Manager', role_codes: [], permissions: [], min_amount: 0 };
  const workflow = { enabled: true, min_amount: 0, distinct_approvers: true, levels: [level] };
  expect(problemWith({ approval_workflows: { payroll_run: workflow } })).toBeUndefined();
  // Only the levels differ from the workflow accepted above, so the refusal comes from the rule
  // that ties them to enabled.
  expect(problemWith({ approval_workflows: { requisition: { ...workflow, levels: [] } } })).toMatchObject({
    message: 'A workflow that is switched on needs at least one level',
  });
  // The empty time zone, the unlisted sound pack and a modules record with a single key are each
  // accepted on purpose.
  expect(problemWith({ timezone: '', sound: { pack: 'marimba' }, modules: { pos: true } })).toBeUndefined();
});
