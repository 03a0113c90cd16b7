import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import type { CashPlace } from '../../../main/services/cash/records.ts';
import { useApp } from '../../core/app.ts';
import { today } from '../../core/dates.ts';
import { dateTime, dotted, money, todayInZone } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import { SelectField } from '../../kit/index.ts';

type Said = Pick<ChannelInput<'workforce.addAdjustment'>, 'drawer' | 'explains_shortage' | 'moved_by_hand'>;

type Cash = {
  /** Its key in the form, which then asks for a choice where nothing is preselected. */
  name?: string;
  /** What people have chosen, as their form keeps it. Null is the usual place. */
  value: string | null;
  onChange: (value: string | null) => void;
  amount: number;
  /** False while it is paid otherwise than in cash. */
  enabled?: boolean;
  cameIn?: boolean;
  /** The day of what is paid. Without one, it may have moved in the last weeks. */
  day?: string | undefined;
  /** It can't have moved before. */
  since?: string;
  /** Whose cost it is, where that isn't the branch at work. */
  branchId?: number | null;
  offers?: readonly Offer[];
  /** What a void takes back. The field is left out where nobody has to choose or be told. */
  givesBack?: ChannelInput<'cash.places'>['gives_back'];
  /** A customer is there, so it moves now, unless a colleague may have recorded just as much by hand before. */
  atTill?: boolean;
  /** It comes out of no drawer unless somebody says otherwise, such as an expense that was recorded so. */
  usuallyNone?: boolean;
  /** It goes to the bank, from the safe or out of a drawer: only people know. */
  toBank?: boolean;
  /** Nothing is preselected, whatever is open: a drawer seldom holds the wages of everybody, and only people know. */
  alwaysAsk?: boolean;
  /** What "none" means there. Where nothing else is offered, the field is left out. */
  noneLabel?: string;
};

/** "short" are the counted drawers that lacked cash: most takings go to the bank after a count that was right. */
type Offer = Exclude<CashPlace['kind'], 'drawer'> | 'own' | 'open' | 'short' | 'none';
const ALL: readonly Offer[] = [
  ...(['took', 'never_paid', 'own', 'open', 'counted', 'by_hand', 'elsewhere', 'none'] as const),
];

/**
 * The field "Paid out of" or "Paid into" for whatever is entered as cash: whichever drawer it moved in, and when, only people know. Draw
 * `placeField` in the form, and send `said` with the request.
 */
export function useCashPlace({ name, value, onChange, enabled = true, ...cash }: Cash) {
  const { t } = useT();
  const { amount, cameIn = false, since, branchId, givesBack, toBank = false, noneLabel } = cash;
  const { offers = ALL, atTill = givesBack !== undefined } = cash;
  const seesAll = useApp((app) => app.can('cash.shift.any'));
  const direction = cameIn ? 'in' : 'out';
  const day = cash.day || today();
  // Who is paid at the till is there, so it was today. What else has no day may have been paid weeks ago.
  const paidOn = cash.day || (atTill ? day : undefined);
  const query = {
    came_in: cameIn,
    day: paidOn,
    since,
    branch_id: branchId,
    gives_back: givesBack,
    to_bank: toBank,
  };
  const { data } = useQuery('cash.places', query, { enabled, keepPrevious: true });
  const places = (data ?? []).filter(
    (place) =>
      (offers.includes(offerOf(place)) || (offers.includes('short') && isShort(place))) &&
      (place.kind !== 'by_hand' || covers(place.amount, amount, cameIn)),
  );

  // A cashier's own count has to find what customers pay them.
  const isOwnOnly = atTill && !seesAll && places.some((place) => offerOf(place) === 'own');
  const isTaken = places.some(({ kind }) => kind === 'took');
  const isNone = offers.includes('none') && data !== null && !isOwnOnly && !isTaken;
  const usual =
    cash.usuallyNone || cash.alwaysAsk || toBank
      ? undefined
      : usualPlace(places, { ...cash, atTill, day, isNone });
  // Whoever enters late what a drawer had paid would easily leave "none" chosen, and it would count as lost besides.
  const isUsuallyNone = isNone && (cash.usuallyNone || places.length === 0);
  // What was chosen and isn't offered any more stays chosen: the field then asks again, and the service refuses it.
  const key = value ?? (usual ? keyOf(usual) : isUsuallyNone ? NONE : null);
  const place = places.find((one) => keyOf(one) === key);

  const isElsewhere = places.some(({ kind }) => kind === 'elsewhere');
  const none = noneLabel ?? t(`sales.cash.place.none_${isElsewhere ? 'elsewhere' : direction}`);

  function labelOf(one: CashPlace): string {
    const { cashier_name } = one;
    if (one.kind === 'drawer' && one.is_own) return t('sales.cash.place.own');
    if (one.kind === 'took') return dotted(t('sales.cash.place.took'), cashier_name);
    const elsewhere = one.kind === 'elsewhere' && t('sales.cash.place.elsewhere');
    if (one.kind === 'elsewhere' && one.took && one.at === null)
      return dotted(t('sales.cash.place.took'), cashier_name, elsewhere);
    if (one.kind === 'drawer' || one.at === null)
      return dotted(t('sales.cash.place.open', { name: cashier_name }), elsewhere);
    const when = dateTime(one.at);
    if (one.kind === 'by_hand') {
      const moved = t(`sales.cash.place.by_hand_${direction}`, { when });
      return dotted(moved, cashier_name, money(one.amount), storedText(one.reason));
    }
    const { difference } = one;
    return dotted(
      // Takings that were counted and then taken to the bank, or spent, haven't left that drawer.
      one.kind === 'never_paid'
        ? t('sales.cash.place.never_paid')
        : t('sales.cash.place.before_count', { when }),
      cashier_name,
      difference !== null &&
        t(`sales.cash.place.counted_${outcomeOf(difference)}`, { amount: money(Math.abs(difference)) }),
      elsewhere,
    );
  }

  function hint(): string | undefined {
    if (!place) return key === NONE && !noneLabel ? t(`sales.cash.place.none_hint_${direction}`) : undefined;
    if (place.kind === 'by_hand') return t('sales.cash.place.by_hand_hint');
    if (place.kind === 'elsewhere' && place.recorded > 0 && place.recorded >= amount)
      return t('sales.cash.place.elsewhere_recorded', { amount: money(place.recorded), none });
    if (place.kind === 'drawer' || place.kind === 'took' || place.at === null)
      return t(`sales.cash.place.drawer_hint_${direction}`);
    if (place.difference === null || (place.kind === 'never_paid' && !place.is_here))
      return t('sales.cash.place.elsewhere_hint');
    const difference = place.difference + (cameIn ? -amount : amount);
    if (place.kind === 'elsewhere' && (cameIn ? difference >= 0 : difference <= 0))
      return t('sales.cash.place.elsewhere_hint');
    return t(`sales.cash.place.hint_${outcomeOf(difference)}`, { amount: money(Math.abs(difference)) });
  }

  const options = [
    ...places.map((one) => ({ value: keyOf(one), label: labelOf(one) })),
    ...(isNone ? [{ value: NONE, label: none }] : []),
  ];
  const choice = { value: key, onChange, options };
  // Whoever gives money back has to see that it comes out of a colleague's drawer.
  const isObvious =
    options.length === 0 ||
    (options.length === 1 && options[0]!.value === key && !(place?.kind === 'took' && !place.is_own));
  // Where no drawer was counted yet, the refusal says to open a shift.
  const isImpossible = data !== null && options.length === 0;
  const isShown = !isImpossible && !(noneLabel && places.length === 0) && !(givesBack && isObvious);
  const placeField = enabled && isShown && (
    <SelectField
      {...choice}
      name={name}
      required={data !== null && key === null}
      label={t(`sales.cash.place.${direction}`)}
      hint={hint()}
    />
  );
  return {
    placeField,
    /** For where a label and its hint have no room. */
    choice,
    said: enabled ? saidOf(key) : {},
    /** Only people know, and they haven't said it yet. */
    isOpenQuestion: enabled && key === null && options.length > 0,
    /** It leaves or enters an open drawer, and so does it today. */
    isInDrawer: enabled && key?.startsWith('drawer ') === true,
    placeName: options.find((option) => option.value === key)?.label,
  };
}

