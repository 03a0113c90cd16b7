/*
 * Edits one promotion in a drawer, or makes a new one when it gets null. The stored record is
 * turned into form values by promotionValues, the fields change those values, and promotionInput
 * turns them back into what the save sends. The stored record is handed over again at that point,
 * because it holds targets that no field here shows. DiscountFields shares the same form and swaps
 * its fields with the chosen kind.
 */
import type { ListedPromotion } from '../../../../main/services/catalogue/promotions/records.ts';
import { PROMOTION_KINDS } from '../../../../shared/catalogue/promotions.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { titleCase } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { RecordStamp } from '../../../core/people.tsx';
import { useQuery } from '../../../core/queries.ts';
import { ProductChoice } from '../../../features/catalogue/index.ts';
import {
  DateField,
  Field,
  FormDrawer,
  FormGrid,
  type FormState,
  MoneyField,
  MultiChips,
  Notice,
  NumberField,
  optionsOf,
  SelectField,
  TextField,
  TimeField,
  useForm,
} from '../../../kit/index.ts';
import { type PromotionValues, promotionInput, promotionValues } from './promotionForm.ts';

/**
 * Kept as text because the form holds the days as pieces of a comma-separated text: a stored "1,6"
 * becomes "1" and "6", and numbers here would not equal them. Each day also ends the key of its
 * label.
 */
const DAYS = ['1', '2', '3', '4', '5', '6', '7'] as const;

type Props = {
  /** Null for a new one. */
  promotion: ListedPromotion | null;
  onClose: () => void;
};

export function PromotionEditor({ promotion, onClose }: Props) {
  const { t } = useT();
  const maySeeGroups = useApp((app) => app.can('customer.view'));
  const categories = useQuery('categories.list').data;
  // Without the right to view customers the query is not enabled and the empty list takes its
  // place, which also leaves out the group field below. The stored group stays among the form's
  // values all the same, so a save by such a user sends it back unchanged.
  const groups = useQuery('customerGroups.list', undefined, { enabled: maySeeGroups }).data ?? [];
  // The draft key carries the id, as in "promotion 12", so two stored promotions do not share one,
  // while new ones all use "promotion new". The percent field sets no upper limit itself; the
  // refusal listed here ties the error for more than 100 percent to that field.
  const form = useForm({
    draft: `promotion ${promotion?.id ?? 'new'}`,
    initial: promotionValues(promotion),
    // Dates are compared as text, which puts them in the right order as long as both begin with
    // the year, then the month. Equal days pass, so a promotion may run for one day. An empty end
    // is not checked, and an empty start sorts before any end, so an end alone passes too.
    check: ({ starts_at, ends_at }) => ({
      ends_at: ends_at && ends_at < starts_at && t('sales.promotions.field.ends_before_start'),
    }),
    // The stored promotion goes along because the id, the collection and the customer tier are
    // taken from it and not from the values. For a new one it is null and the id stays undefined.
    save: (values) => call('promotions.save', promotionInput(values, promotion)),
    refusals: { 'errors.promotions.percentage_cannot_exceed_100': 'percent' },
    done: t('sales.promotions.toast.saved'),
    onClose,
  });
  const tier = promotion?.customer_tier;
  // These targets can be shown but not changed here. Missing ones are filtered out, so a promotion
  // with only a tier gives one entry and one without either gives an empty list, which hides the
  // notice.
  const otherTargets = [
    promotion?.collection_name,
    tier && t('sales.promotions.applies.tier_only', { tier: titleCase(tier) }),
  ].filter(Boolean);

  // The name is trimmed for the test just as it is for the save, so spaces alone do not count as a
  // name. Of a picked product only the id and name are kept, the same shape that promotionValues
  // builds from a stored one, and clearing the choice ends up as a null product id.
  return (
    <FormDrawer
      form={form}
      title={t(promotion ? 'sales.promotions.edit' : 'sales.promotions.new')}
      canSave={form.values.name.trim() !== ''}
    >
      <TextField
        {...form.field('name')}
        required
        autoFocus
        maxLength={200}
        label={t('sales.promotions.field.name')}
        placeholder={t('sales.promotions.field.name_placeholder')}
      />
      <DiscountFields form={form} />
      {otherTargets.length > 0 && (
        <Notice>{t('sales.promotions.limited_to', { targets: otherTargets.join(', ') })}</Notice>
      )}
      <Field
        name="product"
        label={t('sales.promotions.field.product')}
        hint={t('sales.promotions.field.product_hint')}
      >
        <ProductChoice
          wholeProduct
          value={form.values.product}
          onChange={(pick) => form.set({ product: pick && { id: pick.product.id, name: pick.product.name } })}
        />
      </Field>
      <FormGrid>
        <SelectField
          {...form.field('category_id')}
          label={t('sales.promotions.field.category')}
          hint={t('sales.promotions.field.category_hint')}
          options={optionsOf(categories, t('sales.promotions.field.all_categories'))}
        />
        {groups.length > 0 && (
          <SelectField
            {...form.field('customer_group_id')}
            label={t('sales.promotions.field.group')}
            hint={t('sales.promotions.field.group_hint')}
            options={optionsOf(groups, t('sales.promotions.field.everybody'))}
          />
        )}
      </FormGrid>
      <FormGrid>
        <TimeField
          {...form.field('time_from')}
          label={t('sales.promotions.field.time_from')}
          hint={t('sales.promotions.field.time_from_hint')}
        />
        <TimeField {...form.field('time_to')} label={t('sales.promotions.field.time_to')} />
      </FormGrid>
      <Field
        name="days_of_week"
        label={t('sales.promotions.field.days')}
        hint={t('sales.promotions.field.days_hint')}
      >
        <MultiChips
          {...form.field('days_of_week')}
          options={DAYS.map((day) => ({ value: day, label: t(`sales.promotions.day.${day}`) }))}
        />
      </Field>
      <MoneyField
        {...form.field('min_spend')}
        label={t('sales.promotions.field.min_spend')}
        hint={t('sales.promotions.field.min_spend_hint')}
      />
      <FormGrid>
        {(['max_uses', 'max_uses_per_customer'] as const).map((limit) => (
          <NumberField
            key={limit}
            {...form.field(limit)}
            min={0}
            whole
            label={t(`sales.promotions.field.${limit}`)}
            hint={t(`sales.promotions.field.${limit}_hint`)}
          />
        ))}
        <DateField {...form.field('starts_at')} label={t('sales.promotions.field.starts')} />
        <DateField {...form.field('ends_at')} label={t('sales.promotions.field.ends')} />
      </FormGrid>
      <SelectField
        {...form.field('is_active')}
        label={t('sales.promotions.field.status')}
        options={[
          { value: 1, label: t('sales.promotions.status.active') },
          { value: 0, label: t('sales.promotions.status.paused') },
        ]}
      />
      {promotion && <RecordStamp record={promotion} />}
    </FormDrawer>
  );
}

