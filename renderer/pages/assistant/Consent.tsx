/*
 * Explains what the assistant sends out and what it does not, then asks for agreement. Those who
 * may manage it get the button; others get a notice instead. Agreeing calls the main process and
 * passes the status it returns to `onChange`, so the parent decides what is shown next.
 */
import { ArrowUpRight, Lock, ShieldCheck } from 'lucide-react';

import type { AiStatus } from '../../../main/services/assistant/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { Button, Card, Columns, Icon, Notice, Row, useAttempt } from '../../kit/index.ts';

/**
 * Titles and items are the last parts of `ai.consent` keys. `as const` keeps them as literal types
 * instead of plain strings, and the titles also serve as React keys, so they must differ.
 */
const LISTS = [
  { title: 'sent_title', icon: ArrowUpRight, items: ['sent_question', 'sent_figures', 'sent_business'] },
  {
    title: 'not_sent_title',
    icon: Lock,
    items: ['not_names', 'not_contacts', 'not_beyond_role', 'not_kept'],
  },
] as const;

export function Consent({
  canManage,
  onChange,
}: {
  /**
   * Chooses between the button and the notice, and nothing else.
   */
  canManage: boolean;
  /**
   * Gets the whole new status, not just the fact of consent, so the parent need not fetch it
   * again.
   */
  onChange: (status: AiStatus) => void;
}) {
  const { t } = useT();
  const { busy, attempt } = useAttempt();
  // `onChange` runs only after the call has succeeded. If the call rejects, the parent keeps its
  // old status and this card stays.
  const agree = () =>
    attempt(async () => onChange(await call('ai.consent', { agree: true })), {
      done: t('ai.consent.done'),
      failed: t('ai.consent.failed'),
    });

  return (
    <Card className="ai-consent">
      <header>
        <span className="ai-badge">
          <Icon icon={ShieldCheck} size={24} />
        </span>
        <div>
          <h2>{t('ai.consent.title')}</h2>
          <p>{t('ai.consent.lead')}</p>
        </div>
      </header>
      <Columns least={280}>
        {LISTS.map(({ title, icon, items }) => (
          <section key={title}>
            <h3>{t(`ai.consent.${title}`)}</h3>
            <ul>
              {items.map((item) => (
                <li key={item}>
                  <Icon icon={icon} />
                  {t(`ai.consent.${item}`)}
                </li>
              ))}
            </ul>
          </section>
        ))}
      </Columns>
      {canManage ? (
        <Row gap="m">
          <Button variant="primary" loading={busy} onClick={agree}>
            {t('ai.consent.agree')}
          </Button>
          <span className="ai-note">{t('ai.consent.withdraw_hint')}</span>
        </Row>
      ) : (
        <Notice>{t('ai.consent.ask_owner')}</Notice>
      )}
    </Card>
  );
}
