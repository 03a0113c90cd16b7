/*
 * Lets a cashier set a discount on one line or on the whole sale, as a percentage, a fixed amount
 * or a giveaway of the line. The typed text, mode and reason live here, while the target belongs
 * to the owner. On each render the text becomes a number, the number an amount off, and from that
 * follow the result, the approval notice and whether the discount can be applied. Coupons take a
 * separate path: their code goes to the owner, and the answer is shown beside the field.
 */
import { TicketPercent } from 'lucide-react';
import { useState } from 'react';
import { decimalText } from '../../../../shared/money.ts';
import { decimals, money, number, swapMarks } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import {
  Button,
  Chip,
  ChipRow,
  Drawer,
  Field,
  Input,
  Notice,
  NumberPad,
  padValue,
  Segmented,
} from '../../../kit/index.ts';
import { type DiscountMode, type DiscountTarget, discountAmount, REASON_PRESETS } from './discount.ts';
import { onEnter, padKeepsKeys, Readout } from './parts.tsx';
import { padNumber } from './quantities.ts';

const PERCENT_PRESETS = [5, 10, 15, 20];
/**
 * In minor units, like the amounts that `money` formats: with two decimals, 500 stands for 5.00.
 */
const AMOUNT_PRESETS = [100, 200, 500, 1000];
/**
 * Applies to giveaways only; for the other modes the reason may stay empty.
 */
const SHORTEST_COMP_REASON = 3;
const REASON_LENGTH = 200;

/**
 * A text is the refusal to show; null or undefined means that there is nothing to complain about.
 */
type CouponAnswer = string | null | undefined;

export type DiscountSheetProps = {
  /**
   * Controlled by the owner: the sheet asks for a change through `onTarget` and shows the new
   * target once it comes back as a prop.
   */
  target: DiscountTarget;
  onTarget: (target: DiscountTarget) => void;
  /**
   * Used as the description for a line. Without it the text for the whole sale stands there.
   */
  lineName?: string | null;
  /** The selected line's amount before its discount. */
  lineBase: number;
  /** What a promotion takes off that line. A discount replaces it, and may leave the line dearer. */
  linePromotion: number;
  /**
   * The counterpart of `lineBase`: the result and the percentage for the approval notice are
   * measured against it.
   */
  orderBase: number;
  /** What a discount takes off the sale: at most what is still to pay, where a deposit was paid on work. */
  orderOff: (mode: DiscountMode, value: number) => number;
  canTargetLine: boolean;
  /** False for a person who may not discount a whole sale. */
  canTargetOrder?: boolean;
  /** The percentage above which the sheet says that a supervisor must approve. */
  approvalThreshold: number;
  /** `value` is as typed: it may be more than 100 % or more than the base. */
  onApply: (target: DiscountTarget, mode: DiscountMode, value: number, reason: string | null) => void;
  /**
   * Gets the target that is chosen at that moment, whatever is on the pad.
   */
  onRemove: (target: DiscountTarget) => void;
  /**
   * While a code is set, the entry field gives way to a notice with a button to remove it.
   */
  coupon?: string | null;
  /** Tries a code (null removes it) and answers why it was refused. Without it no coupons are offered. */
  onCoupon?: (code: string | null) => CouponAnswer | Promise<CouponAnswer>;
  onClose: () => void;
};

