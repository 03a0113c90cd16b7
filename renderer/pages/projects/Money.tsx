/*
 * Shows where a project stands financially and manages the sales, invoices and expenses linked to
 * it. The figures come from a query of their own, while the links are part of the `project` prop.
 * Linking and unlinking run through `act`, which gives the parent the changed project, so the list
 * follows without local state. `LinkForm` picks a kind, then a record of that kind found by
 * `useRecords`, and links the two.
 */
import { Link2, Unlink } from 'lucide-react';
import { useState } from 'react';
import type { ProjectFinancials } from '../../../main/services/projects/records.ts';
import { PROJECT_LINK_KINDS, type ProjectLinkKind } from '../../../shared/projects/projects.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date, dotted, money, percent } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import {
  Button,
  Columns,
  Combobox,
  type ComboboxOption,
  Field,
  IconButton,
  RecordLines,
  SelectField,
  Stat,
  Tag,
  useDebounced,
} from '../../kit/index.ts';
import { hours, type ProjectTabProps } from './projectTab.ts';

export function Money(props: ProjectTabProps) {
  const { project, act } = props;
  const { t } = useT();
  const mayLink = useApp((app) => app.can('project.manage'));
  // Undefined until the first answer arrives; the links and the form below do not wait for it.
  const position = useQuery('projects.financials', { project_id: project.id }).data;
  // A link whose label is null is shown with a replacement text and can still be removed, because
  // unlinking uses the link's own id and not that of the record.
  return (
    <>
      {position && <Figures {...position} />}
      {mayLink && <LinkForm {...props} />}
      <RecordLines items={project.links}>
        {({ id, kind, label, amount }) => (
          <>
            <Tag>{t(`trades.projects.link.${kind}`)}</Tag>
            <div>{label ?? t('trades.projects.link_gone')}</div>
            {amount !== null && <span className="num">{money(amount)}</span>}
            {mayLink && (
              <IconButton
                icon={Unlink}
                variant="subtle"
                label={t('trades.projects.unlink')}
                onClick={() => act(() => call('projects.unlink', { id }))}
              />
            )}
          </>
        )}
      </RecordLines>
    </>
  );
}

/**
 * Null and 0 mean different things here. A null profit leaves its figure out, while 0 is shown
 * with the good tone; a null budget share reads as having no budget. Exactly 100 percent used is
 * not yet marked bad, 101 is.
 */
function Figures({ profit, budget_used_pct: used, ...position }: ProjectFinancials) {
  const { t } = useT();
  const { tax, goods_cost } = position;
  return (
    <>
      <Columns least={260}>
        <Stat label={t('trades.projects.money.revenue')} value={money(position.revenue)} />
        <Stat label={t('trades.projects.money.quoted')} value={money(position.quoted)} />
        <Stat label={t('trades.projects.money.expenses')} value={money(position.expenses)} />
        <Stat
          label={t('trades.projects.money.labour')}
          value={dotted(money(position.labour_cost), hours(position.labour_minutes))}
        />
        {profit !== null && (
          <Stat
            label={t('trades.projects.money.profit')}
            value={money(profit)}
            tone={profit < 0 ? 'bad' : 'ok'}
          />
        )}
        <Stat
          label={t('trades.projects.money.budget_used')}
          value={used === null ? t('trades.projects.money.no_budget') : percent(used)}
          tone={used !== null && used > 100 ? 'bad' : undefined}
        />
      </Columns>
      {goods_cost !== null && (
        <p className="muted">
          {t('trades.projects.money.explained', { tax: money(tax), goods: money(goods_cost) })}
        </p>
      )}
    </>
  );
}

/**
 * Holds three states: the kind, the chosen record and the search text. The whole option is kept as
 * `record`, not just its id, so that it can still be shown when a later search no longer finds it.
 */
