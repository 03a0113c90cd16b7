/*
 * Turns a finished `ShiftReport` into titled sections of label and value lines. The figures come
 * ready from the report; here they are only filtered, given a sign and formatted. Sales and
 * products are drawn even for an empty shift, while the other sections appear only when they have
 * rows. `ShiftBreakdown` sets the order and hands the longer sections to helpers, and all of them
 * build on `BreakdownSection` and `BreakdownLine`, which other screens can use for lines of their
 * own. The only state is whether the product list is unfolded.
 */
import { type ReactNode, useState } from 'react';
import type { ProductSold, ShiftDeposits, ShiftReport } from '../../../main/services/cash/records.ts';
import { dotted, money, number, time } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { lineName } from '../../core/lineName.ts';
import { storedText } from '../../core/refusals.ts';
import { Button, Stack, Table } from '../../kit/index.ts';
import './cash.css';
import { movedAmount } from './movedAmount.ts';

/**
 * With 8 products the whole list shows and there is no button; with 9, the first 8 show and the
 * button offers all 9.
 */
const PRODUCTS_SHOWN_AT_FIRST = 8;

/** One shift at a glance. Sections with nothing to say are left out; `movements` adds the drawer's rows. */
export function ShiftBreakdown({ report, movements = false }: { report: ShiftReport; movements?: boolean }) {
  // `t` takes keys known beforehand, while `tk` serves the movement kinds, whose key is put
  // together from the data. The kind itself goes along as plain words, such as "cash out" for
  // `cash_out`; `replace` with a string changes only the first underscore.
  const { t, tk } = useT();
  const { sales, voided, accountPayments, expenseList } = report;
  // A category is dropped only when both figures are 0. One piece sold for 10 and another taken
  // back for 8 leave a quantity of 0 but a total of 2, so that category stays. The section needs
  // two categories that are left: with one real and one empty, it isn't drawn.
  const categories = report.categoriesSold.filter(({ total, quantity }) => total !== 0 || quantity !== 0);
  // Expenses and amounts below the shelf price are negated where they are drawn, so the report has
  // to deliver them as positive numbers: an expense of 30 shows as -30. Movements get their sign
  // from `movedAmount` instead. Rows keyed by a code or reference number need it to be unique
  // within their list; the others are keyed by their place.
  return (
    <Stack className="shift-breakdown">
      <BreakdownSection title={t('pos.shift_breakdown.sales')}>
        <BreakdownLine label={t('pos.shift_breakdown.sale_count')} value={number(sales.count)} />
        <BreakdownLine label={t('pos.shift_breakdown.sales_total')} value={money(sales.total)} />
        <BreakdownLine label={t('pos.shift_breakdown.discounts')} value={money(sales.discounts)} />
        <BreakdownLine label={t('pos.shift_breakdown.tax')} value={money(sales.tax)} />
        {voided.count > 0 && (
          <BreakdownLine
            label={t('pos.shift_breakdown.voided', { count: voided.count })}
            value={money(voided.total)}
          />
        )}
        {(['practised', 'discarded'] as const).map(
          (what) =>
            report[what].count > 0 && (
              <BreakdownLine
                key={what}
                label={t(`pos.shift_breakdown.${what}`, { count: report[what].count })}
                value={money(report[what].total)}
              />
            ),
        )}
      </BreakdownSection>

      <ProductsSold products={report.productsSold} />

      {categories.length > 1 && (
        <BreakdownSection title={t('pos.shift_breakdown.categories')}>
          {categories.map(({ name, quantity, total }, place) => (
            <BreakdownLine
              key={place}
              label={dotted(name || t('pos.shift_breakdown.no_category'), number(quantity))}
              value={money(total)}
            />
          ))}
        </BreakdownSection>
      )}

      <NeedsALook report={report} />

      {report.belowShelf.length > 0 && (
        <BreakdownSection title={t('pos.shift_breakdown.below_shelf')}>
          {report.belowShelf.map((line, place) => (
            <BreakdownLine
              key={place}
              label={dotted(
                line.group_name === null
                  ? t('pos.shift_breakdown.below_shelf_line', {
                      name: line.name,
                      quantity: number(line.quantity),
                      price: money(line.unit_price),
                      shelf_price: money(line.shelf_price),
                    })
                  : t('pos.shift_breakdown.group_prices', {
                      group: line.group_name,
                      quantity: number(line.quantity),
                    }),
                line.given_by,
              )}
              value={money(-line.amount)}
            />
          ))}
        </BreakdownSection>
      )}

      {report.giftCards.length > 0 && (
        <BreakdownSection title={t('pos.shift_breakdown.gift_cards')}>
          {report.giftCards.map(({ code, amount, received, by_bank }) => (
            <BreakdownLine
              key={code}
              label={dotted(code, money(amount), by_bank > 0 && t('sales.gift_cards.paid.bank'))}
              value={money(received)}
            />
          ))}
        </BreakdownSection>
      )}

      {accountPayments.length > 0 && (
        <BreakdownSection title={t('pos.shift_breakdown.account_payments')}>
          {accountPayments.map(({ created_at, customer, method, amount }, place) => (
            <BreakdownLine
              key={place}
              label={dotted(time(created_at), customer, method)}
              value={money(amount)}
            />
          ))}
        </BreakdownSection>
      )}

      {report.deposits.count > 0 && <Deposits deposits={report.deposits} />}

      {expenseList.length > 0 && (
        <BreakdownSection title={t('pos.shift_breakdown.expenses')}>
          {expenseList.map(({ reference_no, category, description, amount }) => (
            <BreakdownLine
              key={reference_no}
              label={dotted(reference_no, category, description)}
              value={money(-amount)}
            />
          ))}
        </BreakdownSection>
      )}

      {movements && report.movements.length > 0 && (
        <BreakdownSection title={t('pos.shift_breakdown.movements')}>
          {report.movements.map((movement) => (
            <BreakdownLine
              key={movement.id}
              label={dotted(
                time(movement.created_at),
                tk(`pos.register.movement.${movement.kind}`, undefined, movement.kind.replace('_', ' ')),
                movement.reason && storedText(movement.reason),
                movement.moved_by,
              )}
              value={money(movedAmount(movement))}
            />
          ))}
        </BreakdownSection>
      )}
    </Stack>
  );
}

