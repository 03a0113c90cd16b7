import { useT } from '../../../core/language.ts';
import { useSettings, useSettingsForm } from '../../../features/settings/index.ts';

/** The one section of the settings that serves both table ordering and ordering ahead. */
export function useQrOrderingForm() {
  const { t } = useT();
  const { qr_ordering } = useSettings();
  return useSettingsForm({
    initial: { ...qr_ordering, base_url: qr_ordering.base_url ?? '' },
    patch: (values) => ({ qr_ordering: { ...values, base_url: values.base_url.trim() || null } }),
    done: t('common.toast.saved'),
  });
}
