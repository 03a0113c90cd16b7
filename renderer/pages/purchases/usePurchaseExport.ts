import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useAttempt, useSavedFile } from '../../kit/index.ts';

/** Saves the list of orders, one order's lines or the template, and tells where the file went. */
export function usePurchaseExport(what: ChannelInput<'purchasing.exportCsv'>, title: string) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  const reportSaved = useSavedFile();
  const save = async () => reportSaved(await call('purchasing.exportCsv', what), { title });
  return { loading: busy, onClick: () => attempt(save, { failed: t('purchasing.export_failed') }) };
}