const NONE = 'none';
const offerOf = (place: CashPlace): Offer =>
  place.kind === 'drawer' ? (place.is_own ? 'own' : 'open') : place.kind;
const isShort = (place: CashPlace) => place.kind === 'counted' && place.difference < 0;
const keyOf = ({ kind, id }: CashPlace) => `${kind} ${id}`;
const outcomeOf = (difference: number) => (difference === 0 ? 'right' : difference > 0 ? 'over' : 'short');

/** Hardly any drawer is right to the cent. */
const hasLacked = (place: CashPlace, amount: number) =>
  'difference' in place && place.difference !== null && -place.difference > amount / 2;
const isOpenElsewhere = (place: CashPlace) => place.kind === 'elsewhere' && place.took && place.at === null;

/** Several receipts may come out of one sum. */
const covers = (moved: number, amount: number, cameIn: boolean) =>
  cameIn ? moved === amount : moved >= amount;

type Usual = Pick<Cash, 'amount' | 'atTill' | 'cameIn' | 'givesBack'> & { day: string; isNone: boolean };

/**
 * The drawer that is at hand. Nothing where only people know: it is entered late, or may have been moved by hand before, or several
 * colleagues have a drawer open, or the drawer doesn't hold as much, so that it probably came out of the safe. What is voided may never
 * have been paid in cash, so it leaves no colleague's drawer unasked, and none where a count since has lacked about as much.
 */
function usualPlace(places: readonly CashPlace[], { amount, atTill, cameIn, day, isNone, givesBack }: Usual) {
  const mayBeByHand = places.some(
    (place) =>
      place.kind === 'by_hand' &&
      (atTill ? place.amount === amount && !place.is_entered : todayInZone(new Date(place.at)) === today()),
  );
  if (day < today() || mayBeByHand) return undefined;
  if (givesBack && places.some((place) => hasLacked(place, amount) || isOpenElsewhere(place)))
    return undefined;
  const took = places.find(({ kind }) => kind === 'took');
  if (took) return took;
  const open = places.filter((place) => place.kind === 'drawer');
  const own = open.find((place) => place.is_own);
  if (isNone && !cameIn && own?.holds !== undefined && own.holds < amount) return undefined;
  const only = open.length === 1 && !givesBack && (atTill || !isNone) ? open[0] : undefined;
  return own ?? only;
}

function saidOf(key: string | null): Said {
  if (key === null) return {};
  if (key === NONE) return { drawer: NONE };
  const [kind, id] = key.split(' ');
  if (kind === 'drawer' || kind === 'took') return { drawer: Number(id) };
  return kind === 'by_hand' ? { moved_by_hand: Number(id) } : { explains_shortage: Number(id) };
}
