/*
 * Turns the till's `sheet` state into the one sheet on screen. `TillSheets` reads the state,
 * `keyOf` decides whether a change of it updates the sheet in place or starts a new one, and
 * `CurrentSheet` picks the component by kind. The sale's fields and the payment confirmation are
 * drawn beside it, so a confirmation can stand over an open sheet.
 */
import { memo } from 'react';

import type { useModifierMenu } from '../../../features/modifiers/index.ts';
import { printReceipt } from '../actions/printing.ts';
import { closeSheet, type OpenSheet, openSheet } from '../actions/till.ts';
import { ConfirmPaymentSheet } from '../payment/ConfirmPaymentSheet.tsx';
import { DoneSheet } from '../payment/DoneSheet.tsx';
import { useTill, useTillState } from '../tillContext.ts';
import { Discount, ItemModifiers, LineSerials, SelectedLine, Serials, Variants } from './itemSheets.tsx';
import { Customers, Held, Layby, Recent, Register, SaleFields, ShiftClosed, Work } from './saleSheets.tsx';
import { Tables } from './Tables.tsx';

/**
 * Taken from the hook itself, so the two can't drift apart. Here it serves to look up a product's
 * modifier groups.
 */
type Menu = ReturnType<typeof useModifierMenu>;

/** Draws the open sheet. The files beside this one feed each sheet and hand its answers to the till's actions. */
export const TillSheets = memo(function TillSheets({ menu }: { menu: Menu }) {
  const sheet = useTillState((state) => state.sheet);
  const confirmation = useTillState((state) => state.confirmation);
  // Used as the key of the sale's fields: another serial mounts them anew, so nothing typed for
  // one sale is left in the next.
  const serial = useTillState(({ sale }) => sale.serial);
  return (
    <>
      <SaleFields key={serial} paying={sheet?.kind === 'pay'} />
      {sheet && <CurrentSheet key={keyOf(sheet)} sheet={sheet} menu={menu} />}
      {confirmation && <ConfirmPaymentSheet summary={confirmation.summary} onDecide={confirmation.decide} />}
    </>
  );
});

/** Waiting scans can open the same kind of sheet twice without a drawing in between. Each must start afresh. */
const itemKeys = new WeakMap<object, string>();

/**
 * A new key throws away what was typed in the sheet. Sheets with neither a line nor an item are
 * keyed by kind alone, so a discount sheet that moves from line to order stays mounted.
 */
function keyOf(sheet: OpenSheet): string {
  if ('lineKey' in sheet) return `${sheet.kind} ${sheet.lineKey}`;
  if (!('item' in sheet)) return sheet.kind;
  // The key belongs to the sheet object: drawing the same object again finds the same key, while a
  // second object for the same product gets its own. The weak map lets go of a key once its sheet
  // is gone.
  if (!itemKeys.has(sheet)) itemKeys.set(sheet, crypto.randomUUID());
  return itemKeys.get(sheet)!;
}

function CurrentSheet({ sheet, menu }: { sheet: OpenSheet; menu: Menu }) {
  const till = useTill();
  const busy = useTillState((state) => state.busy);
  const common = { busy, onClose: () => closeSheet(till) };
  switch (sheet.kind) {
    // Paying has no sheet here; `SaleFields` is told about it through `paying` instead.
    case 'pay':
      return null;
    case 'done':
      return (
        <DoneSheet
          done={sheet.done}
          onPrint={() => printReceipt(till, sheet.done.result)}
          onDelivering={(delivering) => openSheet(till, { ...sheet, delivering })}
          onClose={common.onClose}
        />
      );
    case 'customer':
      return <Customers {...common} />;
    case 'held':
      return <Held {...common} />;
    case 'layby':
      return <Layby {...common} held={sheet.held} />;
    case 'recent':
      return <Recent {...common} />;
    case 'tables':
      return <Tables {...common} />;
    case 'register':
      return <Register {...common} mode={sheet.mode} />;
    case 'shiftClosed':
      return <ShiftClosed report={sheet.report} />;
    case 'work':
      return <Work {...common} found={sheet.found} />;
    case 'options':
      return <Variants item={sheet.item} onClose={common.onClose} />;
    case 'serials':
      return <Serials item={sheet.item} onClose={common.onClose} />;
    case 'lineSerials':
      return <LineSerials key={sheet.lineKey} lineKey={sheet.lineKey} onClose={common.onClose} />;
    case 'modifiers':
      return (
        <ItemModifiers
          item={sheet.item}
          groups={menu.groupsFor(sheet.item.product.id)}
          onClose={common.onClose}
        />
      );
    case 'discount':
      return <Discount target={sheet.target} onClose={common.onClose} />;
    // These five carry no line key. They work on whichever line is selected in the sale.
    case 'line':
    case 'qty':
    case 'price':
    case 'note':
    case 'lineModifiers':
      return <SelectedLine kind={sheet.kind} groupsFor={menu.groupsFor} onClose={common.onClose} />;
  }
}
