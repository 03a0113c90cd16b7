/*
 * Connects the till's state and actions to the sheets of the point of sale: payment, customers,
 * held sales, lay-by, recent sales, trade work and the register. The components take the till from
 * context, read what they show from its state, from props or from queries, and hand the sheets
 * callbacks that run an action on that till. SaleFields works differently: its hooks run whether
 * or not the payment sheet is open, so the custom field answers outlive that sheet. Actions that
 * lead away from the page are given to leaveTill as callbacks instead of being run directly.
 */
import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';

import type { ShiftReport } from '../../../../main/services/cash/records.ts';
import type { HeldSaleRow, LaybyInstalment } from '../../../../main/services/sales/records.ts';
import type { TradeWorkItem } from '../../../../main/services/tradeWork/records.ts';
import { useApp } from '../../../core/app.ts';
import { useQuery } from '../../../core/queries.ts';
import { useShiftReportPrint } from '../../../features/cash/index.ts';
import { PosCustomFields, useCustomFields } from '../../../features/customFields/index.ts';
import { switchBranch } from '../../../features/staff/index.ts';
import { useAttempt, useDebounced } from '../../../kit/index.ts';
import { chooseCustomer, createCustomer, leaveTill } from '../actions/cart.ts';
import { complete } from '../actions/checkout.ts';
import * as held from '../actions/held.ts';
import { reprintSale } from '../actions/printing.ts';
import { closeShift, joinShift, openShift, recordMovement } from '../actions/register.ts';
import { changeSale, closeSheet, openSheet } from '../actions/till.ts';
import { loadWork } from '../actions/work.ts';
import { PaymentSheet } from '../payment/PaymentSheet.tsx';
import { isDepositCart, itemCount } from '../sale/sale.ts';
import {
  CustomerSheet,
  HeldSheet,
  LaybySheet,
  RecentSheet,
  RegisterSheet,
  ShiftClosedSheet,
  WorkSheet,
} from '../sheets/index.ts';
import { useTill, useTillState } from '../tillContext.ts';
import { useCustomerWord } from '../words.ts';
import { VoidLaybyPayment } from './VoidLaybyPayment.tsx';

/** The sheets about the whole sale, and about the register. */

type Common = { busy: boolean; onClose: () => void };

/** Holds the answers to the sale's custom fields for as long as the sale lasts. They show in the payment sheet. */
export function SaleFields({ paying }: { paying: boolean }) {
  const till = useTill();
  const fields = useCustomFields('sales', null);
  // With no dependency list this runs after every render, so till.saleFields follows the newest
  // field state instead of keeping the one from the first render. As a layout effect it is done
  // before the browser paints.
  useLayoutEffect(() => {
    till.saleFields = fields;
  });
  // Copies the answers the sale brought along into the fields. As an effect event it reads the
  // current fields and sale without making them dependencies; otherwise a later change to them
  // could run the copy again and write over what was typed since.
  const takeCarriedAnswers = useEffectEvent(() => {
    for (const [key, answer] of Object.entries(till.getState().sale.carriedAnswers))
      fields.setValue(key, answer);
  });
  // Waits for the field definitions and runs again only when loading changes. A change of
  // carriedAnswers alone does not start it.
  useEffect(() => {
    if (!fields.loading) takeCarriedAnswers();
  }, [fields.loading]);
  // The field state is kept here and only passed down, so closing the payment sheet unmounts
  // Payment without losing the answers.
  return paying && <Payment details={<PosCustomFields state={fields} />} />;
}

/**
 * Points keep their worth while something is due or the sale already spends them. If spending them
 * brings due to 0, spendsPoints is still true and pointsWorth is passed on; with due 0 and no
 * points spent, the worth is 0. A request to close is ignored while the till is busy.
 */