/**
 * Lists the products in the order the report gives them, so the first ones in the report are those
 * that stay visible when the list is folded. An empty list keeps its title and says that nothing
 * was sold.
 */
function ProductsSold({ products }: { products: readonly ProductSold[] }) {
  const { t } = useT();
  const [showAll, setShowAll] = useState(false);
  const title = t('pos.shift_breakdown.products_sold');
  if (products.length === 0) {
    return (
      <BreakdownSection title={title}>
        <p>{t('pos.shift_breakdown.nothing_sold')}</p>
      </BreakdownSection>
    );
  }
  // Counts the pieces of all products, including those still folded away: quantities of 3, 2 and 1
  // give 6 units, whatever `showAll` says.
  const units = products.reduce((sum, { quantity }) => sum + quantity, 0);
  return (
    <BreakdownSection title={title} note={t('pos.shift_breakdown.units', { count: units })}>
      <Table aria-label={title} data-sort-managed="">
        <thead>
          <tr>
            <th>{t('pos.shift_breakdown.product')}</th>
            <th className="num">{t('pos.shift_breakdown.qty')}</th>
            <th className="num">{t('pos.shift_breakdown.price')}</th>
            <th className="num">{t('pos.shift_breakdown.total')}</th>
          </tr>
        </thead>
        <tbody>
          {(showAll ? products : products.slice(0, PRODUCTS_SHOWN_AT_FIRST)).map((sold, place) => {
            // Each part is false when it has nothing to tell, and the small line is drawn only if
            // some text results. A product with no SKU, discount or return shows just its name.
            const details = dotted(
              sold.sku,
              sold.discounts > 0 &&
                t('pos.shift_breakdown.product_discount', { amount: money(sold.discounts) }),
              sold.returned > 0 && t('pos.shift_breakdown.product_returned', { qty: number(sold.returned) }),
            );
            // The place serves as key because one product may fill several rows, and unfolding
            // only adds rows after the first ones, so these keep their keys. A `unit_price` of
            // null leaves the price cell empty, where `money` would have to show some figure.
            return (
              <tr key={place}>
                <td>
                  {lineName(sold)}
                  {details && <small>{details}</small>}
                </td>
                <td className="num">{number(sold.quantity)}</td>
                <td className="num">{sold.unit_price !== null && money(sold.unit_price)}</td>
                <td className="num">
                  <strong>{money(sold.total)}</strong>
                </td>
              </tr>
            );
          })}
        </tbody>
      </Table>
      {products.length > PRODUCTS_SHOWN_AT_FIRST && (
        <Button
          type="button"
          variant="subtle"
          block
          aria-expanded={showAll}
          onClick={() => setShowAll(!showAll)}
        >
          {showAll
            ? t('pos.shift_breakdown.show_fewer')
            : t('pos.shift_breakdown.show_all', { count: products.length })}
        </Button>
      )}
    </BreakdownSection>
  );
}

