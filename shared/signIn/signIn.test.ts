/*
 * Checks the resolved sign-in design and the veil through their public functions: who decides the
 * layout, what replaces missing media, which links survive, and how strong the veil must be for
 * its text.
 */
import { describe, expect, test } from 'vitest';
import { layoutFor, resolveSignIn } from './design.ts';
import { readableOverlay } from './veil.ts';

describe('the sign-in design', () => {
  test('follows the platform until the business chooses', () => {
    const platform = { sign_in: { layout: 'split', image_url: 'https://example.com/shop.jpg' } };
    // Without a platform or a choice, the built-in fallbacks show through.
    expect(resolveSignIn({})).toMatchObject({ layout: 'centred', source: 'default', media: 'scene' });
    expect(resolveSignIn({}, platform)).toMatchObject({
      layout: 'split',
      source: 'platform',
      media: 'image',
    });
    expect(resolveSignIn({ sign_in: { layout: 'cover' } }, platform)).toMatchObject({
      layout: 'cover',
      source: 'business',
    });
  });

  test('draws something where the picture, the slides or the video are missing', () => {
    // The second case has a picture to fall back on, the first has none.
    expect(resolveSignIn({ sign_in: { media: 'video' } }).media).toBe('scene');
    expect(resolveSignIn({ sign_in: { media: 'slides', image_path: 'a.jpg' } }).media).toBe('image');
  });

  test('never offers a link that runs a script', () => {
    // One link fails on its scheme after trimming, one on its blank label; the third shows that
    // capitals in a scheme are accepted.
    const links = [
      { label: 'Run', url: ' javascript:alert(1)' },
      { label: ' ', url: 'https://example.com' },
      { label: 'Call us', url: 'TEL:+2348000000' },
    ];
    expect(resolveSignIn({ sign_in: { links } }).links).toEqual([
      { label: 'Call us', url: 'TEL:+2348000000' },
    ]);
  });

  test('gives a screen its own layout only when it names one', () => {
    const design = resolveSignIn({
      sign_in: { layout: 'split', screens: { login: 'cover', workspace: 'default' } },
    });
    expect([layoutFor(design, 'login'), layoutFor(design, 'workspace')]).toEqual(['cover', 'split']);
  });
});

// Columns are veil, opacity asked for, opacity drawn and ink. Asking for 0.2 is raised to 0.58,
// while 0.62 already suffices. Mid-grey cannot carry white text, so it takes dark ink.
test.each([
  ['#0b1020', 0.62, 0.62, '#ffffff'],
  ['#0b1020', 0.2, 0.58, '#ffffff'],
  ['#ffffff', 0.3, 0.49, '#0b1020'],
  ['#808080', 0.5, 0.97, '#0b1020'],
])('the veil %s at %d is drawn at %d under %s text', (colour, asked, opacity, ink) => {
  expect(readableOverlay(colour, asked)).toEqual({ opacity, ink });
});
