/*
 * Lists pick lists and leads from a new one straight into working it. The dialog saves the
 * reference and lines for the given warehouse, then hands the id of the saved list up to the desk,
 * which opens the drawer on it. Clicking a row sets the same id, so new and existing lists share
 * one drawer.
 */
import { ClipboardList, Plus } from 'lucide-react';
import { useState } from 'react';
import { keyOf, withPick } from '../../../../shared/catalogue/goodsLines.ts';
import { quantityOrOne } from '../../../../shared/typedNumbers.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { idsOf, ProductPicker } from '../../../features/catalogue/index.ts';
import { PageActions } from '../../../features/page/index.ts';
import {
  Badge,
  Button,
  FormDialog,
  LineItems,
  List,
  NumberInput,
  Stack,
  TextField,
  useForm,
  usePages,
} from '../../../kit/index.ts';
import { PickDrawer } from './PickDrawer.tsx';

/**
 * The key is the status of a pick list and the value the colour of its badge. `as const` keeps the
 * tones as literal types, so a new status needs an entry here before the lookup in the status
 * column type-checks.
 */
const TONE = {
  open: 'warn',
  picking: 'warn',
  picked: 'info',
  packed: 'info',
  dispatched: 'ok',
  cancelled: 'neutral',
} as const;

/** The pick lists of every warehouse. A new one is made for the chosen warehouse. */
export function PickingDesk({ warehouseId }: { warehouseId: number }) {
  const { t } = useT();
  const [creating, setCreating] = useState(false);
  // Set by a click on a row and by the dialog after saving; null closes the drawer.
  const [openId, setOpenId] = useState<number | null>(null);
  // No filter is passed, so `warehouseId` does not narrow this list. It is used for the new pick
  // list alone.
  const picks = usePages('picks', 'warehouse.picks', {});
  return (
    <Stack>
      <PageActions>
        <Button variant="primary" icon={Plus} onClick={() => setCreating(true)}>
          {t('inventory.picking.new')}
        </Button>
      </PageActions>
      <p className="muted">{t('inventory.picking.intro')}</p>
      <List
        {...picks}
        label={t('inventory.warehouse.tab.picking')}
        onOpen={(row) => setOpenId(row.id)}
        columns={[
          { title: t('inventory.picking.column.pick'), field: 'pick_no', as: 'code' },
          { title: t('inventory.picking.column.reference'), field: 'reference' },
          { title: t('inventory.picking.column.raised'), field: 'created_at', as: 'dateTime' },
          { title: t('inventory.picking.column.lines'), field: 'item_count', as: 'number' },
          {
            title: t('inventory.picking.column.status'),
            field: 'status',
            phone: 'end',
            cell: ({ status }) => (
              <Badge tone={TONE[status]}>{t(`inventory.picking.status.${status}`)}</Badge>
            ),
          },
        ]}
        empty={{
          icon: ClipboardList,
          title: t('inventory.picking.empty.title'),
          message: t('inventory.picking.empty.message'),
        }}
      />
      {creating && (
        <NewPickDialog warehouseId={warehouseId} onCreated={setOpenId} onClose={() => setCreating(false)} />
      )}
      {openId !== null && <PickDrawer id={openId} onClose={() => setOpenId(null)} />}
    </Stack>
  );
}

/**
 * The quantity stays as typed, so a half-written or emptied field is not changed under the user's
 * hands. It becomes a number on saving.
 */
type Line = { product_id: number; variant_id: number | null; name: string; quantity: string };
type DialogProps = { warehouseId: number; onCreated: (id: number) => void; onClose: () => void };

function NewPickDialog({ warehouseId, onCreated, onClose }: DialogProps) {
  const { t } = useT();
  // The warehouse id is part of the draft's name, so lines begun for warehouse 3 do not turn up in
  // a new list for warehouse 4.
  const form = useForm({
    draft: `pick list of warehouse ${warehouseId}`,
    initial: { reference: '', lines: [] as Line[] },
    // Sends ids and quantities. The name on a line is there for display and stays behind.
    save: ({ reference, lines }) =>
      call('warehouse.savePick', {
        warehouse_id: warehouseId,
        reference,
        items: lines.map(({ product_id, variant_id, quantity }) => ({
          product_id,
          variant_id,
          quantity: quantityOrOne(quantity),
        })),
      }),
    failed: t('inventory.picking.toast.create_failed'),
    // The answer to the save carries the new id, and `onCreated` is the desk's `setOpenId`, so the
    // drawer for picking opens without a search through the list.
    onSaved: (list) => onCreated(list.id),
    onClose,
  });
  const { lines } = form.values;
  return (
    <FormDialog
      form={form}
      size="md"
      title={t('inventory.picking.new')}
      saveLabel={t('inventory.picking.create')}
      canSave={lines.length > 0}
      enterSaves={false}
    >
      <TextField
        {...form.field('reference')}
        maxLength={200}
        label={t('inventory.picking.field.reference')}
        hint={t('inventory.picking.field.reference_hint')}
      />
      <LineItems
        label={t('inventory.picking.column.lines')}
        lines={lines}
        onChange={form.field('lines').onChange}
        lineKey={keyOf}
        removeLabel={({ name }) => t('inventory.picking.remove_line', { name })}
        columns={[
          { header: t('inventory.putaway.column.item'), cell: (line) => line.name },
          {
            header: t('inventory.putaway.field.quantity'),
            width: 120,
            // Changes the text of the quantity and nothing else on the line. `min` concerns the
            // input; `canSave` does not look at quantities, just at whether there are lines.
            cell: (line, change) => (
              <NumberInput
                min={0}
                placeholder="1"
                aria-label={t('inventory.picking.quantity_of', { name: line.name })}
                value={line.quantity}
                onChange={(quantity) => change({ quantity })}
              />
            ),
          },
        ]}
      >
        <ProductPicker
          // The reference would take the first goods that are scanned for its own code.
          autoFocus
          placeholder={t('inventory.picking.add_product')}
          onPick={(pick) => {
            // The picked quantity is turned into text to fit the line. The pick itself goes to
            // `withPick` as well, next to the line made from it.
            const added = { ...idsOf(pick), name: pick.name, quantity: String(pick.quantity) };
            form.set({ lines: withPick(lines, added, pick) });
          }}
        />
      </LineItems>
    </FormDialog>
  );
}
