/*
 * Works out which modules a settings change would switch off and what open records or money they
 * still hold. One hook returns that as text, and the other wraps the text into a confirmation
 * question.
 */
import { MODULE_KEYS, type ModuleKey } from '../../../../shared/business/modules.ts';
import { modulesInForce } from '../../../../shared/business/resolution.ts';
import type { SettingsPatch } from '../../../../shared/settings/settings.ts';
import { withTypeChangeModules } from '../../../../shared/settings/typeChange.ts';
import { call } from '../../../core/calls.ts';
import { money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useSettings } from '../../../features/settings/index.ts';

/** Says, module by module, what is still open and goes out of sight with this change; empty for nothing. */
export function useUnfinishedWork() {
  const { t } = useT();
  const settings = useSettings();
  return async (change: SettingsPatch): Promise<string> => {
    const before = modulesInForce(settings);
    // The change is laid over the current settings, with whatever withTypeChangeModules derives
    // from it, so both sides are judged by the same function.
    const after = modulesInForce({ ...settings, ...withTypeChangeModules(settings, change) });
    // Keeps modules that go from on to off. If A and B are on before and A and C after, only B
    // remains.
    const modules = MODULE_KEYS.filter((key) => before[key] && !after[key]);
    // With no module lost, the call is skipped and the text ends up empty.
    const open = modules.length > 0 ? await call('business.unfinishedWork', { modules }) : [];
    return open
      .map(({ module, records: count, paid, owing }) =>
        t(textFor(module, paid || owing), {
          module: t(`business.module.${module}.label`),
          count,
          paid: money(paid),
          owing: money(owing),
        }),
      )
      .join(' ');
  };
}

/**
 * The amount is paid, or owing when paid is 0: 0 and 50 give 50 and the text with money, 0 and 0
 * the text about records. Serials have their own text whatever the amount.
 */
function textFor(module: ModuleKey, money: number) {
  if (module === 'serials') return 'settings.modules.unfinished_serials';
  return money ? 'settings.modules.unfinished' : 'settings.modules.unfinished_records';
}

/** The question before a change that takes open work out of sight; false where nothing is open. */
export function useUnfinishedQuestion() {
  const { t } = useT();
  const unfinishedWork = useUnfinishedWork();
  return async (change: SettingsPatch) => {
    const message = await unfinishedWork(change);
    const title = t('settings.modules.unfinished_title');
    return message !== '' && { title, message, confirmLabel: t('settings.modules.switch_off') };
  };
}
