/*
 * Lists the garment types as chips, with a small form above them to add one and a dialog to change
 * the one that was clicked. Adding and changing go through the same call, `laundry.saveGarment`:
 * without an id it adds, with one it changes that garment. The list comes from the query handed in
 * by the page, and the card itself remembers just the typed name and the garment being edited.
 */
import { Plus, Shirt } from 'lucide-react';
import { type SyntheticEvent, useState } from 'react';
import type { GarmentType } from '../../../../main/services/laundry/records.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import type { Query } from '../../../core/queries.ts';
import {
  Button,
  Chip,
  ChipRow,
  classes,
  EmptyState,
  FormDialog,
  Input,
  Loaded,
  TextField,
  TitledCard,
  ToggleField,
  useAttempt,
  useEditedRow,
  useForm,
} from '../../../kit/index.ts';

export function GarmentsCard({ query }: { query: Query<GarmentType[]> }) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  const [name, setName] = useState('');
  const [edited, setEdited] = useEditedRow(query.data);
  const title = t('trades.services.garment_types');

  // Without `preventDefault` the browser would submit the form itself and reload the page. The
  // name is cleared only after a successful attempt, so a refused one stays in the box to be
  // corrected.
  async function add(event: SyntheticEvent) {
    event.preventDefault();
    const failed = t('common.toast.could_not_save');
    if (await attempt(() => call('laundry.saveGarment', { name: name.trim() }), { failed })) setName('');
  }

  // Garments no longer offered stay in the row under a class of their own, because clicking their
  // chip is the way to offer them again. The add button is disabled for a blank name, which also
  // keeps Enter from submitting the form.
  return (
    <TitledCard title={title} sub={t('trades.laundry.garments_hint')}>
      <form className="garment-adder" onSubmit={add}>
        <Input
          aria-label={title}
          placeholder={t('trades.services.garment_placeholder')}
          maxLength={120}
          value={name}
          onChange={(event) => setName(event.target.value)}
        />
        <Button type="submit" icon={Plus} disabled={busy || !name.trim()}>
          {t('common.actions.add')}
        </Button>
      </form>
      <Loaded query={query}>
        {(garments) =>
          garments.length === 0 ? (
            <EmptyState
              icon={Shirt}
              title={t('trades.services.garments_empty_title')}
              message={t('trades.services.garments_empty_message')}
            />
          ) : (
            <ChipRow aria-label={title}>
              {garments.map((garment) => (
                <Chip
                  key={garment.id}
                  className={classes(!garment.is_active && 'hidden-garment')}
                  onClick={() => setEdited(garment)}
                >
                  {garment.name}
                </Chip>
              ))}
            </ChipRow>
          )
        }
      </Loaded>
      {edited && <GarmentDialog garment={edited} onClose={() => setEdited(null)} />}
    </TitledCard>
  );
}

/**
 * Mounted while a garment is being edited, and starts from the values of that garment.
 */
function GarmentDialog({ garment, onClose }: { garment: GarmentType; onClose: () => void }) {
  const { t } = useT();
  // `is_active` is stored as a number, but the toggle works with a boolean. A refusal for a
  // duplicate is tied to the name, the field that has to change.
  const form = useForm({
    initial: { name: garment.name, is_active: Boolean(garment.is_active) },
    save: (values) => call('laundry.saveGarment', { ...values, id: garment.id }),
    refusals: { duplicate: 'name' },
    failed: t('common.toast.could_not_save'),
    onClose,
  });
  // A name of nothing but spaces cannot be saved, since the test trims it first.
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('trades.laundry.garment_edit_title')}
      canSave={form.values.name.trim() !== ''}
    >
      <TextField
        {...form.field('name')}
        label={t('trades.services.name')}
        maxLength={120}
        required
        autoFocus
      />
      <ToggleField {...form.field('is_active')} label={t('trades.laundry.garment_offered')} />
    </FormDialog>
  );
}
