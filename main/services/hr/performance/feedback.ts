/*
 * Lists and adds feedback notes about a person. Both paths turn on whether the caller manages that
 * person: it decides who may write and who reads the private notes, while the person concerned
 * gets a narrower list.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { insertRow } from '../../../db/rows.ts';
import { invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { forbidden, self } from '../access.ts';
import { requirePerson } from '../input.ts';
import { manages } from './manages.ts';
import type { FeedbackNote } from './records.ts';

/** Whoever manages the person reads every note; the person reads the shared ones. */
export function listFeedback(
  ctx: ServiceContext,
  { user_id }: ChannelData<'performance.feedback'>,
): FeedbackNote[] {
  const readsPrivate = manages(ctx, user_id);
  if (!readsPrivate && !self(ctx, user_id)) throw forbidden();
  // The second parameter is 1 for whoever manages the person, which makes the bracket true for
  // each note, and 0 otherwise, which leaves only the shared ones.
  return ctx.db
    .prepare<FeedbackNote>(
      `SELECT n.id, n.kind, n.body, n.shared, n.created_at, a.full_name AS author_name
       FROM feedback_notes n LEFT JOIN users a ON a.id = n.author_id
       WHERE n.user_id = ? AND n.deleted_at IS NULL AND (n.shared = 1 OR ?) ORDER BY n.created_at DESC, n.id DESC`,
    )
    .all(user_id, Number(readsPrivate));
}

export function addFeedback(ctx: ServiceContext, input: ChannelData<'performance.addFeedback'>): number {
  const author = requireUser(ctx);
  // A note is shared with the person unless the input says otherwise.
  const { user_id, kind, body, shared = true } = input;
  // Asked before manages, so it holds whatever that would answer for oneself.
  if (self(ctx, user_id)) throw invalid(msg('errors.performance.not_own_feedback'), { field: 'user_id' });
  if (!manages(ctx, user_id)) throw forbidden();
  return ctx.db.transaction(() => {
    requirePerson(ctx, user_id);
    const id = insertRow(ctx, 'feedback_notes', { user_id, author_id: author.id, kind, body, shared });
    // The log gets the kind of note, not its text.
    audit(ctx, 'performance.feedback', 'user', user_id, null, { kind });
    return id;
  });
}
