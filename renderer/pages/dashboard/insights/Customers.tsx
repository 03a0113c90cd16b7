/*
 * Draws the dashboard card about customers: four headline figures, a sentence with the identified
 * share, and the customers in `top` with their spending and visits. The numbers arrive ready in
 * the insights, so the work here is formatting and wording. Rows point to the customer's own page,
 * and Line turns them into plain text when that page may not be opened.
 */
import type { DashboardInsights } from '../../../../main/services/insights/records.ts';
import { money, number, percent } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useTradeTerm } from '../../../core/tradeTerms.ts';
import { TitledCard } from '../../../kit/index.ts';
import { Figures, Line, Lines } from '../parts.tsx';

export function Customers({ insights: { customers } }: { insights: DashboardInsights }) {
  const { t } = useT();
  const term = useTradeTerm('customers');
  // Insights can come without a customers part, and the whole card then disappears. The hooks stay
  // above this return because React needs them to run in the same order on every render.
  if (!customers) return null;
  return (
    <TitledCard title={term ?? t('dashboard.customers.title')}>
      <Figures
        items={[
          { label: t('dashboard.customers.served'), value: number(customers.served) },
          { label: t('dashboard.customers.returning'), value: percent(customers.returning_share) },
          { label: t('dashboard.customers.new'), value: number(customers.new) },
          { label: t('dashboard.customers.lapsed'), value: number(customers.lapsed) },
        ]}
      />
      <p className="muted">{t('dashboard.customers.identified', { percent: customers.identified_share })}</p>
      <Lines caption={t('dashboard.customers.spent_most')}>
        {customers.top.map(({ id, name, spent, visits }) => (
          <Line key={id} name={name} to={`/customers/${id}`}>
            {t('dashboard.customers.spent_visits', { amount: money(spent), count: visits })}
          </Line>
        ))}
      </Lines>
    </TitledCard>
  );
}
