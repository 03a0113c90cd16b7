/*
 * Shows the current shift with the actions that fit it, above the past shifts. Permissions decide
 * whether the current shift is asked for and which buttons there can be; its report then chooses
 * between the actions of an open shift and those for opening one. All dialogs hang on one state,
 * so no two of them are open together.
 */
import { ArrowDownToLine, ArrowUpFromLine, ListChecks, Lock, LockOpen, Wallet } from 'lucide-react';
import { useState } from 'react';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { CloseShiftDialog, MovementDialog, OpenShiftDialog } from '../../features/cash/index.ts';
import { Page } from '../../features/page/index.ts';
import { Actions, Button, Card, EmptyState, Loaded, Stack, TableSkeleton } from '../../kit/index.ts';
import { ChecklistModal } from './ChecklistModal.tsx';
import { CurrentShift } from './CurrentShift.tsx';
import { PastShifts } from './PastShifts.tsx';
import './cashPage.css';

/**
 * The two cash names and the two list names are also passed on as the kind of their dialog, so
 * they have to match what those components take.
 */
type Dialog = 'open' | 'close' | 'cash_in' | 'cash_out' | 'opening' | 'closing';

/** A cashier's own drawer, away from the till. */
export default function CashPage() {
  const { t } = useT();
  // An accountant sees everybody's shifts and has no drawer.
  const hasDrawer = useApp((app) => app.can('cash.shift'));
  const movesCash = useApp((app) => app.can('cash.movement'));
  // What the owner took out of a colleague's drawer is often recorded after its count, by somebody without a drawer.
  const correctsCounts = useApp((app) => app.can('cash.override_difference'));
  const current = useQuery('cash.currentShift', undefined, { enabled: hasDrawer });
  // Missing both while the query is loading and when no shift is open. Only current.data tells the
  // two apart, which is why the buttons in the header wait for it.
  const report = current.data?.report;
  // Means something only with a report, since without one undefined is compared with the user's
  // id. It is read only in the branch that has a report.
  const isColleagues = useApp(({ session }) => report?.shift.user_id !== session?.id);
  const [dialog, setDialog] = useState<Dialog | null>(null);
  // Gives back a handler instead of opening at once, so show('open') can go straight into onClick.
  const show = (next: Dialog) => () => setDialog(next);
  const onClose = () => setDialog(null);

  // An empty list and not null, so both branches below can spread it without a check.
  const movements = movesCash
    ? [
        { label: t('sales.cash.cash_in'), icon: ArrowDownToLine, onClick: show('cash_in') },
        { label: t('sales.cash.cash_out'), icon: ArrowUpFromLine, onClick: show('cash_out') },
      ]
    : [];
  // With a shift open, the cash movements need only their own permission. Without one they also
  // need the right to correct counts, so somebody who has just the first is offered nothing but
  // opening a shift.
  const actions = report
    ? [
        { label: t('sales.cash.opening_list'), icon: ListChecks, onClick: show('opening') },
        { label: t('sales.cash.closing_list'), icon: ListChecks, onClick: show('closing') },
        ...movements,
        // Whoever had joined a colleague may get a drawer of their own after all.
        isColleagues && { label: t('sales.cash.open_shift'), icon: LockOpen, onClick: show('open') },
        { label: t('sales.cash.close_shift'), icon: Lock, primary: true, onClick: show('close') },
      ]
    : [
        ...(correctsCounts ? movements : []),
        { label: t('sales.cash.open_shift'), icon: LockOpen, primary: true, onClick: show('open') },
      ];

  // The past shifts stand outside the check for a drawer, so they are there for somebody without
  // one too. The closing dialog asks for the report again, because a reload can take the report
  // away while the dialog state still says 'close'; nothing is drawn then.
  return (
    <Page
      title={t('sales.cash.title')}
      description={t('sales.cash.description')}
      actions={current.data && <Actions items={actions} />}
    >
      <Stack>
        {hasDrawer && (
          <Loaded query={current} waiting={<TableSkeleton rows={4} cols={3} />}>
            {() =>
              report ? (
                <CurrentShift report={report} />
              ) : (
                <Card>
                  <EmptyState
                    icon={Wallet}
                    title={t('sales.cash.empty.title')}
                    message={t('sales.cash.empty.message')}
                    action={
                      <Button type="button" variant="primary" onClick={show('open')}>
                        {t('sales.cash.empty.action')}
                      </Button>
                    }
                  />
                </Card>
              )
            }
          </Loaded>
        )}
        <PastShifts />
      </Stack>

      {dialog === 'open' && <OpenShiftDialog onClose={onClose} />}
      {dialog === 'close' && report && <CloseShiftDialog report={report} onClose={onClose} />}
      {(dialog === 'cash_in' || dialog === 'cash_out') && <MovementDialog kind={dialog} onClose={onClose} />}
      {(dialog === 'opening' || dialog === 'closing') && <ChecklistModal kind={dialog} onClose={onClose} />}
    </Page>
  );
}
