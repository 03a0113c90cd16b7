/*
 * Shows one of the shop's two checklists as checkboxes and sends the result to
 * staff.recordChecklist. The labels come from the settings, the ticks live in the form, and the
 * missed list in the answer decides whether the toast warns or confirms. Labels are stored and
 * compared as they stand in the settings; sayStartingText is applied only where one is shown.
 */
import { sayStartingText } from '../../../shared/settings/startingTexts.ts';
import { useSettings } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { Checkbox, FormDialog, useForm, useToast } from '../../kit/index.ts';

/** Ticks off the shop's opening or closing checklist. Items may stay unticked: they are recorded as not done. */
export function ChecklistModal({ kind, onClose }: { kind: 'opening' | 'closing'; onClose: () => void }) {
  const translator = useT();
  const { t } = translator;
  const toast = useToast();
  const labels = useSettings().checklists[kind];
  const form = useForm({
    initial: { ticked: [] as string[] },
    // Sends the whole list, not only the ticks: with labels A and B and just B ticked, A goes out
    // as done false and B as done true.
    save: ({ ticked }) =>
      call('staff.recordChecklist', {
        kind,
        items: labels.map((label) => ({ label, done: ticked.includes(label) })),
      }),
    failed: t('sales.cash.checklist.failed'),
    onSaved: ({ missed }) =>
      toast.push({
        title: t('sales.cash.checklist.recorded'),
        level: missed.length > 0 ? 'warning' : 'success',
        body:
          missed.length > 0
            ? t('sales.cash.checklist.not_done', {
                items: missed.map((label) => sayStartingText(translator, label)).join(', '),
              })
            : t('sales.cash.checklist.all_done'),
      }),
    onClose,
  });
  // Ticks are kept by label text, so two items with the same text tick and untick together.
  const { ticked } = form.values;
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t(`sales.cash.${kind}_list`)}
      saveLabel={t('sales.cash.checklist.record')}
      canSave={labels.length > 0}
    >
      {labels.length === 0 && <p className="muted">{t('sales.cash.checklist.empty')}</p>}
      {labels.map((label, place) => (
        <Checkbox
          key={place}
          label={sayStartingText(translator, label)}
          checked={ticked.includes(label)}
          onChange={(done) =>
            form.set({ ticked: done ? [...ticked, label] : ticked.filter((one) => one !== label) })
          }
        />
      ))}
    </FormDialog>
  );
}
