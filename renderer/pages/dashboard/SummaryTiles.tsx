/*
 * Turns the dashboard summary into two rows of tiles: KeyFigures for the money of the chosen
 * period, WorkTiles for balances and open work. Both only choose, word and format; the figures
 * come ready from the caller. A tile may depend on the widget set, on an active module, on a
 * permission or on the summary's scope, and one that fails its condition leaves false in the list.
 */
import type { DashboardSummary } from '../../../main/services/dashboard/records.ts';
import { roundHalfUp } from '../../../shared/rounding.ts';
import { useApp } from '../../core/app.ts';
import { money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useTradeTerm } from '../../core/tradeTerms.ts';
import type { DateRange } from '../../kit/index.ts';
import type { Widgets } from './hooks.ts';
import { Tiles, Trend } from './parts.tsx';
import { periodLabel, previousLabel } from './words.ts';

type Props = { summary: DashboardSummary; widgets: Widgets };

/**
 * Sales and transactions are always shown; the other tiles need their widget.
 */
export function KeyFigures({ summary, range, widgets }: Props & { range: DateRange }) {
  const translator = useT();
  const { t } = translator;
  const term = useTradeTerm('sales');
  const period = periodLabel(translator, range);
  // The length of the period in days comes from the summary, not from the range, and helps to word
  // what the sales are compared with.
  const previous = previousLabel(translator, range, summary.period.days);
  const { sales, sales_previous: before, transactions, stock_value } = summary;
  // The change is measured against the previous sales: 150 after 120 is 30 / 120, so 25 percent
  // up, and 90 after 120 is 25 percent down. Equal sales count as up, with 0 percent. Previous
  // sales of 0 or less give no percentage, which avoids dividing by zero. The average has the same
  // guard: 1000 over 3 transactions rounds to 333, and no transactions gives a "no sales" text.
  // Stock value also needs the scope "all".
  return (
    <Tiles
      tiles={[
        {
          label: term
            ? t('dashboard.kpi.sales_period_term', { term, period })
            : t('dashboard.kpi.sales_period', { period }),
          value: money(sales),
          foot:
            before > 0 ? (
              <Trend up={sales >= before} good={sales >= before}>
                {t('dashboard.kpi.versus', {
                  percent: roundHalfUp((Math.abs(sales - before) / before) * 100),
                  previous,
                })}
              </Trend>
            ) : (
              t('dashboard.kpi.nothing_to_compare', { previous })
            ),
          motif: true,
          to: '/sales',
        },
        {
          label: t('dashboard.kpi.transactions'),
          value: number(transactions),
          foot:
            transactions > 0
              ? t('dashboard.kpi.average', { amount: money(roundHalfUp(sales / transactions)) })
              : t('dashboard.kpi.no_sales'),
          to: '/sales',
        },
        widgets.has('gross_profit') && {
          label: t('dashboard.kpi.gross_profit'),
          value: money(summary.gross_profit),
          foot: t('dashboard.kpi.after_cost'),
        },
        widgets.has('expenses_today') && {
          label: t('dashboard.kpi.expenses_period', { period }),
          value: money(summary.expenses),
          to: '/expenses',
        },
        widgets.has('stock_value') &&
          summary.scope === 'all' && {
            label: t('dashboard.kpi.stock_value'),
            value: money(stock_value.cost),
            foot: t('dashboard.kpi.retail', { amount: money(stock_value.retail) }),
            to: '/inventory',
          },
      ]}
    />
  );
}

/** Balances and the work that waits. The balances are withheld from who sees only their own, and would read as 0. */
export function WorkTiles({ summary, widgets }: Props) {
  const { t } = useT();
  // Here moduleOn decides most tiles, so a module that is switched on shows its tile whatever the
  // widget set says. Only the customer balances ask the widgets.
  const { can, moduleOn } = useApp();
  const term = useTradeTerm('customer');
  // The summary calls them open_invoices, but the tile words them as quotes, hence the new name.
  const {
    customer_balances,
    supplier_balances,
    restaurant,
    laundry,
    repair,
    deliveries,
    appointments,
    open_invoices: quotes,
  } = summary;
  // Must guard both balance tiles. Without it, a person with a narrower scope would read 0 as if
  // nothing were owed.
  const seesAll = summary.scope === 'all';
  // Tiles of working modules stay at 0, so an empty kitchen queue is still reported, while quotes
  // and purchase orders appear only when there are some. Deliveries to go adds those pending and
  // those out: 3 pending and 2 out show 5, and the foot names the 2. The quotes foot mentions
  // expiry only if at least one expires soon.
  return (
    <Tiles
      tiles={[
        seesAll &&
          widgets.has('customer_balances') && {
            label: term
              ? t('dashboard.tiles.customer_balances_term', { term })
              : t('dashboard.tiles.customer_balances'),
            value: money(customer_balances.total),
            foot: t('dashboard.tiles.owing', { count: customer_balances.customers }),
            to: '/customers?filter=owing',
          },
        seesAll &&
          moduleOn('suppliers') && {
            label: t('dashboard.tiles.owed_suppliers'),
            value: money(supplier_balances.total),
            foot: t('dashboard.tiles.suppliers', { count: supplier_balances.suppliers }),
            to: '/suppliers',
          },
        moduleOn('restaurant') && {
          label: t('dashboard.tiles.open_tables'),
          value: restaurant.open_tables,
          foot: t('dashboard.tiles.kitchen_queue', { count: restaurant.kitchen_queue }),
          to: '/restaurant',
        },
        moduleOn('laundry') && {
          label: t('dashboard.tiles.tickets_in_progress'),
          value: laundry.in_progress,
          foot: t('dashboard.tiles.ready_collection', { count: laundry.ready }),
          to: '/laundry',
        },
        moduleOn('repair') && {
          label: t('dashboard.tiles.open_jobs'),
          value: repair.open,
          foot: t('dashboard.tiles.ready_collection', { count: repair.ready }),
          to: '/repair',
        },
        moduleOn('delivery') && {
          label: t('dashboard.tiles.deliveries_to_go'),
          value: deliveries.pending + deliveries.out,
          foot: t('dashboard.tiles.out_with_rider', { count: deliveries.out }),
          to: '/deliveries',
        },
        moduleOn('appointments') && {
          label: t('dashboard.tiles.appointments_today'),
          value: appointments.today,
          foot: t('dashboard.tiles.still_to_arrive', { count: appointments.waiting }),
          to: '/appointments',
        },
        can('sale.view') &&
          quotes.count > 0 && {
            label: t('dashboard.tiles.quotes_outstanding'),
            value: money(quotes.value),
            foot:
              quotes.expiring_soon > 0
                ? t('dashboard.tiles.quotes_awaiting_expiring', {
                    count: quotes.count,
                    expiring: quotes.expiring_soon,
                  })
                : t('dashboard.tiles.quotes_awaiting', { count: quotes.count }),
            to: '/invoices',
          },
        moduleOn('purchasing') &&
          summary.pending_purchases > 0 && {
            label: t('dashboard.tiles.purchase_orders_open'),
            value: summary.pending_purchases,
            foot: t('dashboard.tiles.awaiting_delivery'),
            to: '/purchases',
          },
      ]}
    />
  );
}
