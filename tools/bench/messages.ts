/*
 * Times how long the translator takes for a plain message, one with two texts put in and one with
 * a plural. Each figure is the median of five batches.
 */
import { createTranslator } from '../../shared/i18n/translator.ts';
import type { BenchRow } from './bench.ts';
import { median } from './measure.ts';

const ROUNDS = 200_000;

/**
 * A single call is too short to time, so a batch is divided by its calls: 100 ms for 200,000 is
 * 0.5 µs.
 */
function microseconds(run: () => unknown): number {
  const times = Array.from({ length: 5 }, () => {
    const start = performance.now();
    for (let round = 0; round < ROUNDS; round++) run();
    return ((performance.now() - start) * 1000) / ROUNDS;
  });
  return median(times);
}

/** A screen asks for a few hundred messages each time that it is drawn. */
export async function benchMessages(): Promise<BenchRow[]> {
  // The translator carries an override, but of none of the timed messages.
  const overrides = { en: { 'common.actions.save': 'Keep' } };
  const { t } = createTranslator({ lang: 'en', overrides });
  const unit = 'µs';
  return [
    {
      name: 'message without parameters',
      value: microseconds(() => t('common.actions.cancel')),
      unit,
      limit: 1,
    },
    {
      name: 'message with two texts in it',
      value: microseconds(() => t('errors.outlets.not_carried', { product: 'Tea', outlet: 'Bar' })),
      unit,
      limit: 1,
    },
    {
      name: 'message with a plural',
      value: microseconds(() => t('common.items', { count: 12 })),
      unit,
      limit: 3,
    },
  ];
}
