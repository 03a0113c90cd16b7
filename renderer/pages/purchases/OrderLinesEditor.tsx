/*
 * Edits the lines of an order without owning them: they come in as a value, and changes go out
 * through onChange as a new list. A picked product is first given its last price for the supplier,
 * then folded into the list; an edit in a cell goes out through the table. The one state kept here
 * is the ids the search last found, used to look up their last costs. Column and row renderers are
 * memoised, so they are rebuilt when units, language or rights change, not on each keystroke.
 */
import { useCallback, useMemo, useState } from 'react';
import { setProblem } from '../../../shared/catalogue/goods.ts';
import { keyOf } from '../../../shared/catalogue/goodsLines.ts';
import { roundMoney } from '../../../shared/money.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useApp } from '../../core/app.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { ProductPicker } from '../../features/catalogue/index.ts';
import { UnitQuantity, unitLabel, useProductUnits } from '../../features/stock/index.ts';
import {
  type LineColumn,
  LineItems,
  MoneyInput,
  Notice,
  NumberInput,
  PriceRuleInput,
} from '../../kit/index.ts';
import { atLastPrice } from './atLastPrice.ts';
import {
  amountsOf,
  costInDoubt,
  inOtherUnit,
  lineInput,
  type PurchaseFormLine,
  roundedCost,
  withProduct,
} from './orderLines.ts';

/**
 * Ties the tax inputs to the hint below the table by element id, so two editors on one page would
 * clash.
 */
const TAX_HINT = 'order-tax-hint';

type Props = {
  value: readonly PurchaseFormLine[];
  onChange: (lines: PurchaseFormLine[]) => void;
  supplierId: number | null;
};

