/*
 * Divides an order into several bills before anything is stored. A single draft in `SplitDialog`
 * holds the bills and what is on them, and the parts below it draw that draft and answer with a
 * new one through `onChange`. From the draft a plan is derived on each render, its amounts are
 * worked out locally, and a query then prices it more exactly. The order is touched only when the
 * user confirms and `restaurant.splitOrder` is called. Either the user moves dishes by hand, or
 * `draft.guests` is set and the lines are shared evenly, which hides the controls for moving them.
 */
import { Armchair, ListChecks, Minus, Plus, Users, Utensils, X } from 'lucide-react';
import { useState } from 'react';
import type { OrderDetail, RestaurantOrderItem } from '../../../../main/services/restaurant/records.ts';
import { QUANTITY_EPSILON } from '../../../../shared/quantity.ts';
import { splitBySeat, splitEvenly } from '../../../../shared/restaurant/splitPlans.ts';
import { lineAmount, planAmounts } from '../../../../shared/restaurant/tableOrder.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { call } from '../../../core/calls.ts';
import { dotted, money, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { CustomerChoice } from '../../../features/quickCreate/index.ts';
import {
  Button,
  ChoiceTile,
  ChoiceTiles,
  Columns,
  EmptyState,
  Field,
  IconButton,
  Input,
  Modal,
  NumberInput,
  Stack,
  singlePress,
  useAttempt,
  useToast,
} from '../../../kit/index.ts';
import {
  changeActiveBill,
  draftOf,
  leftOf,
  newBill,
  planOf,
  type SplitDraft,
  splitProblem,
  stepLine,
} from './splitDraft.ts';

/**
 * Both limits count the guest who stays on the present bill, so the fewest, 2, makes one new bill.
 */
const [FEWEST_GUESTS, MOST_GUESTS] = [2, 20];

/**
 * A draft is replaced, not altered: each part builds a new one and passes it to `onChange`, which
 * is what makes the dialog draw again.
 */
type Drafting = { order: OrderDetail; draft: SplitDraft; onChange: (draft: SplitDraft) => void };

/** Shows what each guest will pay: while that is worked out, without the tax that comes on top. */
export function SplitDialog({ order, onClose }: { order: OrderDetail; onClose: () => void }) {
  const translator = useT();
  const { t } = translator;
  const { push } = useToast();
  const { attempt, busy } = useAttempt();
  // The dialog opens with one new bill to move dishes to. The function form builds it on the first
  // render only.
  const [draft, setDraft] = useState(() => draftOf([newBill(translator, order, 0)]));
  const drafting = { order, draft, onChange: setDraft };
  // May be undefined, so the fields for the name and customer are drawn only when there is such a
  // bill.
  const active = draft.bills[draft.active];
  // The plan has an entry for each bill of the draft, empty ones included, so the two can be
  // matched by index.
  const plan = planOf(draft, order.items);
  // These amounts are at hand without waiting, and `problem` says why the plan cannot be carried
  // out. It holds back both the pricing query and the confirm button.
  const amounts = planAmounts(order.items, plan);
  // Bills without items are neither priced nor created. The copied arrays keep the request apart
  // from the plan.
  const bills = plan
    .filter((bill) => bill.items.length > 0)
    .map((bill) => ({ ...bill, items: [...bill.items] }));
  // The present order stays a bill too: two new bills with dishes on them make 3.
  const count = bills.length + 1;
  // The previous answer stays while a new one is fetched, so the figures don't vanish at every
  // step. It follows that `price` may belong to an earlier plan.
  const { data: price } = useQuery(
    'restaurant.priceSplit',
    { order_id: order.id, bills },
    { enabled: amounts.problem === null, keepPrevious: true },
  );
  const endsOffer = !amounts.problem && price && price.lost_offers > 0;
  // An answer for another number of bills can't be laid over this plan: one that was priced for 2
  // is passed over when there are 3, and the local amounts are shown.
  const isPriced = !amounts.problem && price?.bills.length === count;
  // The first price is for what stays on the present order, and the others follow in the order of
  // the bills sent. With the middle one of three new bills empty, prices of 40, 25 and 10 leave 40
  // here and become 25, 0 and 10 below. Taking them off with `shift` changes only `charged`, which
  // is an array of its own.
  const [remaining = 0, ...charged] = isPriced ? price.bills : [amounts.remaining, ...amounts.bills];
  // Empty bills are not priced.
  const due = isPriced ? plan.map(({ items }) => (items.length > 0 ? charged.shift()! : 0)) : charged;
  // Starts from what stays, so the sum covers the present order as well: 40 + 25 + 0 + 10 = 75.
  const total = due.reduce((sum, amount) => sum + amount, remaining);

  // Run through `attempt`, which is given the message for a failure. If the call rejects, the
  // lines after it don't run, so there is no message of success and the dialog stays open with its
  // draft.
  async function split() {
    await call('restaurant.splitOrder', { order_id: order.id, bills });
    push({
      title: t('restaurant.split.done', { count }),
      body: t('restaurant.split.done_body'),
      level: 'success',
    });
    onClose();
  }

  // The tiles get `due`, which has a figure for empty bills too, because they look amounts up by
  // the index of the bill. Confirming depends on `problem` alone and does not wait for the price.
  return (
    <Modal
      size="lg"
      title={t('restaurant.split.title', { order_no: order.order_no })}
      description={t('restaurant.split.description', { amount: money(order.bill_total) })}
      onClose={onClose}
      footer={
        <>
          <output className="order-outcome" data-problem={amounts.problem ? '' : undefined}>
            {amounts.problem
              ? splitProblem(translator, amounts.problem)
              : t('restaurant.split.summary', { count, amount: money(total) })}
            {endsOffer && (
              <small>
                {t('restaurant.split.offer_ends', {
                  amount: money(price.total),
                  more: money(price.lost_offers),
                })}
              </small>
            )}
          </output>
          <Button type="button" onClick={onClose}>
            {t('common.actions.cancel')}
          </Button>
          <Button
            type="button"
            variant="primary"
            loading={busy}
            disabled={amounts.problem !== null}
            onClick={() => attempt(split, { failed: t('restaurant.split.failed') })}
          >
            {t('restaurant.split.submit')}
          </Button>
        </>
      }
    >
      <Stack>
        <SplitWays {...drafting} />
        <BillTiles {...drafting} amounts={{ bills: due, remaining }} />
        {active && (
          <Columns>
            <Field label={t('restaurant.split.name_of', { label: active.label })}>
              <Input
                maxLength={120}
                value={active.label}
                onChange={(event) => setDraft(changeActiveBill(draft, { label: event.target.value }))}
              />
            </Field>
            <Field label={t('restaurant.split.customer')}>
              <CustomerChoice
                value={active.customer}
                placeholder={t('restaurant.split.customer_placeholder')}
                onChange={(customer) => setDraft(changeActiveBill(draft, { customer }))}
              />
              {active.customer && (
                <Button
                  type="button"
                  variant="quiet"
                  size="sm"
                  onClick={() => setDraft(changeActiveBill(draft, { customer: null }))}
                >
                  {t('restaurant.split.remove_customer', { name: active.customer.name })}
                </Button>
              )}
            </Field>
          </Columns>
        )}
        {order.items.length === 0 ? (
          <EmptyState
            icon={Utensils}
            title={t('restaurant.split.nothing')}
            message={t('restaurant.split.nothing_body')}
          />
        ) : (
          <ul
            className="order-lines"
            aria-label={
              active?.label
                ? t('restaurant.split.items_for', { label: active.label })
                : t('restaurant.split.items_for_any')
            }
          >
            {order.items.map((line) => (
              <SplitLine key={line.id} {...drafting} line={line} />
            ))}
          </ul>
        )}
      </Stack>
    </Modal>
  );
}

/**
 * Offers ready-made ways to split. Each of them replaces the whole draft, so names, customers and
 * dishes set before are lost.
 */
function SplitWays({ order, draft, onChange }: Drafting) {
  const translator = useT();
  const { t } = translator;
  const { push } = useToast();
  // The party size is the first suggestion, but at least the fewest allowed: 0 guests gives 2, and
  // 5 gives 5. It is kept as text so that a half-typed number can stand in the field until it is
  // read.
  const [guestsText, setGuestsText] = useState(String(Math.max(FEWEST_GUESTS, order.guest_count)));

  function bySeat() {
    // Each seat becomes a bill whose `parts` map the id of a line to the quantity taken from it.
    // No guest count is passed on, so the result can still be adjusted by hand.
    const bills = splitBySeat(order.items).map(({ seat, items }) => ({
      label: t('restaurant.split.seat_label', { seat }),
      customer: null,
      parts: new Map(items.map((part) => [part.item_id, part.quantity])),
    }));
    // Without any seats the draft is left as it was and the user is told why.
    if (bills.length > 0) onChange(draftOf(bills));
    else
      push({
        title: t('restaurant.split.no_seats'),
        body: t('restaurant.split.no_seats_body'),
        level: 'info',
      });
  }

  // One share stays on the present bill, so 4 guests make 3 new ones. Passing the full number to
  // `draftOf` marks the draft as an even split.
  function evenly() {
    // Text that can't be read counts as 0 and so falls out of the range below. A fraction is
    // rounded before the check: 1.6 passes as 2, and 20.4 as 20.
    const guests = Math.round(readNumber(guestsText) ?? 0);
    if (guests < FEWEST_GUESTS || guests > MOST_GUESTS)
      push({ title: t('restaurant.split.range'), level: 'warning' });
    else
      onChange(
        draftOf(
          Array.from({ length: guests - 1 }, (_, index) => newBill(translator, order, index)),
          guests,
        ),
      );
  }

  // The last button appears only for an even split and leads back to a single new bill that is
  // filled by hand.
  return (
    <div className="split-ways">
      <Button type="button" icon={Armchair} onClick={bySeat}>
        {t('restaurant.split.by_seat')}
      </Button>
      <Field label={t('restaurant.split.guests')}>
        <NumberInput value={guestsText} onChange={setGuestsText} />
      </Field>
      <Button type="button" icon={Users} onClick={evenly}>
        {t('restaurant.split.evenly')}
      </Button>
      {draft.guests && (
        <Button
          type="button"
          icon={ListChecks}
          onClick={() => onChange(draftOf([newBill(translator, order, 0)]))}
        >
          {t('restaurant.split.choose_items')}
        </Button>
      )}
    </div>
  );
}

/**
 * Draws what stays and the new bills as tiles, and touching one makes it the bill that the lines
 * below are moved to. `amounts.bills` has to run parallel to `draft.bills`. Bills can be added or
 * removed only when splitting by hand, since their number otherwise follows from the guests, and
 * the last one can't be removed.
 */
function BillTiles({
  order,
  draft,
  onChange,
  amounts,
}: Drafting & { amounts: { bills: number[]; remaining: number } }) {
  const translator = useT();
  const { t } = translator;
  const { bills, guests } = draft;
  // The old length is the index of the added bill, which serves both to name it and to make it
  // active: with two bills, the new one is at 2.
  const addBill = () =>
    onChange({ ...draft, bills: [...bills, newBill(translator, order, bills.length)], active: bills.length });
  return (
    <ChoiceTiles least={160}>
      <fieldset className="split-kept" aria-label={t('restaurant.split.this_bill')}>
        <strong>{t('restaurant.split.this_bill_no', { order_no: order.order_no })}</strong>
        <span className="num">{money(amounts.remaining)}</span>
      </fieldset>
      {bills.map((bill, index) => (
        <div key={index} className="split-bill">
          <ChoiceTile
            label={dotted(bill.label, bill.customer?.name)}
            pressed={index === draft.active}
            onClick={() => onChange({ ...draft, active: index })}
          >
            <span className="num">{money(amounts.bills[index])}</span>
          </ChoiceTile>
          {!guests && bills.length > 1 && (
            <IconButton
              icon={X}
              label={t('restaurant.split.remove_bill', { label: bill.label })}
              onClick={singlePress(() => onChange(draftOf(bills.toSpliced(index, 1))))}
            />
          )}
        </div>
      ))}
      {!guests && (
        <ChoiceTile className="split-add" label={`+ ${t('restaurant.split.add_bill')}`} onClick={addBill} />
      )}
    </ChoiceTiles>
  );
}

/**
 * One dish of the order, with what is on the active bill and what becomes of the rest. The stepper
 * moves it between the active bill and what is left, and is hidden for an even split, where no
 * single bill is being filled.
 */
function SplitLine({ draft, onChange, line }: Drafting & { line: RestaurantOrderItem }) {
  const { t } = useT();
  const bill = draft.bills[draft.active];
  const names = { item: line.name, label: bill?.label ?? '' };
  // A line that isn't in `parts` has nothing on this bill. The same 0 covers a missing bill and
  // disables the minus button.
  const onBill = bill?.parts.get(line.id) ?? 0;
  const left = leftOf(draft, line);
  // Fractions can leave a tiny remainder after subtraction. Anything up to the epsilon counts as
  // nothing left, so the plus button is not offered for it.
  const someLeft = left > QUANTITY_EPSILON;
  // What comes to less than a cent for each guest stays whole.
  const isShared = draft.guests !== null && splitEvenly([line], draft.guests).length > 0;
  // Sharing is tested first. A line that is too small to divide in an even split falls through to
  // the other two texts, which tell how much of it stays.
  const fate = isShared
    ? t('restaurant.split.shared', { count: draft.guests })
    : someLeft
      ? t('restaurant.split.stay', { qty: number(left) })
      : t('restaurant.split.all_moved');
  return (
    <li>
      <div className="order-line-words">
        <strong>
          {dotted(
            `${number(line.quantity)} × ${line.name}`,
            line.seat !== null && t('restaurant.split.seat_n', { seat: line.seat }),
          )}
        </strong>
        <span>{dotted(money(lineAmount(line)), fate)}</span>
      </div>
      {!draft.guests && (
        <fieldset className="stepper" aria-label={t('restaurant.split.on_bill', names)}>
          <IconButton
            icon={Minus}
            label={t('restaurant.split.one_fewer', names)}
            disabled={onBill <= 0}
            onClick={() => onChange(stepLine(draft, line, -1))}
          />
          <output className="stepper-figure num">{number(onBill)}</output>
          <IconButton
            icon={Plus}
            label={t('restaurant.split.one_more', names)}
            disabled={!someLeft}
            onClick={() => onChange(stepLine(draft, line, 1))}
          />
        </fieldset>
      )}
    </li>
  );
}
