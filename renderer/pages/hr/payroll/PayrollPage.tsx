/*
 * Puts the payroll tabs on one page and holds what lies over them: the dialog for a new run and
 * the drawer for an opened one. Both depend on state kept here rather than in a tab. A run chosen
 * in the list and one just prepared set the same id, so a new run opens in the drawer straight
 * away.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useApp } from '../../../core/app.ts';
import { useT } from '../../../core/language.ts';
import { Page } from '../../../features/page/index.ts';
import { Adjustments } from '../../../features/payroll/index.ts';
import { Actions, usePageTabs } from '../../../kit/index.ts';
import { Components } from './Components.tsx';
import { NewRun } from './NewRun.tsx';
import { Remittances } from './Remittances.tsx';
import { RunDrawer } from './RunDrawer.tsx';
import { Runs } from './Runs.tsx';
import { TaxRules } from './TaxRules.tsx';
import '../hr.css';
import './payroll.css';

export default function PayrollPage() {
  const { t } = useT();
  // Selects the function itself, so one subscription serves the several permission checks below.
  const can = useApp((app) => app.can);
  const [preparing, setPreparing] = useState(false);
  // Holds an id, not a run; the drawer loads the run itself. Preparing another run from inside the
  // drawer replaces the id, and the drawer then shows that run.
  const [opened, setOpened] = useState<number | null>(null);
  const tabs = usePageTabs([
    { key: 'runs', label: t('hr.payroll.tab.runs') },
    { key: 'remittances', label: t('hr.payroll.tab.remittances') },
    { key: 'adjustments', label: t('hr.payroll.tab.adjustments') },
    { key: 'components', label: t('hr.payroll.tab.components') },
    { key: 'rules', label: t('hr.payroll.tab.rules') },
  ]);
  // A tab that is not offered still opens by its address; its channels have their own guards.
  const offered = {
    runs: true,
    remittances: true,
    adjustments: can('workforce.manage'),
    components: can('payroll.settings') || can('payroll.run'),
    rules: can('payroll.settings') || can('payroll.view'),
  };
  // The button belongs to the runs tab alone. Either permission is enough, so someone who manages
  // the workforce can prepare a run without payroll.run.
  const mayPrepare = tabs.active === 'runs' && (can('payroll.run') || can('workforce.manage'));

  return (
    <Page
      title={t('hr.payroll.title')}
      description={t('hr.payroll.description')}
      tabs={{ ...tabs, tabs: tabs.tabs.filter(({ key }) => offered[key]) }}
      actions={
        <Actions
          items={[
            mayPrepare && {
              label: t('hr.payroll.new_run'),
              icon: Plus,
              primary: true,
              onClick: () => setPreparing(true),
            },
          ]}
        />
      }
    >
      {tabs.active === 'runs' && <Runs onOpen={setOpened} />}
      {tabs.active === 'remittances' && <Remittances />}
      {tabs.active === 'adjustments' && <Adjustments />}
      {tabs.active === 'components' && <Components />}
      {tabs.active === 'rules' && <TaxRules />}
      {preparing && <NewRun onPrepared={setOpened} onClose={() => setPreparing(false)} />}
      {opened !== null && <RunDrawer id={opened} onPrepared={setOpened} onClose={() => setOpened(null)} />}
    </Page>
  );
}