/** Two columns, so that the pad, the reason and the result are all in sight on a low screen. */
export function DiscountSheet(props: DiscountSheetProps) {
  const { target, approvalThreshold, canTargetOrder = true, onCoupon } = props;
  const { t } = useT();
  const [mode, setMode] = useState<DiscountMode>('percent');
  // Kept as text, so that an unfinished entry stays as typed; the number is derived on each
  // render.
  const [text, setText] = useState('');
  // True while the text comes from a preset chip. The next change on the pad turns it off.
  const [suggested, setSuggested] = useState(false);
  // Survives a change of mode or target, unlike the number on the pad.
  const [reason, setReason] = useState('');

  const onLine = target === 'line';
  const comp = mode === 'comp';
  const base = onLine ? props.lineBase : props.orderBase;
  // All three values are computed and the mode picks one. A giveaway is always 100, a percentage
  // is the plain number, and a fixed amount is in minor units.
  const value = { comp: 100, percent: padNumber(text), amount: padValue(text, decimals()).amount }[mode];
  // A line is worked out here from its base. For the sale the owner answers, because what is still
  // to pay can limit the discount.
  const amountOff = onLine ? discountAmount(mode, value, base) : props.orderOff(mode, value);
  // Taken from the real amount off, so that a fixed amount can be held against the threshold too:
  // 300 off 2000 is 15 %. A base of 0 gives 0 instead of a division by zero.
  const percentOff = base > 0 ? (amountOff * 100) / base : 0;
  // A giveaway with the reason "ok" stays blocked, since two characters are below the minimum of
  // three.
  const blocked = amountOff <= 0 || (comp && reason.trim().length < SHORTEST_COMP_REASON);
  // Enter in the reason field or on the pad comes here without passing the disabled button, so the
  // check is repeated. A blank reason is handed over as null.
  const apply = () => !blocked && props.onApply(target, mode, value, reason.trim() || null);

  // Sets the text and its origin together, so that a typed number is never still marked as
  // suggested.
  function enter(text: string, suggested = false) {
    setText(text);
    setSuggested(suggested);
  }

  // The pad is emptied because the same digits mean something else in another mode: 15 could be a
  // percentage or a sum of money.
  function changeMode(next: DiscountMode) {
    setMode(next);
    enter('');
  }

  function changeTarget(next: DiscountTarget) {
    // Giving away is offered for a line only, so moving to the whole sale falls back to a
    // percentage. Any other mode is set again as it is, which still empties the pad: a number
    // meant for one base should not carry over to the other.
    changeMode(next === 'order' && comp ? 'percent' : mode);
    props.onTarget(next);
  }

  // Each chip pairs a label for the eye with the text it puts on the pad. A chip looks pressed
  // when the texts are equal, so typing 10 by hand also marks the 10 % chip.
  const presets =
    mode === 'percent'
      ? PERCENT_PRESETS.map((percent) => ({ label: `${number(percent)}%`, text: String(percent) }))
      : AMOUNT_PRESETS.map((amount) => ({ label: money(amount), text: decimalText(amount, decimals()) }));

  // The approval notice appears strictly above the threshold: at a limit of 15, exactly 15 % shows
  // none. It only informs and does not block applying. A giveaway needs no number, so presets and
  // pad make way for the amount. The pad takes decimals for percentages always, but for amounts
  // only where the currency has them.
  return (
    <Drawer
      touch
      size="lg"
      title={t('pos.edit.discount.title')}
      description={(onLine && props.lineName) || t('pos.edit.discount.whole_sale_description')}
      onClose={props.onClose}
      footer={
        <>
          <Button type="button" onClick={() => props.onRemove(target)}>
            {t('pos.edit.discount.remove')}
          </Button>
          <Button
            type="button"
            variant="primary"
            className="sheet-main-action"
            disabled={blocked}
            onClick={apply}
          >
            {t(`pos.edit.discount.${comp ? 'give_away' : 'apply'}_amount`, { amount: money(amountOff) })}
          </Button>
        </>
      }
    >
      <div className="discount-sheet" {...padKeepsKeys}>
        <div className="sheet-stack">
          <Segmented
            aria-label={t('pos.edit.discount.target')}
            value={target}
            onChange={changeTarget}
            options={[
              { value: 'line', label: t('pos.edit.discount.this_line'), disabled: !props.canTargetLine },
              { value: 'order', label: t('pos.edit.discount.whole_sale'), disabled: !canTargetOrder },
            ]}
          />
          <Segmented<DiscountMode>
            aria-label={t('pos.edit.discount.mode')}
            value={mode}
            onChange={changeMode}
            options={[
              { value: 'percent', label: t('pos.edit.discount.percentage') },
              { value: 'amount', label: t('pos.edit.discount.fixed_amount') },
              ...(onLine ? [{ value: 'comp' as const, label: t('pos.edit.discount.give_away') }] : []),
            ]}
          />
          <Field
            label={t(comp ? 'pos.edit.discount.reason_required' : 'pos.edit.discount.reason')}
            required={comp}
          >
            <Input
              data-scan-input="false"
              placeholder={t(`pos.edit.discount.${comp ? 'reason_required' : 'reason'}_placeholder`)}
              maxLength={REASON_LENGTH}
              value={reason}
              onChange={(event) => setReason(event.target.value)}
              onKeyDown={onEnter(apply)}
            />
          </Field>
          <ChipRow aria-label={t('pos.edit.discount.usual_reasons')}>
            {REASON_PRESETS.map((id) => t(`pos.edit.reason_preset.${id}`)).map((label) => (
              <Chip key={label} pressed={label === reason} onClick={() => setReason(label)}>
                {label}
              </Chip>
            ))}
          </ChipRow>
          {onCoupon && <CouponEntry coupon={props.coupon} onCoupon={onCoupon} />}
          {onLine && props.linePromotion > 0 && (
            <Notice tone="warn">
              {t('pos.edit.discount.replaces_promotion', { amount: money(props.linePromotion) })}
            </Notice>
          )}
          {percentOff > approvalThreshold && (
            <Notice tone="warn">
              {approvalThreshold === 0
                ? t('pos.edit.discount.needs_approval_always')
                : t('pos.edit.discount.needs_approval', {
                    percent: number(percentOff, 1),
                    limit: number(approvalThreshold),
                  })}
            </Notice>
          )}
        </div>

        <div className="sheet-stack">
          {mode === 'percent' && (
            <Readout
              label={t('pos.edit.discount.percent_off')}
              value={`${swapMarks(text) || 0}%`}
              dimmed={!text}
            />
          )}
          {mode === 'amount' && (
            <Readout label={t('pos.edit.discount.amount_off')} value={money(value)} dimmed={!text} />
          )}
          {comp ? (
            <Readout label={t('pos.edit.discount.give_away')} value={money(amountOff)} />
          ) : (
            <>
              <div className="discount-presets">
                {presets.map((preset) => (
                  <Chip
                    key={preset.text}
                    pressed={preset.text === text}
                    onClick={() => enter(preset.text, true)}
                  >
                    {preset.label}
                  </Chip>
                ))}
              </div>
              <NumberPad
                size={54}
                value={text}
                suggested={suggested}
                onChange={(text) => enter(text)}
                allowDecimal={mode === 'percent' || decimals() > 0}
                onEnter={apply}
              />
            </>
          )}
          <p className="discount-result">
            {t(onLine ? 'pos.edit.discount.line_after' : 'pos.edit.discount.order_after')}
            <strong className="num">{money(base - amountOff)}</strong>
          </p>
        </div>
      </div>
    </Drawer>
  );
}

