/** The shortest and the longest recovery key or backup passphrase. */
export const KEY_MIN = 8;
export const KEY_LENGTH = 10;

/** The form in which a recovery key is stored and used, so that one typed in lower case or in groups still fits. */
export function normaliseKey(text: string): string {
  return text.toUpperCase().replace(/[^A-Z0-9]/g, '');
}

/** Whether the owner may choose this recovery key. Spaces and hyphens may group it; other signs are refused. */
export function validKey(text: string): boolean {
  const key = text.replace(/[\s-]/g, '');
  return /^[a-z0-9]+$/i.test(key) && key.length >= KEY_MIN && key.length <= KEY_LENGTH;
}

export function validPassphrase(text: string): boolean {
  return text.length >= KEY_MIN && text.length <= KEY_LENGTH;
}

type ListedCopy = {
  device_id: string | null;
  device_name: string | null;
  created_at: string;
  meta: Record<string, unknown> | null;
};

export function isPassphraseCopy({ meta }: ListedCopy): boolean {
  return meta?.key_mode === 'passphrase';
}

/** The newest online copy of each device, newest first. */
export function newestByDevice<Copy extends ListedCopy>(copies: readonly Copy[]): Copy[] {
  const newest = new Map<string, Copy>();
  for (const copy of copies) {
    const device = copy.device_id || copy.device_name || 'unknown';
    const known = newest.get(device);
    if (!known || copy.created_at > known.created_at) newest.set(device, copy);
  }
  return [...newest.values()].sort(
    (a, b) => Number(a.created_at < b.created_at) - Number(a.created_at > b.created_at),
  );
}
