/*
 * Lists the parts of a repair job and lets them be added or removed while the job is editable.
 * Adding happens in a dialog where a part is either picked from the catalogue, which fills in name
 * and price, or merely typed in. Saving passes through two wrappers, for approval and for the
 * stock count question, before `repair.addPart` is called. Both lend the form an element that must
 * be rendered beside it. Removing asks for confirmation first and says whether stock is affected.
 */
import { Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';
import type { JobDetail, RepairPart } from '../../../main/services/repair/records.ts';
import { priceInGroup, priceShown, setProblem, wholeStock } from '../../../shared/catalogue/goods.ts';
import { priceWithTax } from '../../../shared/money.ts';
import { useApp } from '../../core/app.ts';
import { call, useOnce } from '../../core/calls.ts';
import { money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useApproval } from '../../features/authorization/index.ts';
import { idsOf, type PickedProduct, ProductChoice } from '../../features/catalogue/index.ts';
import { SerialPick, useBeforeCount } from '../../features/stock/index.ts';
import { negativeAmounts } from '../../features/tradeWork/index.ts';
import {
  Button,
  Field,
  FormDialog,
  FormGrid,
  IconButton,
  MoneyField,
  minorUnits,
  NumberField,
  RecordLines,
  Section,
  TextField,
  type TypedAmount,
  useAttempt,
  useForm,
} from '../../kit/index.ts';

export function JobParts({ job, editable }: { job: JobDetail; editable: boolean }) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  const [adding, setAdding] = useState(false);

  // A part with a stock movement gets the text about restocking, a typed one the text that fits a
  // part without stock. `attempt` puts the question before the call.
  const remove = ({ id, name, stock_movement_id }: RepairPart) =>
    attempt(() => call('repair.removePart', { part_id: id }), {
      ask: {
        title: t('trades.repair.remove_part_title', { name }),
        message: t(
          stock_movement_id ? 'trades.repair.remove_part_restocks' : 'trades.repair.remove_part_typed',
        ),
        confirmLabel: t('trades.repair.remove_part'),
      },
      failed: t('trades.repair.update_failed'),
    });

  // The dialog is mounted only while `adding` is set, so each opening starts with a fresh form.
  // `busy` blocks the remove buttons of all lines while one removal is running.
  return (
    <Section
      title={t('trades.repair.parts')}
      action={
        editable && (
          <Button size="sm" icon={Plus} onClick={() => setAdding(true)}>
            {t('trades.repair.add_part')}
          </Button>
        )
      }
    >
      <RecordLines items={job.parts} empty={t('trades.repair.no_parts')}>
        {(part) => (
          <>
            <div>
              {part.name}
              <small>
                {number(part.quantity)} × {money(part.unit_price)}
              </small>
            </div>
            {editable && (
              <IconButton
                icon={Trash2}
                label={t('common.lines.remove', { name: part.name })}
                disabled={busy}
                onClick={() => remove(part)}
              />
            )}
            <span className="num">{money(part.line_total)}</span>
          </>
        )}
      </RecordLines>
      {adding && <PartDialog job={job} onClose={() => setAdding(false)} />}
    </Section>
  );
}

