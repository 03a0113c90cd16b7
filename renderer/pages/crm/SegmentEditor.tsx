/*
 * Form dialog for a customer segment: a name and the rules that describe its customers. On
 * opening, the stored rules become field values, with null, an empty text or a switched-off toggle
 * for a rule that is not set. Saving turns them back, amounts into minor units and typed days into
 * numbers, and lays them over the stored rules.
 */
import type { CrmSegment } from '../../../main/services/crm/records.ts';
import { CRM_STAGES, MAX_RULE_DAYS } from '../../../shared/crm/crm.ts';
import { MONTH_NAMES } from '../../../shared/days.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import {
  FormDialog,
  FormGrid,
  MoneyField,
  minorUnits,
  monthName,
  NumberField,
  optionsOf,
  SelectField,
  TextField,
  ToggleField,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';

/**
 * Both day fields share these bounds. Since 1 is the least, a 0 is never a valid rule and can be
 * treated as not set.
 */
const DAYS = { whole: true, min: 1, max: MAX_RULE_DAYS };

export function SegmentEditor({ segment, onClose }: { segment?: CrmSegment; onClose: () => void }) {
  const words = useT();
  const { t } = words;
  const groups = useQuery('customerGroups.list').data;
  // A new segment has no rules, so the reads below yield undefined and each field starts empty.
  const stored = segment?.rules ?? {};
  // The || is deliberate in effect: it turns a stored 0 into an empty field, just like a missing
  // value, where ?? would keep it. A stored 30 days becomes the text '30', while 0 becomes an
  // empty text and not '0'.
  const form = useForm({
    initial: {
      name: segment?.name ?? '',
      customer_group_id: stored.customer_group_id || null,
      min_spend: (stored.min_spend || null) as TypedAmount,
      bought_within_days: String(stored.bought_within_days || ''),
      lapsed_days: String(stored.lapsed_days || ''),
      birthday_month: stored.birthday_month || null,
      lead_stage: stored.lead_stage || null,
      has_email: Boolean(stored.has_email),
      has_phone: Boolean(stored.has_phone),
    },
    // The order of the spreads matters. The chosen values overwrite the stored ones, so a cleared
    // group saves null over the old rule, and the converted values come last to replace the raw
    // ones. If 90 lapsed days are stored and the user types 60, the text '60' replaces 90 and then
    // the number 60 replaces the text. An empty minimum spend stays null and skips minorUnits.
    save: ({ name, ...chosen }) =>
      call('crm.saveSegment', {
        id: segment?.id,
        name,
        // Rules without a field here, such as the tier, stay as they are.
        rules: {
          ...stored,
          ...chosen,
          min_spend: chosen.min_spend === null ? null : minorUnits(chosen.min_spend),
          bought_within_days: readNumber(chosen.bought_within_days),
          lapsed_days: readNumber(chosen.lapsed_days),
        },
      }),
    refusals: { 'errors.missing.customer_group': 'customer_group_id' },
    onClose,
  });
  const any = { value: null, label: t('trades.crm.rule.any') };
  const groupOptions = optionsOf(groups, any.label);
  // A stored group that is no longer in the list gets an option of its own, so the select still
  // has an entry for its value. The test waits for the groups, since until they are loaded any
  // stored group would look gone.
  if (groups && stored.customer_group_id && !groups.some(({ id }) => id === stored.customer_group_id)) {
    groupOptions.push({ value: stored.customer_group_id, label: t('trades.crm.rule.group_gone') });
  }

  // The month options count from 1: the first name, at index 0, gets the value 1. A month stored
  // as 0 would be read as no rule by the initial values above.
  return (
    <FormDialog form={form} title={segment?.name ?? t('trades.crm.new_segment')}>
      <TextField
        {...form.field('name')}
        label={t('trades.crm.segment_name')}
        maxLength={200}
        required
        autoFocus
      />
      <p className="muted">{t('trades.crm.rules_hint')}</p>
      <FormGrid>
        <SelectField
          {...form.field('customer_group_id')}
          label={t('trades.crm.rule.group')}
          options={groupOptions}
        />
        <MoneyField {...form.field('min_spend')} label={t('trades.crm.rule.min_spend')} />
        <NumberField
          {...form.field('bought_within_days')}
          {...DAYS}
          label={t('trades.crm.rule.bought_within')}
        />
        <NumberField
          {...form.field('lapsed_days')}
          {...DAYS}
          label={t('trades.crm.rule.lapsed')}
          hint={t('trades.crm.rule.lapsed_hint')}
        />
        <SelectField
          {...form.field('birthday_month')}
          label={t('trades.crm.rule.birthday_month')}
          options={[
            any,
            ...MONTH_NAMES.map((month, index) => ({ value: index + 1, label: monthName(words, month) })),
          ]}
        />
        <SelectField
          {...form.field('lead_stage')}
          label={t('trades.crm.rule.lead_stage')}
          options={[any, ...CRM_STAGES.map((value) => ({ value, label: t(`trades.crm.stage.${value}`) }))]}
        />
        <ToggleField {...form.field('has_email')} label={t('trades.crm.rule.has_email')} />
        <ToggleField {...form.field('has_phone')} label={t('trades.crm.rule.has_phone')} />
      </FormGrid>
    </FormDialog>
  );
}
