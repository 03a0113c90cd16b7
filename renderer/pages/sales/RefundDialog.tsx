/*
 * Takes back goods of a sale, or grants money without goods, and books it as one return. The typed
 * quantities are turned into an amount; from that come off the deposits that are held again and
 * the sale's unpaid balance, and the rest is the payout. The payout in turn steers the proposed
 * refund method, the question of where cash comes from and the text of the save button. All of
 * this is worked out anew on each render from the form values and the latest sale detail. Saving
 * runs through a stock count question and an approval before the request goes out.
 */
import { useState } from 'react';
import type { SaleDetail, SaleItem } from '../../../main/services/sales/records.ts';
import { tidyQuantity } from '../../../shared/quantity.ts';
import {
  isDiscountLine,
  numbersToName,
  returnedDeposits,
  returnedDiscounts,
  returnedValue,
  SHORTEST_REASON,
  serialsOfLine,
} from '../../../shared/sales/returns.ts';
import { isPaidEarlier } from '../../../shared/settings/paymentMethods.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useApp } from '../../core/app.ts';
import { type Authorize, sendWithApproval } from '../../core/approval.ts';
import { useOnce } from '../../core/calls.ts';
import { money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useCashPlace } from '../../features/cash/index.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import { previewWaitingSlips } from '../../features/kitchenSlips/index.ts';
import { SerialChoice, useBeforeCount } from '../../features/stock/index.ts';
import { useMethodsToPayBack } from '../../features/tenders/index.ts';
import {
  EitherField,
  FormDialog,
  FormGrid,
  LineItems,
  MoneyField,
  minorUnits,
  Notice,
  NumberInput,
  SelectField,
  TextareaField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';
import { nameInSale } from './saleCards.tsx';

type Props = { detail: SaleDetail; authorize: Authorize; onClose: () => void };

/**
 * Becomes two flags in the request: 'yes' sends restock true and back_where_sold false,
 * 'where_sold' sends true for both, and 'no' sends false for both.
 */
type Restock = 'yes' | 'where_sold' | 'no';
/** Each is null until the person chooses one. */
type Choices = { method: string | null; restock: Restock | null };

/** A sale's line, with the quantity that is being returned now. The rest is null until somebody has chosen. */
type Line = SaleItem & { returning: number; serials: readonly string[] | null; isVariant: string | null };

/**
 * Sold 5 and returned 2 leaves 3, and the result never falls below 0. The difference goes through
 * tidyQuantity because fractions don't subtract exactly: 0.3 - 0.1 gives 0.19999999999999998.
 */
export function unitsLeft(item: SaleItem): number {
  return Math.max(0, tidyQuantity(item.quantity - item.returned_quantity));
}

/** Quantities and reason start empty at each opening; the refund method and the restock choice are kept. */
export function RefundDialog({ open, ...props }: Props & { open: boolean }) {
  // Has to stand above the early return and in this component. RefundForm is unmounted on closing
  // and loses its state, while this one lives on as long as the parent keeps rendering it with
  // open set to false.
  const [choices, setChoices] = useState<Choices>({ method: null, restock: null });
  if (!open) return null;
  return (
    <RefundForm {...props} choices={choices} onChoose={(patch) => setChoices({ ...choices, ...patch })} />
  );
}

function RefundForm(props: Props & { choices: Choices; onChoose: (patch: Partial<Choices>) => void }) {
  const { detail, authorize, choices, onChoose, onClose } = props;
  const { t, list } = useT();
  const once = useOnce();
  const { askingCount, countQuestion } = useBeforeCount();
  const branches = useApp((app) => app.branches);
  const session = useApp((app) => app.session);
  const servesFood = useApp((app) => app.profile?.family === 'hospitality');
  const customFields = useCustomFields('sale_returns', null);
  // The earlier refunds that the amounts below are based on. They go out as booked_so_far, so the
  // service learns which returns this form knew about.
  const returned = detail.returns.map(({ refund_total }) => refund_total);

  const form = useForm({
    bookedSoFar: returned,
    // Null and false differ in delivered: null means that nobody has answered, which blocks saving
    // while the question is shown, and false is the answer that the goods never arrived.
    initial: () => ({
      lines: detail.items.map((item): Line => ({ ...item, returning: 0, serials: null, isVariant: null })),
      money_only: null as TypedAmount,
      reason: '',
      place: null as string | null,
      delivered: null as boolean | null,
    }),
    // Reads restock, method, partlyDelivered and said, which are declared further down. That works
    // because it runs on saving, after the render has set them; a call during the render, before
    // those lines, would throw.
    async save({ lines, money_only, reason, delivered }) {
      // Questions that were not asked are sent as undefined and not as an answer. A variant of '7'
      // becomes 7, while null becomes 0 and then undefined. never_delivered is the opposite of
      // what the person answered, and an empty method turns into null.
      const request = {
        sale_id: detail.sale.id,
        items: selected(lines).map((line) => ({
          sale_item_id: line.id,
          quantity: line.returning,
          serials: toName(line, detail).most > 0 && line.serials ? [...line.serials] : undefined,
          variant_id: Number(line.isVariant) || undefined,
        })),
        money_only: minorUnits(money_only),
        reason: reason.trim(),
        restock: restock !== 'no',
        back_where_sold: restock === 'where_sold',
        never_delivered: partlyDelivered.length > 0 ? !delivered : undefined,
        refund_method_id: method ? Number(method) : null,
        custom_fields: customFields.payload(),
      };
      const words = {
        title: t('sales.list.approval_title'),
        message: t('sales.list.refund.approval_message'),
      };
      // The count question is the outer step and the approval the inner one, so the answers of
      // both are at hand when the single request is put together. The spread of said comes after
      // request and would win if they shared a key.
      const saved = await askingCount((before_count) =>
        sendWithApproval(authorize, words, (authorized_by) =>
          once('sales.refund', {
            ...request,
            ...said,
            authorized_by,
            before_count,
            booked_so_far: returned,
          }),
        ),
      );
      // Nobody approved it, and nothing came back.
      if (!saved) return false;
      // Not awaited: the return is booked by now, and slow or failing slips must not hold up the
      // dialog or make the refund look failed.
      void previewWaitingSlips();
      // Separates the goods from money given without goods. With a refund total of 5000 and
      // money_only of 2000, in minor units, the closing message names 3000. It names no amount
      // when no goods came back.
      const goods_total = saved.refund_total - request.money_only;
      return { ...saved, goods_total, hasGoods: request.items.length > 0 };
    },
    customFields,
    done: ({ return_no, goods_total, hasGoods }) => ({
      title: t('sales.list.refund.done_title', { number: return_no }),
      body: hasGoods ? t('sales.list.refund.done_body', { amount: money(goods_total) }) : undefined,
    }),
    failed: t('sales.list.refund.failed'),
    onClose,
  });

  // The lines are left out here because everything below uses a merged copy. The newest detail is
  // spread over each form line, so returned quantities are current, while returning, serials and
  // isVariant stay as the person left them.
  const { reason, money_only, delivered } = form.values;
  // Somebody else may return some of them meanwhile.
  const lines = form.values.lines.map((line) => ({
    ...line,
    ...detail.items.find(({ id }) => id === line.id),
  }));
  // An office may enter what has come back to a shop.
  const isHere = detail.sale.branch_id === session?.branch_id;
  // Places are outlets within the person's own branch and whole branches otherwise. The ids
  // compared below must be of the same sort, which is why isHere steers all of them. soldIn stays
  // empty when the goods were sold right here, and then the form offers one restock place instead
  // of two. At outlet 3, a sale from warehouse 5 offers both, provided the session lists 5 among
  // its outlets.
  const places = isHere ? session?.outlets : branches;
  const here = places?.find(({ id }) => id === (isHere ? session?.outlet_id : session?.branch_id));
  const soldAt = isHere ? detail.sale.warehouse_id : detail.sale.branch_id;
  const soldIn = here && places?.find(({ id }) => id === soldAt && id !== here.id);
  const isFood = servesFood || detail.sale.source === 'restaurant';
  const chosen = selected(lines);
  // The length test is needed because every() is true for an empty list; without it, a form with
  // nothing typed would count as goods still to be made.
  const isToMake = chosen.length > 0 && chosen.every(({ id }) => detail.to_make.includes(id));
  // What the kitchen has made is eaten or thrown away. What it would still have made has never left the shelf.
  const made = isFood ? 'no' : 'yes';
  // A choice by the person wins. Otherwise goods still to be made go back to where they were sold,
  // or here if that is the same place, and the rest depends on whether the sale is food.
  const restock = choices.restock ?? (isToMake ? (soldIn ? 'where_sold' : 'yes') : made);
  // Units by line id. Nobody can type a quantity for a discount line, so its units are derived
  // from the goods and added in the next line. This has to happen before the amount is summed, or
  // the discounts would be missing from it.
  const returning = new Map(chosen.map((line) => [line.id, line.returning]));
  for (const [id, units] of returnedDiscounts(detail.items, returning)) returning.set(id, units);
  // Starts from the money given without goods, so a refund with no lines still has an amount. All
  // sums from here on are in minor units.
  const amount = lines.reduce(
    (sum, line) => sum + refundOf(line, returning.get(line.id) ?? 0, detail),
    minorUnits(money_only),
  );
  // Example in minor units: an amount of 10000 with 1000 held again leaves 9000. With a balance
  // due of 3000, those 3000 are taken off the debt and 6000 is paid out. With a balance due of
  // 12000, all 9000 go against the debt and the payout is 0.
  const heldAgain = returnedDeposits(detail, returning).reduce((sum, { held }) => sum + held, 0);
  const offBalance = Math.min(detail.sale.balance_due, amount - heldAgain);
  const payout = amount - heldAgain - offBalance;
  const account = useApp((app) => app.payment_methods)?.find(({ kind }) => kind === 'credit');
  // What came in by each method, with earlier payouts as negative amounts, so that a method
  // already paid back counts for less. Credit used in the sale is entered under the account
  // method. Tenders that isPaidEarlier picks out are skipped, and detail.paid_ahead joins
  // separately below.
  const paidInSale = [
    ...detail.payments.filter(({ method_code: code }) => !isPaidEarlier({ code })),
    ...detail.account_payments,
    { payment_method_id: account?.id ?? null, method_name: null, amount: detail.sale.credit_used },
    ...detail.returns.map(({ refund_method_id, payout }) => ({
      payment_method_id: refund_method_id,
      method_name: null,
      amount: -(payout ?? 0),
    })),
  ];
  // Deposits are paid back last. Those of work that opens again stay with it.
  const left = paidInSale.reduce((sum, { amount }) => sum + amount, 0);
  // Deposits count as 0 when the other money covers the payout. With 8000 left and a payout of
  // 6000 they are not drawn on; with 4000 left they keep their amounts. The test for more than 0
  // matters when both are 0, where the deposits stay in as well.
  const { methods, usual } = useMethodsToPayBack([
    ...paidInSale,
    ...detail.paid_ahead.map((paid) => ({ ...paid, amount: left > 0 && left >= payout ? 0 : paid.amount })),
  ]);
  const hasCash = methods.some(({ kind }) => kind === 'cash');
  const seesAccount = useApp((app) => app.can('customer.view') || app.can('customer.credit'));
  // Asked only for a sale with a due date and by somebody who may see accounts. In other cases the
  // balance stays undefined, owesMore is false and the usual method is proposed.
  const owes = useQuery(
    'receivables.customer',
    { id: detail.sale.customer_id ?? 0 },
    { enabled: seesAccount && Boolean(detail.sale.due_date) },
  ).data?.balance;
  // Nobody hands money to a customer who buys on account and owes for other sales. Otherwise a gift card that the shop
  // gave away would turn into cash.
  const owesMore = owes !== undefined && owes > detail.sale.balance_due;
  // Order of preference: the person's choice, the account if the customer owes for other sales,
  // then the usual method, and at last ''. The ?? keeps a chosen '' as a choice. The value is text
  // because the select field works with text.
  const method = choices.method ?? String((owesMore && account?.id) || (usual ?? ''));
  // Asks where the cash comes from if something is paid out and the method is cash. An empty
  // method counts as cash too, in line with how the service books it.
  const { placeField, said } = useCashPlace({
    ...form.field('place'),
    amount: payout,
    enabled:
      payout > 0 && (method === '' || methods.find(({ id }) => String(id) === method)?.kind === 'cash'),
    since: detail.sale.created_at,
    atTill: true,
  });
  const isOnlineOrder = detail.sale.source === 'woocommerce';
  // Both cases fill the same money_only field and send it the same way; this picks only the label
  // and the hint.
  const withoutGoods = isOnlineOrder ? 'money_only' : 'kept_discount';
  const isOnWebsite = methods.some(({ id, code }) => String(id) === method && code === 'woocommerce');
  // Serial numbers matter for goods that go back into stock, so nothing is asked when restock is
  // 'no'. allNamed is then true, as every() is for an empty list.
  const numbered = restock !== 'no' ? lines.filter((line) => toName(line, detail).most > 0) : [];
  // Serials of null block saving even where least is 0: the person has to make a choice, though it
  // may be an empty one.
  const allNamed = numbered.every((line) => {
    const { least, most } = toName(line, detail);
    return line.serials && line.serials.length >= least && line.serials.length <= most;
  });
  // Without its variant nobody could sell it again.
  const variantsOf = (line: Line) => detail.variants_since.filter((one) => one.sale_item_id === line.id);
  // Lines that have variants to choose from in variants_since. They have to be answered before
  // saving, but not when the goods stay out of stock.
  const unclear = restock !== 'no' ? chosen.filter((line) => variantsOf(line).length > 0) : [];
  // Asks only about a part of what is left, since the answer is clear when all comes back. With 5
  // left, returning 3 raises the question and returning 5 doesn't.
  const partlyDelivered = chosen.filter(
    (line) => line.returning < unitsLeft(line) && detail.partly_delivered.some((goods) => isOf(line, goods)),
  );
  const nameOf = (line: Line) => nameInSale(line, detail);
  // Gets the focus on opening. The table compares it by identity, so it must be taken from the
  // same lines array that is passed to LineItems.
  const firstOpen = lines.find((line) => unitsLeft(line) > 0);

  return (
    <FormDialog
      form={form}
      size="lg"
      title={t('sales.list.detail.return_items')}
      // Only what the customer gets back: the notice below may be out of sight under a long sale.
      saveLabel={t('sales.list.refund.submit', { amount: money(payout) })}
      canSave={
        (chosen.length > 0 || Boolean(money_only)) &&
        allNamed &&
        unclear.every((line) => line.isVariant) &&
        (partlyDelivered.length === 0 || delivered !== null) &&
        reason.trim().length >= SHORTEST_REASON
      }
    >
      <LineItems
        label={t('sales.list.detail.items')}
        lines={lines}
        onChange={(changed) => form.set({ lines: changed })}
        lineKey={(line) => line.id}
        lineName={nameOf}
        removable={false}
        columns={[
          { header: t('sales.list.col_item'), cell: nameOf },
          // Tells apart the same goods at two prices, as where one of them was damaged.
          { header: t('sales.list.col_total'), numeric: true, cell: (line) => money(line.line_total) },
          { header: t('sales.list.refund.col_sold'), numeric: true, cell: (line) => number(line.quantity) },
          {
            header: t('sales.list.refund.col_already_returned'),
            numeric: true,
            cell: (line) => number(line.returned_quantity),
          },
          {
            header: t('sales.list.refund.col_return_now'),
            numeric: true,
            width: 130,
            // A discount line shows its calculated share instead of an input. For other lines a
            // quantity of 0 is shown as an empty field, and a line with nothing left is disabled.
            cell: (line, change) =>
              isDiscountLine(line) ? (
                money(refundOf(line, returning.get(line.id) ?? 0, detail))
              ) : (
                <NumberInput
                  aria-label={t('sales.list.refund.quantity_of', { name: nameOf(line) })}
                  autoFocus={line === firstOpen}
                  disabled={unitsLeft(line) <= 0}
                  value={line.returning || ''}
                  onChange={(text) => change({ returning: unitsTyped(text, unitsLeft(line)) })}
                />
              ),
          },
        ]}
      />
      {numbered.map((line) => (
        <SerialChoice
          key={line.id}
          name={nameOf(line)}
          serials={serialsOfLine(line, detail.serials)}
          allNumbered={toName(line, detail).least > 0}
          value={line.serials}
          onChange={(serials) =>
            form.set({ lines: lines.map((one) => (one === line ? { ...line, serials } : one)) })
          }
        />
      ))}
      {unclear.map((line) => (
        <SelectField
          key={line.id}
          label={t('sales.list.refund.variant_of', { name: nameOf(line) })}
          required
          value={line.isVariant ?? ''}
          onChange={(isVariant) =>
            form.set({ lines: lines.map((one) => (one === line ? { ...line, isVariant } : one)) })
          }
          options={[
            { value: '', label: t('common.product_picker.choose_variant') },
            ...variantsOf(line).map(({ id, name }) => ({ value: String(id), label: name })),
          ]}
        />
      ))}
      {partlyDelivered.length > 0 && (
        <EitherField
          label={t('sales.list.refund.delivered', { names: list(partlyDelivered.map(nameOf)) })}
          options={[
            [true, t('sales.list.refund.delivered_yes')],
            [false, t('sales.list.refund.delivered_no')],
          ]}
          value={delivered}
          onChange={(delivered) => form.set({ delivered })}
        />
      )}
      <FormGrid>
        <SelectField
          label={t('sales.list.refund.via')}
          value={method}
          onChange={(chosen) => onChoose({ method: chosen })}
          hint={isOnWebsite ? t('sales.list.refund.on_website') : undefined}
          options={[
            // The service books a refund without a method as cash.
            ...(hasCash ? [] : [{ value: '', label: t('sales.list.refund.no_method') }]),
            ...methods.map(({ id, name }) => ({ value: String(id), label: name })),
          ]}
        />
        <SelectField
          label={t('sales.list.refund.restock')}
          value={restock}
          onChange={(to) => onChoose({ restock: to })}
          options={[
            ...(soldIn && here
              ? ([
                  { value: 'yes', label: t('sales.list.refund.restock_in', { branch: here.name }) },
                  { value: 'where_sold', label: t('sales.list.refund.restock_in', { branch: soldIn.name }) },
                ] as const)
              : ([{ value: 'yes', label: t('sales.list.refund.restock_yes') }] as const)),
            { value: 'no', label: t('sales.list.refund.restock_no') },
          ]}
        />
        {placeField}
        {(isOnlineOrder || detail.sale.balance_due > 0) && (
          <MoneyField
            {...form.field('money_only')}
            label={t(`sales.list.refund.${withoutGoods}`)}
            hint={t(`sales.list.refund.${withoutGoods}_hint`)}
          />
        )}
      </FormGrid>
      <TextareaField
        {...form.field('reason')}
        label={t('sales.list.reason')}
        placeholder={t('sales.list.refund.reason_placeholder')}
        hint={t('common.reason.at_least', { count: SHORTEST_REASON })}
        rows={2}
        maxLength={500}
        required
      />
      <CustomFields state={customFields} />
      {/* Without this, a cashier would hand out cash for goods that were never paid for. */}
      {detail.sale.balance_due > 0 && (
        <Notice tone="info">
          {t('sales.list.refund.off_balance', { amount: money(offBalance), payout: money(payout) })}
        </Notice>
      )}
      {lines.some(shortensMembership) && (
        <Notice tone="info">{t('sales.list.refund.membership_shorter')}</Notice>
      )}
      {heldAgain > 0 && (
        <Notice tone="info">
          {t('sales.list.refund.deposit_held', { amount: money(heldAgain), payout: money(payout) })}
        </Notice>
      )}
      {countQuestion}
    </FormDialog>
  );
}

/**
 * Gives the least and the most serial numbers to name for the quantity being returned. It starts
 * from the pieces not yet returned and from how many serials belong to the line. The form treats a
 * most of 0 as nothing to ask and a least above 0 as a line where all pieces are numbered.
 */
function toName(line: Line, { serials }: SaleDetail): ReturnType<typeof numbersToName> {
  const numbered = serialsOfLine(line, serials).length;
  return numbersToName(line.returning, { pieces: unitsLeft(line), numbered });
}

/**
 * Product and variant must both match. Two nulls are equal here, so goods without a variant are
 * found as well.
 */
const isOf = (line: Line, goods: SaleDetail['partly_delivered'][number]) =>
  line.product_id === goods.product_id && line.variant_id === goods.variant_id;

/** All of it back ends the membership. */
const shortensMembership = (line: Line) =>
  line.source_kind === 'gym_membership' && line.returning > 0 && line.returning < unitsLeft(line);

/**
 * Discount lines have no input and keep a quantity of 0, so they stay out of this selection and of
 * the request's items.
 */
const selected = (lines: readonly Line[]) => lines.filter((line) => line.returning > 0);

/** What a scale's label has priced weighs 1.841417 kg and reads as 1.841: whoever types that returns all of it. */
function unitsTyped(text: string, most: number): number {
  // Unreadable or empty text counts as 0, and so does a negative number.
  const typed = Math.max(readNumber(text) ?? 0, 0);
  // Compares the numbers as they are displayed. With 5 left, typing 2 gives 2 and typing 7 gives
  // 5. The test for more than 0 keeps an empty field from matching a remainder so small that it is
  // displayed as 0.
  return typed > 0 && number(typed) === number(most) ? most : tidyQuantity(Math.min(typed, most));
}

/**
 * Lines missing from the map of returned units arrive here with 0 and add nothing. For the others,
 * the earlier returns of the sale go into the calculation, so the result depends on what has
 * already come back.
 */
function refundOf(line: Line, units: number, { returned_items }: SaleDetail): number {
  if (units === 0) return 0;
  return returnedValue(line, returned_items, units).amount;
}
