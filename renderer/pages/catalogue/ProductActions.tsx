/*
 * Offers the actions on one or several chosen products, as a row of buttons or as one menu, and
 * opens what they lead to. Each entry appears only when its modules, rights and stock conditions
 * hold. Some actions go to another page with the product ids in the address, others open a dialog
 * here, and deleting runs product by product after one question. A separate button opens the same
 * stock dialog for a single product.
 */
import { ArrowLeftRight, ClipboardList, PackagePlus, ShoppingCart, Tags, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { ProductListRow } from '../../../main/services/catalogue/records.ts';
import { useApp, useSettings } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { mayOpen } from '../../core/pages.ts';
import { isAdjustable, StockQuantitiesDialog, useWarehouses } from '../../features/stock/index.ts';
import { type Action, Actions, Button, useConfirm, useEach } from '../../kit/index.ts';
import { CountDialog } from './CountDialog.tsx';
import { useDeleteMessage } from './productData.ts';

export type ProductActionsProps = {
  /**
   * An empty list draws nothing. Purchase, transfer and count narrow it to the products that track
   * stock.
   */
  products: readonly ProductListRow[];
  /** One button with a menu, in place of a row of buttons. */
  menu?: boolean;
  /** Further entries of the menu. */
  extra?: readonly (Action | false)[];
  /**
   * Runs once after a deletion in which at least one product went, even if others failed.
   */
  onDeleted: () => void;
};

/** What the signed-in person may do with the chosen products. */
export function ProductActions({ products, menu, extra = [], onDeleted }: ProductActionsProps) {
  const { t } = useT();
  const confirm = useConfirm();
  const deleteMessage = useDeleteMessage();
  const navigate = useNavigate();
  const can = useApp((app) => app.can);
  const moduleOn = useApp((app) => app.moduleOn);
  // A setting that must be on for transfers, besides the module, the right and a second warehouse.
  const transfers = useSettings().inventory.warehouses;
  const warehouses = useWarehouses();
  const [adjusting, setAdjusting] = useState(false);
  const [counting, setCounting] = useState(false);
  const { busy, each } = useEach();
  // Stands after the hooks, so that their number and order stay the same when the choice becomes
  // empty.
  if (products.length === 0) return null;

  const stocked = products.filter((product) => product.track_stock);
  // Hands the choice over in the address: products 3 and 8 for labels give "/labels?products=3,8".
  const goTo = (path: string, some: readonly ProductListRow[]) =>
    navigate(`${path}?products=${some.map((product) => product.id).join(',')}`);

  // Asks once for the whole choice, then deletes each product with its own call, so one refusal
  // does not undo the others. The count in the question is taken before anything is deleted.
  async function remove() {
    const count = products.length;
    const sure = await confirm({
      title: t('products.actions.delete_title', { count }),
      message: deleteMessage(t('products.actions.delete_message', { count }), products),
      confirmLabel: t('common.actions.delete'),
    });
    if (!sure) return;
    const deleted = await each(products, ({ id }) => call('products.delete', { id }), {
      name: (product) => product.name,
      done: (products) => t('products.actions.deleted', { count: products.length }),
      failed: (count) => t('products.actions.delete_failed', { count }),
    });
    // With five chosen and two refused, three are gone and the caller must still be told. When
    // none was deleted, nothing changed for it.
    if (deleted.length > 0) onDeleted();
  }

  // A condition that fails leaves a falsy entry in the list instead of an action. Adjusting needs
  // just one adjustable product among the chosen, yet the dialog receives them all. While the
  // warehouses are null their count is taken as 0, so the transfer entry stays away.
  return (
    <>
      <Actions
        menu={menu}
        size={menu ? undefined : 'sm'}
        items={[
          warehouses !== null &&
            moduleOn('inventory') &&
            can('inventory.adjust') &&
            products.some(isAdjustable) && {
              label: t('products.actions.adjust'),
              icon: PackagePlus,
              onClick: () => setAdjusting(true),
            },
          stocked.length > 0 &&
            mayOpen('/purchases/new') && {
              label: t('products.actions.purchase'),
              icon: ShoppingCart,
              onClick: () => goTo('/purchases/new', stocked),
            },
          moduleOn('inventory') &&
            can('inventory.transfer') &&
            transfers &&
            stocked.length > 0 &&
            (warehouses?.length ?? 0) > 1 && {
              label: t('products.actions.transfer'),
              icon: ArrowLeftRight,
              onClick: () => goTo('/inventory/transfers/new', stocked),
            },
          moduleOn('inventory') &&
            can('inventory.count') &&
            stocked.length > 0 && {
              label: t('products.actions.count'),
              icon: ClipboardList,
              onClick: () => setCounting(true),
            },
          mayOpen('/labels') && {
            label: t('products.actions.labels'),
            icon: Tags,
            // Labels take every chosen product, including those without stock.
            onClick: () => goTo('/labels', products),
          },
          ...extra,
          can('product.delete') && {
            label: t('common.actions.delete'),
            icon: Trash2,
            danger: true,
            loading: busy,
            onClick: remove,
          },
        ]}
      />
      {adjusting && warehouses && (
        <StockQuantitiesDialog
          products={products}
          warehouses={warehouses}
          onClose={() => setAdjusting(false)}
        />
      )}
      {counting && warehouses && (
        <CountDialog
          products={stocked}
          warehouses={warehouses}
          onStarted={(id) => navigate(`/inventory/counts?open=${id}`)}
          onClose={() => setCounting(false)}
        />
      )}
    </>
  );
}

/** Opens the stock of one product, where the person may change it. */
export function SetStockButton({ product }: { product: ProductListRow }) {
  const { t } = useT();
  const allowed = useApp((app) => app.moduleOn('inventory') && app.can('inventory.adjust'));
  const warehouses = useWarehouses();
  const [open, setOpen] = useState(false);
  // The dialog needs the list of warehouses, so the button waits until there is one. The hooks
  // above have run by then, which keeps their order fixed.
  if (!allowed || !isAdjustable(product) || !warehouses) return null;
  return (
    <>
      <Button type="button" size="sm" icon={PackagePlus} onClick={() => setOpen(true)}>
        {t('products.form.set_stock')}
      </Button>
      {open && (
        <StockQuantitiesDialog products={[product]} warehouses={warehouses} onClose={() => setOpen(false)} />
      )}
    </>
  );
}
