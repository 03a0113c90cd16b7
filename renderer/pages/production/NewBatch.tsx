/*
 * Plans a new batch: a style, a number of pieces and how they divide over its sizes. The sizes
 * come from the style's active variants, or from a chosen size run if it has none. Until a size is
 * edited by hand the division is recomputed from the total on every render; from then on the
 * edited list is the plan. Changing the style, the run or the total drops the edits and returns to
 * the computed split. Both the fields on screen and the saved call take their sizes from sizesOf,
 * so they agree.
 */
import type { ProductVariant } from '../../../main/services/catalogue/records.ts';
import { SIZE_RUNS, sizeInName } from '../../../shared/fashion/production.ts';
import { splitByRatio } from '../../../shared/ratio.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { useQuery } from '../../core/queries.ts';
import { ProductChoice } from '../../features/catalogue/index.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import { useMakingT } from '../../features/making/index.ts';
import {
  Columns,
  DateField,
  Field,
  FormDialog,
  FormGrid,
  NumberField,
  SelectField,
  useForm,
} from '../../kit/index.ts';

/**
 * The keys of the shared runs, plus 'one' for a style that is made in a single size. 'one' has no
 * entry in SIZE_RUNS and has to be handled before any lookup there.
 */
type SizeRun = keyof typeof SIZE_RUNS | 'one';
/**
 * What the caller already knows when it offers to plan a batch. The fields are starting values and
 * can all be changed in the form.
 */
export type BatchSeed = {
  style: { id: number; name: string };
  pieces: number;
  /** Of a style in sizes, the only one to make. */
  size?: string | null;
  /**
   * Null and a left out date both become an empty field.
   */
  due_date?: string | null;
};
/**
 * After a successful save onCreated receives the id of the new batch.
 */
type Props = { seed?: BatchSeed; onCreated: (batchId: number) => void; onClose: () => void };

/** The pieces of each size as typed. `edited` replaces the split by ratio once a size was changed by hand. */
type Plan = { run: SizeRun; pieces: string; edited: [size: string, pieces: string][] | null };

/**
 * The relative share of each size, not a number of pieces.
 */
type Ratio = Readonly<Record<string, number>>;
/**
 * All runs merged into one lookup by size. A size that occurs in several runs keeps the share from
 * the last of them.
 */
const USUAL_RATIO: Ratio = Object.assign({}, ...Object.values(SIZE_RUNS));

/** A style is made in the sizes that it is sold in, each under its variant's name. One without variants has a usual run. */
function ratioOf({ run }: Plan, variants: readonly ProductVariant[], oneSize: string): Ratio {
  // The run matters only without variants. For 'one' the ratio has a single entry under the
  // translated label, so that label also acts as the size name in the plan.
  if (variants.length === 0) return run === 'one' ? { [oneSize]: 1 } : SIZE_RUNS[run];
  // Keys are the full variant names, while the share is looked up by the size found within the
  // name. A size that no run knows gets a share of 1, so it still takes part in the split.
  return Object.fromEntries(variants.map(({ name }) => [name, USUAL_RATIO[sizeInName(name)] ?? 1]));
}

/**
 * Gives the pieces for each size as text, ready for the number fields.
 */
function sizesOf(
  plan: Plan,
  variants: readonly ProductVariant[],
  oneSize: string,
): [size: string, pieces: string][] {
  // Only whole pieces are split: 12.7 counts as 12, and unreadable text as 0.
  const split = splitByRatio(Math.floor(readNumber(plan.pieces) ?? 0), ratioOf(plan, variants, oneSize));
  // Edits win over the split as a whole list; the two are never mixed. A list with a single size
  // therefore plans that size alone.
  return plan.edited ?? [...split].map(([size, count]) => [size, String(count)]);
}

