/*
 * A form that creates a pending membership for a member and hands it to onSold; no money is taken
 * here. The plans come from a query made for this customer, and the chosen one sets the price on
 * the save button and decides whether saving is possible.
 */
import type { GymMember, GymMembership } from '../../../main/services/gym/records.ts';
import { call } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { DateField, FormDialog, SelectField, ToggleField, useForm } from '../../kit/index.ts';

/**
 * onSold receives the membership that the call answered with; the member drawer uses its id to go
 * on to the till.
 */
type Props = { member: GymMember; onSold: (pending: GymMembership) => void; onClose: () => void };

export function SellMembership({ member, onSold, onClose }: Props) {
  const { t } = useT();
  const plans = useQuery('gym.plans', { customer_id: member.customer_id });
  const form = useForm({
    initial: () => ({
      plan_id: null as number | null,
      // Who has no visits left wants to train today, not after the old membership's last day.
      starts_on: member.standing === 'used_up' ? today() : '',
      auto_renew: false,
    }),
    // The plan id cannot be null here because canSave asks for a chosen plan. An empty start day
    // is sent as null, which leaves the day to the call.
    save: ({ plan_id, starts_on, auto_renew }) =>
      call('gym.createPending', {
        customer_id: member.customer_id,
        plan_id: plan_id!,
        starts_on: starts_on || null,
        auto_renew,
      }),
    failed: t('trades.gym.sell_failed'),
    onSaved: onSold,
    onClose,
  });
  const onSale = plans.data ?? [];
  // Looked up among the loaded plans and not taken from the id alone, so it is undefined while
  // they load, after a failed query and when the empty option is selected.
  const chosen = onSale.find(({ id }) => id === form.values.plan_id);

  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('trades.gym.sell_to', { name: member.name })}
      saveLabel={`${t('common.charge_at_till')}${chosen ? ` · ${money(chosen.price)}` : ''}`}
      canSave={chosen !== undefined}
    >
      <SelectField
        {...form.field('plan_id')}
        required
        autoFocus
        label={t('trades.gym.plan')}
        hint={t('trades.gym.charged_at_till_hint')}
        error={plans.error ?? undefined}
        options={[
          { value: null, label: t('trades.gym.choose_plan') },
          ...onSale.map(({ id, name, price }) => ({ value: id, label: `${name} · ${money(price)}` })),
        ]}
      />
      <DateField
        {...form.field('starts_on')}
        label={t('trades.gym.starts_on')}
        hint={t('trades.gym.starts_on_hint')}
      />
      <ToggleField
        {...form.field('auto_renew')}
        label={t('trades.gym.auto_renew')}
        hint={t('trades.gym.auto_renew_hint')}
      />
    </FormDialog>
  );
}
