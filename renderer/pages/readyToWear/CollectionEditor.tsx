/*
 * Shows a dialog that creates a collection or edits a stored one, together with its dated markdown
 * steps. The steps are held in the form as rows with text percentages and a local key, and are
 * turned into plain dates and numbers at saving. Rows left unfinished are dropped there without a
 * message.
 */
import { Plus } from 'lucide-react';
import type { Collection } from '../../../main/services/readyToWear/records.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { useMakingT } from '../../features/making/index.ts';
import {
  Button,
  DateField,
  DateInput,
  FormDialog,
  FormGrid,
  LineItems,
  NumberInput,
  Section,
  TextField,
  ToggleField,
  useForm,
} from '../../kit/index.ts';

/**
 * Limits only the adding of steps by button. It does not trim a collection that already has more.
 */
const MOST_STEPS = 12;

export function CollectionEditor({ collection, onClose }: { collection?: Collection; onClose: () => void }) {
  const { t } = useMakingT();
  // Without a collection the fields start blank. A stored step takes its position as its key,
  // which gives the list a stable identity per row while dates and percentages change.
  const form = useForm({
    initial: {
      name: collection?.name ?? '',
      season: collection?.season ?? '',
      launch_date: collection?.launch_date ?? '',
      steps: (collection?.markdowns ?? []).map(({ starts_on, percent }, key) => ({
        key,
        starts_on,
        percent: String(percent),
      })),
      is_active: collection?.is_active !== 0,
    },
    // Leaves the local key behind and sends a step only if it has a date and a percentage above 0.
    // Of three rows with a date and "20", a date and nothing, and no date and "30", just the first
    // is sent. A new collection goes out with an undefined id.
    save: ({ steps, ...fields }) =>
      call('rtw.saveCollection', {
        ...fields,
        id: collection?.id,
        markdowns: steps
          .map(({ starts_on, percent }) => ({ starts_on, percent: readNumber(percent) ?? 0 }))
          .filter(({ starts_on, percent }) => starts_on && percent > 0),
      }),
    done: { title: t('fashion.rtw.saved'), body: t('fashion.rtw.saved_body') },
    failed: t('common.toast.could_not_save'),
    onClose,
  });
  // The name is read here for canSave, which refuses one made up of spaces alone.
  const { name, steps } = form.values;

  function addStep() {
    // One above the highest key in use, so a new row cannot share a key with one on screen. Keys 0
    // and 2, left after 1 was removed, give 3. The -1 makes the first key 0 when there are no
    // steps, where Math.max would otherwise return -Infinity.
    const key = Math.max(-1, ...steps.map((step) => step.key)) + 1;
    form.set({ steps: [...steps, { key, starts_on: '', percent: '' }] });
  }

  return (
    <FormDialog
      form={form}
      title={
        collection
          ? t('fashion.measure.edit_template', { name: collection.name })
          : t('fashion.rtw.new_collection')
      }
      canSave={name.trim() !== ''}
    >
      <TextField
        {...form.field('name')}
        label={t('fashion.groups.name')}
        placeholder={t('fashion.rtw.name_placeholder')}
        maxLength={120}
        required
        autoFocus
      />
      <FormGrid columns={2}>
        <TextField
          {...form.field('season')}
          label={t('fashion.rtw.season')}
          placeholder={t('fashion.rtw.season_placeholder')}
          maxLength={80}
        />
        <DateField {...form.field('launch_date')} label={t('fashion.rtw.launch')} />
      </FormGrid>
      <Section title={t('fashion.rtw.markdowns')}>
        <LineItems
          label={t('fashion.rtw.markdowns')}
          lines={steps}
          onChange={(changed) => form.set({ steps: changed })}
          lineKey={({ key }) => key}
          removeLabel={() => t('fashion.rtw.remove_markdown')}
          columns={[
            {
              header: t('fashion.rtw.from'),
              cell: (step, change) => (
                <DateInput
                  aria-label={t('fashion.rtw.from')}
                  value={step.starts_on}
                  onChange={(starts_on) => change({ starts_on })}
                />
              ),
            },
            {
              header: t('fashion.rtw.off_pct'),
              width: 120,
              // The percentage stays text while it is typed, so the field can be empty, and
              // becomes a number at saving.
              cell: (step, change) => (
                <NumberInput
                  aria-label={t('fashion.rtw.off_pct')}
                  min={0}
                  max={99}
                  value={step.percent}
                  onChange={(percent) => change({ percent })}
                />
              ),
            },
          ]}
        >
          <Button type="button" size="sm" icon={Plus} disabled={steps.length >= MOST_STEPS} onClick={addStep}>
            {t('fashion.rtw.add_markdown')}
          </Button>
        </LineItems>
      </Section>
      <ToggleField {...form.field('is_active')} label={t('fashion.rtw.on_sale')} />
    </FormDialog>
  );
}
