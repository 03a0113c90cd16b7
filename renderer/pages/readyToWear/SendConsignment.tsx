/*
 * Packs a consignment for a partner store: choose the partner, add styles, set quantities and
 * prices, pick the numbered pieces, then send. The lines live in the form's values, and the
 * changes to them go through form.set or the change function of their row. Sending passes through
 * an approval and a question about counting before the call is made. Since the parent keeps this
 * mounted, closing merely hides it and a successful send is what empties it.
 */
import type { CustomerRow } from '../../../main/services/customers/records.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useApproval } from '../../features/authorization/index.ts';
import { type PickedProduct, ProductPicker, useGroupPrices } from '../../features/catalogue/index.ts';
import { useMakingT } from '../../features/making/index.ts';
import { ClientPicker } from '../../features/quickCreate/index.ts';
import { SerialPick, useBeforeCount } from '../../features/stock/index.ts';
import {
  Field,
  FormDialog,
  LineItems,
  MoneyInput,
  minorUnits,
  NumberInput,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';

/**
 * Quantity stays the typed text until it is sent. The pick is kept with the line because its price
 * depends on the partner, who may be chosen or changed later.
 */
type Line = {
  key: number;
  name: string;
  product_id: number;
  variant_id?: number;
  quantity: string;
  pick: PickedProduct;
  /** Without one, what the partner pays. */
  price?: TypedAmount;
  /** Null until somebody has said which numbered pieces go, and for goods without numbers. */
  serials: string[] | null;
  numbered: boolean;
};

/** Stays mounted while it is closed, so that a half-packed consignment is still there when it opens again. */
export function SendConsignment({ open, onClose }: { open: boolean; onClose: () => void }) {
  const { t } = useMakingT();
  const hasSerials = useApp((app) => app.moduleOn('serials'));
  // Both hooks bring something to render, dialog here and countQuestion below. These must stay in
  // the output, or their questions couldn't be shown.
  const { withApproval, dialog } = useApproval();
  const { askingCount, countQuestion } = useBeforeCount();
  const form = useForm({
    initial: () => ({ partner: null as CustomerRow | null, lines: [] as Line[] }),
    untracked: ['partner', 'lines'],
    // The order matters: the approval comes first and gives authorized_by, then the count question
    // gives before_count, and the call needs both. Without a partner the result is false and
    // nothing is asked. A quantity that can't be read goes as 0, and serials that are null are
    // left undefined.
    save: async ({ partner, lines }) =>
      partner !== null &&
      withApproval((authorized_by) =>
        askingCount((before_count) =>
          call('rtw.sendConsignment', {
            partner_customer_id: partner.id,
            authorized_by,
            before_count,
            lines: lines.map((line) => ({
              product_id: line.product_id,
              variant_id: line.variant_id,
              quantity: readNumber(line.quantity) ?? 0,
              unit_price: minorUnits(priceOf(line)),
              serials: line.serials ?? undefined,
            })),
          }),
        ),
      ),
    failed: t('fashion.atelier.send_failed'),
    // Needed because the component isn't unmounted: the sent lines would otherwise be there at the
    // next opening.
    onSaved: (): void => form.reset(),
    onClose,
  });
  const { partner, lines } = form.values;
  const partnerPrice = useGroupPrices(partner?.customer_group_id);
  // Undefined means that nobody touched the price, so it follows the partner's group. Once changed
  // it stays, even when emptied. With one line untouched and one typed as 80, another partner can
  // change the first while the second remains 80.
  const priceOf = ({ price, pick }: Line) => (price === undefined ? partnerPrice(pick) : price);
  // Has to come after the hooks, which run while closed too and so hold on to the lines.
  if (!open) return null;

  function add(pick: PickedProduct) {
    const { product, variant, name } = pick;
    // One more than the last key, so it is unique among the present lines: after removing 2 from
    // 1, 2, 3 the next is 4. The product id wouldn't do, as the same style can be added twice.
    const key = (lines.at(-1)?.key ?? 0) + 1;
    const line = { key, name, product_id: product.id, variant_id: variant?.id, quantity: '1', pick };
    // Settled when the line is added: the serials module must be on and the product tracked by
    // number.
    const numbered = hasSerials && product.track_serials === 1;
    form.set({ lines: [...lines, { ...line, serials: null, numbered }] });
  }

  // A numbered line blocks sending while its serials are null, that is until SerialPick has
  // reported a choice.
  return (
    <>
      <FormDialog
        form={form}
        size="lg"
        title={t('fashion.rtw.send_to_partner')}
        saveLabel={t('fashion.atelier.send')}
        canSave={
          partner !== null &&
          lines.length > 0 &&
          !lines.some(({ numbered, serials }) => numbered && serials === null)
        }
      >
        <Field name="partner" required label={t('fashion.rtw.partner_store')}>
          <ClientPicker
            placeholder={t('fashion.rtw.find_partner')}
            value={partner}
            onChange={(chosen) => form.set({ partner: chosen })}
          />
        </Field>
        <LineItems
          label={t('fashion.rtw.styles')}
          lines={lines}
          onChange={(changed) => form.set({ lines: changed })}
          lineKey={({ key }) => key}
          lineName={({ name }) => name}
          columns={[
            { header: t('fashion.production.col.style'), cell: ({ name }) => name },
            {
              header: t('fashion.rtw.quantity'),
              width: 110,
              cell: (line, change) => (
                <NumberInput
                  aria-label={t('fashion.rtw.quantity')}
                  min={0}
                  max={100_000}
                  value={line.quantity}
                  onChange={(quantity) => change({ quantity })}
                />
              ),
            },
            {
              header: t('fashion.rtw.partner_price'),
              width: 170,
              // Shows the result of priceOf, the same function the save uses, so the price seen is
              // the price sent. Typing stores it on the line and ends its link to the partner's
              // group.
              cell: (line, change) => (
                <MoneyInput
                  aria-label={t('fashion.rtw.partner_price')}
                  value={priceOf(line)}
                  onChange={(price) => change({ price })}
                />
              ),
            },
          ]}
          below={(line, change) =>
            line.numbered && (
              <SerialPick
                goods={line}
                warehouseId={null}
                value={line.serials}
                onChange={(serials) => change({ serials })}
              />
            )
          }
        >
          {/* A style in sizes has its stock in them, so the size must be named. */}
          <ProductPicker limit={8} placeholder={t('fashion.rtw.add_style')} onPick={add} />
        </LineItems>
      </FormDialog>
      {countQuestion}
      {dialog}
    </>
  );
}
