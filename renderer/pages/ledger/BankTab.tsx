/*
 * Records cash taken to the bank and reconciles the bank's ledger lines with a statement.
 * `useStatement` holds the statement date, the page and the query for the open lines, and
 * `BankTab` gives its `onChanged` to the banking card so that a deposit reloads the list. The
 * reconciliation card keeps the typed balance and the ticks, derives the cleared amount and the
 * difference from them on each render, and lets the user finish once the difference is zero. Date,
 * balance and ticks are written to a draft as they change and read back when the tab mounts.
 */
import { CheckCheck } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { StatementLine } from '../../../main/services/banking/records.ts';
import { call, useOnce } from '../../core/calls.ts';
import { today } from '../../core/dates.ts';
import { begunOn, keepBegun } from '../../core/drafts.ts';
import { date, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { errorMessage, isPosError, storedText } from '../../core/refusals.ts';
import { Trans } from '../../core/Trans.tsx';
import { useDatedState } from '../../core/useDatedState.ts';
import { useCashPlace } from '../../features/cash/index.ts';
import {
  Badge,
  Button,
  Card,
  CardHeader,
  Checkbox,
  type Column,
  DateField,
  EmptyState,
  Form,
  Loaded,
  MoneyField,
  minorUnits,
  Pagination,
  Row,
  SaveButton,
  Stack,
  TableSkeleton,
  TextField,
  TitledCard,
  type TypedAmount,
  useAttempt,
  useForm,
  useResetOnChange,
  useSurface,
  useToast,
  VirtualTable,
} from '../../kit/index.ts';
import { sideAmount } from './labels.ts';
import { phoneColumns } from './phoneColumns.tsx';

/** Adding up more lines again after every sale would hold up the tills, so only this tab's actions reload them. */
const MOST_LIVE_LINES = 10_000;
/**
 * Used by both the query and the pagination, which must agree or the page numbers would point at
 * the wrong lines.
 */
const PAGE_SIZE = 100;

/** A reconciliation that is not finished. Whoever misses a fee goes to Expenses to record it, and ticks on. */
type Begun = { date: string; balance: TypedAmount; ticks: Ticks };
/**
 * The draft is read in `useStatement` and written in `ReconciliationCard`, so both need the same
 * key.
 */
const RECONCILIATION = 'reconciliation';

/**
 * Lives above both cards because the banking card has to refresh a list that the reconciliation
 * card shows.
 */
function useStatement() {
  // Read once, on mount. Later saves of the draft do not change `begun`, which only supplies
  // starting values.
  const [begun] = useState(() => begunOn<Begun>(RECONCILIATION));
  const [todaysDate] = useDatedState(today);
  const [chosenDate, setStatementDate] = useState(begun?.date);
  // Until a date is chosen or comes from the draft, the current date is used. A cleared field
  // gives '', which `??` lets through, so it stays empty instead of jumping back to today.
  const statementDate = chosenDate ?? todaysDate;
  const [page, setPage] = useState(1);
  // An earlier date can leave fewer lines, and the page that was open might no longer exist.
  useResetOnChange(statementDate, () => setPage(1));
  const [live, setLive] = useState(true);
  const query = useQuery(
    'finance.unreconciled',
    { up_to: statementDate, part: { page, pageSize: PAGE_SIZE } },
    { live, keepPrevious: true },
  );
  const all = query.data?.all;
  // Before the first totals arrive this equals `live`, so nothing switches. After that 10,000
  // lines stay live and 10,001 do not.
  const short = all ? all.lines <= MOST_LIVE_LINES : live;
  // Sets state during render, which settles only because of the comparison: the next render finds
  // both equal. Without it React would render without end.
  if (short !== live) setLive(short);

  // Called after a deposit and after a finished reconciliation, as both change which lines are
  // open.
  function onChanged() {
    setPage(1);
    // A list that is not live gets no reload by itself, so it is asked for here.
    if (!live) void query.revalidate();
  }
  return { begun, statementDate, setStatementDate, page, setPage, query, all, onChanged };
}

export function BankTab({ canPost }: { canPost: boolean }) {
  const statement = useStatement();
  return (
    <Stack>
      {canPost && <BankingCard onBanked={statement.onChanged} />}
      <ReconciliationCard {...statement} canPost={canPost} />
    </Stack>
  );
}

/**
 * Amount and date feed the cash place, and the cash place in turn adds its answer, `said`, to what
 * is sent.
 */
function BankingCard({ onBanked }: { onBanked: () => void }) {
  const { t } = useT();
  const once = useOnce();
  const form = useForm({
    initial: { amount: null as TypedAmount, date: today(), reference: '', place: null as string | null },
    async save({ amount, date, reference }) {
      // A reference of nothing but spaces is sent as null.
      const banked = { amount: minorUnits(amount), date, reference: reference.trim() || null };
      // `said` is declared further down, which works because `save` runs after the render has
      // completed. Calling it while rendering would throw.
      await once('finance.bank', { ...banked, ...said });
      // The formatted amount becomes the `amount` in the `done` message, so the message does not
      // depend on the form's values, which are reset.
      return money(minorUnits(amount));
    },
    done: (amount) => t('reports.accounting.banked', { amount }),
    failed: t('reports.accounting.could_not_record'),
    onSaved(): void {
      form.reset();
      onBanked();
    },
  });
  // Has to follow `useForm`, since it reads the current amount and date. The chosen place reaches
  // the service through `said`; `save` does not read the `place` value itself.
  const { placeField, said } = useCashPlace({
    ...form.field('place'),
    amount: minorUnits(form.values.amount),
    day: form.values.date,
    offers: ['own', 'open', 'short', 'by_hand', 'elsewhere', 'none'],
    toBank: true,
    noneLabel: t('sales.cash.place.banked'),
  });
  const canSave = minorUnits(form.values.amount) > 0;
  return (
    <TitledCard title={t('reports.accounting.bank_cash')}>
      <Form form={form} canSave={canSave}>
        <div className="field-bar">
          <MoneyField {...form.field('amount')} label={t('reports.accounting.amount')} />
          <DateField
            {...form.field('date')}
            happened
            max={today()}
            required
            label={t('reports.accounting.date')}
          />
          <TextField
            {...form.field('reference')}
            maxLength={200}
            label={t('reports.accounting.deposit_slip')}
          />
          {placeField}
          <SaveButton form={form} disabled={!canSave}>
            {t('reports.accounting.record_banking')}
          </SaveButton>
        </div>
      </Form>
    </TitledCard>
  );
}

/**
 * Works with totals from the query and not with the visible lines, because ticks can cover pages
 * that are not loaded.
 */
function ReconciliationCard(props: ReturnType<typeof useStatement> & { canPost: boolean }) {
  const { canPost, begun, statementDate, setStatementDate, page, setPage, query, all } = props;
  const { t } = useT();
  const { push } = useToast();
  const { busy, attempt } = useAttempt();
  const [balance, setBalance] = useState<TypedAmount>(begun?.balance ?? null);
  const [ticks, setTicks] = useState(begun?.ticks ?? NOTHING_TICKED);
  // Typing a balance, even 0, or ticking a line makes a draft worth keeping. With neither,
  // undefined is stored, so changing the date alone leaves no draft, and finishing clears it
  // through the two resets.
  useEffect(() => {
    const isBegun = balance !== null || ticks.all || ticks.changed.size > 0;
    keepBegun<Begun>(RECONCILIATION, isBegun ? { date: statementDate, balance, ticks } : undefined);
  }, [statementDate, balance, ticks]);
  // Those that the statement date leaves out count again when it moves back.
  const changed = [...ticks.changed.values()].filter(
    (line) => !statementDate || line.entry_date <= statementDate,
  );
  // Debits raise the bank balance and credits lower it. Ticked lines of 5000 in and 1200 out make
  // 3800.
  const changedAmount = changed.reduce((sum, line) => sum + line.debit - line.credit, 0);
  // With `ticks.all`, `changed` holds the unticked lines and is taken off the total: 250 lines
  // with 3 unticked count as 247, and an `all.amount` of 90000 less their 3800 leaves 86200.
  const count = ticks.all ? (all?.lines ?? 0) - changed.length : changed.length;
  const tickedAmount = ticks.all && all ? all.amount - changedAmount : changedAmount;
  // An opening of 10000 and 3800 ticked give 13800 cleared. A statement balance of 15000 then
  // leaves a difference of 1200 to find.
  const cleared = query.data ? query.data.opening + tickedAmount : undefined;
  // Null means that it cannot be told yet, because no number is typed or the lines are not loaded.
  // It shows no badge and, not being 0, keeps the finish button disabled.
  const difference = typeof balance === 'number' && cleared !== undefined ? balance - cleared : null;
  // An opening of zero with lines ticked and a difference left suggests that money held before the
  // books began was never entered. `Boolean` rules out both null and 0.
  const mayLackOpening = canPost && query.data?.opening === 0 && count > 0 && Boolean(difference);
  // Needed for the hint alone, so it is not fetched before the hint could apply.
  const accounts = useQuery('accounting.mapping', undefined, { enabled: mayLackOpening, live: false }).data;
  const bank = accounts?.mapping['1010'] ?? '1010';

  // Stores the whole line and not just its id, since the sums need its amounts and date after the
  // user has gone to another page.
  function tick(line: StatementLine) {
    // A copy, because React compares state by reference, and `NOTHING_TICKED` shares its map with
    // every fresh start.
    const next = new Map(ticks.changed);
    // `delete` returns true if the line was there, so a second click undoes the first, whichever
    // way `ticks.all` is set.
    if (!next.delete(line.id)) next.set(line.id, line);
    setTicks({ ...ticks, changed: next });
  }

  // If the call fails, nothing after it runs: the balance and ticks stay for another try, and
  // `attempt` hands the failure to `refused`. With everything ticked, the exceptions and the
  // newest known line are sent, because the ids on unopened pages are not known here.
  async function finish() {
    const { lines } = await call('finance.reconcile', {
      statement_date: statementDate,
      statement_balance: minorUnits(balance),
      ...(ticks.all && all?.newest
        ? { line_ids: [], all_but: { newest_line: all.newest, unticked: changed.map(({ id }) => id) } }
        : { line_ids: changed.map(({ id }) => id) }),
    });
    push({ title: t('reports.accounting.reconciled', { count: lines }), level: 'success' });
    setTicks(NOTHING_TICKED);
    setBalance(null);
    props.onChanged();
  }

  /** The service states a difference in minor units, which would read as a hundred times too much. */
  function refused(failure: unknown) {
    const key = 'errors.finance.ticked_lines_come_cleared_which';
    // Holds the params only for this one refusal. Any other failure falls back to its ordinary
    // message.
    const figures = isPosError(failure) && failure.key === key && failure.params;
    const body = figures
      ? t(key, { cleared: money(Number(figures.cleared)), difference: money(Number(figures.difference)) })
      : errorMessage(failure);
    push({ title: t('reports.accounting.does_not_reconcile'), body, level: 'error' });
  }

  // The hint's direction follows the sign of the difference: at 1200 the bank account is debited
  // and 3000 credited, at -1200 the reverse. A row is ticked when `ticks.all` and its presence in
  // `changed` differ, so one map serves for both ticks and exceptions.
  return (
    <Card padded={false}>
      <CardHeader title={t('reports.accounting.reconcile_title')} />
      <div className="field-bar ledger-bar">
        <DateField
          label={t('reports.accounting.statement_date')}
          value={statementDate}
          since=""
          onChange={setStatementDate}
        />
        <MoneyField label={t('reports.accounting.statement_balance')} value={balance} onChange={setBalance} />
        <Row className="reconciled-figures" role="status">
          {cleared !== undefined && (
            <span>
              <Trans
                k="reports.accounting.cleared"
                params={{ amount: money(cleared) }}
                components={{ b: <strong className="num" /> }}
              />
            </span>
          )}
          {difference === 0 && <Badge tone="ok">{t('reports.accounting.matches')}</Badge>}
          {Boolean(difference) && (
            <Badge tone="warn">{t('reports.accounting.to_find', { amount: money(difference) })}</Badge>
          )}
        </Row>
        {canPost && (
          <Button
            variant="primary"
            loading={busy}
            disabled={difference !== 0 || count === 0 || statementDate === ''}
            onClick={() => attempt(finish, { refused })}
          >
            {t('reports.accounting.finish_reconciliation')}
          </Button>
        )}
      </div>
      {mayLackOpening && accounts && (
        <p className="muted ledger-bar">
          {t('reports.accounting.held_before', {
            entry: t('reports.accounting.new_entry'),
            ...(difference! > 0 ? { debit: bank, credit: '3000' } : { debit: '3000', credit: bank }),
          })}
        </p>
      )}
      <Loaded query={query} waiting={<TableSkeleton rows={4} cols={5} />}>
        {({ lines }) =>
          lines.length > 0 ? (
            <>
              <Row className="ledger-bar">
                <Button size="sm" onClick={() => setTicks({ ...NOTHING_TICKED, all: true })}>
                  {t('common.selection.tick_all')}
                </Button>
                <Button size="sm" disabled={count === 0} onClick={() => setTicks(NOTHING_TICKED)}>
                  {t('common.selection.untick_all')}
                </Button>
                <span className="muted">{t('common.selection.count', { count })}</span>
              </Row>
              <LinesToTick
                lines={lines}
                isTicked={({ id }) => ticks.all !== ticks.changed.has(id)}
                onTick={tick}
              />
              <Pagination page={page} pageSize={PAGE_SIZE} total={all?.lines ?? 0} onPage={setPage} />
            </>
          ) : (
            <EmptyState
              icon={CheckCheck}
              title={t('reports.accounting.nothing_to_tick')}
              message={t('reports.accounting.all_reconciled')}
            />
          )
        }
      </Loaded>
    </Card>
  );
}

/** Either the lines that were ticked, or all of them but for those that were unticked. */
type Ticks = { all: boolean; changed: ReadonlyMap<number, StatementLine> };
const NOTHING_TICKED: Ticks = { all: false, changed: new Map() };

type LinesProps = {
  lines: readonly StatementLine[];
  isTicked: (line: StatementLine) => boolean;
  onTick: (line: StatementLine) => void;
};

function LinesToTick({ lines, isTicked, onTick }: LinesProps) {
  const { t } = useT();
  const { isPhone } = useSurface();
  // Shared by the phone and the desktop layout, so ticking works the same in both.
  const tick: Column<StatementLine> = {
    key: 'tick',
    title: '✓',
    width: '56px',
    cell: (line) => (
      <Checkbox
        label={
          <span className="visually-hidden">{t('reports.accounting.tick', { entry: line.entry_no })}</span>
        }
        checked={isTicked(line)}
        onChange={() => onTick(line)}
      />
    ),
  };
  // One row more than the lines leaves room for the header, so 3 lines take 4 row heights plus
  // 8px. Longer lists stop at 60% of the window and scroll.
  return (
    <div className="lines-to-tick">
      <VirtualTable
        aria-label={t('reports.accounting.reconcile_title')}
        height={`min(60vh, calc(${lines.length + 1} * var(--row) + 8px))`}
        rows={lines}
        rowKey={({ id }) => id}
        selected={isTicked}
        columns={
          isPhone
            ? [tick, ...phoneColumns<StatementLine>({ t }, (line) => ({ ...line, place: '' }))]
            : [
                tick,
                {
                  key: 'date',
                  title: t('reports.accounting.date'),
                  width: '130px',
                  cell: (line) => date(line.entry_date),
                },
                {
                  key: 'entry',
                  title: t('reports.accounting.entry'),
                  width: '170px',
                  cell: (line) => line.entry_no,
                },
                {
                  key: 'memo',
                  title: t('reports.accounting.memo'),
                  cell: (line) => line.memo && storedText(line.memo),
                },
                {
                  key: 'in',
                  title: t('reports.accounting.in'),
                  width: '140px',
                  numeric: true,
                  cell: (line) => sideAmount(line.debit),
                },
                {
                  key: 'out',
                  title: t('reports.accounting.out'),
                  width: '140px',
                  numeric: true,
                  cell: (line) => sideAmount(line.credit),
                },
              ]
        }
      />
    </div>
  );
}
