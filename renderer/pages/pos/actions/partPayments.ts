import { isMoneyMethod } from '../../../../shared/settings/paymentMethods.ts';
import { money, moneyInput } from '../../../core/formatting.ts';
import { currentT } from '../../../core/language.ts';
import { sumOfTenders, type TillTender, withCardsFor } from '../sale/tenders.ts';
import { ask, type Till, type TillState, warn } from './till.ts';

/** The money that the cashier has taken for a cart which is not paid in full yet. No record knows of it. */

/** Gift cards and vouchers still have theirs: only the checkout takes it. */
export const moneyIn = (tenders: readonly TillTender[]) =>
  tenders.filter(({ method }) => isMoneyMethod(method));

/** Gift cards and vouchers too. */
export const paidInPart = ({ priced, tenders }: TillState) => sumOfTenders(withCardsFor(priced.due, tenders));

export const stillDue = (state: TillState) => Math.max(0, state.priced.due - paidInPart(state));

export const takenSoFar = (till: Till) => moneyIn(till.getState().tenders);

/** "$2.00 and EUR 5.00": the drawer must not keep the euros and miss dollars. */
export function asHandedOver(taken: readonly TillTender[]): string {
  const home = sumOfTenders(taken.filter(({ currency }) => !currency));
  const foreign = taken.flatMap(({ currency, foreign_amount }) =>
    currency ? `${currency} ${moneyInput(foreign_amount)}` : [],
  );
  return currentT().list([...(home > 0 ? [money(home)] : []), ...foreign]);
}

/** Tells the cashier to pay again where a checkout got no answer: only this cart can say whether it was charged. */
export function mayBeSold(till: Till): boolean {
  const { unanswered } = till.getState().sale;
  if (unanswered) warn(till, ...maybeSoldText());
  return unanswered;
}

export function maybeSoldText(): [title: string, message: string] {
  const { t } = currentT();
  return [t('pos.till.held.maybe_sold'), t('pos.till.checkout.no_answer_body')];
}

/** Asks before part payments would be forgotten with their cart. */
export async function agreesToGiveBack(till: Till): Promise<boolean> {
  const taken = takenSoFar(till);
  if (taken.length === 0) return true;
  const { t } = currentT();
  const isBack = await ask(till, {
    title: t('pos.till.give_back.title', { amount: asHandedOver(taken) }),
    message: t('pos.till.give_back.message'),
    confirmLabel: t('pos.till.give_back.done'),
  });
  // Also if the cart stays after all.
  if (isBack)
    till.setState(({ tenders }) => ({ tenders: tenders.filter(({ method }) => !isMoneyMethod(method)) }));
  return isBack;
}
