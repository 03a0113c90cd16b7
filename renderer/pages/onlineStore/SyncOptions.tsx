/*
 * Provides four sections of the store editor: what is synced, who wins a conflict, how fields map,
 * and the schedule. They all read and write the same form object passed in by the caller and keep
 * no state of their own, so a choice in one place can show or hide fields at the next render.
 * Nothing is saved from here; changes stay in the form.
 */
import type { SyncDirection, WooFieldRule } from '../../../shared/onlineStore/onlineStore.ts';
import { useT } from '../../core/language.ts';
import { Trans } from '../../core/Trans.tsx';
import {
  ChoiceTile,
  ChoiceTiles,
  DateField,
  Field,
  FormGrid,
  Input,
  MultiChips,
  NumberField,
  Section,
  Select,
  SelectField,
  ToggleField,
} from '../../kit/index.ts';
import type { ConnectionForm } from './connectionValues.ts';

/** The sections of the connection editor that say what travels, which way and how often. */

type SectionProps = { form: ConnectionForm };

/**
 * Shared by products, customers and the field rules. Stock and orders list their own two choices
 * below, because each of them travels one way only.
 */
const DIRECTIONS = ['off', 'push', 'pull', 'both'] as const;
/**
 * Each pair holds the value kept in the form and the ending of its translation key. They differ
 * for 'on-hold', whose key is written with an underscore, so the value cannot be used for both.
 */
const SOLD_STATUSES = [
  ['pending', 'pending'],
  ['processing', 'processing'],
  ['on-hold', 'on_hold'],
  ['completed', 'completed'],
] as const;
/**
 * The full set, offered for a store that already exists; a new store gets a shorter list in
 * ConflictPolicy.
 */
const POLICIES = ['core', 'woocommerce', 'newest', 'manual'] as const;
/** These have one place on the store. */
const FIXED_FIELDS: readonly WooFieldRule['field'][] = ['sku', 'category', 'active'];

/**
 * Order statuses, start date and cash handling show only while orders are pulled, and the publish
 * status only while products may be created on the store. Hiding a field does not clear it here,
 * so its value is back when the switch is turned on again.
 */
export function WhatIsSynced({ form }: SectionProps) {
  const { t } = useT();
  // The type parameter keeps the exact directions passed in, so `choices('push', 'off')` yields
  // options typed as those two and not as any direction. The cast widens the value again just to
  // build the translation key.
  const choices = <Direction extends SyncDirection>(...directions: Direction[]) =>
    directions.map((value) => ({
      value,
      label: t(`settings.online_store.direction.${value as SyncDirection}`),
    }));
  // The union lists the names that have both a label and a `_hint` text. These are translation
  // names and not always form fields: 'import_from' labels the field `import_orders_from`. The
  // publish status is missing because it has no hint and sets its label directly.
  const texts = (
    name:
      | 'products'
      | 'stock'
      | 'orders'
      | 'customers'
      | 'order_statuses'
      | 'import_from'
      | 'cash_on_delivery'
      | 'create_remote'
      | 'create_local',
  ) => ({
    label: t(`settings.online_store.editor.${name}`),
    hint: t(`settings.online_store.editor.${name}_hint`),
  });
  return (
    <Section title={t('settings.online_store.editor.what_synced')}>
      <FormGrid>
        <SelectField {...form.field('products')} {...texts('products')} options={choices(...DIRECTIONS)} />
        <SelectField {...form.field('stock')} {...texts('stock')} options={choices('push', 'off')} />
        <SelectField {...form.field('orders')} {...texts('orders')} options={choices('pull', 'off')} />
        <SelectField {...form.field('customers')} {...texts('customers')} options={choices(...DIRECTIONS)} />
        {form.values.orders === 'pull' && (
          <>
            <Field name="order_statuses" {...texts('order_statuses')}>
              <MultiChips
                aria-label={t('settings.online_store.editor.order_statuses')}
                value={form.values.order_statuses}
                onChange={(order_statuses) => form.set({ order_statuses })}
                options={SOLD_STATUSES.map(([value, key]) => ({
                  value,
                  label: t(`settings.online_store.order_status.${key}`),
                }))}
              />
            </Field>
            <DateField {...form.field('import_orders_from')} since="" {...texts('import_from')} />
            <SelectField
              {...form.field('cash_on_delivery')}
              {...texts('cash_on_delivery')}
              options={(['bank', 'till'] as const).map((value) => ({
                value,
                label: t(`settings.online_store.editor.cash_on_delivery.${value}`),
              }))}
            />
          </>
        )}
        <ToggleField {...form.field('create_remote')} {...texts('create_remote')} />
        <ToggleField {...form.field('create_local')} {...texts('create_local')} />
        {form.values.create_remote && (
          <SelectField
            {...form.field('publish_status')}
            label={t('settings.online_store.editor.publish_status')}
            options={(['draft', 'publish', 'private'] as const).map((value) => ({
              value,
              label: t(`settings.online_store.editor.publish_status.${value}`),
            }))}
          />
        )}
      </FormGrid>
    </Section>
  );
}

