/*
 * Shows the sales it is given as rows with receipt number, age, customer, total and status, and
 * lets the cashier reprint or open each one. It keeps no state and fetches no sales: the caller
 * supplies the list and carries out both actions. One button of the first row takes the focus, and
 * the rows sit inside `ArrowKeys`.
 */
import { User } from 'lucide-react';
import type { SaleWithNames } from '../../../../main/services/sales/records.ts';
import { useApp } from '../../../core/app.ts';
import { money, relative } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Badge, Button, Drawer, EmptyState } from '../../../kit/index.ts';
import { ArrowKeys } from './parts.tsx';

export type RecentSheetProps = {
  /**
   * Shown in the order given, without sorting or filtering; the first entry is the one that gets
   * the focus. An empty list shows a message instead.
   */
  sales: readonly SaleWithNames[];
  /**
   * Without it the reprint buttons are left out altogether, and the initial focus moves to the
   * first row's open button.
   */
  canReprint: boolean;
  /**
   * Disables reprinting only. Opening a sale and closing the drawer stay possible meanwhile.
   */
  busy: boolean;
  onReprint: (sale: SaleWithNames) => void;
  onOpenSale: (sale: SaleWithNames) => void;
  onClose: () => void;
};

export function RecentSheet({ sales, canReprint, busy, onReprint, onOpenSale, onClose }: RecentSheetProps) {
  const translator = useT();
  const { t, tk } = translator;
  // The title goes through `saleT`, which takes the whole translator, while the other texts use
  // `t` or `tk` directly; that is why `translator` is kept as an object as well.
  const saleT = useApp((app) => app.saleT);

  return (
    <Drawer
      touch
      title={saleT(translator, 'pos.picker.recent.title')}
      description={t('pos.picker.recent.description')}
      onClose={onClose}
      footer={
        <Button type="button" block onClick={onClose}>
          {t('common.actions.close')}
        </Button>
      }
    >
      {sales.length === 0 ? (
        <EmptyState
          icon={User}
          title={t('pos.picker.recent.empty_title')}
          message={t('pos.picker.recent.empty_message')}
        />
      ) : (
        <ArrowKeys>
          <ul className="sheet-rows">
            {sales.map((sale, place) => (
              <li key={sale.id} className="sheet-row">
                <span className="sheet-row-text">
                  <strong>{sale.receipt_no}</strong>
                  <small>
                    {t('pos.picker.recent.meta', {
                      when: relative(sale.created_at),
                      customer: sale.customer_name ?? t('pos.picker.recent.walk_in'),
                    })}
                  </small>
                </span>
                <span className="sheet-row-end">
                  <strong className="num">{money(sale.total)}</strong>
                  <Badge tone={sale.status === 'completed' ? 'ok' : 'warn'}>
                    {tk(`pos.picker.status.${sale.status}`, undefined, sale.status)}
                  </Badge>
                </span>
                {canReprint && (
                  <Button
                    type="button"
                    size="sm"
                    autoFocus={place === 0}
                    disabled={busy}
                    onClick={() => onReprint(sale)}
                  >
                    {t('pos.picker.recent.reprint')}
                  </Button>
                )}
                <Button
                  type="button"
                  size="sm"
                  autoFocus={place === 0 && !canReprint}
                  onClick={() => onOpenSale(sale)}
                >
                  {t('pos.picker.recent.open')}
                </Button>
              </li>
            ))}
          </ul>
        </ArrowKeys>
      )}
    </Drawer>
  );
}
