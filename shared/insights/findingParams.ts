import type { MessageParams } from '../i18n/descriptor.ts';

const MONEY_FIGURE = /(amount|loss|value|takings|cost|short)$/;

type Worded = {
  entity: { name: string };
  period: { from: string; to: string };
  figures: Readonly<Record<string, number | string | null | undefined>>;
};

/** A finding's figures with the amounts of money written out. */
export function writtenFigures(figures: Worded['figures'], money?: (minor: number) => string): MessageParams {
  const shown = Object.entries(figures).map(([name, value]) => [
    name,
    money && typeof value === 'number' && MONEY_FIGURE.test(name) ? money(value) : (value ?? '—'),
  ]);
  return Object.fromEntries(shown);
}

/** The parameters of a finding's title and detail. */
export function findingParams(
  { entity, period, figures }: Worded,
  money?: (minor: number) => string,
): MessageParams {
  return { name: entity.name, from: period.from, to: period.to, ...writtenFigures(figures, money) };
}