function LinkForm({ project, act }: ProjectTabProps) {
  const { t } = useT();
  const [kind, setKind] = useState<ProjectLinkKind>('sale');
  const [record, setRecord] = useState<ComboboxOption | null>(null);
  const [text, setText] = useState('');
  // The search waits until typing has paused for 200 ms, which spares a query for each keystroke.
  const found = useRecords(kind, useDebounced(text, 200).trim());
  // The chosen record is put in front when the results lack it. With record 12 chosen and 7 and 9
  // found, the options are 12, 7, 9; without this the box would hold a value that none of its
  // options has.
  const options = record && !found.some(({ value }) => value === record.value) ? [record, ...found] : found;

  async function link({ value }: ComboboxOption) {
    // Option values are text, so the id that `useRecords` turned into a string becomes a number
    // again.
    await act(() => call('projects.link', { project_id: project.id, kind, record_id: Number(value) }));
    setRecord(null);
  }

  return (
    <div className="field-bar">
      <SelectField
        label={t('trades.projects.link_kind')}
        value={kind}
        onChange={(chosen) => {
          setKind(chosen);
          // An id means something only within its kind. If the choice were kept, sale 12 could be
          // linked as expense 12 after a switch.
          setRecord(null);
        }}
        options={PROJECT_LINK_KINDS.map((value) => ({ value, label: t(`trades.projects.link.${value}`) }))}
      />
      <Field className="wide" label={t('trades.projects.link_which')}>
        <Combobox
          value={record?.value ?? ''}
          onChange={(value) => setRecord(options.find((option) => option.value === value) ?? null)}
          onQuery={setText}
          options={options}
          placeholder={t('trades.projects.link_choose')}
        />
      </Field>
      <Button variant="primary" icon={Link2} disabled={!record} onClick={() => record && link(record)}>
        {t('trades.projects.link_add')}
      </Button>
    </div>
  );
}

/** The 50 newest records of a kind that the person may see and that the text finds. */
function useRecords(kind: ProjectLinkKind, search: string): ComboboxOption[] {
  const newest = { pageSize: 50, search };
  // Hooks must run in the same order on every render, so all three queries below are called each
  // time and `enabled` lets just the one for the current kind fetch. `keepPrevious` asks for the
  // former rows to stay while a new search loads.
  const whileOf = (wanted: ProjectLinkKind) => ({ enabled: kind === wanted, keepPrevious: true });
  const sales = useQuery('sales.list', newest, whileOf('sale')).data?.rows ?? [];
  const invoices = useQuery('invoices.list', newest, whileOf('invoice')).data?.rows ?? [];
  const expenses = useQuery('expenses.list', newest, whileOf('expense')).data?.rows ?? [];
  // Gives the three record types one option shape: number and amount as the label, date and party
  // or category as the hint. Notes or references go in as keywords, with null turned into
  // undefined.
  const option = (
    id: number,
    label: string | null,
    amount: number,
    hint: string,
    keywords: string | null,
  ) => ({
    value: String(id),
    label: dotted(label, money(amount)),
    hint,
    keywords: keywords ?? undefined,
  });
  // The branches choose which rows to return; they have to come after the queries, since an early
  // return above them would skip hooks.
  if (kind === 'sale')
    return sales.map(({ id, receipt_no, total, sale_date, customer_name, note }) =>
      option(id, receipt_no, total, dotted(date(sale_date), customer_name), note),
    );
  if (kind === 'invoice')
    return invoices.map(({ id, invoice_no, total, issue_date, customer_name, note }) =>
      option(id, invoice_no, total, dotted(date(issue_date), customer_name), note),
    );
  // Reached for a kind that is neither sale nor invoice. An expense without a description, null or
  // empty, is labelled with its reference, which is a keyword in either case.
  return expenses.map(({ id, description, reference_no, amount, expense_date, category_name }) =>
    option(id, description || reference_no, amount, dotted(date(expense_date), category_name), reference_no),
  );
}
