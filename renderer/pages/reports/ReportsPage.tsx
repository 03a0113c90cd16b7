/*
 * Joins the report catalogue, the period, the filters and the drill path into one query and shows
 * its result. The drill path decides which report is current. That report's catalogue entry
 * decides which filters apply, and together they make up params. The same params go to the query,
 * the AI screen and the CSV export, so these agree on what is shown. Changing a control only
 * changes state, and the query follows from the next render.
 */
import { Download, FileBarChart, FileText, Printer } from 'lucide-react';
import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { useNavigate, useSearchParams } from 'react-router';
import { reportColumnLabel } from '../../../shared/i18n/translator.ts';
import { drillFor } from '../../../shared/reports/drill.ts';
import {
  ACCOUNT_STATEMENT,
  DEFAULT_ROW_LIMIT,
  FILTER_PARAMS,
  type ReportEntry,
  type ReportFilter,
  type ReportParams,
  type ReportResult,
} from '../../../shared/reports/report.ts';
import { reportTitle } from '../../../shared/reports/wording.ts';
import { useApp } from '../../core/app.ts';
import { date, dateTime, dotted } from '../../core/formatting.ts';
import { useQuery } from '../../core/queries.ts';
import { useDatedState } from '../../core/useDatedState.ts';
import { useMakingT } from '../../features/making/index.ts';
import { Page, useAiScreen } from '../../features/page/index.ts';
import { ReportBrandHeader, useReportExport } from '../../features/reports/index.ts';
import { Actions, Card, EmptyState, ErrorState, Notice, TableSkeleton } from '../../kit/index.ts';
import { Breadcrumbs } from './Breadcrumbs.tsx';
import { ColumnPicker } from './ColumnPicker.tsx';
import { PeriodChoice, presetPeriod } from './PeriodChoice.tsx';
import { AppliedFilters, FilterRow } from './ReportFilters.tsx';
import { ReportList } from './ReportList.tsx';
import { ReportTable } from './ReportTable.tsx';
import { reportDocument } from './reportDocument.ts';
import { useColumnChoice } from './useColumnChoice.ts';
import { useDrillPath } from './useDrillPath.ts';
import { useReportFilters } from './useReportFilters.ts';
import './reports.css';

/**
 * The drill path starts here before the catalogue has arrived, so a report can run at once.
 */
const FIRST_REPORT = 'sales_daily';

