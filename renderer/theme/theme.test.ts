/*
 * Pins down the theme's colours, depth, accents and number fonts. Some tests compare exact values,
 * so a small change in the colour arithmetic shows up as a different hex code; one sweeps many
 * colour combinations and checks only contrast ratios. A deliberate change of look therefore means
 * new expected values in the first kind, while the sweep should keep passing as it stands.
 */
import { describe, expect, it } from 'vitest';
import { accentHover, contrast, ensureContrast, mixColors, parseColor, solidFill, WHITE } from './colours.ts';
import { depthVariables } from './depth.ts';
import { derivePalette } from './palette.ts';
import {
  accentFor,
  brandAccent,
  PALETTE_PRESETS,
  type PaletteOverride,
  palette,
  presetFor,
  type Theme,
} from './tokens.ts';
import { numberStack } from './typeface.ts';

describe('colour arithmetic', () => {
  it('reads colours of three and six digits and nothing else', () => {
    expect(parseColor('abc')).toEqual({ r: 170, g: 187, b: 204 });
    expect(parseColor(' #ABCDEF ')).toEqual({ r: 171, g: 205, b: 239 });
    for (const wrong of ['#abcd', '##abc', 'blue', '', null]) expect(parseColor(wrong)).toBeNull();
  });

  // The share belongs to the first colour. Half of 0 and 255 is 127.5, rounded to 128, which is
  // hex 80; a share of 2 counts as 1 and returns the first colour whole.
  it('mixes, and leaves an unreadable colour alone', () => {
    expect(mixColors('000', 'fff', 0.5)).toBe('#808080');
    expect(mixColors('blue', '#fff', 0.5)).toBe('blue');
    expect(mixColors('#123456', '#fff', 2)).toBe('#123456');
  });

  // The table's calls run while the tests are being collected, so an exception in one of them
  // stops the file from loading instead of failing a single case.
  it.each([
    [ensureContrast('#ffffff', '#ffffff'), '#6d6e70'],
    [ensureContrast('#777777', '#ffffff'), '#727272'],
    [solidFill('#fbbf24').background, '#8f6f1b'],
    [solidFill('#94ffb4').background, '#94ffb4'],
    [accentHover('#000000'), '#1f1f1f'],
    [accentHover('#ffffff'), '#e2e2e2'],
  ])('keeps text readable: %s', (actual, expected) => expect(actual).toBe(expected));
});

