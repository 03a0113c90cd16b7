/*
 * Shows custom field answers twice, as extra columns of the category list and as a panel for one
 * category, then the quick-create dialogs and a client picker. The category query feeds both
 * views. Saving in the panel calls categories.save and then refreshes the query, and the new rows
 * flow back into the table. The dialogs and the picker have their own state and leave the
 * categories alone.
 */
import { useState } from 'react';
import { call } from '../../core/calls.ts';
import { useQuery } from '../../core/queries.ts';
import { CustomFieldsPanel, useCustomFieldColumns } from '../../features/customFields/index.ts';
import {
  type Client,
  ClientPicker,
  QuickProductDialog,
  QuickSupplierDialog,
} from '../../features/quickCreate/index.ts';
import { Button, Card, Table } from '../../kit/index.ts';
import { type Language, words } from '../content.ts';
import { Specimen } from '../Specimen.tsx';

/** The answers of saved records: as columns of their list, and on one record's page. */
export function RecordsSection({ lang }: { lang: Language }) {
  const w = words(lang);
  // Names the dialog that is open, so the product and supplier dialogs cannot be open at once;
  // null closes both.
  const [creating, setCreating] = useState<'product' | 'supplier' | null>(null);
  const [client, setClient] = useState<Client | null>(null);
  const { data, refresh } = useQuery('categories.list');
  // Data is undefined until the query has an answer; the empty list lets the table and the hook
  // below work from the first render.
  const categories = data ?? [];
  // Joins the update times into one string that can be compared by value. When a refresh brings a
  // new time for a category, the string differs and tells the column hook that the answers may
  // have changed, even though the uuids are the same.
  const changes = categories.map((category) => category.updated_at).join();
  // Answers are looked up by uuid, both here and in the cells, while the save call identifies the
  // category by its id. The two must not be swapped.
  const columns = useCustomFieldColumns(
    'categories',
    categories.map((category) => category.uuid),
    changes,
  );
  // Undefined while loading or when there are no categories, in which case the panel is not
  // rendered. Its save sends the category's other values as last loaded, together with the new
  // answers.
  const first = categories[0];
  return (
    <>
      <Specimen title="Columns of a list">
        <Card padded={false}>
          <Table>
            <thead>
              <tr>
                <th>{w.category}</th>
                {columns.fields.map((field) => (
                  <th key={field.uuid}>{field.label}</th>
                ))}
              </tr>
            </thead>
            <tbody>
              {categories.map((category) => (
                <tr key={category.id}>
                  <td>{category.name}</td>
                  {columns.fields.map((field) => (
                    <td key={field.uuid} data-sort-value={columns.sortValue(category.uuid, field)}>
                      {columns.cell(category.uuid, field)}
                    </td>
                  ))}
                </tr>
              ))}
            </tbody>
          </Table>
        </Card>
      </Specimen>
      <Specimen title="Answers of a record">
        <Card style={{ maxWidth: 420 }}>
          {first && (
            <CustomFieldsPanel
              module="categories"
              recordKey={first.uuid}
              save={(custom_fields) =>
                call('categories.save', {
                  id: first.id,
                  name: first.name,
                  color: first.color,
                  parent_id: first.parent_id,
                  sort_order: first.sort_order,
                  printer_profile_id: first.printer_profile_id,
                  custom_fields,
                })
              }
              onSaved={refresh}
            />
          )}
        </Card>
      </Specimen>
      <Specimen title="Records made on the spot">
        <div className="row" data-gap="s">
          <Button onClick={() => setCreating('product')}>{w.addProduct}</Button>
          <Button onClick={() => setCreating('supplier')}>{w.addSupplier}</Button>
        </div>
        <QuickProductDialog
          purpose="buy"
          open={creating === 'product'}
          initialName={w.nameValue}
          onClose={() => setCreating(null)}
          onCreated={() => {}}
        />
        <QuickSupplierDialog
          open={creating === 'supplier'}
          onClose={() => setCreating(null)}
          onCreated={() => {}}
        />
      </Specimen>
      <Specimen title="A client">
        <Card style={{ maxWidth: 420 }}>
          <ClientPicker value={client} onChange={setClient} autoFocus={false} />
        </Card>
      </Specimen>
    </>
  );
}
