/*
 * Shows one proposed change and lets the user approve it, discard it or open the page it concerns.
 * Both decisions go through `decide`, which sends the request, puts the returned card in place of
 * the old one, tells the parent and reports the outcome. The card therefore shows its new status
 * even where no parent listens, as in a chat message. Approval first passes through the stock
 * count question.
 */
import { ArrowUpRight, Check, FileText, X } from 'lucide-react';
import { useNavigate } from 'react-router';

import type { DraftCard } from '../../../main/services/assistant/records.ts';
import { useOnce } from '../../core/calls.ts';
import { date } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { storedText } from '../../core/refusals.ts';
import { useBeforeCount } from '../../features/stock/index.ts';
import {
  Badge,
  Button,
  Card,
  Icon,
  Notice,
  Row,
  singlePress,
  useAttempt,
  useDerivedState,
  useToast,
} from '../../kit/index.ts';
import './proposalCard.css';

/**
 * Has an entry for each status that a card is drawn with; a new status needs one here and a text
 * under `ai.draft.status`.
 */
const TONE = {
  draft: 'info',
  approved: 'ok',
  discarded: 'neutral',
  expired: 'neutral',
  failed: 'bad',
} as const;

/** A change that the assistant proposed. Nothing happens until somebody presses Approve. */
export function ProposalCard({ card: given, onChange }: { card: DraftCard; onChange?: () => void }) {
  const { t } = useT();
  const { push } = useToast();
  const navigate = useNavigate();
  const once = useOnce();
  // A local copy, tied to id and status. After a decision it shows the result at once, while the
  // parent may still hold the old card. When the parent's card goes from "7 draft" to "7
  // approved", the key changes and the parent's version is taken.
  const [card, setCard] = useDerivedState(`${given.id} ${given.status}`, () => given);
  // `askingCount` supplies the `before_count` that goes with an approval. Its question is drawn at
  // the end of this card, so the element must stay in the output.
  const { askingCount, countQuestion } = useBeforeCount();
  // Two attempts, so that only the pressed button shows its spinner, while `busy` disables both
  // and keeps a second decision from starting meanwhile.
  const approval = useAttempt();
  const discard = useAttempt();
  const busy = approval.busy || discard.busy;
  // Only a draft can be decided. Discarding needs no more than that here, while approving also
  // needs `can_approve`.
  const waiting = card.status === 'draft';

  // Takes the attempt of the pressed button and the request to send. The `failed` text is for a
  // request that rejects; in that case neither the card nor the parent is touched.
  const decide = ({ attempt }: typeof approval, send: () => Promise<DraftCard>) =>
    attempt(
      async () => {
        // The card is replaced before the parent hears of it, so the new status does not wait for
        // the parent's query.
        const decided = await send();
        setCard(decided);
        onChange?.();
        // An approval can be answered normally and still have failed to carry out the change. That
        // comes back as a card with status `failed`, not as a rejection, and so needs its own
        // message with the stored reason.
        if (decided.status === 'failed') {
          push({
            title: t('ai.draft.failed_toast'),
            body: decided.error ? storedText(decided.error) : undefined,
            level: 'error',
          });
        } else {
          // Built before the status is looked at. A discarded card may have no `result_ref`; the
          // empty string then fills a text that is not shown.
          const approved = t('ai.draft.approved_toast', { ref: decided.result_ref ?? '' });
          push({
            title: decided.status === 'approved' ? approved : t('ai.draft.discarded_toast'),
            level: 'success',
          });
        }
      },
      { failed: t('ai.draft.could_not') },
    );

  return (
    <Card className="ai-draft">
      <div className="ai-draft-heading">
        <Icon icon={FileText} />
        <strong dir="auto">{storedText(card.title)}</strong>
        <Badge tone={TONE[card.status]}>{t(`ai.draft.status.${card.status}`)}</Badge>
      </div>
      <ul dir="auto">
        {card.lines.map((line, place) => (
          <li key={place}>{line}</li>
        ))}
      </ul>
      {card.rationale && <p>{t('ai.draft.why', { reason: card.rationale })}</p>}
      {card.evidence.length > 0 && (
        <Row gap="m">
          {card.evidence.map(({ label, value }) => (
            <bdi key={label}>
              {label} <strong className="num">{value}</strong>
            </bdi>
          ))}
        </Row>
      )}
      {card.status === 'approved' && card.result_ref && (
        <p>{t('ai.draft.made', { ref: card.result_ref, name: card.decided_by_name ?? '—' })}</p>
      )}
      {card.status === 'failed' && card.error && <Notice tone="bad">{storedText(card.error)}</Notice>}
      <Row>
        {waiting && card.can_approve && (
          <Button
            variant="primary"
            icon={Check}
            loading={approval.busy}
            disabled={busy}
            onClick={() =>
              decide(approval, () =>
                askingCount((before_count) => once('ai.proposals.approve', { id: card.id, before_count })),
              )
            }
          >
            {t('ai.draft.approve')}
          </Button>
        )}
        {waiting && (
          <Button
            variant="subtle"
            icon={X}
            loading={discard.busy}
            disabled={busy}
            onClick={() => decide(discard, () => once('ai.proposals.discard', { id: card.id }))}
          >
            {t('ai.draft.discard')}
          </Button>
        )}
        {/* A double click on Approve must not land on this one and leave the page. */}
        <Button variant="quiet" icon={ArrowUpRight} onClick={singlePress(() => navigate(card.route))}>
          {t('ai.draft.open')}
        </Button>
        {waiting && (
          <small>
            {card.can_approve
              ? t('ai.draft.expires', { date: date(card.expires_at) })
              : t('ai.draft.needs_approver')}
          </small>
        )}
      </Row>
      {countQuestion}
    </Card>
  );
}
