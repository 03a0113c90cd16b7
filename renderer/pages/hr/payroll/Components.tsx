/*
 * Lists the pay components, lets those with the settings permission switch each one on or off, and
 * gives them a form to add another. Both the switch and the form save through the same channel,
 * which takes a whole component rather than a single changed field. The stored rows hold their
 * flags as 0 or 1 and the channel is sent booleans, so the switch converts them on the way.
 * Without the permission, the list stays readable but has neither the switch column nor the form.
 */
import { Coins } from 'lucide-react';
import type { PayComponent } from '../../../../main/services/hr/pay/records.ts';
import {
  COMPONENT_KINDS,
  type ComponentCalc,
  type ComponentKind,
} from '../../../../shared/hr/payroll/terms.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { dotted } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import {
  Form,
  FormError,
  FormGrid,
  List,
  Row,
  SaveButton,
  SelectField,
  Stack,
  TextField,
  TitledCard,
  Toggle,
  ToggleField,
  useAttempt,
  useForm,
} from '../../../kit/index.ts';
import { ComponentValueField, NO_VALUE, storedValue } from './ComponentValue.tsx';

export function Components() {
  const { t } = useT();
  const mayEdit = useApp((app) => app.can('payroll.settings'));
  // Inactive components are asked for as well, as otherwise one that was switched off could not be
  // found here to switch on again.
  const components = useQuery('payroll.components', { include_inactive: true });
  const { attempt } = useAttempt();

  // Saves the row as it stands with only is_active changed. The three other flags are taken out
  // and sent as booleans: a row with taxable 1 and regular 0 goes out as true and false.
  function setActive({ taxable, pensionable, regular, ...stored }: PayComponent, is_active: boolean) {
    const flags = {
      taxable: taxable === 1,
      pensionable: pensionable === 1,
      regular: regular === 1,
      is_active,
    };
    // The order of the spreads matters: stored still carries the old is_active, which flags has to
    // overwrite.
    attempt(() => call('payroll.saveComponent', { ...stored, ...flags }), {
      failed: t('common.toast.could_not_save'),
    });
  }

  return (
    <Stack>
      <p className="muted">{t('hr.payroll.components_explained')}</p>
      <List
        label={t('hr.payroll.tab.components')}
        query={components}
        rows={components.data}
        empty={{ icon: Coins, title: t('hr.payroll.no_components') }}
        columns={[
          { title: t('hr.payroll.component'), field: 'name', tone: ({ is_active }) => !is_active && 'muted' },
          { title: t('hr.payroll.kind'), cell: ({ kind }) => t(`hr.component_kind.${kind}`), phone: 'bare' },
          {
            title: t('hr.payroll.treatment'),
            phone: 'bare',
            // The pensionable part is left out when it does not apply, while the other two always
            // say one thing or its opposite.
            cell: ({ taxable, pensionable, regular }) =>
              dotted(
                t(taxable ? 'hr.payroll.taxable' : 'hr.payroll.not_taxable'),
                pensionable === 1 && t('hr.payroll.pensionable'),
                t(regular ? 'hr.payroll.every_period' : 'hr.payroll.one_off'),
              ),
          },
          { title: t('hr.payroll.people'), field: 'people', as: 'number' },
          mayEdit && {
            title: t('hr.setup.active'),
            field: 'is_active',
            phone: 'end',
            // The column title already says what the switch is, so its label is hidden from view
            // and names the component for screen readers.
            cell: (component) => (
              <Toggle
                className="payroll-switch"
                label={
                  <span className="visually-hidden">{`${t('hr.setup.active')}: ${component.name}`}</span>
                }
                checked={component.is_active === 1}
                onChange={(on) => setActive(component, on)}
              />
            ),
          },
        ]}
      />
      {mayEdit && <AddComponent />}
    </Stack>
  );
}

/**
 * The casts widen the two literals to their full unions; without them the form would be typed to
 * accept only these starting choices.
 */
const BLANK = {
  name: '',
  kind: 'earning' as ComponentKind,
  calc: 'fixed' as ComponentCalc,
  value: NO_VALUE,
  taxable: true,
  pensionable: false,
  regular: true,
};

function AddComponent() {
  const { t } = useT();
  const form = useForm({
    initial: BLANK,
    // The typed value is split off, since the channel takes a single default_value. With
    // percent_of_basic and "5" typed, 500 is sent; with an empty field, 0.
    save: ({ value, ...component }) =>
      call('payroll.saveComponent', { ...component, default_value: storedValue(component.calc, value) ?? 0 }),
    // Clears the form for the next component. The return type is written out because the body
    // refers to form while the type of form is still being inferred.
    onSaved: (): void => form.reset(),
  });
  // The kind decides which toggles are drawn: a deduction has no taxable toggle, and only an
  // earning has the pensionable one. The values sent come from the form, whether or not their
  // toggle is drawn.
  const { name, kind, calc } = form.values;
  // A name of spaces alone does not count. This guards both submitting the form and the button.
  const named = name.trim() !== '';
  return (
    <TitledCard title={t('hr.payroll.add_component')}>
      <Form form={form} canSave={named}>
        <FormGrid columns={4}>
          <TextField {...form.field('name')} required label={t('hr.payroll.component')} maxLength={120} />
          <SelectField
            {...form.field('kind')}
            label={t('hr.payroll.kind')}
            options={COMPONENT_KINDS.map((value) => ({ value, label: t(`hr.component_kind.${value}`) }))}
          />
          <SelectField
            {...form.field('calc')}
            label={t('hr.payroll.calc')}
            options={[
              { value: 'fixed', label: t('hr.payroll.calc_fixed') },
              { value: 'percent_of_basic', label: t('hr.payroll.calc_percent') },
            ]}
          />
          <ComponentValueField {...form.field('value')} calc={calc} label={t('hr.payroll.default_value')} />
        </FormGrid>
        <FormGrid columns={3}>
          {kind !== 'deduction' && <ToggleField {...form.field('taxable')} label={t('hr.payroll.taxable')} />}
          {kind === 'earning' && (
            <ToggleField
              {...form.field('pensionable')}
              label={t('hr.payroll.pensionable')}
              hint={t('hr.payroll.pensionable_hint')}
            />
          )}
          <ToggleField {...form.field('regular')} label={t('hr.payroll.every_period')} />
        </FormGrid>
        <FormError form={form} />
        <Row>
          <SaveButton form={form} disabled={!named}>
            {t('common.actions.add')}
          </SaveButton>
        </Row>
      </Form>
    </TitledCard>
  );
}
