/** Strings, quoted names and comments are matched too, so that a question mark inside them is passed over. */
const TOKENS = /'[^']*'|"[^"]*"|`[^`]*`|\[[^\]]*\]|--[^\n]*|\/\*[\s\S]*?\*\/|\?(\d*)/g;

/** How many values a statement takes, counted as SQLite does: "?3" is the third, "?" follows the highest so far. */
export function countParameters(sql: string): number {
  let count = 0;
  for (const [, number] of sql.matchAll(TOKENS)) {
    if (number !== undefined) count = number ? Math.max(count, Number(number)) : count + 1;
  }
  return count;
}
