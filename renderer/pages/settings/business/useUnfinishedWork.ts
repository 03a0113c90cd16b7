import type { AllModuleSwitches } from '../../../../shared/business/modules.ts';
import { MODULE_KEYS } from '../../../../shared/business/modules.ts';
import { call } from '../../../core/calls.ts';
import { money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';

/** Says, module by module, what is still open and goes out of sight when they are switched off; empty for nothing. */
export function useUnfinishedWork() {
  const { t } = useT();
  return async (before: AllModuleSwitches, after: AllModuleSwitches): Promise<string> => {
    const modules = MODULE_KEYS.filter((key) => before[key] && !after[key]);
    const open = modules.length > 0 ? await call('business.unfinishedWork', { modules }) : [];
    return open
      .map(({ module, records: count, paid, owing }) =>
        t('settings.modules.unfinished', {
          module: t(`business.module.${module}.label`),
          count,
          paid: money(paid),
          owing: money(owing),
        }),
      )
      .join(' ');
  };
}