function Payment({ details }: { details: ReactNode }) {
  const till = useTill();
  const { sale, priced, busy, tenders } = useTillState((state) => state);
  return (
    <PaymentSheet
      total={priced.totals.total}
      itemCount={itemCount(sale)}
      customer={sale.customer}
      prepaid={priced.paidEarlier}
      deposit={isDepositCart(sale)}
      points={{
        worth: priced.due > 0 || sale.spendsPoints ? priced.pointsWorth : 0,
        spent: sale.spendsPoints,
        // Changes the sale through an updater, so the switch is applied to the sale as it is then,
        // with its other properties copied over.
        onSpend: (spendsPoints) => changeSale(till, (now) => ({ ...now, spendsPoints })),
      }}
      busy={busy}
      details={details}
      tenders={tenders}
      onTenders={(parts) => till.setState({ tenders: parts })}
      onComplete={(tenders) => complete(till, tenders)}
      onClose={() => busy || closeSheet(till)}
    />
  );
}

export function Customers(common: Common) {
  const till = useTill();
  const word = useCustomerWord();
  const can = useApp((app) => app.can);
  const [query, setQuery] = useState('');
  // The query follows the typing with a delay, so quick keystrokes don't each start a search.
  // While the typed text and q differ, the sheet is told it is loading.
  const q = useDebounced(query.trim().slice(0, 200), 120);
  // Earlier results stay visible while the next search runs, which avoids an empty list between
  // keystrokes. Walk-in customers are filtered out after the limit is applied, so fewer than 30
  // rows can remain.
  const found = useQuery('customers.search', { q, limit: 30 }, { keepPrevious: true });
  return (
    <CustomerSheet
      {...common}
      query={query}
      onQuery={setQuery}
      results={found.data?.filter((customer) => !customer.is_walk_in) ?? []}
      loading={found.loading || q !== query.trim()}
      problem={found.error}
      canCreate={can('customer.manage')}
      onSelect={(customer) => chooseCustomer(till, customer)}
      onCreate={(customer) => createCustomer(till, customer, word)}
    />
  );
}

/**
 * A sale can be held only if it has lines and no trade work. The lay-by callbacks are undefined
 * while the module is off, and onLayby also when the current sale already comes from a lay-by.
 */
export function Held(common: Common) {
  const till = useTill();
  const sale = useTillState((state) => state.sale);
  const laybys = useApp((app) => app.moduleOn('layby'));
  const { data, error } = useQuery('sales.heldList', {});
  // Drawn earlier, it would say for a moment that nothing is held.
  if (!data && !error) return null;
  return (
    <HeldSheet
      {...common}
      held={data ?? []}
      canHold={sale.lines.length > 0 && sale.work.length === 0}
      canLayby={sale.customer !== null}
      onResume={(row) => held.resumeHeld(till, row)}
      onDelete={(row) => held.deleteHeld(till, row)}
      onHoldCurrent={() => held.holdSale(till)}
      onLayby={laybys && !sale.held?.layby ? () => held.prepareLayby(till) : undefined}
      onPayLayby={laybys ? (row) => openSheet(till, { kind: 'layby', held: row }) : undefined}
      onCancelLayby={laybys ? (row) => held.callOffLayby(till, row) : undefined}
    />
  );
}

/**
 * Serves two cases: with a held row it takes an instalment on that lay-by, with null it starts one
 * from the cart, using the cart's total and 0 as paid.
 */
