/*
 * Shows the menu option groups asked for one product as an ordered list, and lets a user with the
 * manage permission reorder, drop and add groups. Two queries feed it: the groups the product has
 * now, and the full set from which the ones still free to add are worked out. Moving, dropping and
 * adding all build a new list of ids and hand it to one save function, whose reply replaces the
 * data of the first query and so redraws the list. Nothing is drawn while the restaurant module is
 * off, and an unsaved product gets a hint in place of the list.
 */
import { ArrowDown, ArrowUp, X } from 'lucide-react';
import { useState } from 'react';
import type { ListedGroup } from '../../../main/services/catalogue/modifiers/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { groupRuleLabel, ModifierGroupsDrawer } from '../../features/menuOptions/index.ts';
import { Button, Combobox, IconButton, Row, Section, useAttempt } from '../../kit/index.ts';

/** Which menu options the till asks about when the product is sold, in their order. */
export function ProductModifiers({ productId }: { productId: number | null }) {
  const translator = useT();
  const { t } = translator;
  const inUse = useApp((app) => app.moduleOn('restaurant'));
  const mayManage = useApp((app) => app.can('restaurant.manage'));
  const saved = inUse && productId !== null;
  const asked = useQuery(
    'restaurant.productModifierGroups',
    { product_id: productId ?? 0 },
    { enabled: saved },
  );
  // The full set serves just the picker at the bottom, which needs the manage permission, so it is
  // not fetched for others.
  const all = useQuery('restaurant.modifierGroups', {}, { enabled: saved && mayManage });
  const { busy, attempt } = useAttempt();
  // This return has to stay below the hooks above, because React needs the same hooks in the same
  // order on each render.
  if (!inUse) return null;
  const title = t('products.modifiers.product.heading');
  const manage = mayManage && <ManageButton />;
  if (productId === null)
    return <Section title={title} action={manage} hint={t('products.modifiers.product.save_first')} />;

  const groups = asked.data ?? [];
  // With groups 1, 2 and 3 in all and 2 already on the product, 1 and 3 remain to be offered.
  const others = all.data?.filter((group) => !groups.some((own) => own.id === group.id)) ?? [];
  const summary = (group: ListedGroup) =>
    t('products.modifiers.product.group_summary', {
      rule: groupRuleLabel(translator, group),
      options: group.options.map((option) => option.name).join(', '),
    });

  // Takes the complete list in its new order, not a change to it: an id left out is a group no
  // longer asked. The reply is put into the query at once, so the list needs no second fetch.
  const save = (group_ids: number[]) =>
    attempt(
      async () =>
        asked.setData(
          await call('restaurant.setProductModifierGroups', { product_id: productId, group_ids }),
        ),
      { failed: t('products.modifiers.product.save_failed') },
    );
  const ids = groups.map((group) => group.id);
  // Exchanges the group at this place with the one after it: for ids 4, 7, 9, place 1 gives 4, 9,
  // 7. The up button therefore passes the place before its own. Both places must exist, which the
  // disabled buttons at either end of the list ensure.
  const swap = (place: number) => save(ids.with(place, ids[place + 1]!).with(place + 1, ids[place]!));

  return (
    <Section title={title} action={manage} hint={groups.length === 0 && t('products.modifiers.product.none')}>
      {groups.length > 0 && (
        <ol className="product-groups">
          {groups.map((group, place) => (
            <li key={group.id}>
              <span>
                {group.name}
                <small>{summary(group)}</small>
              </span>
              {mayManage && (
                <Row gap="xs">
                  <IconButton
                    icon={ArrowUp}
                    disabled={busy || place === 0}
                    label={t('products.modifiers.product.earlier', { name: group.name })}
                    onClick={() => swap(place - 1)}
                  />
                  <IconButton
                    icon={ArrowDown}
                    disabled={busy || place === groups.length - 1}
                    label={t('products.modifiers.product.later', { name: group.name })}
                    onClick={() => swap(place)}
                  />
                  <IconButton
                    icon={X}
                    disabled={busy}
                    label={t('products.modifiers.product.stop', { name: group.name })}
                    onClick={() => save(ids.filter((id) => id !== group.id))}
                  />
                </Row>
              )}
            </li>
          ))}
        </ol>
      )}
      {mayManage && all.data && (
        <Combobox
          aria-label={t('products.modifiers.product.add_label')}
          value=""
          disabled={all.data.length === 0}
          placeholder={t(
            all.data.length > 0
              ? 'products.modifiers.product.add_placeholder'
              : 'products.modifiers.product.add_placeholder_empty',
          )}
          emptyText={others.length === 0 ? t('products.modifiers.product.all_asked') : undefined}
          options={others.map((group) => ({
            value: String(group.id),
            label: group.name,
            hint: summary(group),
          }))}
          onChange={(id) => save([...ids, Number(id)])}
        />
      )}
    </Section>
  );
}

/**
 * Keeps its own open state, and mounts the drawer just while it is open, so that each opening
 * starts with a fresh drawer.
 */
function ManageButton() {
  const { t } = useT();
  const [open, setOpen] = useState(false);
  return (
    <>
      <Button type="button" size="sm" variant="quiet" onClick={() => setOpen(true)}>
        {t('products.modifiers.product.manage')}
      </Button>
      {open && <ModifierGroupsDrawer onClose={() => setOpen(false)} />}
    </>
  );
}
