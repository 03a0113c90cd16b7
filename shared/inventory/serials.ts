/** The form in which serial numbers are stored and compared, however they were typed or scanned. */
export function normaliseSerial(text: string): string {
  return text.replace(/\s+/g, '').toUpperCase();
}

/** Whether a numbered unit may be sold as this variant. One that was registered without a variant fits any. */
export function fitsVariant(unit: { variant_id: number | null }, variantId?: number | null): boolean {
  return !unit.variant_id || unit.variant_id === (variantId || null);
}
