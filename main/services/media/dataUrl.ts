/**
 * The type and content of a "data:…;base64," address; nothing when it is not one. The content is searched for a wrong
 * letter rather than matched whole: a pattern that repeats over megabytes can overflow the stack.
 */
export function readDataUrl(url: string): { type: string; base64: string } | undefined {
  const [header, type = ''] = /^data:([^;,]{0,255});base64,/i.exec(url) ?? [];
  if (!header) return undefined;
  const base64 = url.slice(header.length);
  return /[^A-Za-z\d+/=\s]/.test(base64) ? undefined : { type, base64 };
}
