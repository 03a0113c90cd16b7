/*
 * Builds an editable list of order lines with a product picker and running totals. The lines in
 * state are the single source: cells patch them, the picker adds to them, and subtotal, tax and
 * total are worked out again on each render. Amounts are in hundredths, the unit handed to money
 * for display. A second card holds a separate product choice that does not touch the lines.
 */
import { useState } from 'react';
import { roundMoney } from '../../../shared/money.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { money } from '../../core/formatting.ts';
import { type PickedProduct, ProductChoice, ProductPicker } from '../../features/catalogue/index.ts';
import { Card, Field, LineItems, MoneyInput, NumberInput, type TypedAmount } from '../../kit/index.ts';
import { type Language, words } from '../content.ts';
import { Specimen } from '../Specimen.tsx';

/**
 * Quantity stays as typed text so that a half-finished entry can remain in its box; it becomes a
 * number only when an amount or a merged quantity is worked out.
 */
type Line = { name: string; code: string | null; quantity: string; price: TypedAmount };

/**
 * A quantity that reads as nothing, or a price that is not a number yet, counts as 0, so an
 * unfinished line adds nothing instead of turning the totals into NaN. A quantity of "2" at 1250
 * gives 2500, or 25.00.
 */
const amountOf = ({ quantity, price }: Line) =>
  roundMoney((readNumber(quantity) ?? 0) * (typeof price === 'number' ? price : 0));

/** The lines of an order: the copy to start from. */
export function LinesSection({ lang }: { lang: Language }) {
  const w = words(lang);
  const [style, setStyle] = useState<PickedProduct | null>(null);
  // The initialiser runs once, at mount, so later edits are not overwritten when the language
  // changes. A content price of 12.5 becomes 1250 here.
  const [lines, setLines] = useState<Line[]>(() =>
    w.products
      .slice(0, 2)
      .map(({ name, code, price }) => ({ name, code, quantity: '2', price: price * 100 })),
  );
  const subtotal = lines.reduce((sum, line) => sum + amountOf(line), 0);
  // Tax is 7.5 percent of the whole subtotal, rounded once and not line by line: a subtotal of
  // 10000 gives 750, and the total row shows 10750.
  const tax = roundMoney(subtotal * 0.075);

  // Picking a name already listed raises that line's quantity and leaves its price as it stands;
  // any other name is appended at its selling price. This keeps names unique, which matters
  // because the name is also the line key.
  function add({ product, name, quantity }: PickedProduct) {
    // The text is read as a number before adding, so "2" and 1 make "3" and not "21". An
    // unreadable quantity counts as 0.
    const more = (line: Line) => ({ ...line, quantity: String((readNumber(line.quantity) ?? 0) + quantity) });
    setLines(
      lines.some((line) => line.name === name)
        ? lines.map((line) => (line.name === name ? more(line) : line))
        : [...lines, { name, code: product.sku, quantity: String(quantity), price: product.selling_price }],
    );
  }

  return (
    <Specimen title="Lines and their totals">
      <Card style={{ maxWidth: 760 }}>
        <LineItems
          label={w.sales}
          lines={lines}
          onChange={setLines}
          lineKey={(line) => line.name}
          lineName={(line) => line.name}
          empty={w.emptyTitle}
          columns={[
            {
              header: w.name,
              cell: (line) => (
                <>
                  {line.name}
                  <small>{line.code}</small>
                </>
              ),
            },
            {
              header: w.quantity,
              width: 110,
              // The patch carries the quantity alone, so the name, and with it the line's key,
              // stays the same while someone types.
              cell: (line, change) => (
                <NumberInput
                  aria-label={`${w.quantity}: ${line.name}`}
                  min={0}
                  value={line.quantity}
                  onChange={(quantity) => change({ quantity })}
                />
              ),
            },
            {
              header: w.price,
              width: 150,
              cell: (line, change) => (
                <MoneyInput
                  aria-label={`${w.price}: ${line.name}`}
                  value={line.price}
                  onChange={(price) => change({ price })}
                />
              ),
            },
            { header: w.total, numeric: true, width: 110, cell: (line) => money(amountOf(line)) },
          ]}
          totals={[
            { label: w.subtotal, amount: subtotal },
            { label: w.tax, amount: tax },
            { label: w.total, amount: subtotal + tax, strong: true },
          ]}
        >
          <ProductPicker allowCreate="buy" detail={(product) => money(product.selling_price)} onPick={add} />
        </LineItems>
      </Card>
      <Card style={{ maxWidth: 420 }}>
        <Field label={w.name}>
          <ProductChoice value={style} onChange={setStyle} />
        </Field>
      </Card>
    </Specimen>
  );
}
