/**
 * The locale data of the windows' browser has no Hausa, and would name days and months in English; that of Node writes
 * some dates backwards.
 */
const HAUSA_NAMES: Readonly<Record<string, string>> = {
  Jan: 'Janairu',
  Feb: 'Faburairu',
  Mar: 'Maris',
  Apr: 'Afirilu',
  May: 'Mayu',
  Jun: 'Yuni',
  Jul: 'Yuli',
  Aug: 'Agusta',
  Sep: 'Satumba',
  Oct: 'Oktoba',
  Nov: 'Nuwamba',
  Dec: 'Disamba',
  Sun: 'Lahadi',
  Mon: 'Litinin',
  Tue: 'Talata',
  Wed: 'Laraba',
  Thu: 'Alhamis',
  Fri: 'Jumma’a',
  Sat: 'Asabar',
  am: 'SF',
  pm: 'YM',
};

/** How many letters of a Hausa name each style shows; the others show all. */
const LETTERS: Readonly<Record<string, number>> = { medium: 3, short: 3, narrow: 1 };

/** For Swahili the locale data has the initials of the English days. */
const SWAHILI_DAYS: Readonly<Record<string, string>> = {
  Jumapili: 'Jpl',
  Jumatatu: 'Jtt',
  Jumanne: 'Jnn',
  Jumatano: 'Jtn',
  Alhamisi: 'Alh',
  Ijumaa: 'Iju',
  Jumamosi: 'Jmo',
};

/** The name to write in place of the locale's own; undefined where that stays. */
type Rename = (name: string, style: string) => string | undefined;

const RENAMED: Readonly<Record<string, { writtenAs: string; rename: Rename }>> = {
  // Both languages write the day first and count the hours to 24.
  ha: {
    writtenAs: 'en-GB',
    rename: (name, style) => HAUSA_NAMES[name.slice(0, 3)]?.slice(0, LETTERS[style]),
  },
  sw: { writtenAs: 'sw', rename: (name, style) => (style === 'narrow' ? SWAHILI_DAYS[name] : undefined) },
};

class RenamedDateFormat extends Intl.DateTimeFormat {
  readonly #rename: Rename;
  readonly #styles: Readonly<Record<string, string>>;

  constructor(language: string, { month, weekday, ...options }: Intl.DateTimeFormatOptions) {
    const { writtenAs, rename } = RENAMED[language]!;
    // A narrow name does not tell which it stands for.
    const told = <Style>(style: Style) => (style === 'narrow' ? 'short' : style);
    super(`${writtenAs}-u-nu-latn`, { ...options, month: told(month), weekday: told(weekday) });
    this.#rename = rename;
    const { dateStyle = 'long' } = options;
    this.#styles = { month: month ?? dateStyle, weekday: weekday ?? dateStyle };
  }

  override formatToParts(date?: Date | number): Intl.DateTimeFormatPart[] {
    return super.formatToParts(date).map((part) => ({
      ...part,
      value: this.#rename(part.value, this.#styles[part.type] ?? '') ?? part.value,
    }));
  }

  override format(date?: Date | number): string {
    return this.formatToParts(date)
      .map(({ value }) => value)
      .join('');
  }
}

const languageOf = (locale = '') => locale.toLowerCase().split('-')[0]!;

/** Use it for `new Intl.DateTimeFormat` wherever people read the names of days or months. */
export function dateTimeFormat(
  locale: string | undefined,
  options: Intl.DateTimeFormatOptions,
): Intl.DateTimeFormat {
  const language = languageOf(locale);
  return language in RENAMED
    ? new RenamedDateFormat(language, options)
    : new Intl.DateTimeFormat(locale, options);
}

/** The items in a sentence: "a, b and c". */
export function listFormat(locale: string, type: Intl.ListFormatType): (items: readonly string[]) => string {
  const isHausa = languageOf(locale) === 'ha';
  const format = new Intl.ListFormat(isHausa ? 'en-GB' : locale, { style: 'long', type });
  if (!isHausa) return (items) => format.format(items);
  const joint = { conjunction: ' da ', disjunction: ' ko ', unit: ', ' }[type];
  return (items) =>
    format
      .formatToParts(items)
      .map(({ type, value }, place, { length }) =>
        type === 'literal' && place === length - 2 ? joint : value,
      )
      .join('');
}