/** Discounts, comps, returns and voids, each with the person behind it. */
function NeedsALook({ report: { givenAway, refundList, voidList } }: { report: ShiftReport }) {
  // What was given away is summed up by person, while returns and voids are listed one by one.
  const { t } = useT();
  // Comps count by themselves, so a person with one comp and an amount of 0 still appears.
  const given = givenAway.filter(({ amount, comps }) => amount > 0 || comps > 0);
  // Brings refunds and voids into one shape, refunds first, so that one loop can draw both. `what`
  // is also the key of the line, which relies on the return or receipt number in it. The amount
  // and the payout may differ: a refund of 20 with 15 paid back in cash shows -20 as its value and
  // the 15 beside the method in its label. Without a method, no payout is mentioned.
  const undone = [
    ...refundList.map((row) => ({
      ...row,
      what: t('pos.shift_breakdown.refund', { number: row.return_no }),
      paidBack: row.method && `${row.method} ${money(row.payout)}`,
    })),
    ...voidList.map((row) => ({
      ...row,
      what: t('pos.shift_breakdown.void', { number: row.receipt_no }),
      paidBack: null,
    })),
  ];
  // This check comes after the filter, so people with neither an amount nor a comp can't bring up
  // an empty section.
  if (given.length === 0 && undone.length === 0) return null;
  return (
    <BreakdownSection title={t('pos.shift_breakdown.needs_a_look')}>
      {given.map(({ name, lines, comps, unexplained, amount }, place) => (
        <BreakdownLine
          key={place}
          label={dotted(
            t('pos.shift_breakdown.discounted_by', { name: storedText(name), count: lines }),
            comps > 0 && t('pos.shift_breakdown.comped', { count: comps }),
            unexplained > 0 && t('pos.shift_breakdown.unexplained', { count: unexplained }),
          )}
          value={money(amount)}
          warn={unexplained > 0}
        />
      ))}
      {undone.map(({ what, name, reason, paidBack, amount }) => (
        <BreakdownLine
          key={what}
          label={dotted(what, storedText(name), reason || t('pos.shift_breakdown.no_reason'), paidBack)}
          value={money(-amount)}
        />
      ))}
    </BreakdownSection>
  );
}

/**
 * Drawn only when the report counts at least one deposit. The count goes into the note twice, once
 * as a number in `count` and once formatted in `n`. The total is taken from the report and not
 * added up from the methods.
 */
function Deposits({ deposits: { count, total, byMethod } }: { deposits: ShiftDeposits }) {
  const { t } = useT();
  return (
    <BreakdownSection
      title={t('pos.shift_breakdown.deposits')}
      note={t('pos.shift_breakdown.deposits_count', { count, n: number(count) })}
    >
      {byMethod.map((method, place) => (
        <BreakdownLine
          key={place}
          label={dotted(method.name, number(method.count))}
          value={money(method.amount)}
        />
      ))}
      <BreakdownLine label={t('pos.shift_breakdown.deposits_total')} value={money(total)} />
      <p>{t('pos.shift_breakdown.deposits_note')}</p>
    </BreakdownSection>
  );
}

export function BreakdownSection({
  title,
  note,
  children,
}: {
  title: string;
  /**
   * Left out or empty, it draws no element in the header.
   */
  note?: string;
  children: ReactNode;
}) {
  return (
    <section className="breakdown-section">
      <header>
        <h3>{title}</h3>
        {note && <span>{note}</span>}
      </header>
      {children}
    </section>
  );
}

/**
 * Takes the value as finished text, so callers choose the format and the sign.
 */
export function BreakdownLine({ label, value, warn }: { label: string; value: string; warn?: boolean }) {
  // React writes a false `data-` attribute out as "false", so it would still be present in the
  // page. Undefined removes it, and a style that asks only whether `data-warn` is there matches
  // just the lines that warn.
  return (
    <div className="breakdown-line" data-warn={warn || undefined}>
      <span>{label}</span>
      <span className="num">{value}</span>
    </div>
  );
}
