/*
 * Lays out stock cells as table lines with what is held, an input and, when counting, the
 * difference between the two. The typed texts belong to the parent: each line looks up its own by
 * the cell's key and reports changes through onType. With `everywhere`, lines are grouped under
 * their product and named after their place; otherwise each line names its product.
 */
import { Fragment, type RefObject } from 'react';
import { tidyQuantity } from '../../../shared/quantity.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { NumberInput, Table } from '../../kit/index.ts';
import { Quantity } from './Quantity.tsx';
import type { StockCell, StockMode, StockProduct, TypedQuantities } from './stockCells.ts';

type Props = {
  cells: readonly StockCell[];
  /**
   * In `set` mode the typed number is the new total, and otherwise it is a change to what is held.
   */
  mode: StockMode;
  /** A product then has a line for every place, under its name. */
  everywhere: boolean;
  /**
   * Looked up by cell key. A line that nobody has typed in has no entry and shows an empty input.
   */
  typed: TypedQuantities;
  /** The input of a single line. */
  entry: RefObject<HTMLInputElement | null>;
  /**
   * Gets the text as it was typed. It is read as a number here only to show a difference.
   */
  onType: (key: string, text: string) => void;
};

/** What is held and what is typed, line by line. */
export function StockCellsTable({ cells, mode, everywhere, typed, entry, onType }: Props) {
  const { t } = useT();
  // Null means that the quantity isn't known, which shows as dots and not as 0. trimEnd removes
  // the space that would be left where the product has no unit abbreviation.
  const quantity = (product: StockProduct, held: number | null) =>
    held === null ? '…' : `${number(held)} ${product.unit_abbreviation ?? ''}`.trimEnd();
  // The stock of the product over all places, shown beside the quantity of a single place or in
  // the product's heading.
  const overall = ({ product }: StockCell) =>
    t('inventory.adjust.all_places', { quantity: quantity(product, product.stock_on_hand) });
  return (
    <Table className="stock-cells">
      <thead>
        <tr>
          <th data-no-sort>{t(everywhere ? 'inventory.adjust.field.warehouse' : 'products.table.name')}</th>
          <th data-no-sort className="num">
            {t('products.details.on_hand')}
          </th>
          <th data-no-sort className="num">
            {t(mode === 'set' ? 'inventory.adjust.field.counted' : 'products.actions.change')}
          </th>
        </tr>
      </thead>
      <tbody>
        {cells.map((cell, index) => {
          // A heading is drawn where the product is another object than in the cell before, and
          // for the first cell, which has none before it. The cells of a product must therefore
          // follow each other and share one product object, or its heading repeats.
          const { key, product, place, held } = cell;
          const text = typed.get(key) ?? '';
          // Only a counted total can differ from what is held. In the other mode the typed text is
          // the difference already, so none is worked out.
          const counted = mode === 'set' ? readNumber(text) : null;
          // With 10 held, a count of 7 shows -3 as bad and 12 shows +2 as ok. Where either side is
          // unknown it is 0, which shows nothing. Bare subtraction can leave a tail, as in 0.3 -
          // 0.1 = 0.19999999999999998, so the result goes through tidyQuantity before it is
          // compared with 0.
          const difference = counted === null || held === null ? 0 : tidyQuantity(counted - held);
          return (
            <Fragment key={key}>
              {everywhere && product !== cells[index - 1]?.product && (
                <tr>
                  <td colSpan={3}>
                    <strong>{product.name}</strong>
                    <small>
                      {product.sku} · {overall(cell)}
                    </small>
                  </td>
                </tr>
              )}
              <tr>
                <td>
                  {everywhere ? place : product.name}
                  {!everywhere && <small>{product.sku}</small>}
                </td>
                <td className="num">
                  {quantity(product, held)}
                  {place && !everywhere && <small>{overall(cell)}</small>}
                </td>
                <td className="num">
                  {difference !== 0 && (
                    <Quantity value={difference} signed tone={difference > 0 ? 'ok' : 'bad'} />
                  )}
                  <NumberInput
                    ref={cells.length === 1 ? entry : undefined}
                    autoFocus={cells.length === 1}
                    aria-label={
                      place && everywhere
                        ? t('inventory.adjust.quantity_at', { name: product.name, place })
                        : t('products.actions.quantity_for', { name: product.name })
                    }
                    value={text}
                    onChange={(quantity) => onType(key, quantity)}
                  />
                </td>
              </tr>
            </Fragment>
          );
        })}
      </tbody>
    </Table>
  );
}
