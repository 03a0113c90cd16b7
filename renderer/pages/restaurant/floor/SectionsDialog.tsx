/*
 * Lists the floor's sections, renames them in place and adds new ones. Each row is either a name
 * with an edit button or a small form, depending on `renamed`, and a separate form at the end
 * takes a new name. Both kinds of form submit through `save`.
 */
import { Pencil, Plus } from 'lucide-react';
import { type SyntheticEvent, useState } from 'react';
import type { RestaurantSection } from '../../../../main/services/restaurant/records.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { Button, Field, IconButton, Input, Modal, Stack, useAttempt } from '../../../kit/index.ts';

export function SectionsDialog({ onClose }: { onClose: () => void }) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  const sections = useQuery('restaurant.sections').data ?? [];
  // Holds a copy of the section being renamed, including the text typed so far. As there is one
  // value, a single row can be edited at a time, and starting on another drops the unsaved text.
  const [renamed, setRenamed] = useState<RestaurantSection | null>(null);
  const [newName, setNewName] = useState('');

  // A renamed section still carries its id at run time, though the type leaves it out. A new one
  // has none, which is what tells the two apart in the call.
  async function save(event: SyntheticEvent, section: Omit<RestaurantSection, 'id'>) {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    const failed = t('restaurant.toast.save_section_failed');
    // After a failure the typed text stays, so the user can try again.
    if (!(await attempt(() => call('restaurant.saveSection', section), { failed }))) return;
    setRenamed(null);
    setNewName('');
  }

  // A new section is placed after the others by its sort order: with three in the list it gets 4.
  // A name of spaces alone can't be added.
  return (
    <Modal
      size="sm"
      title={t('restaurant.floor.sections')}
      description={t('restaurant.sections.intro')}
      onClose={onClose}
    >
      <Stack gap="s">
        {sections.map((section) => {
          const label = t('restaurant.sections.rename', { name: section.name });
          return renamed?.id === section.id ? (
            <form key={section.id} className="section-row" onSubmit={(event) => save(event, renamed)}>
              <Input
                aria-label={label}
                autoFocus
                maxLength={120}
                value={renamed.name}
                onChange={(event) => setRenamed({ ...renamed, name: event.target.value })}
              />
              <Button type="submit" variant="primary" disabled={busy}>
                {t('common.actions.save')}
              </Button>
            </form>
          ) : (
            <div key={section.id} className="section-row">
              <strong>{section.name}</strong>
              <IconButton icon={Pencil} label={label} onClick={() => setRenamed(section)} />
            </div>
          );
        })}
        <form
          className="section-row adder"
          onSubmit={(event) => save(event, { name: newName, sort_order: sections.length + 1 })}
        >
          <Field label={t('restaurant.sections.new')}>
            <Input
              maxLength={120}
              placeholder={t('restaurant.sections.placeholder')}
              value={newName}
              onChange={(event) => setNewName(event.target.value)}
            />
          </Field>
          <Button type="submit" variant="primary" icon={Plus} disabled={busy || !newName.trim()}>
            {t('common.actions.add')}
          </Button>
        </form>
      </Stack>
    </Modal>
  );
}
