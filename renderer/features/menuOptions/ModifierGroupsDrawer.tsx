/*
 * Shows the stored groups in a drawer and opens GroupEditor next to it for a new or an existing
 * one. The `restaurant.modifierGroups` query holds the list; the answers to reordering and
 * deleting, and what GroupEditor hands to `onSaved`, are written back into it with `setData`. What
 * the editor starts from is derived: `opened` says which group was picked, and while the list has
 * a group with that id, the draft is built from the listed group.
 */
import { ArrowDown, ArrowUp, ListChecks, Plus, Trash2 } from 'lucide-react';
import { useMemo, useState } from 'react';
import type { ListedGroup, ListedOption } from '../../../main/services/catalogue/modifiers/records.ts';
import { call } from '../../core/calls.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import {
  Button,
  Drawer,
  EmptyState,
  IconButton,
  Loaded,
  moveItem,
  RecordLines,
  Row,
  useAttempt,
} from '../../kit/index.ts';
import { GroupEditor } from './GroupEditor.tsx';
import { draftOf, type GroupDraft, type Named, newDraft } from './groupDraft.ts';
import { groupRuleLabel } from './groupRuleLabel.ts';
import './menuOptions.css';

/** Lists, orders, edits and deletes the groups of menu options. Draw it while it is open. */
export function ModifierGroupsDrawer({ onClose }: { onClose: () => void }) {
  const { t } = useT();
  const { attempt } = useAttempt();
  const query = useQuery('restaurant.modifierGroups', {});
  // Null means that no editor is drawn. A new draft has no id, so the lookup below finds nothing
  // and the draft is `opened` itself. For a listed group, `opened` supplies the id and the dish
  // names that were already fetched.
  const [opened, setOpened] = useState<GroupDraft | null>(null);
  // Looked up on each render, so a changed list reaches the draft. If the group has gone from the
  // list, the draft falls back to `opened`, as it was when the editor was opened.
  const stored = query.data?.find(({ id }) => id === opened?.id);
  // Worked out once for each change, since a blank option has a key of its own.
  const draft = useMemo(
    () => (opened && stored ? draftOf(stored, namesOf(stored.product_ids, opened.products)) : opened),
    [opened, stored],
  );

  // The dish names are fetched side by side before the editor opens. A failed lookup for dish 12
  // becomes the name `#12` instead of a rejection, since a single rejection would make
  // `Promise.all` reject and the editor would not open.
  async function edit(group: ListedGroup) {
    const dishes = group.product_ids.map((id) =>
      call('products.get', { id }).then(
        ({ name }) => ({ id, name }),
        () => ({ id, name: `#${id}` }),
      ),
    );
    setOpened(draftOf(group, await Promise.all(dishes)));
  }

  function reorder(groups: ListedGroup[]) {
    // Shows the new order before the call answers; the answer then replaces it. `revalidate` is
    // handed over for a refusal, as the list would otherwise keep showing an order that was not
    // stored.
    query.setData(groups);
    const ids = groups.map(({ id }) => id);
    return attempt(async () => query.setData(await call('restaurant.saveModifierGroupOrder', { ids })), {
      failed: t('products.modifiers.toast.reorder_failed'),
      refused: query.revalidate,
    });
  }

  // Unlike reordering, this changes nothing in the list up front: the line goes once the call has
  // answered and its answer is set as the new list.
  const remove = ({ id, name }: ListedGroup) =>
    attempt(async () => query.setData(await call('restaurant.deleteModifierGroup', { id })), {
      ask: {
        title: t('products.modifiers.delete.title', { name }),
        message: t('products.modifiers.delete.message'),
        confirmLabel: t('products.modifiers.delete.confirm'),
      },
      failed: t('products.modifiers.toast.delete_failed'),
    });

  function groupLine(group: ListedGroup, groups: ListedGroup[]) {
    const { name } = group;
    // Found by identity, so `groups` must be the very array that `group` came from. The place
    // decides the arrows: with three groups, place 0 can't go up and place 2 can't go down. A lone
    // group has both arrows disabled.
    const place = groups.indexOf(group);
    return (
      <>
        <GroupSummary group={group} />
        <Row gap="xs" className="menu-option-actions">
          <IconButton
            icon={ArrowUp}
            label={t('products.modifiers.move_up', { name })}
            disabled={place === 0}
            onClick={() => reorder(moveItem(groups, place, place - 1))}
          />
          <IconButton
            icon={ArrowDown}
            label={t('products.modifiers.move_down', { name })}
            disabled={place === groups.length - 1}
            onClick={() => reorder(moveItem(groups, place, place + 1))}
          />
          <Button
            type="button"
            size="sm"
            aria-label={t('products.modifiers.drawer.edit_title', { name })}
            onClick={() => edit(group)}
          >
            {t('common.actions.edit')}
          </Button>
          <IconButton
            icon={Trash2}
            label={t('products.modifiers.delete.aria', { name })}
            onClick={() => remove(group)}
          />
        </Row>
      </>
    );
  }

  return (
    <>
      <Drawer
        size="lg"
        title={t('products.modifiers.drawer.title')}
        description={t('products.modifiers.drawer.description')}
        onClose={onClose}
        footer={
          <Button type="button" variant="primary" icon={Plus} onClick={() => setOpened(newDraft())}>
            {t('products.modifiers.new_group')}
          </Button>
        }
      >
        <Loaded query={query}>
          {(groups) =>
            groups.length === 0 ? (
              <EmptyState
                icon={ListChecks}
                title={t('products.modifiers.empty.title')}
                message={t('products.modifiers.empty.message')}
              />
            ) : (
              <RecordLines items={groups}>{(group) => groupLine(group, groups)}</RecordLines>
            )
          }
        </Loaded>
      </Drawer>
      {draft && <GroupEditor initial={draft} onSaved={query.setData} onClose={() => setOpened(null)} />}
    </>
  );
}

/**
 * Reuses the names that `edit` fetched, so a changed list needs no further calls. With ids 3 and 8
 * and only 3 known, 8 is named `#8`. The result keeps the order of `ids`.
 */
const namesOf = (ids: readonly number[], known: readonly Named[]): Named[] =>
  ids.map((id) => known.find((dish) => dish.id === id) ?? { id, name: `#${id}` });

function GroupSummary({ group }: { group: ListedGroup }) {
  const translator = useT();
  const { t } = translator;
  // Used by both summary texts. `count` is the number of dishes that have the group, not the
  // number of its options.
  const summary = { rule: groupRuleLabel(translator, group), count: group.product_ids.length };

  // A price of 0 leaves the bare name. The priced text is built first and then wrapped, so an
  // option that is off still shows its price.
  function optionText({ name, price, is_active }: ListedOption): string {
    const option = price ? t('products.modifiers.list.option_priced', { name, price: money(price) }) : name;
    return is_active ? option : t('products.modifiers.list.option_off', { option });
  }

  return (
    <div>
      <strong>{group.name}</strong>
      <small>
        {group.free_quantity > 0
          ? t('products.modifiers.list.summary_free', { ...summary, free: group.free_quantity })
          : t('products.modifiers.list.summary', summary)}
      </small>
      <small>{group.options.map(optionText).join(', ')}</small>
    </div>
  );
}
