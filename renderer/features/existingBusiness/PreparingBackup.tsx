import { useT } from '../../core/language.ts';
import { Button, Modal, Spinner, Stack } from '../../kit/index.ts';

/** Covers the page while a backup is checked and copied, before anybody has confirmed that it is restored. */
export function PreparingBackup({ onCancel }: { onCancel: () => void }) {
  const { t } = useT();
  return (
    <Modal
      size="sm"
      dismissible={false}
      title={t('settings.backup.preparing_title')}
      onClose={onCancel}
      footer={
        <Button type="button" autoFocus onClick={onCancel}>
          {t('common.actions.cancel')}
        </Button>
      }
    >
      <Stack>
        <Spinner label={t('settings.backup.preparing')} />
        <p className="settings-note">{t('settings.backup.preparing_hint')}</p>
      </Stack>
    </Modal>
  );
}
