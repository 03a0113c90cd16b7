/*
 * Frames the measurements area as a page with a tab for clients and, for those who may manage it,
 * a tab for templates. The active tab decides which of the two views is mounted and whether the
 * button for a new template is offered.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { Page } from '../../features/page/index.ts';
import { Actions, usePageTabs } from '../../kit/index.ts';
import { ClientMeasurements } from './ClientMeasurements.tsx';
import { TemplateEditor } from './TemplateEditor.tsx';
import { Templates } from './Templates.tsx';
import './measurements.css';

export default function MeasurementsPage() {
  const { t } = useT();
  const mayManage = useApp((app) => app.can('atelier.manage'));
  // Without the permission this entry is false and only the clients remain, so the page below is
  // given no tabs at all.
  const tabs = usePageTabs([
    { key: 'clients', label: t('fashion.measure.clients') },
    mayManage && { key: 'templates', label: t('fashion.measure.templates') },
  ]);
  // The editor for a new template is opened from here, while editing an existing one is handled
  // inside the list of templates.
  const [adding, setAdding] = useState(false);
  const add = {
    label: t('fashion.measure.new_template'),
    icon: Plus,
    primary: true,
    onClick: () => setAdding(true),
  };
  return (
    <Page
      title={t('fashion.measure.title')}
      description={t('fashion.measure.description')}
      tabs={mayManage ? tabs : undefined}
      actions={<Actions items={[tabs.active === 'templates' && add]} />}
    >
      {tabs.active === 'clients' ? <ClientMeasurements /> : <Templates />}
      {adding && <TemplateEditor onClose={() => setAdding(false)} />}
    </Page>
  );
}
