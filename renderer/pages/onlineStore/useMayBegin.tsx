import type { WooConnectionSummary } from '../../../main/services/onlineStore/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { storedText } from '../../core/refusals.ts';
import { useConfirm, useToast } from '../../kit/index.ts';

/**
 * Asks about the products that only one side has, before the first sync makes them on the other one too. Null when the website
 * can't be asked, which a toast says.
 */
export function useMayBegin(): (connection: WooConnectionSummary) => Promise<boolean | null> {
  const { t } = useT();
  const { push } = useToast();
  const confirm = useConfirm();
  return async ({ id, options, metrics }) => {
    // One that is connected again goes on with its pairs.
    if (options.products === 'off' || metrics.linked.products > 0) return true;
    const { problem, ...names } = await call('woo.productsApart', { id });
    if (problem) {
      push({ level: 'error', title: storedText(problem) });
      return null;
    }
    if (names.till.length === 0 || names.store.length === 0) return true;
    return confirm({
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
    });
  };
}
