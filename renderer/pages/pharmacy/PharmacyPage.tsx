/*
 * Puts the pharmacy's tabs together and renders only the active one, so the others hold no state
 * and run no queries meanwhile. What a user gets depends on permissions: the register needs the
 * right to view customers, and dispensing the right to make sales.
 */
import { Pill } from 'lucide-react';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { Page } from '../../features/page/index.ts';
import { Card, EmptyState, usePageTabs } from '../../kit/index.ts';
import { AwaitingOrders } from './AwaitingOrders.tsx';
import { DispenseCounter } from './DispenseCounter.tsx';
import { ExpiryDesk } from './ExpiryDesk.tsx';
import { Register } from './Register.tsx';
import './pharmacy.css';

export default function PharmacyPage() {
  const { t } = useT();
  const mayKnowPatients = useApp((app) => app.can('customer.view'));
  // Without the permission the last entry is `false` instead of a tab, so the register is not
  // offered.
  const tabs = usePageTabs([
    { key: 'dispense', label: t('inventory.pharmacy.tab.dispense') },
    { key: 'expiry', label: t('inventory.pharmacy.tab.expiry') },
    mayKnowPatients && { key: 'register', label: t('inventory.pharmacy.tab.register') },
  ]);
  return (
    <Page title={t('inventory.pharmacy.title')} description={t('inventory.pharmacy.description')} tabs={tabs}>
      {tabs.active === 'dispense' && <DispenseTab />}
      {tabs.active === 'expiry' && <ExpiryDesk />}
      {tabs.active === 'register' && <Register />}
    </Page>
  );
}

function DispenseTab() {
  const { t } = useT();
  // The hook stands in the condition but still runs at every render, before either return, as
  // React requires.
  if (useApp((app) => app.can('sale.create'))) {
    return (
      <>
        <DispenseCounter />
        <AwaitingOrders />
      </>
    );
  }
  return (
    <Card>
      <EmptyState
        icon={Pill}
        title={t('inventory.pharmacy.no_permission.title')}
        message={t('inventory.pharmacy.no_permission.message')}
      />
    </Card>
  );
}