export default function ReportsPage() {
  const translator = useMakingT();
  const { t } = translator;
  const navigate = useNavigate();
  const asked = useSearchParams()[0].get('report');
  const canExport = useApp((app) => app.can('reports.export'));
  const catalogue = useQuery('reports.list');
  const entries = catalogue.data;
  const entryOf = (key: string) => entries?.find((entry) => entry.key === key);
  // Until the catalogue is loaded, or for a key it lacks, a general word for a report is passed as
  // the title.
  const titleOf = (key: string) =>
    reportTitle(translator, key, entryOf(key)?.title ?? t('reports.page.report'));

  const [group, setGroup] = useState('Sales');
  // Held by the page and not by the report, so the chosen period stays when another report is
  // opened.
  const [period, setPeriod] = useDatedState(() => presetPeriod('last_30'));
  const [limit, setLimit] = useState(DEFAULT_ROW_LIMIT);
  const drill = useDrillPath(FIRST_REPORT);
  const key = drill.current;
  const definition = entryOf(key);
  // A report that names no filters, or one not yet found in the catalogue, is taken to support the
  // date and nothing else.
  const supports = (filter: ReportFilter) => (definition?.filters ?? ['date']).includes(filter);
  // What a drill has fixed can't be chosen again, no more than its period.
  const filters = useReportFilters(
    (filter) => supports(filter) && !(FILTER_PARAMS[filter] in drill.drillParams),
    definition?.actor,
  );

  // An entry with a route has a screen of its own and leaves this page. Any other starts a new
  // drill path with itself as the root.
  function open(entry: ReportEntry) {
    if (entry.route) void navigate(entry.route);
    else drill.reset(entry.key);
  }
  // An effect event sees the current drill path without making the effect depend on it. Otherwise
  // opening a report by hand would run this again and bring back the one asked for in the address.
  const openAsked = useEffectEvent((offered: readonly ReportEntry[], wanted: string | null) => {
    const listed = offered.filter(({ detail }) => !detail);
    const entry = listed.find((candidate) => candidate.key === wanted);
    if (entry) setGroup(entry.group);
    // Needed only when the root is not among the listed reports. It is then the first one without
    // a screen of its own, so the page has something to show. When the root is listed and nothing
    // was asked for, the path stays untouched.
    const fallback = listed.some((candidate) => candidate.key === drill.root)
      ? undefined
      : listed.find(({ route }) => !route);
    // The link's own screen takes this page's place in the history, or Back would lead straight to it again.
    if (entry?.route) void navigate(entry.route, { replace: true });
    else if (entry ?? fallback) open((entry ?? fallback)!);
  });
  // Runs once the catalogue is there, and again when it or the asked report changes.
  useEffect(() => void (entries && openAsked(entries, asked)), [entries, asked]);

  // Later parts win, so the drill comes last. If the period covers 30 days and the drill fixes a
  // single day as from and to, the report runs for that day. Filters the report does not support
  // are left out altogether.
  const params: ReportParams = {
    ...(supports('date') && { from: period.from, to: period.to }),
    ...filters.params,
    ...(supports('limit') && { limit }),
    ...drill.drillParams,
  };
  useAiScreen({ report: { key, filters: params } });
  // Keeps the last figures while new ones load, so changing a filter does not blank the table.
  const run = useQuery('reports.run', { key, params }, { keepPrevious: true });
  // The kept data may belong to the report shown before, so its key is compared with the current
  // one. Without this, old rows would stand under the new title. After an error nothing is kept.
  const result = useWorded(run.data?.key === key && !run.error ? run.data : null);
  const columns = useColumnChoice(key, result?.columns ?? []);
  const { exportCsv, exportPdf, busy } = useReportExport();

  // Falls back to the end date the result reports when none was asked for. A missing start falls
  // back to this date as well, so a report with only an end shows the same day twice.
  const to = params.to || result?.meta.to;
  const periodText = supports('date')
    ? t('reports.page.period', { from: date(params.from || to), to: date(to) })
    : t('reports.page.as_now');
  const { compared_from, compared_to } = result?.meta ?? { compared_from: null, compared_to: null };
  // Each entry is text or a falsy value, and the filter leaves the texts. They appear as notices
  // on screen and go into the PDF.
  const notes = [
    result?.meta.own_records && t('common.scope.own'),
    result?.meta.truncated && t('reports.page.truncated', { count: result.meta.limit }),
  ].filter((note) => typeof note === 'string');
  // While a query runs, the rows in hand may be those of the earlier filters, so exporting waits
  // for it to finish.
  const cannotExport = busy || run.loading || !result?.rows.length;

  /** What the figures cover, for a file that leaves the screen. */
  function about(): string[] {
    // A step without a label, or with an empty one, becomes an empty list, which flatMap drops.
    const steps = drill.path.flatMap(({ label }) => label || []);
    // Figures without a period hold only for the moment they were taken, so the file states the
    // date and time instead.
    const moment = !supports('date') && dateTime(new Date());
    return [dotted(...steps, periodText, moment, ...filters.applied.map(({ text }) => text)), ...notes];
  }

  // Changes only the message of the empty state. The query runs either way.
  const needsAccount = key === ACCOUNT_STATEMENT && !params.customerId && !params.supplierId;
  // The order matters. An error comes before everything, and the skeleton shows only when there is
  // no result to keep on screen. The empty state therefore means that a finished run, or the
  // figures still held, had no rows.
  function body() {
    if (run.error) return <ErrorState message={run.error} onRetry={run.refresh} />;
    if (run.loading && !result) return <TableSkeleton rows={8} cols={5} />;
    if (!result?.rows.length) {
      return (
        <EmptyState
          icon={FileBarChart}
          title={t('reports.page.empty_title')}
          message={t(needsAccount ? 'reports.page.choose_account' : 'reports.page.empty_message')}
        />
      );
    }
    // The key gives each report a table of its own, so the number of rows drawn starts again when
    // another report opens. A cell becomes a link only if the target report is in this user's
    // catalogue answer.
    return (
      <ReportTable
        key={key}
        result={result}
        columns={columns.visible}
        targetOf={(row, column) => drillFor(definition, column, row, (target) => Boolean(entryOf(target)))}
        onDrill={drill.push}
      />
    );
  }

  return (
    <Page
      title={t('reports.page.title')}
      description={t('reports.page.description')}
      actions={
        <Actions
          items={[
            { label: t('reports.page.print'), icon: Printer, onClick: () => window.print() },
            canExport &&
              !['web', 'mobile'].includes(window.pos.platform) && {
                label: 'PDF',
                icon: FileText,
                disabled: cannotExport,
                // The PDF is built from the result on screen, with its visible columns and the
                // lines from about.
                onClick: () =>
                  result &&
                  exportPdf(result.title, reportDocument(result, columns.visible, about(), translator)),
              },
            canExport && {
              label: t('reports.export.csv'),
              icon: Download,
              primary: true,
              disabled: cannotExport,
              // The CSV export gets no rows from here, only the report's key, its params and the
              // chosen column keys.
              onClick: () => exportCsv(key, { ...params, columns: columns.keys }),
            },
          ]}
        />
      }
    >
      <ReportBrandHeader title={result?.title} />
      <div className="reports">
        <ReportList
          entries={entries ?? []}
          loading={catalogue.loading}
          group={group}
          onGroup={setGroup}
          root={drill.root}
          onOpen={open}
        />
        <Card padded={false} className="report">
          <div className="report-head">
            <div className="report-title">
              <h2>{titleOf(key)}</h2>
              {columns.offered.length > 0 && <ColumnPicker choice={columns} />}
            </div>
            {supports('date') && !drill.drillParams.from && (
              <PeriodChoice period={period} onChange={setPeriod} />
            )}
            <Breadcrumbs path={drill.path} titleOf={titleOf} onSelect={drill.goTo} />
            <FilterRow filters={filters} limit={supports('limit') ? limit : undefined} onLimit={setLimit} />
            <div className="report-info">
              <span>{periodText}</span>
              {compared_from && compared_to && (
                <span>
                  {t('reports.page.compared', {
                    from: date(String(compared_from)),
                    to: date(String(compared_to)),
                  })}
                </span>
              )}
              <AppliedFilters filters={filters} />
            </div>
            {notes.map((note) => (
              <Notice key={note} tone="warn">
                {note}
              </Notice>
            ))}
          </div>
          <div className="report-body" aria-busy={run.loading}>
            {body()}
          </div>
        </Card>
      </div>
    </Page>
  );
}

/** The result with its title and headings in the screen's language. */
function useWorded(result: ReportResult | null): ReportResult | null {
  // Only the title and the labels change. The column keys stay as they are, because rows, totals
  // and sorting are looked up by them.
  const translator = useMakingT();
  // The memo returns the same object until the result or the translator changes, so an unrelated
  // render does not hand new columns to the parts below.
  return useMemo(
    () =>
      result && {
        ...result,
        title: reportTitle(translator, result.key, result.title),
        columns: result.columns.map((column) => ({
          ...column,
          label: reportColumnLabel(translator, result.key, column.key, column.label),
        })),
      },
    [result, translator],
  );
}
