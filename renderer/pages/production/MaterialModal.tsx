/*
 * Records one movement of material for a batch: more issued, leftovers returned, waste, or a
 * planned material left out. The material is either picked from those of the batch or, for an
 * issue, searched among all products. Such a searched pick takes precedence over the selected one,
 * both on screen and in the save. Saving runs through askingCount, which supplies the before_count
 * for the call, and the refusals listed in the form are tied to the quantity field.
 */
import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import type { StaffMember } from '../../../main/services/atelier/records.ts';
import type { BatchDetail } from '../../../main/services/production/records.ts';
import { setProblem } from '../../../shared/catalogue/goods.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { ProductChoice } from '../../features/catalogue/index.ts';
import { useMakingT } from '../../features/making/index.ts';
import { unitLabel, useBeforeCount, useProductUnits } from '../../features/stock/index.ts';
import { Field, FormDialog, NumberField, SelectField, useForm } from '../../kit/index.ts';
import { materialName } from './batchSections.tsx';
import { staffOptions } from './staffOptions.ts';

/**
 * The pair that identifies a material. A null variant_id means the product itself, without a
 * variant.
 */
type Material = { product_id: number; variant_id: number | null };
/**
 * The staff list is needed only for waste, to say whose offcuts they were.
 */
type Props = { detail: BatchDetail; staff: readonly StaffMember[]; onClose: () => void };

/**
 * Builds the select value and map key, such as "12:5", or "12:null" without a variant. Both parts
 * are needed, or two colours of one fabric would merge into one choice. When a key repeats, the
 * map keeps the place of the first entry and the record of the last.
 */
const keyOf = ({ product_id, variant_id }: Material) => `${product_id}:${variant_id}`;

/** Issues more material to a batch, takes leftovers back or records waste. */
export function MaterialModal({ detail, staff, onClose }: Props) {
  const { t } = useMakingT();
  const { askingCount, countQuestion } = useBeforeCount();
  // A material that stands twice in the bill is one choice.
  const materials = new Map(detail.materials.map((material) => [keyOf(material), material]));
  const form = useForm({
    // Starts on the first material of the batch. If the batch has none, chosen is an empty string
    // that matches no key, so saving stays disabled until another product is picked.
    initial: () => ({
      kind: 'issue' as ChannelInput<'production.material'>['kind'],
      chosen: [...materials.keys()][0] ?? '',
      other: null as (Material & { name: string }) | null,
      quantity: '',
      worker_id: null as number | null,
    }),
    bookedSoFar: detail.materials,
    // Looks the material up again from the submitted values, by the same rule as the render below.
    // Without one it returns false before any question or call. A worker is sent only with waste:
    // one chosen there and left behind after switching to a return goes out as null.
    async save({ kind, chosen, other, quantity, worker_id }) {
      const material = other ?? materials.get(chosen);
      if (!material) return false;
      return askingCount((before_count) =>
        call('production.material', {
          batch_id: detail.batch.id,
          product_id: material.product_id,
          variant_id: material.variant_id,
          quantity: readNumber(quantity) ?? 0,
          kind,
          worker_id: kind === 'waste' ? worker_id : null,
          before_count,
        }),
      );
    },
    refusals: { 'errors.production.only_onhand_still_batch': 'quantity', insufficient_stock: 'quantity' },
    done: t('fashion.production.recorded'),
    failed: t('fashion.atelier.record_failed'),
    onClose,
  });
  const { kind, chosen, other, quantity } = form.values;
  // While a searched product is set, the select of the batch's own materials is hidden, and
  // clearing the pick brings it back with its earlier choice. The search itself is offered for
  // issues, but stays visible for other kinds as long as a pick stands, so that it can still be
  // removed.
  const material = other ?? materials.get(chosen);
  // React needs the hook on every render, so having no material means an empty list rather than a
  // skipped call. The first unit of the product becomes the hint beside the quantity.
  const units = useProductUnits(material ? [material.product_id] : []);
  const materialLabel = t('fashion.production.col.material');

  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('fashion.atelier.materials')}
      saveLabel={t('fashion.atelier.record')}
      canSave={(readNumber(quantity) ?? 0) > 0 && material !== undefined}
    >
      <SelectField
        {...form.field('kind')}
        autoFocus
        label={t('fashion.production.what_happened')}
        options={[
          { value: 'issue', label: t('fashion.production.issue_more') },
          { value: 'return', label: t('fashion.production.return_unused') },
          { value: 'waste', label: t('fashion.production.record_waste') },
          ...(detail.batch.status === 'planned'
            ? [{ value: 'leave_out' as const, label: t('fashion.production.leave_out') }]
            : []),
        ]}
      />
      {!other && (
        <SelectField
          {...form.field('chosen')}
          label={materialLabel}
          options={[...materials].map(([value, material]) => ({ value, label: materialName(material) }))}
        />
      )}
      {(other || kind === 'issue') && (
        <Field label={other ? materialLabel : undefined}>
          <ProductChoice
            limit={6}
            placeholder={t('fashion.production.find_other')}
            refuse={setProblem}
            value={other}
            onChange={(pick) =>
              form.set({
                other: pick && {
                  product_id: pick.product.id,
                  variant_id: pick.variant?.id ?? null,
                  name: pick.name,
                },
              })
            }
          />
        </Field>
      )}
      <NumberField
        {...form.field('quantity')}
        required
        min={0}
        max={100_000}
        label={t('fashion.atelier.how_much')}
        hint={material && unitLabel(units.get(material.product_id)?.[0])}
      />
      {kind === 'waste' && (
        <SelectField
          {...form.field('worker_id')}
          label={t('fashion.production.whose_offcuts')}
          options={staffOptions(staff, t('fashion.production.whoever_cut'))}
        />
      )}
      {countQuestion}
    </FormDialog>
  );
}
