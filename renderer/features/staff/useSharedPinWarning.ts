import { useT } from '../../core/language.ts';
import { useToast } from '../../kit/index.ts';

/** Says that somebody else has a new PIN too. Later nobody can find out, since PINs are stored so that none can be read. */
export function useSharedPinWarning(): (taken: boolean) => void {
  const { t } = useT();
  const { push } = useToast();
  return (taken) => {
    if (!taken) return;
    push({ title: t('staff.users.pin_taken'), body: t('staff.users.pin_taken_body'), level: 'warning' });
  };
}
