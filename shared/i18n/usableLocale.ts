/** A locale that `Intl` accepts, whatever the settings hold: "de_DE" is "de-DE", and nonsense is English. */
export function usableLocale(tag: string | null | undefined): string {
  try {
    return Intl.getCanonicalLocales(tag?.trim().replaceAll('_', '-'))[0] ?? 'en';
  } catch {
    return 'en';
  }
}
