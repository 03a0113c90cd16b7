/** This device's preferences in localStorage. If storage is full or blocked, only the preference is lost. */

export function readPreference(key: string): string | null {
  try {
    return localStorage.getItem(key);
  } catch {
    return null;
  }
}

export function savePreference(key: string, value: string): void {
  try {
    localStorage.setItem(key, value);
  } catch {}
}

export function removePreference(key: string): void {
  try {
    localStorage.removeItem(key);
  } catch {}
}
