/*
 * Shows a customer's marketing answer as a toggle and sends a new one with 'crm.setConsent'. No
 * answer is held here: the toggle and the extra button are both drawn from the `customer` row that
 * the parent passes in.
 */
import type { CustomerRow } from '../../../main/services/customers/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { Button, Row, Toggle, useAttempt } from '../../kit/index.ts';

type Props = { customer: Pick<CustomerRow, 'id' | 'marketing_consent' | 'marketing_consent_at'> };

/** The customer's answer to marketing messages. Who was never asked can also refuse without agreeing first. */
export function MarketingConsent({ customer }: Props) {
  const { t } = useT();
  const { busy, attempt } = useAttempt();
  const hasCampaigns = useApp((app) => app.moduleOn('crm'));
  // Serves both controls. With no date stored and consent at 0 the toggle already stands at off,
  // so the button is what sends `false`.
  const answer = (consent: boolean) =>
    attempt(() => call('crm.setConsent', { customer_id: customer.id, consent }), {
      failed: t('common.state.did_not_work'),
    });
  return (
    <Row>
      <Toggle
        label={t('trades.crm.consent')}
        hint={hasCampaigns ? t('trades.crm.consent_hint') : undefined}
        checked={customer.marketing_consent === 1}
        onChange={answer}
      />
      {!customer.marketing_consent_at && (
        <Button disabled={busy} onClick={() => answer(false)}>
          {t('trades.crm.record_refusal')}
        </Button>
      )}
    </Row>
  );
}
