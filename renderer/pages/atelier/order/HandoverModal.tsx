/*
 * Collects how an order will leave the shop and previews what the client has to pay. The sending
 * switch lives beside the form, not in it, and governs several things together: the delivery
 * fields are shown, an address becomes necessary, the fee joins the sum, and the saved plan
 * carries a delivery instead of null. A successful save leads on to the till.
 */
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { CustomFieldValues } from '../../../../shared/customFields/definition.ts';
import { chargeAtTillPath } from '../../../../shared/tradeWork/tradeWork.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { PictureButton } from '../../../features/atelier/index.ts';
import { PosCustomFields, useCustomFields } from '../../../features/customFields/index.ts';
import {
  FormDialog,
  FormGrid,
  MoneyField,
  minorUnits,
  Row,
  TextField,
  ToggleField,
  type TypedAmount,
  useForm,
} from '../../../kit/index.ts';
import type { OrderDialogProps } from './dialogProps.ts';

/** Stores how the order leaves, then opens the till on its balance. The till's sale hands it over. */
export function HandoverModal({ detail: { order, storage_fee_due }, onClose }: OrderDialogProps) {
  const { t } = useT();
  const navigate = useNavigate();
  const maySeeDeliveries = useApp((app) => app.can('sale.view'));
  // A stored address means a delivery was planned before, so the dialog opens again with the rider
  // switched on.
  const [sending, setSending] = useState(order.handover_address !== null);
  // Parsed once, in the lazy initial state, so later renders reuse the same object instead of
  // building a new one each time.
  const [answered] = useState(() => JSON.parse(order.handover_fields ?? '{}') as CustomFieldValues);
  // The condition is passed as an argument because a hook has to run on every render and cannot
  // sit behind an if.
  const customFields = useCustomFields('deliveries', null, sending && maySeeDeliveries, answered);
  // The stored waiver is a number, with 1 meaning waived. A stored fee of 0 becomes null, the same
  // as no fee.
  const form = useForm({
    initial: () => ({
      waive_storage_fee: order.waive_storage_fee === 1,
      address: order.handover_address ?? '',
      rider: order.handover_rider ?? '',
      fee: (order.handover_fee || null) as TypedAmount,
      delivery_proof: order.delivery_proof,
      pickup_signature: order.pickup_signature,
    }),
    customFields: sending ? customFields : undefined,
    // Takes out the delivery fields so that the rest, the waiver and the two pictures, goes at the
    // top level. With sending off, delivery is null even if an address is still in the form.
    save: ({ address, rider, fee, ...plan }) =>
      call('atelier.prepareHandover', {
        ...plan,
        order_id: order.id,
        delivery: sending
          ? { address, rider: rider || null, fee: minorUnits(fee), custom_fields: customFields.payload() }
          : null,
      }),
    failed: t('fashion.atelier.handover_failed'),
    // Runs from onSaved so that the plan is stored before the till opens for this order.
    onSaved: () => void navigate(chargeAtTillPath('atelier_order', order.id, 'balance')),
    onClose,
  });
  const { waive_storage_fee, address, fee } = form.values;
  // Minor units throughout. A balance of 50000, storage of 4000 and a rider's fee of 2500 make
  // 56500, or 52500 with storage waived. The sum is only displayed and is not part of the saved
  // plan.
  const toCollect =
    order.balance_due + (waive_storage_fee ? 0 : storage_fee_due) + (sending ? minorUnits(fee) : 0);

  return (
    <FormDialog
      form={form}
      title={t('fashion.atelier.hand_over_order', { order: order.order_no })}
      saveLabel={t('common.charge_at_till')}
      canSave={!sending || address.trim() !== ''}
    >
      <div className="atelier-to-collect">
        <span>{t('fashion.atelier.balance_to_collect')}</span>
        <output className="num">{money(toCollect)}</output>
      </div>
      <p className="muted">{t('fashion.atelier.handover_at_till_note')}</p>
      {storage_fee_due > 0 && (
        <ToggleField
          {...form.field('waive_storage_fee')}
          label={t('fashion.atelier.waive_storage_fee', { amount: money(storage_fee_due) })}
        />
      )}
      <ToggleField value={sending} onChange={setSending} label={t('fashion.atelier.send_with_rider')} />
      {sending && (
        <>
          <TextField
            {...form.field('address')}
            label={t('fashion.atelier.address')}
            maxLength={500}
            required
          />
          <FormGrid>
            <TextField {...form.field('rider')} label={t('fashion.atelier.rider')} maxLength={120} />
            <MoneyField {...form.field('fee')} label={t('fashion.atelier.delivery_fee')} />
          </FormGrid>
          <PosCustomFields state={customFields} title={t('fashion.atelier.about_delivery')} />
        </>
      )}
      <Row>
        <PictureButton
          {...form.field('delivery_proof')}
          prefix="handover"
          recordId={order.id}
          addLabel={t('fashion.atelier.add_handover_photo')}
          addedLabel={t('fashion.atelier.handover_photo_added')}
        />
        <PictureButton
          {...form.field('pickup_signature')}
          prefix="pickup"
          recordId={order.id}
          addLabel={t('fashion.atelier.add_client_signature')}
          addedLabel={t('fashion.atelier.signature_added')}
        />
      </Row>
    </FormDialog>
  );
}
