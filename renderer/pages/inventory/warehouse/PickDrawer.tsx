/*
 * Takes one pick list from open to dispatched, or cancels it. The list comes from a query, and
 * each successful action puts the list it gets back into that query, so the buttons, bins and
 * fields follow the new status without a second read. Local state holds what has not been sent
 * yet: the bins chosen for the next pick, the serials and the receipt number. Picking belongs to
 * the open and picking statuses, packing to picked, and serials and receipt to packed.
 */
import { Package, Truck } from 'lucide-react';
import { useState } from 'react';
import type { PickLine } from '../../../../main/services/inventory/bins/records.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { SerialPick, useBeforeCount } from '../../../features/stock/index.ts';
import {
  Button,
  type ConfirmOptions,
  Drawer,
  Field,
  Input,
  LineItems,
  Loaded,
  Select,
  Stack,
  singlePress,
  useAttempt,
} from '../../../kit/index.ts';
import { lacking, nextPick } from './nextPick.ts';
import { useBinOptions } from './useBinOptions.ts';

/** Works one pick list through: picking its lines, packing and dispatch. */
export function PickDrawer({ id, onClose }: { id: number; onClose: () => void }) {
  const { t } = useT();
  const { busy, attempt } = useAttempt();
  const { askingCount, countQuestion } = useBeforeCount();
  const query = useQuery('warehouse.getPick', { id });
  const list = query.data;
  const bins = useBinOptions(list?.warehouse_id);
  // By line id. A missing key means that nobody has chosen for the line, while null means the
  // empty option was chosen; `nextPick` is given either as it stands.
  const [chosenBins, setChosenBins] = useState<Record<number, number | null>>({});
  const hasSerials = useApp((app) => app.moduleOn('serials'));
  // By line id, kept here until dispatch sends them.
  const [serials, setSerials] = useState<Record<number, string[]>>({});
  // True for goods that neither belong to a sale nor leave with something else. Just these lines
  // can ask for serials, and one of them is enough to show the receipt field.
  const leavesHere = (line: PickLine) => !line.sale_id && !line.leaves_with;
  const asksSerials = (line: PickLine) =>
    hasSerials && list?.status === 'packed' && line.track_serials === 1 && leavesHere(line);
  const [receipt, setReceipt] = useState('');
  const asksReceipt = list?.status === 'packed' && list.items.some(leavesHere);
  // Empty until the list is packed, so neither the check for missing serials nor the lines sent at
  // dispatch can involve an earlier status. A receipt of spaces counts as none in that check.
  const numbered = list?.items.filter(asksSerials) ?? [];
  // Of what was sold under a receipt, the sale has the numbers. Only pieces beyond it need them here.
  const lacksSerials = !receipt.trim() && numbered.some((line) => !serials[line.id]);
  // The bin shown in the select, the quantity on the button and the values sent by `pick` all come
  // from this one result, so what the user sees is what is sent.
  const nextOf = (line: PickLine) => nextPick(line, chosenBins[line.id]);
  const isPickable = (line: PickLine) =>
    (list?.status === 'open' || list?.status === 'picking') && lacking(line) > 0;

  // The bin choice is forgotten after the call has succeeded, so the next pick of this line starts
  // from a fresh suggestion. When the call fails the choice stays for another try. Working from
  // the current state keeps choices made on other lines during the wait.
  function pick(line: PickLine) {
    const take = async () => {
      query.setData(await call('warehouse.pickItem', { item_id: line.id, ...nextOf(line) }));
      setChosenBins(({ [line.id]: _, ...others }) => others);
    };
    return attempt(take, { failed: t('inventory.picking.toast.pick_failed') });
  }

  // Returns the click handler and does not act by itself. Cancelling passes `ask` to have the step
  // confirmed first; packing and dispatch go straight on.
  const mark = (status: 'packed' | 'dispatched' | 'cancelled', ask?: ConfirmOptions) =>
    singlePress(() => {
      // Numbered lines without chosen serials are left out, not sent as empty. This happens when a
      // receipt number is given: with serials for one of three numbered lines, one entry goes out.
      const lines = numbered.flatMap(({ id: item_id }) =>
        serials[item_id] ? { item_id, serials: serials[item_id] } : [],
      );
      // Serials and receipt go along with dispatch alone; the other two statuses are sent bare.
      const change = status === 'dispatched' ? { id, status, lines, receipt_no: receipt } : { id, status };
      // `askingCount` supplies `before_count` for the call. The `countQuestion` from the same hook
      // is rendered at the end of the drawer and belongs with it.
      const send = () =>
        askingCount((before_count) => call('warehouse.setPickStatus', { ...change, before_count }));
      return attempt(async () => query.setData(await send()), {
        ask,
        failed: t('inventory.picking.toast.update_failed'),
      });
    });

  // There is no footer until the list has loaded. Cancelling is offered up to dispatch, so also
  // for a list that is already packed. The other two buttons stay visible and are enabled by
  // status, which shows the user the steps to come.
  const footer = list && (
    <>
      {list.status !== 'dispatched' && list.status !== 'cancelled' && (
        <Button
          variant="subtle"
          disabled={busy}
          onClick={mark('cancelled', {
            title: t('inventory.picking.cancel.title'),
            message: t('inventory.picking.cancel.message'),
            confirmLabel: t('inventory.picking.cancel_pick'),
            cancelLabel: t('common.actions.back'),
          })}
        >
          {t('inventory.picking.cancel_pick')}
        </Button>
      )}
      <span className="push" />
      <Button icon={Package} disabled={busy || list.status !== 'picked'} onClick={mark('packed')}>
        {t('inventory.picking.mark_packed')}
      </Button>
      <Button
        variant="primary"
        icon={Truck}
        disabled={busy || list.status !== 'packed' || lacksSerials}
        onClick={mark('dispatched')}
      >
        {t('inventory.picking.dispatch')}
      </Button>
    </>
  );

  return (
    <Drawer
      widthPx={680}
      title={
        list
          ? t('inventory.picking.drawer.title', {
              pick_no: list.pick_no,
              status: t(`inventory.picking.status.${list.status}`),
            })
          : t('inventory.picking.drawer.fallback_title')
      }
      description={
        list?.reference
          ? t('inventory.picking.drawer.intro_for', { reference: list.reference })
          : t('inventory.picking.drawer.intro')
      }
      onClose={onClose}
      footer={footer}
    >
      <Loaded query={query}>
        {({ pick_no, items }) => (
          <Stack>
            <LineItems
              label={pick_no}
              lines={items}
              lineKey={(line) => line.id}
              columns={[
                {
                  header: t('inventory.putaway.column.item'),
                  // A line that is both sold and tied to something it leaves with shows the sale
                  // alone.
                  cell: ({ name, picked_quantity, quantity, sale_id, leaves_with }) => (
                    <>
                      {name}
                      <small>
                        {t('inventory.picking.line_progress', {
                          picked: number(picked_quantity, 6),
                          quantity: number(quantity, 6),
                        })}
                      </small>
                      {sale_id && <small>{t('inventory.picking.sold')}</small>}
                      {!sale_id && leaves_with && (
                        <small>{t('inventory.picking.leaves_with', { number: leaves_with })}</small>
                      )}
                    </>
                  ),
                },
                {
                  header: t('inventory.bins.column.bin'),
                  width: 200,
                  // The value is the bin of the next pick, so a suggestion appears before anybody
                  // has chosen. The empty option reads as `Number('')`, which is 0 and is stored
                  // as null.
                  cell: (line) => (
                    <Select
                      aria-label={t('inventory.picking.bin_of', { name: line.name })}
                      disabled={!isPickable(line)}
                      value={nextOf(line).bin_id ?? ''}
                      onChange={(event) =>
                        setChosenBins({ ...chosenBins, [line.id]: Number(event.target.value) || null })
                      }
                    >
                      <option value="">
                        {t(
                          line.bins.length ? 'inventory.picking.choose_bin' : 'inventory.putaway.not_binned',
                        )}
                      </option>
                      {bins.map(({ value, label }) => (
                        <option key={value} value={value}>
                          {label}
                        </option>
                      ))}
                    </Select>
                  ),
                },
                {
                  header: t('inventory.picking.column.to_pick'),
                  numeric: true,
                  width: 110,
                  // The button goes away once nothing is lacking. On a cancelled list with 3 still
                  // to pick it stays but is disabled, as it is on a line without a bin.
                  cell: (line) =>
                    lacking(line) > 0 && (
                      <Button
                        size="sm"
                        disabled={busy || !isPickable(line) || !nextOf(line).bin_id}
                        onClick={singlePress(() => pick(line))}
                      >
                        {t('inventory.picking.pick_quantity', { quantity: number(nextOf(line).quantity, 6) })}
                      </Button>
                    ),
                },
              ]}
              below={(line) =>
                asksSerials(line) && (
                  <SerialPick
                    goods={line}
                    warehouseId={list?.warehouse_id ?? null}
                    value={serials[line.id] ?? null}
                    onChange={(chosen) => setSerials({ ...serials, [line.id]: chosen })}
                  />
                )
              }
            />
            {asksReceipt && (
              <Field
                label={t('inventory.picking.field.receipt')}
                hint={t('inventory.picking.field.receipt_hint')}
              >
                <Input value={receipt} maxLength={200} onChange={(event) => setReceipt(event.target.value)} />
              </Field>
            )}
          </Stack>
        )}
      </Loaded>
      {countQuestion}
    </Drawer>
  );
}
