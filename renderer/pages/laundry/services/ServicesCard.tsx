/*
 * Lists the laundry services with their steps, price and terms, and opens one dialog for both
 * adding and changing. The card holds which service is being edited, and the dialog turns that
 * into starting values for a form. The form keeps price and hours as they are typed and converts
 * them only when it saves. The list itself comes from the query that the caller passes in.
 */
import { Plus } from 'lucide-react';
import type { LaundryService } from '../../../../main/services/laundry/records.ts';
import { LAUNDRY_STEPS, type LaundryStep } from '../../../../shared/laundry/stages.ts';
import { call } from '../../../core/calls.ts';
import { money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import type { Query } from '../../../core/queries.ts';
import {
  Badge,
  Button,
  Checkbox,
  Field,
  FormDialog,
  FormGrid,
  Loaded,
  MoneyField,
  minorUnits,
  NumberField,
  RecordLines,
  SelectField,
  TextField,
  TitledCard,
  type TypedAmount,
  useEditedRow,
  useForm,
} from '../../../kit/index.ts';
import { useStageName } from '../labels.tsx';

/**
 * These values are offered in the unit field and also form the end of translation keys, so a new
 * unit needs a text under both unit and unit_name.
 */
const UNITS = ['piece', 'kg', 'set'] as const;
/**
 * Fills the hours of a new service and stands in when the field is left empty on saving.
 */
const USUAL_HOURS = 48;
const USUAL_STEPS: LaundryStep[] = ['washing', 'drying', 'ironing'];

export function ServicesCard({ query }: { query: Query<LaundryService[]> }) {
  const { t, tk } = useT();
  const stageName = useStageName();
  // Holds 'new' for an empty dialog, a service for changing that one, and null once the dialog is
  // closed.
  const [edited, setEdited] = useEditedRow<LaundryService, 'new'>(query.data);
  // A service without a unit is described with the text for a piece, in line with the dialog,
  // which also starts such a service on 'piece'.
  const terms = ({ unit, turnaround_hours: hours }: LaundryService) =>
    t('trades.services.per', {
      unit: tk(`trades.services.unit.${unit ?? 'piece'}`, undefined, unit ?? ''),
      hours,
    });
  return (
    <TitledCard
      title={t('trades.services.services')}
      action={
        <Button icon={Plus} onClick={() => setEdited('new')}>
          {t('trades.services.add')}
        </Button>
      }
    >
      <Loaded query={query}>
        {(services) => (
          <RecordLines items={services} empty={t('trades.services.none')}>
            {(service) => (
              <>
                <button type="button" className="laundry-row" onClick={() => setEdited(service)}>
                  <strong>{service.name}</strong>
                  <small>{service.steps.map(stageName).join(' › ')}</small>
                </button>
                {!service.is_active && <Badge>{t('trades.services.hidden')}</Badge>}
                <span className="service-price">
                  <strong className="num">{money(service.price)}</strong>
                  <small className="muted">{terms(service)}</small>
                </span>
              </>
            )}
          </RecordLines>
        )}
      </Loaded>
      {edited && (
        <ServiceDialog service={edited === 'new' ? undefined : edited} onClose={() => setEdited(null)} />
      )}
    </TitledCard>
  );
}

/**
 * Without a service the dialog makes a new one: the fields start from the usual values and the id
 * is sent as undefined.
 */
function ServiceDialog({ service, onClose }: { service?: LaundryService; onClose: () => void }) {
  const { t } = useT();
  const stageName = useStageName();
  // Price and steps fall back with ??, so a stored price of 0 shows as 0 and only a missing one
  // leaves the field empty. Hours are held as text, because the number field edits text.
  const form = useForm({
    initial: {
      name: service?.name ?? '',
      price: (service?.price ?? null) as TypedAmount,
      unit: service?.unit ?? 'piece',
      hours: String(service?.turnaround_hours || USUAL_HOURS),
      steps: service?.steps ?? USUAL_STEPS,
    },
    // Price and hours are taken out of the values because the form holds them as typed. Number('')
    // is 0, so empty hours are saved as 48. The comparison with 0 makes a new service active,
    // since undefined is not 0, while a hidden service stays hidden after an edit.
    save: ({ price, hours, ...values }) =>
      call('laundry.saveService', {
        ...values,
        id: service?.id,
        price: minorUnits(price),
        turnaround_hours: Number(hours) || USUAL_HOURS,
        is_active: service?.is_active !== 0,
      }),
    refusals: { 'errors.laundry.price_cannot_negative': 'price' },
    done: t('trades.services.saved'),
    failed: t('common.toast.could_not_save'),
    onClose,
  });
  const { steps } = form.values;
  // Flips one step and keeps the others. With washing and drying ticked, toggling drying compares
  // true with true and drops it, while toggling ironing compares false with true and adds it.
  // Filtering LAUNDRY_STEPS keeps the saved steps in that list's order, whatever the order of the
  // clicks.
  const toggle = (step: LaundryStep) =>
    form.set({ steps: LAUNDRY_STEPS.filter((other) => steps.includes(other) !== (other === step)) });
  // A service needs at least one step, so saving is held back while no box is ticked.
  return (
    <FormDialog
      form={form}
      title={t(service ? 'trades.services.edit_title' : 'trades.services.new_title')}
      canSave={steps.length > 0}
    >
      <TextField
        {...form.field('name')}
        label={t('trades.services.name')}
        maxLength={120}
        required
        autoFocus
      />
      <FormGrid columns={3}>
        <MoneyField {...form.field('price')} label={t('trades.services.price')} />
        <SelectField
          {...form.field('unit')}
          label={t('trades.services.charged_per')}
          options={UNITS.map((value) => ({ value, label: t(`trades.services.unit_name.${value}`) }))}
        />
        <NumberField
          {...form.field('hours')}
          label={t('trades.services.turnaround')}
          min={0}
          max={8760}
          whole
        />
      </FormGrid>
      <Field group label={t('trades.laundry.steps')} hint={t('trades.laundry.steps_hint')}>
        <FormGrid columns={3}>
          {LAUNDRY_STEPS.map((step) => (
            <Checkbox
              key={step}
              label={stageName(step)}
              checked={steps.includes(step)}
              onChange={() => toggle(step)}
            />
          ))}
        </FormGrid>
      </Field>
    </FormDialog>
  );
}
