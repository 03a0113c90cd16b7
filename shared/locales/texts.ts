/** Texts of one language under the English keys. A key that is missing speaks English. */
export type Texts = Readonly<Record<string, string>>;
