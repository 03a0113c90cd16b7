export type FieldChange = { field: string; before: string; after: string };

/** The states of an audit entry side by side, one row a field. `none` is the text for null. */
export function changesOf(beforeJson: string | null, afterJson: string | null, none: string): FieldChange[] {
  const [before, after] = [readState(beforeJson), readState(afterJson)];
  function show(value: unknown): string {
    if (value === undefined) return '—';
    if (value === null) return none;
    return typeof value === 'object' ? JSON.stringify(value) : String(value);
  }
  return [...new Set([...before.keys(), ...after.keys()])].map((field) => ({
    field,
    before: show(before.get(field)),
    after: show(after.get(field)),
  }));
}

function readState(json: string | null): Map<string, unknown> {
  if (!json) return new Map();
  let value: unknown = json;
  try {
    value = JSON.parse(json);
  } catch {
    // Shown as the text that it is.
  }
  const isRecord = typeof value === 'object' && value !== null && !Array.isArray(value);
  return new Map(Object.entries(isRecord ? Object(value) : { value }));
}
