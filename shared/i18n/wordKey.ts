/** The form in which an English word stands in a key: "Drug / Item" is "drug_item". */
export function wordKey(value: string): string {
  return value
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '');
}