/**
 * `onCoupon` is required here because the sheet leaves out the whole entry when it has none.
 */
type CouponProps = Pick<DiscountSheetProps, 'coupon'> & Required<Pick<DiscountSheetProps, 'onCoupon'>>;

export function CouponEntry({ coupon, onCoupon }: CouponProps) {
  const { t } = useT();
  const [code, setCode] = useState('');
  const [error, setError] = useState<CouponAnswer>();

  // A blank code is ignored. The owner may answer at once or with a promise, and `await` handles
  // both.
  async function tryCode() {
    if (!code.trim()) return;
    const refusal = await onCoupon(code.trim());
    setError(refusal);
    // A refused code stays in the field to be corrected. An accepted one is cleared, because this
    // state outlives the notice and the old code would be back after the coupon is removed.
    if (!refusal) setCode('');
  }

  // Stands after the hooks, which React needs to run in the same order whether or not a coupon is
  // set.
  if (coupon) {
    const remove = (
      <Button type="button" size="sm" onClick={() => onCoupon(null)}>
        {t('pos.edit.discount.coupon_remove')}
      </Button>
    );
    return (
      <Notice tone="ok" icon={TicketPercent} action={remove}>
        {t('pos.edit.discount.coupon_applied', { code: coupon })}
      </Notice>
    );
  }
  return (
    <Field error={error}>
      <div className="sheet-entry">
        <Input
          className="sheet-code"
          aria-label={t('pos.edit.discount.coupon_code')}
          placeholder={t('pos.edit.discount.coupon_code')}
          autoComplete="off"
          value={code}
          onChange={(event) => {
            setCode(event.target.value);
            // The refusal was about the earlier text, so it goes with the first change.
            setError(null);
          }}
          onKeyDown={onEnter(tryCode)}
        />
        <Button type="button" disabled={!code.trim()} onClick={tryCode}>
          {t('pos.edit.discount.use_coupon')}
        </Button>
      </div>
    </Field>
  );
}
