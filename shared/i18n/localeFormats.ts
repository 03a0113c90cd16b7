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

/** How many letters of a name each style shows; the others show all. */
const LETTERS: Readonly<Record<string, number>> = { medium: 3, short: 3, narrow: 1 };

/** British dates with Hausa names: both languages write the day first and count the hours to 24. */
class HausaDateFormat extends Intl.DateTimeFormat {
  readonly #letters: Readonly<Record<string, number | undefined>>;

  constructor({ month, weekday, ...options }: Intl.DateTimeFormatOptions) {
    // A narrow English name does not tell June from July.
    const told = <Style>(style: Style) => (style === 'narrow' ? 'short' : style);
    super('en-GB-u-nu-latn', { ...options, month: told(month), weekday: told(weekday) });
    const { dateStyle = 'long' } = options;
    this.#letters = { month: LETTERS[month ?? dateStyle], weekday: LETTERS[weekday ?? dateStyle] };
  }

  override formatToParts(date?: Date | number): Intl.DateTimeFormatPart[] {
    return super.formatToParts(date).map((part) => {
      const name = HAUSA_NAMES[part.value.slice(0, 3)];
      return name ? { ...part, value: name.slice(0, this.#letters[part.type]) } : part;
    });
  }

  override format(date?: Date | number): string {
    return this.formatToParts(date)
      .map(({ value }) => value)
      .join('');
  }
}

const isHausa = (locale = '') => /^ha\b/i.test(locale);

/** Use it for `new Intl.DateTimeFormat` wherever people read the names of days or months. */
export function dateTimeFormat(
  locale: string | undefined,
  options: Intl.DateTimeFormatOptions,
): Intl.DateTimeFormat {
  return isHausa(locale) ? new HausaDateFormat(options) : new Intl.DateTimeFormat(locale, options);
}

/** The items in a sentence: "a, b and c". */
export function listFormat(locale: string, type: Intl.ListFormatType): (items: readonly string[]) => string {
  const format = new Intl.ListFormat(isHausa(locale) ? 'en-GB' : locale, { style: 'long', type });
  if (!isHausa(locale)) return (items) => format.format(items);
  const joint = { conjunction: ' da ', disjunction: ' ko ', unit: ', ' }[type];
  return (items) =>
    format
      .formatToParts(items)
      .map(({ type, value }, place, { length }) =>
        type === 'literal' && place === length - 2 ? joint : value,
      )
      .join('');
}
