/*
 * Lays out a finished costing sheet as labelled facts: the parts of the cost first, then the cost
 * of one piece, the suggested price and how the real price compares. Nothing is calculated here;
 * the figures are only formatted. The texts for price and margin are separate functions because
 * they also have to cover a missing value.
 */
import type { CostingSheet } from '../../../shared/fashion/costing.ts';
import { money, percent } from '../../core/formatting.ts';
import { Facts, Section } from '../../kit/index.ts';
import { useMakingT } from './useMakingT.ts';

/**
 * A price of 0 counts as not set, just like a missing one, and gives the dash.
 */
export function priceText({ selling_price }: CostingSheet): string {
  return selling_price ? money(selling_price) : '—';
}

/**
 * Unlike the price, only null gives the dash here. A margin of 0 is a real result and is shown as
 * a percentage.
 */
export function marginText({ actual_margin_percent }: CostingSheet): string {
  return actual_margin_percent === null ? '—' : percent(actual_margin_percent);
}

/** What one piece costs, and what it should sell for. */
export function CostSheet({ cost }: { cost: CostingSheet }) {
  const { t } = useMakingT();
  return (
    <Section title={t('fashion.production.costing_sheet')}>
      <Facts
        items={[
          { label: t('fashion.atelier.materials'), value: money(cost.materials) },
          { label: t('fashion.production.labour'), value: money(cost.labour) },
          { label: t('fashion.atelier.embellishment'), value: money(cost.embellishment) },
          { label: t('fashion.production.packaging'), value: money(cost.packaging) },
          { label: t('fashion.production.overhead'), value: money(cost.overhead) },
          { label: t('fashion.production.cost_one_piece'), value: <strong>{money(cost.unit_cost)}</strong> },
          {
            label: t('fashion.production.suggested_price'),
            value: <strong>{money(cost.suggested_price)}</strong>,
          },
          { label: t('fashion.production.sells_at'), value: priceText(cost) },
          { label: t('fashion.production.margin_at_price'), value: <bdi dir="ltr">{marginText(cost)}</bdi> },
          { label: t('fashion.production.break_even'), value: money(cost.break_even_price) },
        ]}
      />
    </Section>
  );
}
