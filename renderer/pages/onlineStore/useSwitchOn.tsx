import type { WooConnectionSummary } from '../../../main/services/onlineStore/records.ts';
import type { WooOptions } from '../../../shared/onlineStore/onlineStore.ts';
import { call } from '../../core/calls.ts';
import { date } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { storedText } from '../../core/refusals.ts';
import { useConfirm, useToast } from '../../kit/index.ts';

/**
 * Asks what only the shop knows before a store is first synced: whether products that only one side has are the same under two
 * names, and whether orders come in that were placed before. Answers with the options to begin with, false where the shop
 * looks first, or null when the website can't be asked, which a toast says.
 */
function useMayBegin(): (connection: WooConnectionSummary) => Promise<WooOptions | false | null> {
  const { t } = useT();
  const { push } = useToast();
  const confirm = useConfirm();
  return async ({ id, options, metrics }) => {
    // One that is connected again goes on with its pairs.
    if (metrics.linked.products > 0) return options;
    const { problem, unsent, ...names } = await call('woo.beforeFirstSync', { id });
    if (problem) {
      push({ level: 'error', title: storedText(problem) });
      return null;
    }
    const areDifferent =
      names.till.length === 0 ||
      names.store.length === 0 ||
      (await confirm({
        title: t('settings.online_store.apart.title'),
        message: (
          <>
            <p>{t('settings.online_store.apart.message')}</p>
            <div className="store-apart">
              {(['till', 'store'] as const).map((side) => (
                <section key={side}>
                  <h3>{t(`settings.online_store.apart.${side}`)}</h3>
                  <ul>
                    {names[side].map((name, place) => (
                      <li key={place}>{name}</li>
                    ))}
                  </ul>
                </section>
              ))}
            </div>
          </>
        ),
        confirmLabel: t('settings.online_store.apart.different'),
        cancelLabel: t('settings.online_store.apart.check'),
        tone: 'primary',
        focusCancel: true,
      }));
    if (!areDifferent) return false;
    let isUndecided = false;
    const takesUnsent =
      unsent !== null &&
      (await confirm({
        title: t('settings.online_store.unsent.title'),
        message: t('settings.online_store.unsent.message', { count: unsent.count, day: date(unsent.since) }),
        confirmLabel: t('settings.online_store.unsent.take'),
        cancelLabel: t('settings.online_store.unsent.leave'),
        tone: 'primary',
        onClosed: () => {
          isUndecided = true;
        },
      }));
    if (isUndecided) return false;
    return takesUnsent ? { ...options, import_orders_from: unsent.since } : options;
  };
}

/** Answers with the store once it is on, or else like `useMayBegin`. */
export function useSwitchOn(): (
  connection: WooConnectionSummary,
) => Promise<WooConnectionSummary | false | null> {
  const mayBegin = useMayBegin();
  return async (connection) => {
    const options = await mayBegin(connection);
    const { id, name, store_url } = connection;
    return options && call('woo.saveConnection', { id, name, store_url, is_active: true, options });
  };
}
