/*
 * Opens help in a drawer with two tabs, the guide and the form for writing to support.
 */
import { useState } from 'react';

import { useT } from '../../core/language.ts';
import { Drawer, Stack, Tabs, useGuardedClose } from '../../kit/index.ts';
import { Guide } from './Guide.tsx';
import { SupportForm } from './SupportForm.tsx';
import './help.css';

export function HelpCentre({ open, onClose }: { open: boolean; onClose: () => void }) {
  const { t } = useT();
  // Closing the drawer goes through this guard, while a request that was sent calls the plain
  // onClose.
  const requestClose = useGuardedClose(onClose);
  return (
    <Drawer open={open} size="lg" title={t('help.title')} onClose={requestClose}>
      <HelpTabs onSent={onClose} />
    </Drawer>
  );
}

/**
 * The guide is mounted anew whenever its tab is chosen and forgets its search; the form stays
 * mounted and is only hidden.
 */
function HelpTabs({ onSent }: { onSent: () => void }) {
  const { t } = useT();
  const [tab, setTab] = useState('guide');
  const tabs = (['guide', 'support'] as const).map((key) => ({ key, label: t(`help.tab.${key}`) }));
  return (
    <Stack>
      <Tabs tabs={tabs} active={tab} onChange={setTab} />
      {tab === 'guide' && <Guide />}
      {/* Kept while the guide is read, with what was typed. */}
      <div hidden={tab !== 'support'}>
        <SupportForm onSent={onSent} />
      </div>
    </Stack>
  );
}
