/** The named colours offered for a category, a unit, a brand or a customer group. */
export const CATEGORY_SWATCHES = [
  { name: 'red', colour: '#dc2626' },
  { name: 'orange', colour: '#ea580c' },
  { name: 'amber', colour: '#d97706' },
  { name: 'yellow', colour: '#facc15' },
  { name: 'lime', colour: '#65a30d' },
  { name: 'green', colour: '#16a34a' },
  { name: 'teal', colour: '#0d9488' },
  { name: 'cyan', colour: '#0891b2' },
  { name: 'blue', colour: '#2563eb' },
  { name: 'indigo', colour: '#4f46e5' },
  { name: 'violet', colour: '#7c3aed' },
  { name: 'pink', colour: '#db2777' },
  { name: 'brown', colour: '#92400e' },
  { name: 'slate', colour: '#475569' },
] as const;

/** A stored colour in the one form that the screens draw; anything else counts as no colour. */
export function validColour(value: string | null | undefined): string | null {
  const colour = value?.trim().toLowerCase() ?? '';
  return /^#[0-9a-f]{6}$/.test(colour) ? colour : null;
}