/** The kind and the fields that it uses. A field that the kind hides keeps its value. */
function DiscountFields({ form }: { form: FormState<PromotionValues> }) {
  const { t } = useT();
  // The code is read out here because its field is wired by hand: each change is put in capitals
  // before it reaches the form, so "save5" is held as "SAVE5".
  const { kind, coupon_code } = form.values;
  // This kind asks for two counts and no discount. "fixed" asks for an amount, and the rest ask
  // for a percentage, to which "quantity" adds a minimum count and "coupon" a code. A new kind
  // would get the percentage field unless the conditions below are changed.
  const multiBuy = kind === 'buy_x_get_y';
  return (
    <>
      <SelectField
        {...form.field('kind')}
        label={t('sales.promotions.field.type')}
        options={PROMOTION_KINDS.map((value) => ({ value, label: t(`sales.promotions.type.${value}`) }))}
      />
      <FormGrid>
        {kind === 'fixed' && (
          <MoneyField {...form.field('amount')} label={t('sales.promotions.field.amount_off')} />
        )}
        {kind !== 'fixed' && !multiBuy && (
          <NumberField {...form.field('percent')} min={0} label={t('sales.promotions.field.percent_off')} />
        )}
        {(kind === 'quantity' || multiBuy) && (
          <NumberField
            {...form.field('min_quantity')}
            required
            min={1}
            label={t(multiBuy ? 'sales.promotions.field.buy_count' : 'sales.promotions.field.min_quantity')}
            hint={t('sales.promotions.field.same_item_hint')}
          />
        )}
        {multiBuy && (
          <NumberField
            {...form.field('free_quantity')}
            required
            min={1}
            label={t('sales.promotions.field.free_count')}
          />
        )}
        {kind === 'coupon' && (
          <TextField
            name="coupon_code"
            value={coupon_code}
            onChange={(code) => form.set({ coupon_code: code.toUpperCase() })}
            required
            maxLength={40}
            label={t('sales.promotions.field.coupon_code')}
          />
        )}
      </FormGrid>
    </>
  );
}
