/*
 * Shows which printers receive each type of print job and lets the user add, change or remove
 * these routes. One query supplies the warnings, the cards and the printers offered in the dialog.
 * Adding a route and clicking an existing one both fill the same state, which opens the dialog;
 * null closes it. The print log at the bottom does not depend on that query and is shown even
 * while it loads or after it fails.
 */
import { Plus, Trash2, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import type { ListedRoute } from '../../../main/services/printing/records.ts';
import { sayAgain } from '../../../shared/i18n/sayAgain.ts';
import { type PrintJobType, printJobTypesFor } from '../../../shared/printing/jobTypes.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { connectionLabel } from '../../features/printPreview/index.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import { Badge, Button, ErrorState, IconButton, Notice, TableSkeleton, useAttempt } from '../../kit/index.ts';
import { PrintLog } from './PrintLog.tsx';
import { type EditedRoute, RouteDialog } from './RouteDialog.tsx';
import './printing.css';

export default function PrintRoutingSettings() {
  const translator = useT();
  const { t } = translator;
  // The job types depend on the modules in use, so a type outside them gets no card. Until the
  // modules are known, an empty object stands in.
  const jobTypes = printJobTypesFor(useApp((app) => app.modules) ?? {});
  // Several problems can carry the same message. They are reduced to distinct messages before
  // display, which also keeps the React keys unique: three problems with two different messages
  // give two paragraphs.
  const { data, error, refresh } = useQuery('printing.routes', {});
  // Either a listed route or a draft without an id. For a listed one the dialog gets the row with
  // the same id from the current data, so a refresh reaches it; a draft matches no row and is used
  // as it is.
  const [edited, setEdited] = useState<EditedRoute | null>(null);

  // Only prepares a draft and opens the dialog; nothing is stored here. The first active printer
  // is preselected, or null if there is none, and the route starts switched on with one copy.
  function add(job_type: PrintJobType) {
    const printer_profile_id = data?.printers.find(({ is_active }) => is_active)?.id ?? null;
    setEdited({ job_type, station: null, printer_profile_id, copies: 1, is_active: 1, sort_order: 0 });
  }

  return (
    <>
      {data && data.problems.length > 0 && (
        <Notice tone="warn" icon={TriangleAlert}>
          <strong>{t('settings.printing.needs_attention')}</strong>
          {[...new Set(data.problems.map(({ message }) => message))].map((message) => (
            <p key={message}>
              <bdi>{sayAgain(translator, message)}</bdi>
            </p>
          ))}
        </Notice>
      )}
      {error && <ErrorState message={error} onRetry={refresh} />}
      {!data && !error && <TableSkeleton rows={4} cols={3} />}
      {data &&
        jobTypes.map((jobType) => (
          <SettingsCard
            key={jobType}
            title={t(`settings.printing.job.${jobType}.label`)}
            description={t(`settings.printing.job.${jobType}.hint`)}
            footer={
              <Button icon={Plus} onClick={() => add(jobType)}>
                {t('settings.printing.add_printer')}
              </Button>
            }
          >
            <Routes
              routes={data.routes.filter((route) => route.job_type === jobType)}
              otherwise={data.without_route[jobType]}
              onOpen={setEdited}
            />
          </SettingsCard>
        ))}
      <PrintLog />
      {edited && data && (
        <RouteDialog
          route={data.routes.find(({ id }) => id === edited.id) ?? edited}
          jobTypes={jobTypes}
          printers={data.printers}
          onClose={() => setEdited(null)}
        />
      )}
    </>
  );
}

type RoutesProps = {
  routes: ListedRoute[];
  /** The printer that gets the job without a route. */
  otherwise?: string;
  onOpen: (route: ListedRoute) => void;
};

/**
 * Lists the routes of one job type. Without routes it names the printer that gets the job anyway,
 * or warns that none is assigned.
 */
function Routes({ routes, otherwise, onOpen }: RoutesProps) {
  const translator = useT();
  const { t } = translator;
  const { attempt } = useAttempt();
  // This return has to stay below the hooks, because React needs them called in the same order
  // whether or not there are routes.
  if (routes.length === 0) {
    return otherwise ? (
      <p>{t('settings.printing.goes_to', { printer: otherwise })}</p>
    ) : (
      <p className="printer-bad">{t('settings.printing.none_assigned')}</p>
    );
  }

  // The question is part of the attempt, so the route is deleted only after it is confirmed. The
  // printer's name tells the user which of several routes is meant.
  const remove = ({ id, printer_name }: ListedRoute) =>
    attempt(() => call('printing.deleteRoute', { id }), {
      ask: {
        title: t('settings.printing.confirm.remove_title'),
        message: t('settings.printing.confirm.remove_message', { printer: printer_name }),
        confirmLabel: t('common.actions.remove'),
      },
      failed: t('settings.printing.toast.could_not_remove'),
    });

  // A station has meaning only for kitchen jobs; there, null stands for every station without a
  // route of its own, and other job types show a dash. The label helper reads connection, so
  // printer_connection is passed under that name. The route and its printer can be switched off
  // separately, so both badges may appear at once.
  return (
    <ul className="print-routes">
      {routes.map((route) => (
        <li key={route.id}>
          <button type="button" className="print-route-printer" onClick={() => onOpen(route)}>
            <strong>{route.printer_name}</strong>
            <span className="printer-note">
              {connectionLabel(translator, { ...route, connection: route.printer_connection })}
              {route.printer_address && (
                <>
                  {' '}
                  · <bdi dir="ltr">{route.printer_address}</bdi>
                </>
              )}
            </span>
          </button>
          <span>
            {route.job_type === 'kitchen'
              ? (route.station ?? t('settings.printing.every_other_station'))
              : '—'}
          </span>
          <span>{t('settings.printing.copies', { count: route.copies })}</span>
          <span className="print-route-badges">
            {!route.is_active && <Badge>{t('settings.printing.badge.off')}</Badge>}
            {!route.printer_is_active && (
              <Badge tone="warn">{t('settings.printing.badge.printer_off')}</Badge>
            )}
          </span>
          <IconButton icon={Trash2} label={t('common.actions.remove')} onClick={() => remove(route)} />
        </li>
      ))}
    </ul>
  );
}