/** A new store asks which side is right: the first sync would replace names and prices on the other one. */
export function ConflictPolicy({ form, isNew }: SectionProps & { isNew: boolean }) {
  const { t } = useT();
  // `as const` keeps the two possible keys as literal types; a plain string would lose the check
  // against known translation keys.
  const title = `settings.online_store.editor.${isNew ? 'which_right' : 'conflict_policy'}` as const;
  // Which side was edited last says nothing of products that never were in step.
  const choices = isNew ? (['core', 'woocommerce', 'manual'] as const) : POLICIES;
  // A tile writes its policy straight into the form, and the pressed state is read back from
  // there, so exactly one value counts. If the form holds a policy that is not offered, no tile
  // looks pressed.
  return (
    <Section title={t(title)} hint={isNew && t('settings.online_store.editor.which_right_hint')}>
      <Field group required name="conflict_policy">
        <ChoiceTiles least={isNew ? 200 : 280}>
          {choices.map((conflict_policy) => (
            <ChoiceTile
              key={conflict_policy}
              label={t(`settings.online_store.policy.${conflict_policy}`)}
              pressed={form.values.conflict_policy === conflict_policy}
              onClick={() => form.set({ conflict_policy })}
            >
              <span className="settings-note">
                {t(`settings.online_store.policy.${conflict_policy}_hint`)}
              </span>
            </ChoiceTile>
          ))}
        </ChoiceTiles>
      </Field>
    </Section>
  );
}

/**
 * Draws a row per rule with the remote field name and a direction. Rows are keyed by `rule.field`,
 * so a field may occur only once in the rules.
 */
export function FieldMapping({ form }: SectionProps) {
  const { t } = useT();
  const rules = form.values.field_rules;
  return (
    <Section
      title={t('settings.online_store.editor.field_mapping')}
      hint={
        <Trans
          k="settings.online_store.editor.field_mapping_hint"
          components={{ code: <code dir="ltr" /> }}
        />
      }
    >
      {rules.map((rule) => {
        const field = t(`settings.online_store.field.${rule.field}`);
        // Builds a new array and replaces only the edited rule, found by object identity. With
        // three rules, changing the second keeps the first and third objects as they are and puts
        // a merged copy in the middle. Altering a rule in place would change form state behind
        // React's back.
        const change = (changes: Partial<WooFieldRule>) =>
          form.set({ field_rules: rules.map((other) => (other === rule ? { ...rule, ...changes } : other)) });
        // Fixed fields have only their remote name locked; their direction can still be chosen.
        // The name is trimmed on each keystroke, so a space typed at either end disappears at once
        // and cannot end up in the stored name.
        return (
          <div key={rule.field} className="store-field-rule">
            <span>{field}</span>
            <Input
              dir="ltr"
              spellCheck={false}
              aria-label={t('settings.online_store.editor.field_remote', { field })}
              disabled={FIXED_FIELDS.includes(rule.field)}
              value={rule.remote}
              onChange={(event) => change({ remote: event.target.value.trim() })}
            />
            <Select
              aria-label={t('settings.online_store.editor.field_direction', { field })}
              value={rule.direction}
              onChange={(event) => change({ direction: event.target.value as SyncDirection })}
            >
              {DIRECTIONS.map((direction) => (
                <option key={direction} value={direction}>
                  {t(`settings.online_store.direction.${direction}`)}
                </option>
              ))}
            </Select>
          </div>
        );
      })}
    </Section>
  );
}

/**
 * Sets how often changes are checked, how often a full sync runs and how many requests a minute
 * are allowed, the last as a whole number from 10 to 600.
 */
export function Schedule({ form }: SectionProps) {
  const { t } = useT();
  // The values are numbers and also the endings of the translation keys, so adding an interval
  // needs a matching text. `as const` keeps them literal for that key, and the array order is the
  // order of the options.
  const minutes = ([1, 5, 15, 60, 0] as const).map((value) => ({
    value,
    label: t(`settings.online_store.editor.schedule.${value}`),
  }));
  // Counted in hours, unlike the list above: 24 is a day and 168 is seven days. Mixing up the two
  // units would change the interval sixtyfold.
  const hours = ([6, 24, 168, 0] as const).map((value) => ({
    value,
    label: t(`settings.online_store.editor.full_sync.${value}`),
  }));
  return (
    <Section title={t('settings.online_store.editor.schedule')}>
      <FormGrid columns={3}>
        <SelectField
          {...form.field('schedule_minutes')}
          label={t('settings.online_store.editor.check_changes')}
          hint={t('settings.online_store.editor.check_changes_hint')}
          options={minutes}
        />
        <SelectField
          {...form.field('full_sync_hours')}
          label={t('settings.online_store.editor.full_sync')}
          hint={t('settings.online_store.editor.full_sync_hint')}
          options={hours}
        />
        <NumberField
          {...form.field('rate_limit_per_minute')}
          whole
          min={10}
          max={600}
          label={t('settings.online_store.editor.rate_limit')}
          hint={t('settings.online_store.editor.rate_limit_hint')}
        />
      </FormGrid>
    </Section>
  );
}
