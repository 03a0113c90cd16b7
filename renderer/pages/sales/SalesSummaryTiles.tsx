/*
 * Draws four figures about the selected sales, three of which also work as buttons for the list's
 * payment filter. Nothing is stored here: the pressed tile follows from the payment prop, and a
 * click only tells the parent, whose new filter value comes back as that prop.
 */
import type { ReactNode } from 'react';
import type { SalesSummary } from '../../../main/services/sales/records.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Columns, Stat } from '../../kit/index.ts';

type TileState = 'paid' | 'part_paid' | 'due';

type Props = {
  summary: SalesSummary;
  /** The list's payment filter, which a tile switches on and off. */
  payment: string | undefined;
  /**
   * Undefined means that the filter is cleared.
   */
  onPayment: (state: TileState | undefined) => void;
};

export function SalesSummaryTiles({ summary, payment, onPayment }: Props) {
  const { t } = useT();
  const { total, paid, part_paid, due, profit } = summary;
  // A falsy second part leaves the count alone, so callers can pass a condition joined with &&
  // directly.
  const foot = (count: number, more?: ReactNode) => (
    <>
      {t('sales.summary.count', { count })}
      {more && <> · {more}</>}
    </>
  );
  // With 'due' chosen, the due tile sends undefined and the paid tile sends 'paid'. A filter value
  // that no tile stands for, such as 'owing', leaves all three unpressed.
  const filterTile = (state: TileState) => ({
    label: t(`sales.summary.${state}`),
    pressed: payment === state,
    onClick: () => onPayment(payment === state ? undefined : state),
  });

  // The tiles don't all show the same figure: due shows what is owed, the others the value of the
  // sales. Profit is left out when it is null, but a profit of 0 is shown, in the style of a gain.
  return (
    <Columns least={150} gap="s" role="group" aria-label={t('sales.summary.label')} className="figure-tiles">
      <Stat
        label={t('sales.summary.total')}
        tone="info"
        value={money(total.value)}
        foot={foot(
          total.count,
          profit !== null && (
            <span className={profit < 0 ? 'sales-loss' : 'sales-profit'}>
              {t('sales.summary.profit', { amount: money(profit) })}
            </span>
          ),
        )}
      />
      <Stat {...filterTile('paid')} tone="ok" value={money(paid.value)} foot={foot(paid.count)} />
      <Stat
        {...filterTile('part_paid')}
        tone="warn"
        value={money(part_paid.value)}
        foot={foot(
          part_paid.count,
          part_paid.owed > 0 && t('sales.summary.still_owed', { amount: money(part_paid.owed) }),
        )}
      />
      <Stat
        {...filterTile('due')}
        tone="bad"
        value={money(due.owed)}
        foot={foot(due.count, due.overdue > 0 && t('sales.summary.overdue', { count: due.overdue }))}
      />
    </Columns>
  );
}
