import { useT } from '../core/language.ts';
import { useConfirm } from './Confirm.tsx';

/**
 * For the `onClose` of a sheet with a long form: a press beside it or Escape asks first when there is something to
 * lose. The form's own Cancel means it, and closes at once.
 */
export function useGuardedClose(changed: boolean, onClose: () => void): () => void {
  const { t } = useT();
  const confirm = useConfirm();
  return async () => {
    const sure =
      !changed ||
      (await confirm({
        title: t('common.discard.title'),
        message: t('common.discard.message'),
        confirmLabel: t('common.discard.confirm'),
        cancelLabel: t('common.discard.keep'),
      }));
    if (sure) onClose();
  };
}
