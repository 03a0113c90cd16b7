/*
 * Shows a table's current order and collects new dishes for it in a draft. Menu picks go into the
 * draft, and submitting it either holds the dishes or sends them to the kitchen. The answer
 * supplies the order id, which switches on the order query, and the slips to print. The order part
 * works on dishes that are already stored: it moves them through their steps and sends those that
 * were held. Draft and order stay separate until a submit.
 */
import { Check, ChefHat, HandPlatter, NotebookPen, Plus, Send } from 'lucide-react';
import { useState } from 'react';
import type { KitchenDocument, OrderDetail } from '../../../../main/services/restaurant/records.ts';
import type { WaiterTable } from '../../../../main/services/waiters/records.ts';
import { asksForPrice } from '../../../../shared/catalogue/goods.ts';
import {
  describeModifiers,
  type LineModifier,
  parseModifiers,
} from '../../../../shared/catalogue/modifiers.ts';
import { allowsFractionalQuantity, isMeasured } from '../../../../shared/quantity.ts';
import type { OrderStep } from '../../../../shared/waiters/waiters.ts';
import { call } from '../../../core/calls.ts';
import { money, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { usePrintSlips } from '../../../features/kitchenSlips/index.ts';
import { ModifierSheet, useModifierMenu } from '../../../features/modifiers/index.ts';
import { OrderStatusBadge, statusLabel } from '../../../features/orderStatus/index.ts';
import {
  Button,
  Drawer,
  IconButton,
  type IconType,
  QuantityStepper,
  Stack,
  useAttempt,
  useGuardedClose,
  useToast,
} from '../../../kit/index.ts';
import { type Draft, type DraftLine, draftCount, draftTotal, put, withQuantity } from './draft.ts';
import { Menu } from './Menu.tsx';
import { useDraft } from './useDraft.ts';
import { useServe } from './useServe.ts';

/** One table's order, and the menu from which the waiter adds to it. */
export function TableSheet({ table, onClose }: { table: WaiterTable; onClose: () => void }) {
  // Kept whole as well as taken apart, because statusLabel wants the translator itself.
  const translator = useT();
  const { t } = translator;
  const { push } = useToast();
  const { attempt, busy } = useAttempt();
  // State and not just the prop, because the first submit gives a free table its order while the
  // sheet is open. The id stays set after the order is closed, so it can still be shown, while
  // addsTo turns null and new dishes start another order.
  const [orderId, setOrderId] = useState(table.order_id);
  // A table without an order opens straight on the menu; one with an order shows that first.
  const [picking, setPicking] = useState(orderId === null);
  // The draft lives up here because three places need it: the menu adds to it, the footer edits it
  // and the close guard checks it.
  const { draft, setDraft, submit } = useDraft();
  // A starting value that the waiter can change up to 99. The stepper is shown only while the
  // dishes would start a new order.
  const [guests, setGuests] = useState(2);
  // A tap beside the sheet must not lose what a whole table has ordered.
  const close = useGuardedClose(onClose, () => draft.length > 0);
  const printSlips = usePrintSlips();
  // Without an order the query is switched off, so the 0 merely satisfies the type and is not
  // asked for.
  const order = useQuery('waiter.order', { id: orderId ?? 0 }, { enabled: orderId !== null }).data;
  // Who has paid may still wait for food, but what is picked now is a new order.
  const addsTo = order?.status === 'closed' || order?.status === 'cancelled' ? null : orderId;

  // True sends the dishes to the kitchen, false holds them on the order. An error from submit
  // leaves this function early: the menu stays open, no success toast appears, and the attempt
  // around the call reports the failure.
  async function sendDraft(send: boolean) {
    // Added up across answers, as the callback may run more than once in a submit. Answers with 2
    // and 1 tickets give a toast for 3.
    let tickets = 0;
    await submit({ table_id: table.id, guest_count: guests, order_id: addsTo, send }, (answer) => {
      // Set as soon as an answer is there, not after the whole submit. If a later part fails, the
      // sheet already knows the order that was created.
      setOrderId(answer.order.id);
      tickets += answer.tickets.length;
      // Not waited for, so a slow printer does not keep the buttons busy.
      void printSlips(answer.documents);
    });
    // Reached only after the submit has gone through. It brings the waiter back to the order,
    // where the new dishes show up.
    setPicking(false);
    const title = send
      ? t('restaurant.waiter.toast.sent', { count: tickets })
      : t('restaurant.waiter.toast.saved');
    push({ title, level: 'success' });
  }

  return (
    <Drawer
      touch
      size="lg"
      title={table.name}
      description={
        order
          ? `${order.order_no} · ${statusLabel(translator, order.status)}`
          : t('restaurant.waiter.new_order')
      }
      onClose={close}
      footer={
        // It is there from the start and stays as high: a dish that is tapped twice must not lie under it by then.
        (picking || draft.length > 0) && (
          <DraftPanel
            draft={draft}
            isFirst={addsTo === null}
            onChange={setDraft}
            busy={busy}
            onSubmit={(send) =>
              attempt(() => sendDraft(send), { failed: t('restaurant.waiter.toast.send_failed') })
            }
          />
        )
      }
    >
      <Stack gap="s" className={picking ? 'waiter-picking' : undefined}>
        {order && <Order order={order} onSlips={printSlips} />}
        {order && !picking && (
          <Button type="button" block icon={Plus} onClick={() => setPicking(true)}>
            {t('restaurant.waiter.add_items')}
          </Button>
        )}
        {picking && addsTo === null && (
          <div className="waiter-line">
            <strong>{t('restaurant.waiter.guests')}</strong>
            <QuantityStepper
              name={t('restaurant.waiter.guests')}
              value={guests}
              onChange={setGuests}
              max={99}
            />
          </div>
        )}
        {picking && <Menu onPick={(product, choice) => setDraft((now) => put(now, product, choice))} />}
      </Stack>
    </Drawer>
  );
}

/**
 * The buttons in the order of the work, each with the statuses that enable it. For open, the first
 * and last can be pressed; for sent, all three; for preparing, the last two; for served or
 * billing, none. Delivered names what it excludes, so a status that is added later enables it
 * unless it is listed here.
 */
const STEPS: readonly { step: OrderStep; icon: IconType; allows(status: string): boolean }[] = [
  { step: 'in_progress', icon: ChefHat, allows: (status) => status === 'sent' || status === 'open' },
  { step: 'completed', icon: Check, allows: (status) => status === 'sent' || status === 'preparing' },
  { step: 'delivered', icon: HandPlatter, allows: (status) => status !== 'served' && status !== 'billing' },
];

/**
 * Printing is passed in, so held dishes that are sent from here use the same printing as the
 * draft.
 */
type OrderProps = { order: OrderDetail; onSlips: (slips: readonly KitchenDocument[]) => Promise<void> };

function Order({ order, onSlips }: OrderProps) {
  const { t } = useT();
  const { push } = useToast();
  const { attempt } = useAttempt();
  const serve = useServe();
  const order_id = order.id;
  // The ids of dishes that are stored but not yet sent. They drive the button and its count, and
  // go along with the request, so it names the very dishes that the waiter saw waiting.
  const unsent = order.items.filter((line) => line.status === 'new').map(({ id }) => id);
  // The next course goes through the same steps, also where no kitchen display tells how far it is.
  const isNextRound = order.status === 'served' && order.items.some((line) => line.status === 'sent');
  // Used for the buttons only. If the order is served but a dessert is still sent, this becomes
  // sent and all three steps open again; with served they would all be disabled.
  const status = isNextRound ? 'sent' : order.status;
  const failed = t('restaurant.waiter.toast.failed');
  // Delivery takes the whole order through serve, the same way as the card for ready food. The
  // other two steps set a status by order id and have their own done text.
  const takeStep = (step: OrderStep) =>
    step === 'delivered'
      ? attempt(() => serve(order), { failed })
      : attempt(() => call('waiter.setStep', { order_id, step }), {
          done: t(`restaurant.waiter.step_done.${step}`),
          failed,
        });
  // Works on the stored order and leaves the draft alone, so dishes still being picked are not
  // sent along.
  const sendNew = () =>
    attempt(
      async () => {
        const { tickets, documents } = await call('waiter.sendOrder', { order_id, unsent });
        // Pushed by hand because the number of tickets is known only from the answer, whereas a
        // done text would have to be fixed beforehand.
        push({ title: t('restaurant.waiter.toast.sent', { count: tickets.length }), level: 'success' });
        // The dishes are with the kitchen by now, so printing runs on its own and does not delay
        // the end of the attempt.
        void onSlips(documents);
      },
      { failed: t('restaurant.waiter.toast.send_failed') },
    );

  return (
    <>
      <div>
        {order.items.map((line) => (
          <div key={line.id} className="waiter-line">
            <Dish
              name={`${number(line.quantity)}× ${line.name}`}
              modifiers={parseModifiers(line.modifiers_json)}
              note={line.note}
            />
            <OrderStatusBadge status={line.status} />
          </div>
        ))}
      </div>
      <div className="waiter-buttons">
        {STEPS.map(({ step, icon, allows }) => (
          <Button
            key={step}
            type="button"
            variant={step === 'delivered' ? 'primary' : 'ghost'}
            icon={icon}
            disabled={!allows(status)}
            onClick={() => takeStep(step)}
          >
            {t(`restaurant.waiter.step.${step}`)}
          </Button>
        ))}
      </div>
      {unsent.length > 0 && (
        <Button type="button" variant="primary" block icon={Send} onClick={sendNew}>
          {t('restaurant.waiter.send_waiting', { count: unsent.length })}
        </Button>
      )}
    </>
  );
}

/**
 * Shared by stored and drafted dishes. A stored one has its quantity put before the name, as in 2×
 * and the dish; a drafted one shows it in the stepper beside it. The name is isolated so that its
 * writing direction does not disturb the text around it.
 */
function Dish({ name, modifiers, note }: { name: string; modifiers: LineModifier[]; note: string | null }) {
  return (
    <div className="waiter-dish">
      <strong>
        <bdi>{name}</bdi>
      </strong>
      {modifiers.length > 0 && <small>+ {describeModifiers(modifiers)}</small>}
      {note && <small className="waiter-note">! {note}</small>}
    </div>
  );
}

type DraftPanelProps = {
  draft: Draft;
  /** Whether the table has no order yet. */
  isFirst: boolean;
  /**
   * Gets the complete new draft, not a change to it. The parent owns the list, and this panel does
   * not alter it in place.
   */
  onChange: (draft: Draft) => void;
  busy: boolean;
  /**
   * True sends to the kitchen, false holds the dishes.
   */
  onSubmit: (send: boolean) => void;
};

/**
 * Edits the draft and offers the two ways to submit it. Both buttons are blocked while a submit
 * runs, and so are the lines, so what is on its way cannot change underneath it.
 */
function DraftPanel({ draft, isFirst, onChange, busy, onSubmit }: DraftPanelProps) {
  const { t } = useT();
  const { groupsFor } = useModifierMenu(true);
  // The line whose options are being changed, as it was when the sheet opened. It fills the sheet,
  // and its key finds the line again on confirming.
  const [choosing, setChoosing] = useState<DraftLine | null>(null);
  // Disables both buttons, so an empty draft is not submitted. The hint about it shows only for a
  // first order, since otherwise the order itself is there to look at.
  const isEmpty = draft.length === 0;
  return (
    <div className="waiter-draft">
      <div className="waiter-draft-lines">
        <div>
          {isEmpty && isFirst && <p className="waiter-empty">{t('restaurant.order.empty')}</p>}
          {draft.map((line) => {
            // A line marked as sent stays visible but locked, because changing it here would no
            // longer match what was submitted. For a measured dish the stepper's maximum is its
            // own quantity and every step passes 0: a fish of 1.25 cannot go up, and one tap down
            // takes it off instead of leaving 0.25.
            const { key, dish, modifiers, note, quantity, sent } = line;
            return (
              <div key={key} className="waiter-line">
                <Dish name={dish.name} modifiers={modifiers} note={note} />
                <IconButton
                  icon={NotebookPen}
                  label={t('restaurant.waiter.note_on', { name: dish.name })}
                  disabled={busy || sent}
                  onClick={() => setChoosing(line)}
                />
                {/* Each fish has its own weight: it is picked from the menu, or taken off. */}
                <QuantityStepper
                  name={dish.name}
                  value={quantity}
                  min={0}
                  max={isMeasured(dish.product) ? quantity : undefined}
                  disabled={busy || sent}
                  onChange={(next) => onChange(withQuantity(draft, key, isMeasured(dish.product) ? 0 : next))}
                />
              </div>
            );
          })}
        </div>
      </div>
      <div className="waiter-line">
        <span>{t('restaurant.waiter.draft_items', { count: draftCount(draft) })}</span>
        <strong className="num">{money(draftTotal(draft))}</strong>
      </div>
      <div className="waiter-buttons">
        <Button type="button" loading={busy} disabled={isEmpty} onClick={() => onSubmit(false)}>
          {t('restaurant.waiter.hold')}
        </Button>
        <Button
          type="button"
          variant="primary"
          icon={Send}
          loading={busy}
          disabled={isEmpty}
          onClick={() => onSubmit(true)}
        >
          {t('restaurant.waiter.send')}
        </Button>
      </div>
      {choosing && (
        <ModifierSheet
          productName={choosing.dish.name}
          unitPrice={choosing.dish.price}
          asksPrice={asksForPrice(choosing.dish.product, choosing.dish.price)}
          groups={groupsFor(choosing.dish.product.id)}
          initial={choosing}
          allowDecimal={allowsFractionalQuantity(choosing.dish.product)}
          confirmLabel={t('restaurant.order.update')}
          onClose={() => setChoosing(null)}
          onConfirm={(choice) => {
            // Replaces the line with the same key and keeps the rest as it is. The choice is
            // spread last so that its answers win, while dish, key and position remain.
            onChange(draft.map((line) => (line.key === choosing.key ? { ...line, ...choice } : line)));
            setChoosing(null);
          }}
        />
      )}
    </div>
  );
}