/** The product search and the lines of a new order. */
export function OrderLinesEditor({ value: lines, onChange, supplierId }: Props) {
  const { t } = useT();
  const maySetPrices = useApp((app) => app.can('product.edit'));
  const units = useProductUnits(lines.map(({ product_id }) => product_id));
  // Ids of the products in the current search results, not of those on the order.
  const [found, setFound] = useState<number[]>([]);
  // Nothing is asked until the search has found something. The supplier is part of the parameters,
  // so choosing another asks for other costs.
  const lastOrders = useQuery(
    'purchasing.lastOrders',
    { product_ids: found, supplier_id: supplierId },
    { enabled: found.length > 0, keepPrevious: true },
  );
  // Undefined while loading or when no order is found, and the picker then falls back to
  // cost_price. With a last cost of 4.20 and a cost_price of 5 it shows 4.20; a last cost of 0 is
  // kept.
  const lastCost = (id: number) => lastOrders.data?.find(({ product_id }) => product_id === id)?.unit_cost;

  const unitsOf = useCallback(
    ({ product_id, unit_id }: PurchaseFormLine) => {
      // Until a product's units are known the list is empty, and both stock and ordered are
      // undefined. A unit_id that matches none falls back to the stock unit.
      const all = units.get(product_id) ?? [];
      const stock = all.find(({ is_stock }) => is_stock);
      return { all, stock, ordered: all.find((one) => one.unit_id === unit_id) ?? stock };
    },
    [units],
  );

  // An order may have hundreds of lines.
  const columns = useMemo((): LineColumn<PurchaseFormLine>[] => {
    // The unit is named just when the product has more than one, as otherwise there is nothing to
    // confuse.
    function perUnit(line: PurchaseFormLine) {
      const { all, ordered } = unitsOf(line);
      return all.length > 1 && <small>{t('purchasing.orders.per_unit', { unit: unitLabel(ordered) })}</small>;
    }
    return [
      { header: t('purchasing.col.item'), cell: (line) => line.name },
      {
        header: t('purchasing.col.quantity'),
        width: 200,
        // The field may be empty while someone types, but leaving it empty or at 0 puts '1' there:
        // clear a 5, tab away, and the line orders 1. Changing the unit passes the new factor on
        // through inOtherUnit in the same change as the quantity.
        cell: (line, change) => (
          // biome-ignore lint/a11y/noStaticElementInteractions: it only hears that its input was left
          <div
            onBlur={() => (!line.quantity || readNumber(line.quantity) === 0) && change({ quantity: '1' })}
          >
            <UnitQuantity
              aria-label={t('purchasing.orders.quantity_of', { name: line.name })}
              productId={line.product_id}
              purpose={line.inStock ? 'stock' : 'purchase'}
              quantity={line.quantity}
              unitId={line.unit_id}
              onChange={(quantity, unitId, factor) =>
                change({ quantity, ...inOtherUnit(line, unitId, factor) })
              }
            />
          </div>
        ),
      },
      {
        header: t('purchasing.col.unit_cost'),
        width: 150,
        // A typed cost clears isCostProposed in the same change, so it no longer counts as
        // proposed. The tax rate does the same with its own flag.
        cell: (line, change) => (
          <>
            <MoneyInput
              aria-label={t('purchasing.orders.cost_of', { name: line.name })}
              value={line.unit_cost}
              onChange={(unit_cost) => change({ unit_cost, isCostProposed: false })}
            />
            {perUnit(line)}
          </>
        ),
      },
      {
        header: t('purchasing.col.tax_rate'),
        width: 90,
        cell: (line, change) => (
          <NumberInput
            aria-label={t('purchasing.orders.tax_of', { name: line.name })}
            aria-describedby={TAX_HINT}
            min={0}
            max={100}
            value={line.tax_rate}
            onChange={(tax_rate) => change({ tax_rate, isTaxProposed: false })}
          />
        ),
      },
      {
        header: t('purchasing.col.line_total'),
        numeric: true,
        width: 120,
        // Uses the same amountsOf that the order form sums for its totals, so rows and summary
        // rest on the same figures.
        cell: (line) => money(amountsOf(line).total),
      },
    ];
  }, [t, unitsOf]);
  const below: LineColumn<PurchaseFormLine>['cell'] = useCallback(
    (line, change) => {
      // A cost in doubt is named per ordered unit and goes before a rounded one, which is named
      // per stock unit. Both are compared with null, so a cost of 0 still gives a notice.
      const { stock, ordered } = unitsOf(line);
      const [soFar, kept] = [costInDoubt(line), roundedCost(line)];
      const doubt =
        soFar !== null
          ? t('purchasing.orders.cost_in_doubt', { unit: unitLabel(ordered), cost: money(soFar) })
          : kept !== null &&
            t('purchasing.orders.rounded_cost', {
              name: line.name,
              unit: unitLabel(stock),
              cost: money(kept),
            });
      if (!doubt && !maySetPrices) return false;
      // The price rule works on the cost of one stock unit, hence the division: a cost of 24 with
      // a factor of 12 gives 2.
      return (
        <>
          {doubt && <Notice tone="warn">{doubt}</Notice>}
          {maySetPrices && (
            <div className="price-on-receipt">
              <span>
                {line.selling_price === null
                  ? t('purchasing.orders.once_received')
                  : t('purchasing.orders.sells_now', { price: money(line.selling_price) })}
              </span>
              <PriceRuleInput
                compact
                label={line.name}
                cost={lineInput(line).unit_cost / line.factor}
                // Free goods leave the price alone.
                price={lineInput(line).unit_cost ? undefined : (line.selling_price ?? undefined)}
                rule={line.price_rule}
                onChange={(price_rule) => change({ price_rule })}
              />
            </div>
          )}
        </>
      );
    },
    [t, unitsOf, maySetPrices],
  );

  return (
    <>
      <ProductPicker
        allowCreate="buy"
        refuse={setProblem}
        placeholder={t('purchasing.orders.search_products')}
        detail={({ id, cost_price }) =>
          lines.some(({ product_id }) => product_id === id)
            ? t('purchasing.orders.on_order')
            : t('purchasing.orders.last_cost', { cost: money(roundMoney(lastCost(id) ?? cost_price)) })
        }
        complete={(pick) => atLastPrice(pick, supplierId)}
        onResults={setFound}
        onPick={(pick) => onChange(withProduct(lines, pick))}
      />
      <LineItems
        label={t('purchasing.col.items')}
        lines={lines}
        onChange={onChange}
        lineKey={keyOf}
        lineName={(line) => line.name}
        empty={
          <>
            <strong>{t('purchasing.orders.no_items')}</strong>
            <br />
            {t('purchasing.orders.no_items_hint')}
          </>
        }
        columns={columns}
        below={below}
      />
      {lines.length > 0 && (
        <p id={TAX_HINT} className="muted">
          {t('purchasing.col.tax_rate')}: {t('purchasing.orders.tax_hint')}
        </p>
      )}
    </>
  );
}
