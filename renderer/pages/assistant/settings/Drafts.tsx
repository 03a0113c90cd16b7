/*
 * Shows the assistant's drafts in a settings card, passing the query from useDrafts straight to
 * the list.
 */
import { useT } from '../../../core/language.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import { DraftList, useDrafts } from '../DraftList.tsx';

export function Drafts() {
  const { t } = useT();
  return (
    <SettingsCard title={t('ai.settings.drafts.title')} description={t('ai.settings.drafts.lead')}>
      <DraftList query={useDrafts()} />
    </SettingsCard>
  );
}
