/*
 * Renders the form that takes a bespoke order or an alteration of an earlier one, depending on the
 * address. Both kinds share one draft and one form, but differ in the request they send, the
 * fields they show and what must be present before saving. An alteration first loads its parent
 * order, which supplies the client and the warranty date. After a save the user goes to the
 * deposit path if there is one, and otherwise to the new order.
 */
import { useNavigate } from 'react-router';
import { call } from '../../../core/calls.ts';
import { today } from '../../../core/dates.ts';
import { date } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { PictureButton } from '../../../features/atelier/index.ts';
import { CustomFields, useCustomFields } from '../../../features/customFields/index.ts';
import { Page } from '../../../features/page/index.ts';
import { useSettings } from '../../../features/settings/index.ts';
import {
  Form,
  Loaded,
  Row,
  SaveButton,
  Stack,
  TextareaField,
  TitledCard,
  useAddress,
  useForm,
} from '../../../kit/index.ts';
import { Amounts } from '../Amounts.tsx';
import { useDepositPath } from '../useDepositPath.ts';
import { alterationRequest, blankDraft, draftMoney, orderRequest } from './draft.ts';
import { GarmentLines } from './GarmentLines.tsx';
import { BespokeFields, ClientFields, MoneyFields, ReadyByField } from './orderFields.tsx';
import '../atelier.css';

/** Takes a new order or, with "?alter=" and an order's id, an alteration of that order. */
export default function AtelierNewOrder() {
  // A missing, empty or non-numeric value becomes 0, which stands for a new order: "12" gives 12,
  // while "abc" gives NaN and then 0. The id is also the key of the form, so a change of parent
  // mounts a fresh form instead of carrying over what was typed for another order.
  const parentId = Number(useAddress().params.get('alter')) || 0;
  return <OrderForm key={parentId} parentId={parentId} />;
}

function OrderForm({ parentId }: { parentId: number }) {
  const { t } = useT();
  const navigate = useNavigate();
  const depositPath = useDepositPath();
  const { fashion } = useSettings();
  const isAlteration = parentId !== 0;
  // Hooks must run on every render, so the query is switched off for a new order rather than
  // skipped.
  const parent = useQuery('atelier.order', { id: parentId }, { enabled: isAlteration });
  const customFields = useCustomFields('atelier_orders', null);
  const form = useForm({
    draft: isAlteration ? `alteration of ${parentId ?? 'new'}` : 'atelier order',
    // The order type set here also decides in `draftMoney` whether a deposit is suggested.
    initial: () => blankDraft(isAlteration ? 'alteration' : 'bespoke'),
    customFields,
    async save(draft) {
      // Worked out from the same draft that is sent, so the deposit is capped at the total. Only
      // the request for a new order carries it; for an alteration it is just handed on.
      const { deposit } = draftMoney(draft, fashion);
      const custom_fields = customFields.payload();
      const { order } = isAlteration
        ? await call('atelier.alteration', { ...alterationRequest(draft, parentId), custom_fields })
        : await call('atelier.createOrder', { ...orderRequest(draft, deposit), custom_fields });
      // The deposit is returned along with the order because `onSaved` needs both to build the
      // path.
      return { order, deposit };
    },
    done: ({ order }) => ({
      title: t('fashion.atelier.order_taken', { order: order.order_no }),
      body: t('fashion.atelier.order_taken_body'),
    }),
    failed: t('fashion.atelier.take_failed'),
    // Replaces the form in the history, so that going back does not land on the form of an order
    // already taken.
    onSaved: ({ order, deposit }) =>
      void navigate(depositPath(order, deposit) ?? `/atelier/${order.id}`, { replace: true }),
    leaves: true,
  });
  const { client, lines } = form.values;
  // Empty while the parent is loading or when it has no warranty date. An empty string sorts
  // before any date, so neither case counts as free.
  const warrantyUntil = parent.data?.order.warranty_until ?? '';
  // Compares the dates as text, and the last day of the warranty still counts as free.
  const isFree = isAlteration && warrantyUntil >= today();
  // An alteration takes its client from the parent and so waits for that to load; a new order
  // needs a chosen client. Each garment must also have a name: one line holding only spaces is
  // enough to block the save.
  const canSave =
    Boolean(isAlteration ? parent.data : client) && lines.every(({ garment_type }) => garment_type.trim());
  // Names the parent order once it is known; until then the title is the general word for an
  // alteration.
  const alterationTitle = parent.data
    ? t('fashion.atelier.alteration_on', { order: parent.data.order.order_no })
    : t('fashion.order_type.alteration');

  return (
    <Page
      title={isAlteration ? alterationTitle : t('fashion.atelier.new_order')}
      description={t('fashion.atelier.new_description')}
      back="/atelier"
    >
      <Form form={form} canSave={canSave} enterSaves={false} className="atelier-order-form">
        <Stack>
          <TitledCard title={t('fashion.col.client')}>
            {isAlteration ? (
              <Loaded query={parent}>
                {({ customer }) => (
                  <>
                    <strong>{customer.name}</strong>
                    {isFree && (
                      <Amounts
                        rows={[
                          { label: t('fashion.atelier.free_alterations_until'), value: date(warrantyUntil) },
                        ]}
                      />
                    )}
                  </>
                )}
              </Loaded>
            ) : (
              <ClientFields form={form} />
            )}
          </TitledCard>
          <TitledCard title={t('fashion.atelier.garments')}>
            <GarmentLines {...form.field('lines')} isAlteration={isAlteration} isFree={isFree} />
          </TitledCard>
          <TitledCard title={t('fashion.atelier.the_order')}>
            <Stack>
              {isAlteration ? <ReadyByField form={form} /> : <BespokeFields form={form} />}
              <TextareaField
                {...form.field('notes')}
                label={t('fashion.atelier.notes')}
                rows={2}
                maxLength={2000}
              />
              <CustomFields state={customFields} />
              {!isAlteration && (
                <Row>
                  <PictureButton
                    {...form.field('terms_signature')}
                    prefix="terms"
                    addLabel={t('fashion.atelier.add_terms_signature')}
                    addedLabel={t('fashion.atelier.terms_signature_added')}
                  />
                </Row>
              )}
            </Stack>
          </TitledCard>
        </Stack>
        <TitledCard title={t('fashion.atelier.money')} className="atelier-order-money">
          <Stack>
            <MoneyFields form={form} ofEarlierOrder={isAlteration} isFree={isFree} />
            <SaveButton form={form} size="lg" block disabled={!canSave}>
              {t('fashion.atelier.take_order')}
            </SaveButton>
          </Stack>
        </TitledCard>
      </Form>
    </Page>
  );
}
