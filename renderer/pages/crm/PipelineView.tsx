/*
 * Shows the leads as a board with a column for each stage, below the pipeline's figures and a
 * filter bar. Two queries feed it: the leads follow every filter and fill the cards, while the
 * totals follow the owner alone and supply the figures and, without a search, the column headings.
 * Opening a card or saving a new lead sets openId, which mounts the drawer for that lead. Users
 * with crm.manage can also add leads and move the open ones between stages from their cards.
 */
import { Handshake, Plus } from 'lucide-react';
import { useState } from 'react';
import type { CrmLead, PipelineSummary } from '../../../main/services/crm/records.ts';
import { CRM_OPEN_STAGES, CRM_STAGES, type CrmStage, isOpenStage } from '../../../shared/crm/crm.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dotted, money, number, percent } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { PageActions } from '../../features/page/index.ts';
import {
  Board,
  BoardArrows,
  BoardCard,
  Button,
  Columns,
  EmptyState,
  FilterBar,
  filter,
  Loaded,
  Stack,
  Stat,
  Tag,
  useAttempt,
  useFilters,
} from '../../kit/index.ts';
import { LeadDrawer } from './LeadDrawer.tsx';
import { LeadEditor } from './LeadEditor.tsx';

export function PipelineView() {
  const { t } = useT();
  const mayManage = useApp((app) => app.can('crm.manage'));
  // The values go to crm.leads as they are, so the keys of these filters are also the names of the
  // query's parameters. Renaming one here changes what is asked.
  const filters = useFilters({
    search: filter.search({ placeholder: t('trades.crm.search') }),
    owner_id: filter.record({
      label: t('trades.crm.owner'),
      all: t('trades.crm.all_owners'),
      records: useQuery('users.directory').data,
      name: (person) => person.full_name,
    }),
    include_closed: filter.toggle({ label: t('trades.crm.show_closed'), param: 'closed' }),
  });
  const leads = useQuery('crm.leads', filters.values, { keepPrevious: true });
  const [adding, setAdding] = useState(false);
  const [openId, setOpenId] = useState<number | null>(null);
  // The stages decide which columns exist. A lead whose stage has no column here does not appear
  // on the board.
  const stages = filters.values.include_closed ? CRM_STAGES : CRM_OPEN_STAGES;

  // The search and the toggle for closed leads are not sent, so these totals know nothing of them.
  // That is why column() sets them aside during a search.
  const pipeline = useQuery(
    'crm.pipeline',
    { owner_id: filters.values.owner_id },
    { keepPrevious: true },
  ).data;

  /** The board holds the leads that changed last. Without a search, its headings count and add up all of them. */
  function column(stage: CrmStage, all: CrmLead[]) {
    const items = all.filter((lead) => lead.stage === stage);
    const found = { count: items.length, value: items.reduce((sum, lead) => sum + lead.value, 0) };
    // False during a search, and undefined while the totals are missing or lack this stage. In
    // these cases the line below falls back to the count and sum of the cards at hand.
    const whole = !filters.values.search && pipeline?.stages.find((one) => one.stage === stage);
    const { count, value } = whole || found;
    // With 50 cards on the board and a total of 80, the heading says 50 of 80 and gives the value
    // of all 80. With a search that finds 3, both counts are 3, so it says just 3 and the value of
    // those.
    const shown = number(items.length);
    return {
      key: stage,
      title: t(`trades.crm.stage.${stage}`),
      items,
      summary: dotted(
        count > items.length ? t('trades.crm.shown_of', { shown, count: number(count) }) : shown,
        money(value),
      ),
    };
  }

  // The empty state replaces the board only when there are no leads and no search. A search
  // without a match keeps the columns on screen, with 0 in their headings.
  return (
    <Stack>
      {mayManage && (
        <PageActions>
          <Button variant="primary" icon={Plus} onClick={() => setAdding(true)}>
            {t('trades.crm.new_lead')}
          </Button>
        </PageActions>
      )}
      {pipeline && <Figures {...pipeline} />}
      <FilterBar filters={filters} />
      <Loaded query={leads}>
        {(all) =>
          all.length === 0 && !filters.values.search ? (
            <EmptyState
              icon={Handshake}
              title={t('trades.crm.empty_title')}
              message={t('trades.crm.empty_message')}
            />
          ) : (
            <Board
              label={t('trades.crm.tab.pipeline')}
              columns={stages.map((stage) => column(stage, all))}
              itemKey={(lead) => lead.id}
              card={(lead) => <LeadCard lead={lead} mayMove={mayManage} onOpen={() => setOpenId(lead.id)} />}
            />
          )
        }
      </Loaded>
      {adding && <LeadEditor onSaved={(lead) => setOpenId(lead.id)} onClose={() => setAdding(false)} />}
      {openId && <LeadDrawer id={openId} onClose={() => setOpenId(null)} />}
    </Stack>
  );
}

/** Over the seller's whole pipeline, or everybody's, whatever else the board is filtered by. */
function Figures({ open_value, won_value, win_rate, overdue_followups }: PipelineSummary) {
  // A win_rate of null shows as a dash, which keeps it apart from a real rate of 0. The overdue
  // figure takes its warning tone from 1 upwards.
  const { t } = useT();
  return (
    <Columns least={150}>
      <Stat label={t('trades.crm.stat.open_value')} value={money(open_value)} />
      <Stat label={t('trades.crm.stat.won_value')} value={money(won_value)} />
      <Stat label={t('trades.crm.stat.win_rate')} value={win_rate === null ? '—' : percent(win_rate)} />
      <Stat
        label={t('trades.crm.stat.overdue')}
        value={number(overdue_followups)}
        tone={overdue_followups > 0 ? 'warn' : undefined}
      />
    </Columns>
  );
}

function LeadCard({ lead, mayMove, onOpen }: { lead: CrmLead; mayMove: boolean; onOpen: () => void }) {
  const { t } = useT();
  const { attempt } = useAttempt();
  // The card does not move itself. The call changes the stored stage, and the column follows from
  // the stage in the leads that the board is given.
  const move = (stage: CrmStage) =>
    attempt(() => call('crm.setStage', { id: lead.id, stage }), { failed: t('common.state.did_not_work') });
  // False for a closed lead or a user who may not manage leads, so the card then has no actions.
  // The arrows get the open stages alone; closing a lead is left to the drawer, which also asks
  // for the reason when it is lost.
  const arrows = mayMove && isOpenStage(lead.stage) && (
    <BoardArrows
      card={lead.uuid}
      stages={CRM_OPEN_STAGES}
      stage={lead.stage}
      labels={{ back: t('trades.crm.move_back'), on: t('trades.crm.move_on') }}
      onMove={move}
    />
  );
  return (
    <BoardCard title={lead.title} onOpen={onOpen} actions={arrows}>
      <span className="lead-line">
        <bdi>{lead.customer_name}</bdi>
        <span className="num">{money(lead.value)}</span>
      </span>
      {lead.owner_name && <span>{lead.owner_name}</span>}
      {lead.open_followups > 0 && (
        <span>
          <Tag tone="warn">{t('trades.crm.followups_open', { count: lead.open_followups })}</Tag>
        </span>
      )}
    </BoardCard>
  );
}
