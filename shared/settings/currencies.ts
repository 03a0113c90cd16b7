/** A foreign currency that the till takes: one unit of it is worth `rate` units of the business's own. */
export type OtherCurrency = Readonly<{ code: string; symbol: string; rate: number }>;

export type CurrencySettings = Readonly<{ enabled: boolean; list: readonly OtherCurrency[] }>;
