import type { ChannelInput } from '../../../../main/ipc/schemas/index.ts';
import { keptOnCancellation } from '../../../../shared/fashion/orders.ts';
import { isMoneyMethod } from '../../../../shared/settings/paymentMethods.ts';
import { sendWithApproval } from '../../../core/approval.ts';
import { call } from '../../../core/calls.ts';
import { money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useAuthorization } from '../../../features/authorization/index.ts';
import { useSettings } from '../../../features/settings/index.ts';
import { useMethodsToPayBack } from '../../../features/tenders/index.ts';
import {
  FormDialog,
  FormGrid,
  MoneyField,
  minorUnits,
  optionsOf,
  SelectField,
  TextField,
  type TypedAmount,
  useForm,
} from '../../../kit/index.ts';
import type { OrderDialogProps } from './dialogProps.ts';

type Request = ChannelInput<'atelier.cancel'>;
type Values = {
  reason: string;
  keep_amount: TypedAmount;
  refund_as: Request['refund_as'];
  payment_method_id: number | null;
};

export function CancelModal({ detail: { order, payments, materials }, onClose }: OrderDialogProps) {
  const { t } = useT();
  const { authorize, dialog } = useAuthorization();
  const { cancellation_keep_percent } = useSettings().fashion;
  const methods = useMethodsToPayBack(payments).filter(isMoneyMethod);

  const held = materials.reduce(
    (sum, { kind, quantity }) => sum + (kind === 'return' ? -quantity : quantity),
    0,
  );

  const cancel = (request: Request) =>
    sendWithApproval(authorize, { title: t('fashion.atelier.cancel_an_order') }, (authorized_by) =>
      call('atelier.cancel', { ...request, authorized_by }),
    );

  const form = useForm({
    initial: (): Values => ({
      reason: '',
      keep_amount: keptOnCancellation(order.paid, cancellation_keep_percent),
      refund_as: 'store_credit',
      payment_method_id: methods.find(({ kind }) => kind === 'cash')?.id ?? null,
    }),
    save: (values) =>
      cancel({
        ...values,
        order_id: order.id,
        keep_amount: minorUnits(values.keep_amount),
        payment_method_id: values.refund_as === 'cash' ? values.payment_method_id : null,
      }),
    done: t('fashion.atelier.order_cancelled', { order: order.order_no }),
    failed: t('fashion.atelier.cancel_failed'),
    onClose,
  });

  return (
    <>
      <FormDialog
        form={form}
        danger
        title={t('fashion.atelier.cancel_title', { order: order.order_no })}
        cancelLabel={t('fashion.atelier.keep_order')}
        saveLabel={t('fashion.atelier.cancel_the_order')}
        canSave={form.values.reason.trim() !== ''}
        enterSaves={false}
      >
        {held > 0 && <p>{t('fashion.production.cancel_batch_note')}</p>}
        <TextField
          {...form.field('reason')}
          label={t('fashion.atelier.why')}
          maxLength={500}
          required
          autoFocus
        />
        {order.paid > 0 && (
          <>
            <p className="muted">{t('fashion.atelier.cancel_paid_note', { paid: money(order.paid) })}</p>
            <FormGrid>
              <MoneyField {...form.field('keep_amount')} label={t('fashion.atelier.house_keeps')} />
              <SelectField
                {...form.field('refund_as')}
                label={t('fashion.atelier.rest_goes_back')}
                options={[
                  { value: 'store_credit', label: t('fashion.atelier.store_credit') },
                  { value: 'cash', label: t('fashion.atelier.money_back') },
                  { value: 'none', label: t('fashion.atelier.nothing_back') },
                ]}
              />
              {form.values.refund_as === 'cash' && (
                <SelectField
                  {...form.field('payment_method_id')}
                  label={t('fashion.atelier.paid_back_by')}
                  options={optionsOf(methods)}
                />
              )}
            </FormGrid>
          </>
        )}
      </FormDialog>
      {dialog}
    </>
  );
}