export function Layby({ held: opened, ...common }: Common & { held: HeldSaleRow | null }) {
  const till = useTill();
  // Another till may take an instalment meanwhile.
  const { data } = useQuery('sales.heldList', {}, { enabled: opened !== null });
  // Prefers the row from the fresh list and falls back to the opened one until the list arrives or
  // if the id is no longer in it. If the sheet opened with 50 paid and the list now says 70, the
  // sheet shows 70.
  const row = data?.find(({ id }) => id === opened?.id) ?? opened;
  // The id 0 only satisfies the parameter type: without an opened lay-by the query is disabled.
  const { data: payments } = useQuery(
    'layby.payments',
    { id: opened?.id ?? 0 },
    { enabled: opened !== null },
  );
  const cartTotal = useTillState(({ priced }) => priced.totals.total);
  // The instalment picked for voiding. Its dialog is drawn beside the lay-by sheet, which stays
  // mounted beneath, and setting null closes it.
  const [voiding, setVoiding] = useState<LaybyInstalment | null>(null);
  return (
    <>
      <LaybySheet
        {...common}
        payments={payments ?? []}
        onVoid={setVoiding}
        mode={row ? 'pay' : 'start'}
        total={row?.total ?? cartTotal}
        paid={row?.paid ?? 0}
        methods={useApp((app) => app.payment_methods) ?? []}
        onSubmit={(payment) => (row ? held.payLayby(till, row, payment) : held.startLayby(till, payment))}
      />
      {row && voiding && <VoidLaybyPayment layby={row} payment={voiding} onClose={() => setVoiding(null)} />}
    </>
  );
}

/**
 * The sheet counts as busy during the till's own work and during a reprint started here, which has
 * its own attempt.
 */
export function Recent({ busy, onClose }: Common) {
  const till = useTill();
  const printing = useAttempt();
  const canReprint = useApp((app) => app.can('sale.reprint'));
  const { data, error } = useQuery('sales.recent', {});
  if (!data && !error) return null;
  return (
    <RecentSheet
      sales={data ?? []}
      canReprint={canReprint}
      busy={busy || printing.busy}
      onReprint={({ id }) => printing.attempt(() => reprintSale(till, id))}
      onOpenSale={({ id }) => leaveTill(till, () => till.host.navigate(`/sales/${id}`))}
      onClose={onClose}
    />
  );
}

/**
 * Flattens the choice for loadWork: kind and id are lifted out of the chosen item, and whatever
 * else was chosen is passed beside them.
 */
export function Work({
  found,
  search,
  ...common
}: Common & { found: TradeWorkItem | null; search?: string }) {
  const till = useTill();
  return (
    <WorkSheet
      {...common}
      initial={found}
      search={search}
      onChoose={({ item: { kind, id }, ...choice }) => loadWork(till, { kind, id, ...choice })}
    />
  );
}

export function Register({ mode, ...common }: Common & { mode: 'open' | 'summary' }) {
  const till = useTill();
  // Used as the key of the sheet. When the number of tenders changes, for example from 1 to 0,
  // React mounts a new sheet and drops the amounts typed into the old one.
  const taken = useTillState(({ tenders }) => tenders.length);
  return (
    <RegisterSheet
      // Once a part payment was given back, what was counted before is wrong.
      key={taken}
      {...common}
      report={useTillState((state) => state.shift) ?? null}
      initialMode={mode}
      onOpenShift={(amount) => openShift(till, amount)}
      onJoinShift={(id) => joinShift(till, id)}
      onCloseShift={(amount) => closeShift(till, amount)}
      onSwitchBranch={(id) => leaveTill(till, () => switchBranch(id))}
      onMovement={(movement) => recordMovement(till, movement)}
    />
  );
}

export function ShiftClosed({ report }: { report: ShiftReport }) {
  const till = useTill();
  const busy = useTillState((state) => state.busy);
  const logout = useApp((app) => app.logout);
  // The preview is an element that has to be rendered along with the sheet, so it is placed next
  // to it below.
  const { print, preview } = useShiftReportPrint(report.shift.id);

  function finish() {
    // Closed first: whoever decides to stay for the cart's sake must get back to it.
    closeSheet(till);
    // Logout is handed over as a callback, so it runs only if leaveTill calls it. The result is
    // deliberately not awaited.
    void leaveTill(till, logout);
  }

  return (
    <>
      <ShiftClosedSheet
        report={report}
        busy={busy}
        onPrint={print}
        onFinish={finish}
        onClose={() => closeSheet(till)}
      />
      {preview}
    </>
  );
}
