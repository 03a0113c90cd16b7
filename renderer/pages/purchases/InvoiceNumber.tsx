/*
 * Shows the supplier's invoice number of one delivery and lets it be entered or changed in a small
 * dialog. Before the number is saved it passes through a check shared by way of useNewInvoice,
 * which can hold the save back.
 */
import { Pencil } from 'lucide-react';
import { useState } from 'react';
import type { GoodsReceipt, PurchaseOrderDetail } from '../../../main/services/purchasing/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { FormDialog, IconButton, TextField, useForm } from '../../kit/index.ts';
import { useNewInvoice } from './newInvoice.ts';

type Props = { order: PurchaseOrderDetail; receipt: GoodsReceipt };

/** The number of the supplier's invoice for a delivery, which mostly comes after the goods. */
export function InvoiceNumber({ order, receipt }: Props) {
  const { t } = useT();
  // Either right is enough.
  const mayEdit = useApp((app) => app.can('purchase.receive') || app.can('supplier.manage'));
  const [editing, setEditing] = useState(false);
  const { supplier_invoice_no: invoice } = receipt;
  // Without a number there is something to show only to those who may enter one; they get a dash
  // and the pencil.
  if (!invoice && !mayEdit) return null;
  return (
    <>
      <small>
        {t('purchasing.receive.invoice')}: <bdi>{invoice ?? '—'}</bdi>{' '}
        {mayEdit && (
          <IconButton
            icon={Pencil}
            label={t('purchasing.receive.invoice')}
            onClick={() => setEditing(true)}
          />
        )}
      </small>
      {editing && <InvoiceNumberDialog {...{ order, receipt }} onClose={() => setEditing(false)} />}
    </>
  );
}

/**
 * Mounted only while editing, so the field starts from the stored number each time, or empty where
 * there is none.
 */
function InvoiceNumberDialog({ order, receipt, onClose }: Props & { onClose: () => void }) {
  const { t } = useT();
  const isNewInvoice = useNewInvoice(order);
  const form = useForm({
    initial: { supplier_invoice_no: receipt.supplier_invoice_no ?? '' },
    // The check is awaited first. If it answers false, the call is never made and the save
    // resolves to false.
    save: async ({ supplier_invoice_no }) =>
      (await isNewInvoice(supplier_invoice_no, t('common.actions.save'))) &&
      call('purchasing.saveInvoiceNo', { id: receipt.id, supplier_invoice_no }),
    failed: t('purchasing.orders.save_failed'),
    onClose,
  });
  // An unchanged number cannot be saved, which spares a pointless check and call.
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('purchasing.receive.invoice')}
      description={`${order.po_number} · ${receipt.grn_number}`}
      canSave={form.changed}
    >
      <TextField
        {...form.field('supplier_invoice_no')}
        autoFocus
        maxLength={200}
        label={t('purchasing.receive.invoice')}
      />
    </FormDialog>
  );
}
