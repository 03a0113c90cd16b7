import { useState } from 'react';

import type { LabelAnswers, SavedLabelTemplate } from '../../../main/services/printing/labels/records.ts';
import type { LabelTemplate } from '../../../shared/labels/template.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useAttempt, useConfirm } from '../../kit/index.ts';

export type TemplateList = LabelAnswers['labels.templates'];
export type LabelProfile = ReturnType<typeof useLabelProfile>;

/** `id` is null for the built-in template. `baseline` is the template as it was loaded. */
type WorkingCopy = { id: number | null; template: LabelTemplate; baseline: LabelTemplate };

/**
 * The working copy of a template, which is what prints whether it is saved or not. A refreshed list never replaces it.
 * `onList` gets the templates that a save or delete answered.
 */
export function useLabelProfile(
  { templates, fallback }: TemplateList,
  onList: (templates: SavedLabelTemplate[]) => void,
) {
  const { t } = useT();
  const confirm = useConfirm();
  const { busy, attempt } = useAttempt();
  const failed = t('common.toast.could_not_save');

  function copyOf(record: SavedLabelTemplate | undefined): WorkingCopy {
    const template = record
      ? { ...record.config, name: record.name }
      : { ...fallback, name: t('products.labels.default_name') };
    return { id: record?.id ?? null, template, baseline: template };
  }

  // The list has the default first.
  const [{ id, template, baseline }, setCopy] = useState(() => copyOf(templates[0]));
  const saved = templates.find((record) => record.id === id);
  const changed = JSON.stringify(template) !== JSON.stringify(baseline);

  async function loadAfterAsking(record: SavedLabelTemplate | undefined) {
    const question = {
      title: t('products.labels.profile.discard_title', { name: baseline.name }),
      message: t('products.labels.profile.discard_message'),
      confirmLabel: t('products.labels.profile.discard'),
    };
    if (!changed || (await confirm(question))) setCopy(copyOf(record));
  }

  async function save(recordId: number) {
    const list = await call('labels.saveTemplate', {
      id: recordId,
      name: template.name,
      is_default: false,
      config: template,
    });
    onList(list);
    const stored = copyOf(list.find((record) => record.id === recordId));
    setCopy((now) => {
      if (now.id !== recordId) return now;
      // What was edited while the save ran stays, as an unsaved change.
      return now.template === template ? stored : { ...stored, template: now.template };
    });
  }

  async function remove(recordId: number) {
    const list = await call('labels.deleteTemplate', { id: recordId });
    onList(list);
    setCopy(copyOf(list[0]));
  }

  return {
    template,
    /** Missing for the built-in template, and for one that was deleted elsewhere. */
    saved,
    changed,
    busy,
    edit: (edited: LabelTemplate) => setCopy((now) => ({ ...now, template: edited })),
    choose(chosenId: number) {
      const chosen = templates.find((record) => record.id === chosenId);
      if (chosen && chosen !== saved) void loadAfterAsking(chosen);
    },
    discard: () => loadAfterAsking(saved),
    save: () => saved && attempt(() => save(saved.id), { done: t('products.labels.toast.saved'), failed }),
    async saveAsNew(name: string) {
      const list = await call('labels.saveTemplate', {
        name,
        is_default: false,
        config: { ...template, name },
      });
      onList(list);
      const added = list.filter((record) => !templates.some((known) => known.id === record.id));
      setCopy(copyOf(added.sort((a, b) => b.id - a.id)[0]));
    },
    /** Marks the profile as it is saved: unsaved changes stay unsaved. */
    makeDefault: () =>
      saved &&
      attempt(async () => onList(await call('labels.saveTemplate', { ...saved, is_default: true })), {
        done: t('products.labels.profile.saved_default', { name: saved.name }),
        failed,
      }),
    remove: () =>
      saved &&
      attempt(() => remove(saved.id), {
        ask: {
          title: t('products.labels.delete.title', { name: saved.name }),
          message: t('products.labels.delete.message'),
          confirmLabel: t('common.actions.delete'),
        },
        done: t('products.labels.toast.deleted'),
        failed,
      }),
  };
}
