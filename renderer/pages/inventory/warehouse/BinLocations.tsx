/*
 * Shows the bins of one warehouse below a short form that adds another. The form is not a dialog:
 * it stays on the page and empties itself after each save, so bins can be entered one after the
 * other.
 */
import { Plus, Warehouse } from 'lucide-react';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { Card, Form, List, Row, SaveButton, Stack, TextField, useForm } from '../../../kit/index.ts';

export function BinLocations({ warehouseId }: { warehouseId: number }) {
  const { t } = useT();
  const bins = useQuery('inventory.bins', { warehouseId });
  const form = useForm({
    initial: { zone: '', code: '', description: '' },
    // The warehouse id is written after the typed fields, so the bin goes to the warehouse on
    // show.
    save: (bin) => call('inventory.saveBin', { ...bin, warehouse_id: warehouseId }),
    // Runs after a save, when `form` has long been assigned. The written return type matters:
    // without it TypeScript would have to infer the type of `form` from a function that uses
    // `form`.
    onSaved: (): void => form.reset(),
    failed: t('inventory.bins.toast.add_failed'),
  });
  // Only the code is required. One made of spaces counts as empty, and zone and description may
  // stay blank.
  const canSave = form.values.code.trim() !== '';
  return (
    <Stack>
      <Card>
        <Form form={form} canSave={canSave}>
          <Row className="new-bin">
            <TextField
              {...form.field('zone')}
              label={t('inventory.bins.field.zone')}
              placeholder="A"
              maxLength={80}
            />
            <TextField
              {...form.field('code')}
              label={t('inventory.bins.field.code')}
              placeholder="A-01-02"
              maxLength={40}
            />
            <TextField
              {...form.field('description')}
              label={t('inventory.bins.field.description')}
              maxLength={300}
            />
            <SaveButton form={form} icon={Plus} disabled={!canSave}>
              {t('inventory.bins.add')}
            </SaveButton>
          </Row>
        </Form>
      </Card>
      <List
        label={t('inventory.warehouse.tab.bins')}
        query={bins}
        rows={bins.data}
        pagedAs="bins"
        columns={[
          { title: t('inventory.bins.column.zone'), field: 'zone' },
          { title: t('inventory.bins.column.bin'), field: 'code', as: 'code', main: true },
          { title: t('inventory.bins.column.description'), field: 'description' },
        ]}
        empty={{
          icon: Warehouse,
          title: t('inventory.bins.empty.title'),
          message: t('inventory.bins.empty.message'),
        }}
      />
    </Stack>
  );
}
