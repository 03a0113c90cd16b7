/** In quotes a secret goes on to the closing quote, escaped as often as the opening one, or to the end of the line. */
const QUOTED = String.raw`(?<slashes>\\*)(?<quote>["'])[^\n]*?(?:(?<!\\)\k<slashes>\k<quote>|(?=\n|$))`;
const KEY_END = String.raw`\\*["']?\s*[:=]\s*`;

const AUTHORIZATION = new RegExp(
  String.raw`(?<key>authorization${KEY_END})(?:${QUOTED}|[^\s"',}]+(?:[ \t]+[^\s"',}]+)?)`,
  'gi',
);
const NAMED_SECRET = new RegExp(
  String.raw`(?<key>(?:password|passwd|secret|token|api_?key)${KEY_END})(?:${QUOTED}|[^\s"'&,}]+)`,
  'gi',
);
const BEARER = /\bbearer\s+[\w.~+/=-]{12,}/gi;
const IN_ADDRESS = /(\/\/[^/:@\s]+:)[^@/\s]+@/g;

/** Takes the secrets out of a text that is to leave this computer, and leaves what they were readable. */
export function redact(text: string): string {
  return text
    .replace(AUTHORIZATION, hideValue)
    .replace(BEARER, 'Bearer [redacted]')
    .replace(NAMED_SECRET, hideValue)
    .replace(IN_ADDRESS, '$1[redacted]@');
}

function hideValue(...match: unknown[]): string {
  const { key, slashes = '', quote = '' } = match.at(-1) as Record<string, string | undefined>;
  return `${key}${slashes}${quote}[redacted]${slashes}${quote}`;
}
