/*
 * Shows a card's custom fields and swaps the view for a form when the user chooses to change them.
 * The form is mounted afresh for each edit, so cancelling drops what was typed in it.
 */
import { Pencil } from 'lucide-react';
import { useState } from 'react';
import type { GiftCard } from '../../../main/services/giftCards/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { CustomFields, CustomFieldsView, useCustomFields } from '../../features/customFields/index.ts';
import { Button, Form, Row, SaveButton, useForm } from '../../kit/index.ts';

/** A card's custom fields, which are edited in place. */
export function CardDetails({ card, mayManage }: { card: GiftCard; mayManage: boolean }) {
  const { t } = useT();
  const [editing, setEditing] = useState(false);
  // Needed only to decide on the button: it appears when the user may manage cards and at least
  // one field is editable. While loading, the empty list keeps it hidden.
  const fields = useQuery('customFields.form', { module: 'gift_cards' }).data ?? [];
  if (editing) return <DetailsForm card={card} onClose={() => setEditing(false)} />;
  return (
    <>
      <CustomFieldsView module="gift_cards" recordKey={card.uuid} />
      {mayManage && fields.some((field) => field.editable) && (
        <Row>
          <Button size="sm" icon={Pencil} onClick={() => setEditing(true)}>
            {t('sales.gift_cards.sheet.change_details')}
          </Button>
        </Row>
      )}
    </>
  );
}

/**
 * Has no values of its own, hence the empty `initial`: the custom field state holds them and
 * supplies the payload on saving. Those fields are looked up by the card's `uuid`, but saved under
 * its `id`, so the two must not be swapped.
 */
function DetailsForm({ card, onClose }: { card: GiftCard; onClose: () => void }) {
  const { t } = useT();
  const customFields = useCustomFields('gift_cards', card.uuid);
  const form = useForm({
    initial: {},
    customFields,
    save: () => call('giftcards.saveFields', { id: card.id, custom_fields: customFields.payload() }),
    done: t('sales.gift_cards.sheet.details_saved'),
    failed: t('sales.gift_cards.sheet.save_details_failed'),
    onClose,
  });
  return (
    <Form form={form}>
      <CustomFields state={customFields} />
      <Row>
        <Button type="button" disabled={form.busy} onClick={form.close}>
          {t('common.actions.cancel')}
        </Button>
        <SaveButton form={form}>{t('sales.gift_cards.sheet.save_details')}</SaveButton>
      </Row>
    </Form>
  );
}
