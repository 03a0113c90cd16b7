import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { AppError } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { storedGoods } from '../goods.ts';
import type { Corrected, Moved } from './corrections.ts';

export type BeforeCount = Pick<ChannelData<'purchasing.receive'>, 'before_count'>;

/** What a person has said so far to one of the questions about a document. */
export const saidOf = (said: BeforeCount['before_count'], asked: string): boolean | undefined =>
  typeof said === 'object' ? said[asked] : said === 'ask' ? undefined : said;

/** The question, which is a refusal until the person has answered it. It names the `place` of goods that lie in another warehouse. */
export function whetherSeen(
  ctx: ServiceContext,
  moved: Moved,
  { at, found, is_count }: Pick<Corrected, 'at' | 'found' | 'is_count'>,
  asked: string,
  times = [at],
  place?: string,
): AppError {
  const goods = storedGoods(ctx, moved);
  const name = place ? `${goods.name} (${place})` : goods.name;
  const question = is_count ? 'errors.inventory.before_count' : 'errors.inventory.moved_by_hand';
  return new AppError('before_count', msg(question), { at, times, found, name, by_hand: !is_count, asked });
}

/** The question about a document's other goods, which the count doesn't show, after some of them were there. */
export const whetherOthersSeen = (name: string, at: string, asked: string): AppError =>
  new AppError('before_count', msg('errors.inventory.before_count'), {
    at,
    name,
    found: 0,
    others: true,
    asked,
  });
