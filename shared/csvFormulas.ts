/**
 * A spreadsheet runs a cell that begins with =, +, - or @ as a formula, unless an apostrophe stands before it.
 * A text that has such an apostrophe of its own gets a second one, so that it comes back unchanged.
 */
const FORMULA = /^['\s]*[=+\-@]/;

export function escapeFormula(text: string): string {
  return FORMULA.test(text) ? `'${text}` : text;
}

export function unescapeFormula(text: string): string {
  return text.startsWith("'") && FORMULA.test(text) ? text.slice(1) : text;
}
