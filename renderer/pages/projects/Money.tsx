import { Link2, Unlink } from 'lucide-react';
import { useState } from 'react';
import type { ProjectFinancials } from '../../../main/services/projects/records.ts';
import { PROJECT_LINK_KINDS, type ProjectLinkKind } from '../../../shared/projects/projects.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dotted, money, percent } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import {
  Button,
  Columns,
  IconButton,
  optionsOf,
  RecordLines,
  SelectField,
  Stat,
  Tag,
} from '../../kit/index.ts';
import { hours, type ProjectTabProps } from './projectTab.ts';

export function Money(props: ProjectTabProps) {
  const { project, act } = props;
  const { t } = useT();
  const mayLink = useApp((app) => app.can('project.manage'));
  const position = useQuery('projects.financials', { project_id: project.id }).data;
  return (
    <>
      {position && <Figures {...position} />}
      <p className="muted">{t('trades.projects.money.explained')}</p>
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

function Figures({ profit, budget_used_pct: used, ...position }: ProjectFinancials) {
  const { t } = useT();
  return (
    <Columns least={260}>
      <Stat label={t('trades.projects.money.revenue')} value={money(position.revenue)} />
      <Stat label={t('trades.projects.money.quoted')} value={money(position.quoted)} />
      <Stat label={t('trades.projects.money.expenses')} value={money(position.expenses)} />
      <Stat
        label={t('trades.projects.money.labour')}
        value={dotted(money(position.labour_cost), hours(position.labour_minutes))}
      />
      <Stat
        label={t('trades.projects.money.profit')}
        value={money(profit)}
        tone={profit < 0 ? 'bad' : 'ok'}
      />
      <Stat
        label={t('trades.projects.money.budget_used')}
        value={used === null ? t('trades.projects.money.no_budget') : percent(used)}
        tone={used !== null && used > 100 ? 'bad' : undefined}
      />
    </Columns>
  );
}

function LinkForm({ project, act }: ProjectTabProps) {
  const { t } = useT();
  const [kind, setKind] = useState<ProjectLinkKind>('sale');
  const [recordId, setRecordId] = useState<number | null>(null);
  const records = useNewestRecords(kind);

  async function link(record_id: number) {
    await act(() => call('projects.link', { project_id: project.id, kind, record_id }));
    setRecordId(null);
  }

  return (
    <div className="field-bar">
      <SelectField
        label={t('trades.projects.link_kind')}
        value={kind}
        onChange={(chosen) => {
          setKind(chosen);
          setRecordId(null);
        }}
        options={PROJECT_LINK_KINDS.map((value) => ({ value, label: t(`trades.projects.link.${value}`) }))}
      />
      <SelectField
        className="wide"
        label={t('trades.projects.link_which')}
        value={recordId}
        onChange={setRecordId}
        options={optionsOf(records, t('trades.projects.link_choose'))}
      />
      <Button variant="primary" icon={Link2} disabled={!recordId} onClick={() => recordId && link(recordId)}>
        {t('trades.projects.link_add')}
      </Button>
    </div>
  );
}

/** The 50 newest records of a kind that the person may see. */
function useNewestRecords(kind: ProjectLinkKind): { id: number; name: string }[] | undefined {
  const newest = { pageSize: 50 };
  const sales = useQuery('sales.list', newest, { enabled: kind === 'sale' }).data?.rows;
  const invoices = useQuery('invoices.list', newest, { enabled: kind === 'invoice' }).data?.rows;
  const expenses = useQuery('expenses.list', newest, { enabled: kind === 'expense' }).data?.rows;
  const named = (id: number, label: string | null, amount: number) => ({
    id,
    name: dotted(label, money(amount)),
  });
  if (kind === 'sale') return sales?.map((sale) => named(sale.id, sale.receipt_no, sale.total));
  if (kind === 'invoice')
    return invoices?.map((invoice) => named(invoice.id, invoice.invoice_no, invoice.total));
  return expenses?.map((expense) =>
    named(expense.id, expense.description || expense.reference_no, expense.amount),
  );
}
