/*
 * Logs fuel bought for a generator or inverter as one cash payment. The form holds the typed
 * values, and useCashPlace turns its cost and branch into a field for where the cash comes from
 * and the extra keys that the request carries. The chosen machine is kept apart from the form, so
 * a saved entry clears the amounts and leaves the machine selected.
 */
import { Fuel } from 'lucide-react';
import { useState } from 'react';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useCashPlace } from '../../features/cash/index.ts';
import { BranchField } from '../../features/staff/index.ts';
import {
  Form,
  MoneyField,
  minorUnits,
  NumberField,
  optionsOf,
  SaveButton,
  SelectField,
  TitledCard,
  type TypedAmount,
  useForm,
} from '../../kit/index.ts';

export function FuelLog() {
  const { t } = useT();
  const generators = useQuery('equipment.list').data?.filter(
    ({ asset_type }) => asset_type === 'generator' || asset_type === 'inverter',
  );
  // Outside the form, so that it stays for the next entry.
  const [assetId, setAssetId] = useState<number | null>(null);
  const form = useForm({
    initial: () => ({
      litres: '',
      cost: null as TypedAmount,
      hours_run: '',
      branch_id: null as number | null,
      place: null as string | null,
    }),
    // A typed 0 is refused here with a message, while a blank litres field or a missing cost is
    // caught by canSave below.
    check: ({ litres, cost }) => ({
      litres: readNumber(litres) === 0 && t('errors.equipment.how_many_litres'),
      cost: cost === 0 && t('errors.equipment.what_did_cost'),
    }),
    // The constant said is declared further down, which works because save runs on submit, after
    // the render has set it. It is spread last, so its keys win over those above.
    save: ({ litres, cost, hours_run, branch_id }) =>
      call('equipment.fuel', {
        asset_id: assetId,
        litres: readNumber(litres) ?? 0,
        cost: minorUnits(cost),
        hours_run: readNumber(hours_run) ?? 0,
        paid_from: 'cash',
        branch_id,
        ...said,
      }),
    done: t('fashion.equipment.fuel_logged'),
    failed: t('fashion.equipment.log_failed'),
    // The written return type keeps TypeScript from having to infer the type of form from its own
    // initializer.
    onSaved: (): void => form.reset(),
  });
  // This has to follow useForm, since it reads the cost and branch as they are typed now.
  const { placeField, said } = useCashPlace({
    ...form.field('place'),
    amount: minorUnits(form.values.cost),
    branchId: form.values.branch_id,
  });
  const canSave = form.values.litres !== '' && form.values.cost !== null;
  return (
    <TitledCard title={t('fashion.equipment.log_fuel')}>
      <Form form={form} canSave={canSave}>
        <div className="field-bar">
          <SelectField
            className="wide"
            label={t('fashion.asset_type.generator')}
            value={assetId}
            onChange={setAssetId}
            options={optionsOf(generators, t('fashion.equipment.not_in_register'))}
          />
          <NumberField
            {...form.field('litres')}
            label={t('fashion.equipment.litres')}
            min={0}
            max={100_000}
          />
          <MoneyField {...form.field('cost')} label={t('fashion.materials.cost')} />
          <NumberField
            {...form.field('hours_run')}
            label={t('fashion.equipment.hours_run')}
            min={0}
            max={1000}
          />
          <BranchField {...form.field('branch_id')} />
          {placeField}
          <SaveButton form={form} icon={Fuel} disabled={!canSave}>
            {t('fashion.equipment.log')}
          </SaveButton>
        </div>
      </Form>
    </TitledCard>
  );
}
