/*
 * Draws the drawer that lists sales set aside at the till, plain held ones and lay-bys together,
 * and offers to set the current cart aside as either. The caller owns the list and does the work:
 * a tap here only reports back through a callback, and the action buttons are off while the caller
 * says it is busy. The row component gets all the sheet's props, tells a lay-by from a plain sale
 * by its layby field and picks wording, amounts and buttons from that.
 */
import { Pause, Trash2 } from 'lucide-react';
import type { HeldSaleRow } from '../../../../main/services/sales/records.ts';
import { useApp } from '../../../core/app.ts';
import { date, dotted, money, relative } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Button, classes, Drawer, EmptyState, IconButton } from '../../../kit/index.ts';
import { ArrowKeys } from './parts.tsx';

export type HeldSheetProps = {
  held: readonly HeldSaleRow[];
  /**
   * Gates the lay-by button as well, since that also starts from the current cart.
   */
  canHold: boolean;
  busy: boolean;
  /** Resumes a held sale, or collects a lay-by. */
  onResume: (held: HeldSaleRow) => void;
  onDelete: (held: HeldSaleRow) => void;
  onHoldCurrent: () => void;
  /** Starts a lay-by from the cart. Without it there is no such button. */
  onLayby?: () => void;
  /** Whether a registered customer is chosen. */
  canLayby?: boolean;
  /**
   * Used on lay-by rows alone; a plain held sale gets no pay button even when this is passed.
   */
  onPayLayby?: (held: HeldSaleRow) => void;
  /** Without it a lay-by can't be called off here. */
  onCancelLayby?: (held: HeldSaleRow) => void;
  onClose: () => void;
};

export function HeldSheet(props: HeldSheetProps) {
  const { held, canHold, canLayby, busy, onLayby } = props;
  const translator = useT();
  const { t } = translator;
  const saleT = useApp((app) => app.saleT);

  // The written hint appears only when a customer is the one thing the cart lacks. With canHold
  // false, choosing a customer would not enable the lay-by button, so the hint stays away. The
  // first row's resume button takes the focus.
  return (
    <Drawer
      touch
      title={saleT(translator, 'pos.picker.held.title')}
      description={t('pos.picker.held.count', { count: held.length })}
      onClose={props.onClose}
      footer={
        <>
          {/* A finger gets no tooltip. */}
          {onLayby && canHold && !canLayby && (
            <p className="sheet-hint footer-note">{t('pos.picker.held.choose_customer_first')}</p>
          )}
          <Button
            type="button"
            className="sheet-main-action"
            disabled={!canHold || busy}
            onClick={props.onHoldCurrent}
          >
            {t('pos.picker.held.hold_current')}
          </Button>
          {onLayby && (
            <Button
              type="button"
              className="sheet-main-action"
              disabled={!canHold || !canLayby || busy}
              title={canLayby ? undefined : t('pos.picker.held.choose_customer_first')}
              onClick={onLayby}
            >
              {t('pos.picker.held.layby')}
            </Button>
          )}
        </>
      }
    >
      {held.length === 0 ? (
        <EmptyState
          icon={Pause}
          title={t('pos.picker.held.empty_title')}
          message={t('pos.picker.held.empty_message')}
        />
      ) : (
        <ArrowKeys>
          <ul className="sheet-rows">
            {held.map((sale, place) => (
              <HeldRow key={sale.id} {...props} sale={sale} takesFocus={place === 0} />
            ))}
          </ul>
        </ArrowKeys>
      )}
    </Drawer>
  );
}

function HeldRow(props: HeldSheetProps & { sale: HeldSaleRow; takesFocus: boolean }) {
  const { sale, busy, onPayLayby } = props;
  const { t } = useT();
  const { reference } = sale;
  const layby = Boolean(sale.layby);
  // Undefined only for a lay-by without onCancelLayby, and then the row has no bin. Being a const,
  // it stays narrowed to a function inside the click handler.
  const remove = layby ? props.onCancelLayby : props.onDelete;

  function describe(): string {
    if (!layby) {
      return t('pos.picker.held.lines', {
        count: countLines(sale.cart_json),
        when: relative(sale.created_at),
      });
    }
    const amounts = { paid: money(sale.paid), total: money(sale.total) };
    // A lay-by without a collection date gets the shorter wording, so that no empty date is
    // formatted.
    return sale.due_date
      ? t('pos.picker.held.layby_line_due', { ...amounts, date: date(sale.due_date) })
      : t('pos.picker.held.layby_line', amounts);
  }

  // The figure on the right is what is still owed: a lay-by of 100 with 30 paid shows 70, while
  // its small line gives the 30 and the 100.
  return (
    <li className="sheet-row">
      <span className="sheet-row-text">
        <strong>{dotted(reference, sale.customer_name)}</strong>
        <small className={classes(layby && 'accent')}>{describe()}</small>
      </span>
      <strong className="num">{money(sale.total - sale.paid)}</strong>
      {layby && onPayLayby && (
        <Button type="button" size="sm" disabled={busy} onClick={() => onPayLayby(sale)}>
          {t('pos.picker.held.pay')}
        </Button>
      )}
      <Button
        type="button"
        variant="primary"
        size="sm"
        className="held-resume"
        autoFocus={props.takesFocus}
        disabled={busy}
        onClick={() => props.onResume(sale)}
      >
        {t(layby ? 'pos.picker.held.collect' : 'pos.picker.held.resume')}
      </Button>
      {remove && (
        <IconButton
          icon={Trash2}
          label={t(layby ? 'pos.picker.held.call_off' : 'pos.picker.held.delete', { reference })}
          disabled={busy}
          onClick={() => remove(sale)}
        />
      )}
    </li>
  );
}

/** A cart that can't be read stays listed, so that it can be deleted. */
function countLines(cartJson: string): number {
  // Text that isn't JSON throws and counts as 0, and so does valid JSON that isn't an array. A
  // cart of "[{},{}]" counts as 2.
  try {
    const lines: unknown = JSON.parse(cartJson);
    return Array.isArray(lines) ? lines.length : 0;
  } catch {
    return 0;
  }
}
