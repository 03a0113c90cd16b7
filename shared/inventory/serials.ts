/** The form in which serial numbers are stored and compared, however they were typed or scanned. */
export function normaliseSerial(text: string): string {
  return text.replace(/\s+/g, '').toUpperCase();
}
