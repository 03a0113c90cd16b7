/*
 * Lets the person choose the outlets that sell a product, in two ways. OutletFields edits the
 * whole list for one product and leaves saving to its parent; OutletsDialog adds outlets to
 * several products, or removes them, and saves by itself. Both use OutletChecklist for the ticks.
 * An empty list means "everywhere" in OutletFields, but in the dialog it only means that nothing
 * is chosen yet.
 */
import type { Outlet } from '../../../main/services/settings/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Checkbox, Field, FormDialog, Section, Segmented, useForm } from '../../kit/index.ts';

export type OutletChecklistProps = {
  outlets: readonly Outlet[];
  chosen: readonly number[];
  onChange: (ids: number[]) => void;
};

/** Selling outlets to tick, under their branches where there are several. */
function OutletChecklist({ outlets, chosen, onChange }: OutletChecklistProps) {
  const { t } = useT();
  // Groups keep the order in which their branches first appear in the list. Outlets without a
  // branch fall together under an empty name, which gets its own heading. With a single group
  // there is no heading at all.
  const branches = [...Map.groupBy(outlets, (outlet) => outlet.branch_name ?? '')];
  return branches.map(([branch, own]) => (
    <div key={branch} className="outlet-branch">
      {branches.length > 1 && <h4>{branch || t('products.outlets.no_branch')}</h4>}
      {own.map(({ id, name }) => (
        <Checkbox
          key={id}
          label={name}
          checked={chosen.includes(id)}
          onChange={(ticked) => onChange(ticked ? [...chosen, id] : chosen.filter((other) => other !== id))}
        />
      ))}
    </div>
  ));
}

type OutletFieldsProps = {
  /** None while the product is new. */
  productId: number | null;
  outlets: readonly Outlet[];
  /** The only outlets that sell it, none for all; null for what is stored. */
  value: readonly number[] | null;
  onChange: (ids: number[]) => void;
};

/** Whether a product is sold everywhere, or where. */
export function OutletFields({ productId, outlets, value, onChange }: OutletFieldsProps) {
  const { t } = useT();
  // The 0 only satisfies the type: without a product the query is switched off, so it is never
  // asked for.
  const stored = useQuery(
    'outlets.forProduct',
    { product_id: productId ?? 0 },
    { enabled: productId !== null },
  );
  // An empty value is a choice and wins over the stored list; only null falls through to it. A new
  // product has neither and so starts out as sold everywhere.
  const chosen = value ?? stored.data ?? [];
  const everywhere = chosen.length === 0;
  // A closed outlet is not on the list to untick. Saved alone, it would mean "everywhere".
  const choose = (ids: number[]) => onChange(outlets.some(({ id }) => ids.includes(id)) ? ids : []);
  // "Only some" starts with all the listed outlets ticked, since an empty list would jump straight
  // back to "everywhere". Unticking the last listed one does go back: with outlets 1 and 2 listed
  // and 1 and 9 chosen, unticking 1 leaves only 9, which is not listed, so an empty list is passed
  // on.
  return (
    <Section title={t('products.outlets.title')}>
      <Segmented
        aria-label={t('products.outlets.title')}
        options={[
          { value: 'all', label: t('products.outlets.everywhere') },
          { value: 'some', label: t('products.outlets.only_some') },
        ]}
        value={everywhere ? 'all' : 'some'}
        onChange={(next) => onChange(next === 'all' ? [] : outlets.map((outlet) => outlet.id))}
      />
      {!everywhere && <OutletChecklist outlets={outlets} chosen={chosen} onChange={choose} />}
    </Section>
  );
}

type OutletsDialogProps = {
  productIds: readonly number[];
  outlets: readonly Outlet[];
  onClose: () => void;
  /** The change was made. */
  onDone: () => void;
};

/** Puts several products on sale in outlets, or takes them off. */
export function OutletsDialog({ productIds, outlets, onClose, onDone }: OutletsDialogProps) {
  const { t } = useT();
  // Unlike the fields above, this form starts without ticks and knows nothing of where the
  // products are sold now. It describes a change, not a final state.
  const form = useForm({
    initial: { way: 'add' as 'add' | 'remove', chosen: [] as number[] },
    untracked: ['way'],
    // The way is used as the name of the field: "add" with outlets 2 and 5 sends add: [2, 5]
    // beside the product ids, and "remove" sends the same list as remove.
    save: ({ way, chosen }) => call('outlets.change', { product_ids: [...productIds], [way]: chosen }),
    // The count comes from the answer, so it may differ from the number of products in the title.
    done: ({ changed }) => t('products.outlets.bulk_done', { count: changed }),
    failed: t('products.outlets.bulk_failed'),
    onSaved: onDone,
    onClose,
  });
  // The way also decides the hint and the text of the save button. Switching it leaves the ticks
  // alone, as they are a separate value.
  const { way, chosen } = form.values;

  return (
    <FormDialog
      form={form}
      title={t('products.outlets.bulk_title', { count: productIds.length })}
      saveLabel={t(way === 'add' ? 'products.outlets.bulk_add' : 'products.outlets.bulk_remove')}
      canSave={chosen.length > 0}
    >
      <Field group hint={t(way === 'add' ? 'products.outlets.add_hint' : 'products.outlets.remove_hint')}>
        <Segmented
          {...form.field('way')}
          aria-label={t('products.outlets.way')}
          options={[
            { value: 'add', label: t('products.outlets.add_to') },
            { value: 'remove', label: t('products.outlets.remove_from') },
          ]}
        />
      </Field>
      <OutletChecklist outlets={outlets} chosen={chosen} onChange={form.field('chosen').onChange} />
    </FormDialog>
  );
}