describe('derived palettes', () => {
  it('gives the product accent its family and nothing more', () => {
    // `toEqual` also rejects additional variables, which proves that the base inks, surfaces and
    // status colours are left to the palette. The soft tint is 12 percent accent over white: red
    // is 255 − 236 × 0.12 = 226.7, hex e3.
    expect(derivePalette('light', brandAccent.light)).toEqual({
      '--accent': '#137634',
      '--accent-hover': '#126930',
      '--on-accent': '#ffffff',
      '--accent-strong': '#137634',
      '--soft': '#e3efe7',
      '--accent-soft': '#e3efe7',
      '--soft-strong': '#e7f1eb',
      '--focus-ring': '#137634',
      '--accent-edge': '#137634',
    });
    // Text in the accent needs a ratio of 4.5 and the focus ring only 3, so the first is moved
    // further from the accent than the second.
    expect(derivePalette('dark', brandAccent.dark)).toMatchObject({
      '--accent-hover': '#167437',
      '--accent-strong': '#58a572',
      '--soft': '#173326',
      '--soft-strong': '#173527',
      '--focus-ring': '#238846',
      '--accent-edge': '#17823c',
    });
  });

  it('carries a full override through every surface and ink', () => {
    const graphite = presetFor('graphite')!.dark;
    // Raised shades mix the surface with white on a dark theme. For `--surface-2`, red is 21 ×
    // 0.95 + 255 × 0.05 = 32.7, rounded to 33, hex 21. Both soft tints come out alike because each
    // settles at a share of 8 percent.
    expect(derivePalette('dark', graphite.accent, graphite)).toEqual({
      '--accent': '#6b7179',
      '--accent-hover': '#5f656d',
      '--on-accent': '#ffffff',
      '--accent-strong': '#cbd5e1',
      '--soft': '#242931',
      '--accent-soft': '#242931',
      '--soft-strong': '#242931',
      '--focus-ring': '#cbd5e1',
      '--accent-edge': '#6b7179',
      '--bg': '#0b0e13',
      '--surface': '#151a22',
      '--surface-2': '#21252d',
      '--surface-3': '#2c3138',
      '--line': '#31353d',
      '--line-strong': '#3a3f45',
      '--hairline': '#2c3138',
      '--paper': '#151a22',
      '--field-edge': '#6a707b',
      '--control-edge': '#6a707b',
      '--ink': '#e2e8f0',
      '--ink-2': '#a9aeb6',
      '--ink-3': '#90969e',
      '--selected': '#e2e8f0',
      '--on-selected': '#151a22',
    });
  });

  it('stays readable whatever colours a shop chooses', () => {
    const levels = ['00', '33', '66', '99', 'cc', 'ff'];
    // Six levels for each of three channels give 216 accents, tried with every override in both
    // themes.
    const accents = levels.flatMap((r) => levels.flatMap((g) => levels.map((b) => `#${r}${g}${b}`)));
    // The key leaves out the accent, so a rule broken by many accents is reported once per theme
    // and override.
    const failures = new Set<string>();
    for (const theme of ['light', 'dark'] satisfies Theme[]) {
      // The cases include a dark ground under light cards, the reverse, and an ink too faint for
      // its surface, which must be replaced. The presets' own accent is set to null so that the
      // swept accent is used instead.
      const overrides: PaletteOverride[] = [
        {},
        { bg: '#12264a' },
        { surface: '#222222' },
        { surface: '#fff3c4', ink: '#c8b060' },
        { bg: '#ffffff', surface: '#3b0764' },
        ...PALETTE_PRESETS.map((one) => ({ ...one[theme], accent: null })),
      ];
      for (const override of overrides) {
        for (const accent of accents) {
          const look = derivePalette(theme, accent, override);
          // A variable that was not derived keeps its base value on the page, so the check must
          // fall back to the same palette.
          const value = (name: `--${string}`, token: keyof (typeof palette)['light']) =>
            look[name] ?? palette[theme][token];
          const surface = value('--surface', 'surface');
          const inset = value('--surface-2', 'surface2');
          const bg = value('--bg', 'bg');
          const ink = value('--ink', 'ink');
          const check = (name: string, text: string, ground: string, ratio = 4.5) => {
            if (contrast(text, ground) < ratio) failures.add(`${theme} ${JSON.stringify(override)}: ${name}`);
          };
          check('button', look['--on-accent']!, look['--accent']!);
          check('hovered button', look['--on-accent']!, look['--accent-hover']!);
          check('accent text', look['--accent-strong']!, surface);
          // `--ground-accent` exists only when the normal inks fail on the ground; otherwise
          // `--accent-strong` has itself been adjusted against that ground.
          check('accent text on the ground', look['--ground-accent'] ?? look['--accent-strong']!, bg);
          check('accent text on a tint', look['--accent-strong']!, look['--soft']!);
          check('text on a tint', ink, look['--soft']!);
          check('focus ring', look['--focus-ring']!, surface, 3);
          for (const [name, text] of [
            ['text', ink],
            ['secondary text', value('--ink-2', 'ink2')],
            ['caption', value('--ink-3', 'ink3')],
            ['success', value('--ok', 'ok')],
            ['warning', value('--warn', 'warn')],
            ['error', value('--bad', 'bad')],
            ['information', value('--info', 'info')],
          ] as const) {
            check(name, text, surface);
            check(`${name} on an inset`, text, inset);
          }
          check('text on a warning', ink, value('--warn-bg', 'warnBg'));
          check('warning on its tint', value('--warn', 'warn'), value('--warn-bg', 'warnBg'));
          check('text on the ground', look['--ground-ink'] ?? ink, bg);
          check('caption on the ground', look['--ground-ink-3'] ?? value('--ink-3', 'ink3'), bg);
        }
      }
    }
    // Comparing with an empty list, not a count, makes a failure print the broken combinations.
    expect([...failures]).toEqual([]);
  });
});

// Depth 0 removes the sheet's shadow but keeps a 3px float offset. The emboss highlight has an
// opacity of 0.144 at depth 10 and 0.95 at 100.
it('flattens raised things at depth 0 and keeps them faint at the default', () => {
  const flat = depthVariables('light', 0);
  expect(flat['--shadow-sheet']).toBe('none');
  expect(flat['--float-y']).toBe('3px');
  expect(depthVariables('light', 10)).toMatchObject({
    '--emboss-hi': 'rgba(255, 255, 255, 0.144)',
    '--shadow-sheet': '0 16px 48px rgba(9, 12, 18, 0.044)',
  });
  expect(depthVariables('light', 100)).toMatchObject({
    '--emboss-hi': 'rgba(255, 255, 255, 0.95)',
    '--float-blur-lift': '38.4px',
  });
});

it('gives every business type an accent', () => {
  // An empty, missing or unlisted type must still get an accent, and `constructor` must not pick
  // up an inherited object member.
  for (const type of ['gym', 'manufacturer', '', 'constructor', null])
    expect(accentFor(type)).toBe('#4f46e5');
});

it('puts even digits before faces whose own digits dance', () => {
  // The patterns are anchored at the start because order decides: a browser takes each character
  // from the first family that has it.
  expect(numberStack('comfortaa')).toMatch(/^'Zorvaline Figures', Comfortaa/);
  expect(numberStack('sans')).toMatch(/^Manrope/);
  expect(WHITE).toBe('#ffffff');
});
