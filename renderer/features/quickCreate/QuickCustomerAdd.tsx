/*
 * Draws one row with a name, a phone and an add button, plus the custom fields of a customer. The
 * outer component holds just a counter used as the key of the inner form, which holds what was
 * typed. A successful save raises the counter, which replaces the form with an empty one, and then
 * passes the customer to the parent.
 */
import { useState } from 'react';
import type { ChannelAnswer } from '../../../main/ipc/answers.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { Button, enterDoes, Input, Stack, useAttempt } from '../../kit/index.ts';
import { PosCustomFields, useCustomFields } from '../customFields/index.ts';
import './quickCreate.css';

type Props = {
  /** Whether the editor around it is open; the custom fields load only then. */
  open?: boolean;
  onAdded: (customer: ChannelAnswer<'customers.save'>) => void;
};

const SHORTEST_NAME = 2;

/** Adds a customer by name and phone without leaving the editor of a job or ticket, and is then empty again. */
export function QuickCustomerAdd({ open, onAdded }: Props) {
  const [added, setAdded] = useState(0);
  return (
    <QuickCustomerForm
      key={added}
      open={open}
      onAdded={(customer) => {
        // Going from key 0 to key 1 discards the old form with its name, phone and custom fields
        // at once, so none of them needs clearing by hand.
        setAdded(added + 1);
        onAdded(customer);
      }}
    />
  );
}

function QuickCustomerForm({ open = true, onAdded }: Props) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  const customFields = useCustomFields('customers', null, open);
  const [name, setName] = useState('');
  const [phone, setPhone] = useState('');
  // Spaces around the name don't count, so " A " is too short. Saving also waits until the custom
  // fields have loaded, as required ones could be missed before that.
  const ready = name.trim().length >= SHORTEST_NAME && !customFields.loading;

  function add() {
    // The Enter key calls this without going through the button, so the button's disabled and
    // loading states are not enough to stop an early or second save.
    if (!ready || busy || !customFields.validate()) return;
    const customer = {
      name: name.trim(),
      phone: phone.trim() || null,
      custom_fields: customFields.payload(),
    };
    // onAdded runs after the save has succeeded. A failed one leaves the form and its text in
    // place for another try.
    void attempt(async () => onAdded(await call('customers.save', customer)), {
      failed: t('customers.quick_add.failed'),
      refused: customFields.takeError,
    });
  }

  return (
    <Stack gap="s" onKeyDown={enterDoes(add)}>
      <div className="quick-customer">
        <Input
          aria-label={t('customers.quick_add.name')}
          placeholder={t('customers.quick_add.name')}
          value={name}
          onChange={(event) => setName(event.target.value)}
        />
        <Input
          type="tel"
          aria-label={t('customers.quick_add.phone_label')}
          placeholder={t('customers.quick_add.phone')}
          value={phone}
          onChange={(event) => setPhone(event.target.value)}
        />
        <Button type="button" loading={busy} disabled={!ready} onClick={add}>
          {t('common.actions.add')}
        </Button>
      </div>
      <PosCustomFields state={customFields} moreLabel={t('customers.quick_add.more_details')} />
    </Stack>
  );
}
