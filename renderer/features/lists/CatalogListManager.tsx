/*
 * Shows one short list in a dialog, with a form above the table for adding or changing an item.
 * The kind selects the query, the permissions and the texts through `KINDS`. The state `edited`
 * decides what stands above the table: the form, or the button for a new item. Choosing a row in
 * the table sets that state, and closing the form clears it and leaves the dialog open. Deleting
 * happens in the table itself, after a question that tells how many products or customers use the
 * item.
 */
import { Pencil, Plus, Tag, Trash2 } from 'lucide-react';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import {
  Button,
  ColourChip,
  classes,
  EmptyState,
  IconButton,
  Loaded,
  Modal,
  Row,
  Stack,
  Table,
  useAttempt,
  useEditedRow,
  useGuardedClose,
} from '../../kit/index.ts';
import { useCustomFieldColumns } from '../customFields/index.ts';
import { CatalogListForm, type ListItem } from './CatalogListForm.tsx';
import { KINDS, type ListKind } from './listKinds.ts';

export type CatalogListManagerProps = { kind: ListKind; onClose: () => void };

/** The dialog in which the categories, units, brands or customer groups are kept. */
export function CatalogListManager({ kind, onClose }: CatalogListManagerProps) {
  const { t } = useT();
  const items = useQuery(KINDS[kind].list);
  // Without this permission there is no add button and the table gets no `onEdit`. That drops its
  // whole column of actions, including the delete button, even for somebody who may delete.
  const mayChange = useApp((app) => app.can(KINDS[kind].mayChange));
  // Null when nothing is being edited, 'new' for a blank form, otherwise the row. The form is
  // keyed by 'new' or the row's id, so going straight from one row to another mounts a new form;
  // without the key, the values of the first row would stay in the fields.
  const [edited, setEdited] = useEditedRow<ListItem, 'new'>(items.data);
  // Guards the closing of the dialog only. The form has its own `onClose`, which leads back to the
  // list.
  const guardedClose = useGuardedClose(onClose);

  return (
    <Modal
      onClose={guardedClose}
      title={t(`products.lists.${kind}.title`)}
      description={t(`products.lists.${kind}.description`)}
    >
      <Stack>
        {edited ? (
          <CatalogListForm
            key={edited === 'new' ? 'new' : edited.id}
            kind={kind}
            item={edited === 'new' ? null : edited}
            onClose={() => setEdited(null)}
          />
        ) : (
          mayChange && (
            <Row>
              <Button variant="primary" icon={Plus} onClick={() => setEdited('new')}>
                {t('products.lists.add', { kind })}
              </Button>
            </Row>
          )
        )}
        <Loaded query={items}>
          {(rows) =>
            rows.length > 0 ? (
              <ItemsTable kind={kind} items={rows} onEdit={mayChange ? setEdited : undefined} />
            ) : (
              <EmptyState
                icon={Tag}
                title={t('products.lists.empty_title', { kind })}
                message={t(`products.lists.${kind}.empty`)}
              />
            )
          }
        </Loaded>
      </Stack>
    </Modal>
  );
}

/**
 * Customers for a group, products for the other kinds. The same number is shown in the cell, sorts
 * the column and words the question before a deletion.
 */
const usersOf = (item: ListItem) => ('customer_count' in item ? item.customer_count : item.product_count);

type ItemsTableProps = { kind: ListKind; items: readonly ListItem[]; onEdit?: (item: ListItem) => void };

/**
 * The header and the rows are built separately and must agree on their columns. The short form has
 * a header when the kind is 'unit' but a cell when the row has an `abbreviation`, so `items` must
 * all be of the given kind.
 */
function ItemsTable({ kind, items, onEdit }: ItemsTableProps) {
  const { t, number } = useT();
  const { busy, attempt } = useAttempt();
  const mayDelete = useApp((app) => app.can(KINDS[kind].mayDelete));
  // Only categories name a record type for custom columns. The joined times of change give a text
  // that differs once a row has been saved with a new `updated_at`, although the list of uuids
  // stays the same.
  const own = useCustomFieldColumns(
    kind === 'category' ? 'categories' : '',
    items.map((item) => item.uuid),
    items.map((item) => item.updated_at).join(),
  );

  // Words what a deletion would touch. With 0 users it says that the item is unused; with 12, a
  // group speaks of 12 customers and another kind of 12 products.
  function consequence(count: number) {
    if (count === 0) return t('products.lists.delete.unused', { kind });
    return kind === 'group'
      ? t('products.lists.delete.in_use_group', { count })
      : t('products.lists.delete.in_use', { count, kind });
  }

  // The count in the question comes from the loaded row and is not asked for again. While an
  // attempt runs, `busy` disables the delete buttons of all rows, not just this one.
  const remove = (item: ListItem) =>
    attempt(() => call(KINDS[kind].delete, { id: item.id }), {
      ask: {
        title: t('products.lists.delete.title', { name: item.name }),
        message: consequence(usersOf(item)),
        confirmLabel: t('common.actions.delete'),
      },
      done: t('products.lists.toast.deleted', { kind }),
      failed: t('products.lists.toast.delete_failed'),
    });

  // With the short form beside the name, a phone has no room for the count.
  const count = classes('num', kind === 'unit' && 'extra');

  // Cells with formatted or composed content carry their plain value in `data-sort-value`. A count
  // of 1200, for example, may be written with a separator but is still given as 1200 for sorting.
  return (
    <Table>
      <thead>
        <tr>
          <th>{t('products.lists.column.name')}</th>
          {kind === 'unit' && <th>{t('products.lists.field.short_form')}</th>}
          <th className={count}>
            {t(kind === 'group' ? 'products.lists.column.customers' : 'products.lists.column.products')}
          </th>
          {own.fields.map((field) => (
            <th key={field.uuid}>{field.label}</th>
          ))}
          {onEdit && (
            <th>
              <span className="visually-hidden">{t('products.lists.column.actions')}</span>
            </th>
          )}
        </tr>
      </thead>
      <tbody>
        {items.map((item) => (
          <tr key={item.id}>
            <td data-sort-value={item.name}>
              <ColourChip colour={item.color}>{item.name}</ColourChip>
              {'customer_count' in item && item.description && <small>{item.description}</small>}
            </td>
            {'abbreviation' in item && (
              <td>
                {item.abbreviation || '—'}
                {item.allow_decimal === 1 && <small>{t('products.lists.parts_allowed')}</small>}
              </td>
            )}
            <td className={count} data-sort-value={usersOf(item)}>
              {number(usersOf(item))}
            </td>
            {own.fields.map((field) => (
              <td key={field.uuid} data-sort-value={own.sortValue(item.uuid, field)}>
                {own.cell(item.uuid, field)}
              </td>
            ))}
            {onEdit && (
              <td className="num">
                <Row gap="xs">
                  <IconButton
                    icon={Pencil}
                    label={t('products.lists.edit_label', { name: item.name })}
                    onClick={() => onEdit(item)}
                  />
                  {mayDelete && (
                    <IconButton
                      icon={Trash2}
                      disabled={busy}
                      label={t('products.lists.delete_label', { name: item.name })}
                      onClick={() => remove(item)}
                    />
                  )}
                </Row>
              </td>
            )}
          </tr>
        ))}
      </tbody>
    </Table>
  );
}
