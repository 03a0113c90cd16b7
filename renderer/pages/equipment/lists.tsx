/*
 * Shows four read-only tables: the machines, the services that are due, the incidents and the
 * costs of the month. Each component runs one query for its rows and hands both query and rows to
 * List, along with its columns and the text for an empty table. Codes and English labels from the
 * services become words and colours through the helpers in words.ts or a translation key built
 * from the code. Only the machines table leads further, by passing the id of an opened row to its
 * caller.
 */
import { Cog } from 'lucide-react';
import { startOfMonth, today } from '../../core/dates.ts';
import { date, dotted, number, titleCase } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useDatedState } from '../../core/useDatedState.ts';
import { useCustomColumns } from '../../features/customFields/index.ts';
import { Badge, List, Row } from '../../kit/index.ts';
import { conditionTone, conditionWord, typeWord } from './words.ts';

/**
 * The whole translator is kept as words beside t, because typeWord and conditionWord take it as
 * their first argument.
 */
export function Machines({ onOpen }: { onOpen: (id: number) => void }) {
  const words = useT();
  const { t } = words;
  const assets = useQuery('equipment.list');
  const customColumns = useCustomColumns('fixed_assets', assets.data);
  return (
    <List
      label={t('fashion.equipment.machines_fixtures')}
      query={assets}
      rows={assets.data}
      onOpen={({ id }) => onOpen(id)}
      empty={{
        icon: Cog,
        title: t('fashion.equipment.empty_title'),
        message: t('fashion.equipment.empty_message'),
      }}
      columns={[
        {
          title: t('fashion.equipment.equipment'),
          field: 'name',
          // The second line under the name joins the translated type, the serial number and the
          // location.
          sub: (asset) => dotted(typeWord(words, asset.type_label), asset.serial_no, asset.location),
        },
        {
          title: t('fashion.atelier.with'),
          field: 'assigned_name',
          // No assigned name means that the workshop has the machine, and the cell is then muted.
          cell: (asset) => asset.assigned_name ?? t('fashion.equipment.the_workshop'),
          tone: (asset) => !asset.assigned_name && 'muted',
        },
        {
          title: t('fashion.equipment.condition'),
          field: 'condition',
          phone: 'bare',
          // The due badge stands beside the condition and does not replace it, so a machine in
          // good condition can still show that a service is waiting.
          cell: ({ condition, service_due }) => (
            <Row gap="xs">
              <Badge tone={conditionTone(condition)}>{conditionWord(words, condition)}</Badge>
              {service_due > 0 && <Badge tone="warn">{t('fashion.equipment.service_due')}</Badge>}
            </Row>
          ),
        },
        ...customColumns,
        {
          title: t('fashion.workers.hours'),
          field: 'run_hours',
          as: 'number',
          // Hours of 0 and missing hours both show a dash, so the column does not tell them apart.
          cell: ({ run_hours }) => (run_hours ? number(run_hours) : '—'),
        },
        { title: t('fashion.equipment.worth_now'), field: 'book_value', as: 'money', phone: 'end' },
      ]}
    />
  );
}

/**
 * Lists services by what makes them due, which can be a date or running hours.
 */
export function Due() {
  const { t } = useT();
  const due = useQuery('equipment.due');
  return (
    <List
      label={t('fashion.equipment.services_due')}
      query={due}
      rows={due.data}
      empty={{
        icon: Cog,
        title: t('fashion.equipment.nothing_due'),
        message: t('fashion.equipment.nothing_due_message'),
      }}
      columns={[
        { title: t('fashion.equipment.equipment'), field: 'asset_name' },
        { title: t('fashion.dash.service'), field: 'task' },
        {
          title: t('fashion.col.due'),
          field: 'due_at',
          phone: 'end',
          // A date wins over hours. Without a date, hours_left null reads as due now, and a number
          // is shown as hours left: 12 gives a text with count 12, and 0 still counts as a number
          // and not as now.
          cell({ due_at, hours_left }) {
            if (due_at) return date(due_at);
            return hours_left === null
              ? t('fashion.workers.now')
              : t('fashion.equipment.hours_left', { count: hours_left });
          },
        },
      ]}
    />
  );
}

/**
 * Lists what was lost, stolen or damaged, with who recorded it.
 */
export function Incidents() {
  const { t, tk } = useT();
  const incidents = useQuery('equipment.incidents');
  return (
    <List
      label={t('fashion.equipment.lost_damaged')}
      query={incidents}
      rows={incidents.data}
      empty={{
        icon: Cog,
        title: t('fashion.equipment.nothing_lost'),
        message: t('fashion.equipment.nothing_lost_message'),
      }}
      columns={[
        { title: t('fashion.equipment.date'), field: 'incident_date', as: 'date' },
        { title: t('fashion.equipment.equipment'), field: 'asset_name', main: true },
        {
          title: t('fashion.production.what_happened'),
          field: 'kind',
          phone: 'end',
          // Damage gets the warning tone and any other kind the bad one. The title-cased kind goes
          // along as the wording for a kind that has no translation.
          cell: ({ kind }) => (
            <Badge tone={kind === 'damaged' ? 'warn' : 'bad'}>
              {tk(`fashion.incident.${kind}`, undefined, titleCase(kind))}
            </Badge>
          ),
        },
        { title: t('fashion.atelier.note'), field: 'note' },
        { title: t('fashion.equipment.recorded_by'), field: 'user_name', tone: () => 'muted' },
      ]}
    />
  );
}

/**
 * Adds up repairs, services and fuel by machine, as the service reports them for the period.
 */
export function Costs() {
  const words = useT();
  const { t } = words;
  // Runs from the first of the month to today. The setter is not taken, so the table offers no
  // choice of period.
  const [period] = useDatedState(() => ({ from: startOfMonth(), to: today() }));
  const costs = useQuery('equipment.costs', period);
  return (
    <List
      label={t('fashion.equipment.this_month')}
      barEnd={<strong>{t('fashion.equipment.this_month')}</strong>}
      query={costs}
      rows={costs.data}
      empty={{ icon: Cog, title: t('fashion.equipment.nothing_spent') }}
      columns={[
        {
          title: t('fashion.equipment.equipment'),
          field: 'name',
          // Takes the English label, as typeWord looks the type up by it.
          sub: (row) => typeWord(words, row.type_label),
        },
        { title: t('fashion.equipment.repairs'), field: 'repairs', as: 'money' },
        {
          title: t('fashion.dash.down'),
          field: 'downtime_hours',
          as: 'number',
          // The field is renamed to hours because the translation expects that name. A downtime of
          // 0 shows a dash.
          cell: ({ downtime_hours: hours }) => (hours ? t('fashion.workers.hours_short', { hours }) : '—'),
        },
        { title: t('fashion.equipment.services'), field: 'services', as: 'money' },
        { title: t('fashion.equipment.fuel'), field: 'fuel', as: 'money' },
        { title: t('fashion.equipment.fuel_per_hour'), field: 'fuel_per_hour', as: 'money' },
        { title: t('fashion.equipment.in_all'), field: 'total', as: 'money', strong: true, phone: 'end' },
      ]}
    />
  );
}
