/*
 * Lists the business types in use and lets a person with the right to manage settings add or
 * remove the additional ones. There is no form to submit: both actions go through one sender,
 * which makes the call and applies the returned bootstrap to the app store. Removal first works
 * out what open work would disappear and asks for confirmation, while adding goes straight to the
 * call. The choice in the adder is local state until then.
 */
import { Plus, Trash2 } from 'lucide-react';
import { useState } from 'react';

import { type BusinessType, businessTypesInUse } from '../../../../shared/business/businessTypes.ts';
import { businessTypeName } from '../../../../shared/business/labels.ts';
import { BUSINESS_TYPE_LIST } from '../../../../shared/business/resolution.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { SettingsCard, useSettings } from '../../../features/settings/index.ts';
import { Button, IconButton, SelectField, Tag, useAttempt, useConfirm } from '../../../kit/index.ts';
import { useUnfinishedWork } from './useUnfinishedWork.ts';
import './business.css';

/** The trades that the business carries. Adding or removing one is saved at once. */
export function BusinessTypesCard() {
  const translator = useT();
  const { t } = translator;
  const settings = useSettings();
  // The first entry is treated as the main type: it gets the accent tag and no remove button. The
  // entries after it can be removed.
  const inUse = businessTypesInUse(settings);
  const confirm = useConfirm();
  const unfinishedWork = useUnfinishedWork();
  // Without this right the list is still shown, but the remove buttons and the adder are left out.
  const mayChange = useApp((app) => app.can('settings.manage'));
  const [chosen, setChosen] = useState<BusinessType | null>(null);
  const { busy, attempt } = useAttempt();
  const nameOf = (type: BusinessType) => businessTypeName(translator, type);

  // Both channels take the same payload and answer with a bootstrap, so adding and removing differ
  // just in channel and success text. Applying the bootstrap happens inside the attempt, so a
  // failure there is reported like a failed call.
  const send = (
    channel: 'business.addType' | 'business.removeType',
    business_type: BusinessType,
    done: string,
  ) =>
    attempt(
      async () => useApp.getState().applyBootstrap((await call(channel, { business_type })).bootstrap),
      {
        done,
        failed: t('common.toast.could_not_save'),
      },
    );

  // The choice is cleared only after a truthy result, so otherwise it stays selected for another
  // try.
  async function add(type: BusinessType) {
    if (await send('business.addType', type, t('settings.business_types.added', { type: nameOf(type) })))
      setChosen(null);
  }

  async function remove(type: BusinessType) {
    // The list as it would be after the removal, used just to ask about open work; the call itself
    // sends the single type. With extras A, B and C, removing B checks against A and C.
    const extra_business_types = settings.extra_business_types.filter((other) => other !== type);
    // The open work is awaited while the message is being built, so the dialog does not appear
    // until that answer is there.
    const confirmed = await confirm({
      title: t('settings.business_types.remove_title', { type: nameOf(type) }),
      message: [
        t('settings.business_types.remove_message'),
        await unfinishedWork({ extra_business_types }),
      ].join(' '),
      confirmLabel: t('settings.business_types.remove', { type: nameOf(type) }),
    });
    if (!confirmed) return;
    await send('business.removeType', type, t('settings.business_types.removed', { type: nameOf(type) }));
  }

  // Types already in use are not offered, so the adder cannot pick a duplicate from the list
  // shown.
  const others = BUSINESS_TYPE_LIST.filter(({ type }) => !inUse.includes(type));
  return (
    <SettingsCard
      title={t('settings.business_types.title')}
      description={t('settings.business_types.description')}
    >
      <ul className="business-types" aria-label={t('settings.business_types.in_use')}>
        {inUse.map((type, index) => (
          <li key={type}>
            <strong>{nameOf(type)}</strong>
            <Tag tone={index === 0 ? 'accent' : 'neutral'}>
              {t(index === 0 ? 'settings.business_types.main' : 'settings.business_types.also')}
            </Tag>
            {index > 0 && mayChange && (
              <IconButton
                icon={Trash2}
                label={t('settings.business_types.remove', { type: nameOf(type) })}
                disabled={busy}
                onClick={() => remove(type)}
              />
            )}
          </li>
        ))}
      </ul>
      {mayChange && (
        <div className="settings-adder">
          <SelectField
            value={chosen}
            onChange={setChosen}
            label={t('settings.business_types.add_label')}
            options={[
              { value: null, label: t('settings.business_types.choose') },
              ...others.map(({ type }) => ({ value: type, label: nameOf(type) })),
            ]}
          />
          <Button
            type="button"
            variant="primary"
            icon={Plus}
            disabled={!chosen || busy}
            onClick={() => chosen && add(chosen)}
          >
            {t('settings.business_types.add')}
          </Button>
        </div>
      )}
    </SettingsCard>
  );
}
