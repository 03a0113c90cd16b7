import { RE2JS } from 're2js';
import { kept } from '../i18n/kept.ts';

export const MAX_PATTERN_LENGTH = 200;

/** Tells whether a whole answer matches. */
export type PatternTest = (answer: string) => boolean;

const tests = new Map<string, PatternTest | null>();

/**
 * The test of a pattern that the shop typed, or null for one that can't be used. The engine never backtracks,
 * so no pattern can hold up the till; back references and look-around are what it gives up for that.
 */
export function compilePattern(pattern: string | null | undefined): PatternTest | null {
  if (!pattern || pattern.length > MAX_PATTERN_LENGTH) return null;
  return kept(tests, pattern, () => {
    try {
      const compiled = RE2JS.compile(RE2JS.translateRegExp(pattern));
      return (answer) => compiled.matches(answer);
    } catch {
      return null;
    }
  });
}
