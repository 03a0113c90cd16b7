/**
 * A locale that `Intl` accepts, whatever the settings hold: "de_DE" is "de-DE", and nonsense is English. It writes the
 * digits 0-9, as every text of the program does.
 */
export function usableLocale(tag: string | null | undefined): string {
  try {
    const locale = Intl.getCanonicalLocales(tag?.trim().replaceAll('_', '-'))[0] ?? 'en';
    const { numberingSystem } = new Intl.NumberFormat(locale).resolvedOptions();
    if (numberingSystem === 'latn') return locale;
    return new Intl.Locale(locale, { numberingSystem: 'latn' }).toString();
  } catch {
    return 'en';
  }
}
