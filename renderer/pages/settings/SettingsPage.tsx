import { useT } from '../../core/language.ts';
import { Page } from '../../shell/Page.tsx';

export default function SettingsPage() {
  const { t } = useT();
  return (
    <Page title={t('settings.title')} description={t('settings.description')}>
      {null}
    </Page>
  );
}