export function NewBatch({ seed, onCreated, onClose }: Props) {
  const { t } = useMakingT();
  const oneSize = t('fashion.production.one_size');
  // No record exists yet, hence the null. The values travel with the createBatch call through
  // payload().
  const customFields = useCustomFields('production_batches', null);
  const form = useForm({
    // A seed with a size starts out as already edited: size "M" with 5 pieces gives the list
    // [["M", "5"]], so no other size is shown or planned. Without a seed the form starts at 20
    // pieces in one size.
    initial: () => ({
      style: seed?.style ?? null,
      run: 'one' as SizeRun,
      pieces: String(seed?.pieces ?? 20),
      edited: (seed?.size ? [[seed.size, String(seed.pieces)]] : null) as Plan['edited'],
      due_date: seed?.due_date ?? '',
    }),
    customFields,
    // Without a style this yields false and calls nothing. Sizes with no pieces are left out, and
    // each remaining name is matched to its variant for the id, which stays undefined for a style
    // without variants. The variants constant is declared further down; that works because this
    // function runs only after the render has assigned it.
    save: async ({ style, due_date, ...plan }) =>
      style !== null &&
      call('production.createBatch', {
        product_id: style.id,
        sizes: sizesOf(plan, variants, oneSize)
          .map(([name, pieces]) => ({
            size: sizeInName(name),
            planned: readNumber(pieces) ?? 0,
            variant_id: variants.find((variant) => variant.name === name)?.id,
          }))
          .filter(({ planned }) => planned > 0),
        due_date: due_date || null,
        custom_fields: customFields.payload(),
      }),
    refusals: { 'errors.production.plan_least_one_piece': 'pieces' },
    done: ({ batch }) => t('fashion.production.batch_planned', { batch: batch.batch_no }),
    failed: t('fashion.production.plan_failed'),
    // Hands the id over so that the caller can open the batch it has just planned.
    onSaved: ({ batch }) => onCreated(batch.id),
    onClose,
  });
  const { style } = form.values;
  // The query is disabled until a style is chosen, so the 0 is only a filler. The save button also
  // waits for this data: before it arrives, a style with variants looks like one without, and
  // would be planned by size run.
  const every = useQuery('products.variants', { product_id: style?.id ?? 0 }, { enabled: style !== null });
  // Inactive variants are dropped, so a style with only inactive ones is planned by size run too.
  const variants: readonly ProductVariant[] =
    (style && every.data?.filter((variant) => variant.is_active)) || [];
  // Editing one field stores a copy of this whole list with that entry replaced, which freezes the
  // other sizes at the numbers shown. The total field does not follow such edits, but typing a new
  // total discards them.
  const sizes = sizesOf(form.values, variants, oneSize);

  return (
    <FormDialog
      form={form}
      title={t('fashion.production.plan_batch_title')}
      saveLabel={t('fashion.production.plan_batch')}
      canSave={style !== null && every.data !== null}
    >
      <Field name="style" required label={t('fashion.production.col.style')}>
        <ProductChoice
          wholeProduct
          autoFocus
          limit={8}
          placeholder={t('fashion.production.which_style')}
          value={style}
          onChange={(pick) =>
            form.set({ style: pick && { id: pick.product.id, name: pick.product.name }, edited: null })
          }
        />
      </Field>
      <FormGrid columns={3}>
        {variants.length === 0 && (
          <SelectField
            {...form.field('run')}
            onChange={(run) => form.set({ run, edited: null })}
            label={t('fashion.production.size_run')}
            options={[
              { value: 'one', label: oneSize },
              ...(Object.keys(SIZE_RUNS) as (keyof typeof SIZE_RUNS)[]).map((value) => ({
                value,
                label: value === 'Kids' ? t('fashion.production.kids') : value,
              })),
            ]}
          />
        )}
        <NumberField
          {...form.field('pieces')}
          onChange={(pieces) => form.set({ pieces, edited: null })}
          whole
          min={0}
          label={t('fashion.production.pieces_in_all')}
        />
        <DateField {...form.field('due_date')} label={t('fashion.col.due')} />
      </FormGrid>
      <Columns least={56} gap="s">
        {sizes.map(([size, pieces], place) => (
          <NumberField
            key={size}
            whole
            min={0}
            max={100_000}
            label={size}
            aria-label={t('fashion.production.pieces_in', { size })}
            value={pieces}
            onChange={(typed) => form.set({ edited: sizes.with(place, [size, typed]) })}
          />
        ))}
      </Columns>
      <p className="muted">{t('fashion.production.materials_note')}</p>
      <CustomFields state={customFields} />
    </FormDialog>
  );
}
