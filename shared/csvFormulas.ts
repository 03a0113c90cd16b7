/**
 * A spreadsheet runs a cell that begins with =, +, - or @ as a formula, unless an apostrophe stands before it.
 * A text that has such an apostrophe of its own gets a second one, so that it comes back unchanged.
 */
const FORMULA = /^['\s]*[=+\-@]/;

export function escapeFormula(text: string): string {
  return FORMULA.test(text) ? `'${text}` : text;
}

/** Other programs write a code as ="00123" to keep its zeros. */
const FORMULA_OF_TEXT = /^="([^"]*)"$/;

export function unescapeFormula(text: string): string {
  const [, quoted] = FORMULA_OF_TEXT.exec(text.trim()) ?? [];
  if (quoted !== undefined) return quoted;
  return text.startsWith("'") && FORMULA.test(text) ? text.slice(1) : text;
}