/** A part from the catalogue, or one that is only named. */
function PartDialog({ job, onClose }: { job: JobDetail; onClose: () => void }) {
  const { t } = useT();
  // The save goes through `once` and not through the plain `call`, as adding a part twice would
  // give the job two lines.
  const once = useOnce();
  const { id, job_no, customer_group_id } = job;
  // Without this right the catalogue field is left out, `pick` stays null, and a part can only be
  // typed in.
  const maySearch = useApp((app) => app.can('product.view'));
  const hasSerials = useApp((app) => app.moduleOn('serials'));
  const { withApproval, dialog } = useApproval();
  const { askingCount, countQuestion } = useBeforeCount();
  // The quantity is held as text and turned into a number on saving. For `serials`, null means
  // that nothing has been chosen yet, which differs from an empty list.
  const form = useForm({
    initial: () => ({
      pick: null as PickedProduct | null,
      name: '',
      quantity: '1',
      price: null as TypedAmount,
      cost: null as TypedAmount,
      serials: null as string[] | null,
    }),
    bookedSoFar: job.parts,
    check: ({ price, cost }) => negativeAmounts({ price, cost }),
    // The payload is built inside both callbacks because `authorized_by` and `before_count` are
    // known only there. With no product picked, the spread adds no ids and the part goes out as a
    // name alone. An empty price is sent as null, which leaves the price to the service, whereas a
    // typed 0 is a number and is sent as 0.
    save: ({ pick, name, quantity, price, cost, serials }) =>
      withApproval((authorized_by) =>
        askingCount((before_count) =>
          once('repair.addPart', {
            job_id: id,
            ...(pick && idsOf(pick)),
            name,
            quantity: Number(quantity),
            unit_price: typeof price === 'number' ? price : null,
            unit_cost: minorUnits(cost),
            serials: serials ?? undefined,
            before_count,
            authorized_by,
          }),
        ),
      ),
    refusals: { insufficient_stock: 'quantity', 'errors.restaurant.quantity_must_positive': 'quantity' },
    onClose,
  });
  const { pick, serials } = form.values;
  // Serials are asked for only if the module is on and the picked product tracks them; the flag is
  // a number, hence the comparison with 1. A typed part never asks.
  const asksSerials = hasSerials && pick?.product.track_serials === 1;

  /** The service takes the same price where none is sent. */
  async function choose(next: PickedProduct | null) {
    // Gives null when no product is picked, so clearing the choice also empties the price.
    // Otherwise the product's tax rules are applied, for the ordinary and the group price alike.
    const priced = (price: number) => next && priceWithTax(price, next.product);
    // Fills the form at once with the ordinary price, before the group prices are fetched. Serials
    // are reset because those chosen before belonged to another product.
    form.set({ pick: next, name: next?.name ?? '', price: priced(next?.price ?? 0), serials: null });
    if (!next || !customer_group_id) return;
    // A failed request counts as "no group prices", so the ordinary price stays and the part can
    // still be added.
    const groups = await call('customerGroups.prices', { product_id: next.product.id }).catch(() => []);
    const forGroup = groups.find(({ group_id }) => group_id === customer_group_id)?.price;
    // A missing group price or one of 0 leaves the ordinary price in place. Otherwise
    // `priceInGroup` works out the price from both, and tax is applied afterwards, as it was
    // above.
    if (forGroup) form.set({ price: priced(priceInGroup(next.price, next.product, forGroup)) });
  }

  // Saving waits while serials are asked for and still null. The cost field appears only for typed
  // parts. The count question and the approval dialog are siblings of the form, not children,
  // since they open during its save.
  return (
    <>
      <FormDialog
        form={form}
        title={t('trades.repair.add_part_title', { job_no })}
        saveLabel={t('trades.repair.add_part')}
        canSave={!(asksSerials && serials === null)}
      >
        {maySearch && (
          <Field label={t('trades.repair.part_product')} hint={t('trades.repair.part_product_hint')}>
            <ProductChoice
              autoFocus
              value={pick}
              refuse={setProblem}
              detail={(product) =>
                product.track_stock
                  ? t('trades.repair.part_in_stock', {
                      price: money(priceShown(product)),
                      count: number(wholeStock(product)),
                    })
                  : money(priceShown(product))
              }
              onChange={choose}
            />
          </Field>
        )}
        <TextField {...form.field('name')} label={t('trades.repair.part_name')} maxLength={200} required />
        <FormGrid columns={3}>
          <NumberField {...form.field('quantity')} label={t('trades.qty')} min={0} required />
          <MoneyField {...form.field('price')} label={t('trades.repair.part_price')} />
          {!pick && (
            <MoneyField
              {...form.field('cost')}
              label={t('trades.repair.part_cost')}
              hint={t('trades.repair.part_cost_hint')}
            />
          )}
        </FormGrid>
        {asksSerials && (
          <SerialPick
            goods={idsOf(pick)}
            warehouseId={null}
            value={serials}
            onChange={form.field('serials').onChange}
          />
        )}
      </FormDialog>
      {countQuestion}
      {dialog}
    </>
  );
}
