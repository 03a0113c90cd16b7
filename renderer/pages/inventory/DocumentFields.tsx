/*
 * Shows the custom fields panel for a stock document, reading by uuid but saving by numeric id.
 */
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { CustomFieldsPanel } from '../../features/customFields/index.ts';

type Props = { kind: 'stock_transfers' | 'stock_counts'; record: { id: number; uuid: string } };

/** The custom fields of a transfer or a count. */
export function DocumentFields({ kind, record: { id, uuid } }: Props) {
  // Each kind has its own permission, so a third kind would need its own branch here or fall under
  // inventory.transfer.
  const editable = useApp((app) =>
    app.can(kind === 'stock_counts' ? 'inventory.count' : 'inventory.transfer'),
  );
  return (
    <CustomFieldsPanel
      module={kind}
      recordKey={uuid}
      editable={editable}
      save={(custom_fields) => call('inventory.saveDocumentCustomFields', { id, kind, custom_fields })}
    />
  );
}
