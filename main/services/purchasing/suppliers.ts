import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { nextDocumentNumber } from '../settings/numbering.ts';

/** Writes the whole record, but never its number or what is owed; custom fields stay when they are left out. */
export function saveSupplier(ctx: ServiceContext, input: ChannelData<'suppliers.save'>): number {
  requireUser(ctx);
  const name = input.name.trim();
  if (!name) throw invalid(msg('errors.suppliers.supplier_name_required'));
  const supplier = {
    name,
    contact_person: input.contact_person || null,
    phone: input.phone || null,
    email: input.email || null,
    address: input.address || null,
    tax_id: input.tax_id || null,
    credit_days: input.credit_days ?? 0,
    is_active: input.is_active !== false,
  };
  return ctx.db.transaction(() => {
    let id = input.id ?? 0;
    if (id) {
      storedSupplier(ctx, id);
      updateRow(ctx, 'suppliers', id, supplier);
      audit(ctx, 'supplier.updated', 'supplier', id, null, supplier);
    } else {
      id = insertRow(ctx, 'suppliers', { ...supplier, code: nextDocumentNumber(ctx, 'supplier') });
      audit(ctx, 'supplier.created', 'supplier', id, null, supplier);
    }
    saveValuesForId(ctx, 'suppliers', id, input.custom_fields, { creating: !input.id });
    return id;
  });
}

export function storedSupplier(ctx: ServiceContext, id: number): Tables['suppliers'] {
  const supplier = ctx.db.prepare<Tables['suppliers']>('SELECT * FROM suppliers WHERE id = ?').get(id);
  if (!supplier) throw notFound(msg('errors.missing.supplier'));
  return supplier;
}
