import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useAttempt, useSavedFile } from '../../kit/index.ts';

/** Saves the codes of a batch as a CSV file, and reports where it went. */
export function useBatchExport() {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  const reportSaved = useSavedFile();
  const exportBatch = (batch_no: string) =>
    attempt(
      async () => {
        const saved = await call('giftcards.batchExport', { batch_no });
        reportSaved(saved, {
          title: t('sales.gift_cards.batch.exported'),
          body: t('sales.gift_cards.batch.exported_count', { count: saved.rows }),
        });
      },
      { failed: t('sales.gift_cards.batch.export_failed') },
    );
  return { exportBatch, busy };
}
