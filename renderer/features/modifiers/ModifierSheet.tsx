/*
 * Lets someone choose options, a quantity and a note for one product, and hands the result to
 * `onConfirm`. State holds what was picked or typed; the line modifiers, the problem, the price of
 * one unit and whether the choice is ready are worked out on each render from that state and the
 * current `groups`. A toggle replaces the chosen ids with the result of `toggleOption`. The
 * confirm button and the Enter key both end in `confirm`, which hands over the same derived
 * modifiers and quantity that the displayed amount is based on.
 */
import { Minus, Plus } from 'lucide-react';
import { type KeyboardEvent, useState } from 'react';
import {
  buildLineModifiers,
  describeModifiers,
  groupRuleText,
  type LineModifier,
  type ModifierGroup,
  type ModifierOption,
  modifierProblemText,
  modifierTotal,
} from '../../../shared/catalogue/modifiers.ts';
import { roundMoney } from '../../../shared/money.ts';
import { LARGEST_QUANTITY, tidyQuantity } from '../../../shared/quantity.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import {
  Button,
  Field,
  IconButton,
  Modal,
  MoneyInput,
  NumberInput,
  pressCue,
  Stack,
  Textarea,
  type TypedAmount,
} from '../../kit/index.ts';
import { NotePresets } from './NotePresets.tsx';
import { countChosen, initialSelection, isFull, isSingleChoice, toggleOption } from './selection.ts';
import './modifiers.css';

const NOTE_LENGTH = 300;

export type ModifierChoice = {
  modifiers: LineModifier[];
  quantity: number;
  note: string | null;
  /**
   * Present only when the sheet asked for a price.
   */
  typed_price?: number;
};

export type ModifierSheetProps = {
  productName: string;
  /** Of one unit, before modifiers. */
  unitPrice: number;
  /** The product has no price of its own: what it costs this time is typed here. */
  asksPrice?: boolean;
  groups: readonly ModifierGroup[];
  /** The line being changed. Without `modifiers` the groups' defaults are chosen. */
  initial?: Partial<Omit<ModifierChoice, 'modifiers'>> & { modifiers?: readonly LineModifier[] | null };
  /**
   * Lets quantities such as 0.5 through; without it only whole numbers can be confirmed.
   */
  allowDecimal?: boolean;
  /** The verb of the confirm button, in place of "Add". */
  confirmLabel?: string;
  notePresets?: readonly string[];
  onClose: () => void;
  /** The caller closes the sheet. */
  onConfirm: (choice: ModifierChoice) => void;
};

/** A product's options, quantity and kitchen note, priced as they are chosen. Draw it anew for each product or line. */
export function ModifierSheet(props: ModifierSheetProps) {
  const { groups, initial, asksPrice = false, allowDecimal = false, notePresets = [], onClose } = props;
  const { t, tk } = useT();
  // Worked out once, when the sheet is first drawn, so later changes to `initial` don't reset what
  // was picked. `instructions` are parts of the line that can't be toggled here. They are kept
  // aside and added again on confirming, so that changing a line doesn't lose them.
  const [{ chosen, instructions }, setSelection] = useState(() =>
    initialSelection(groups, initial?.modifiers),
  );
  // Kept as text so that an empty or half-typed value can stand in the field; `readQuantity` makes
  // the number.
  const [quantityText, setQuantityText] = useState(String(initial?.quantity ?? 1));
  const [note, setNote] = useState(initial?.note ?? '');
  const [typedPrice, setTypedPrice] = useState<TypedAmount>(initial?.typed_price ?? null);
  // Undefined while the field holds no number, and whenever no price is asked. The price shown
  // then falls back to the `unitPrice` prop.
  const typed_price = asksPrice && typeof typedPrice === 'number' ? typedPrice : undefined;
  const unitPrice = typed_price ?? props.unitPrice;

  // The menu is live: an option that is withdrawn meanwhile has no tile left to untick it by.
  const offered = chosen.filter((id) => groups.some(({ options }) => options.some((one) => one.id === id)));
  // Uses `offered` and not `chosen`, so a withdrawn option is neither priced nor counted towards a
  // group's rule.
  const modifiers = buildLineModifiers(groups, offered);
  const problem = modifierProblemText(groups, offered);
  // For one unit. The amount on the confirm button is rounded after multiplying by the quantity.
  const each = unitPrice + modifierTotal(modifiers);
  const quantity = readQuantity(quantityText, allowDecimal);
  // 0 is accepted as a typed price but an empty field is not, so charging nothing has to be typed
  // on purpose.
  const isPriced = !asksPrice || (typed_price !== undefined && typed_price >= 0);
  const ready = !problem && quantity > 0 && isPriced;

  // Steps from the quantity as it was read, so text that can't be sold counts as 0 and a plus
  // makes it 1. The floor is 1: with decimals allowed, 2.5 goes down to 1.5 and then to 1.
  const step = (by: number) => setQuantityText(String(Math.max(1, tidyQuantity(quantity + by))));

  function confirm() {
    // Needed for the Enter key, which gets here without passing the disabled button.
    if (!ready) return;
    // The instructions go back in after the chosen options. A note of nothing but spaces becomes
    // null.
    const choice = { modifiers: [...modifiers, ...instructions], quantity, note: note.trim() || null };
    // Spreading false adds nothing, so without a typed price the key is missing altogether instead
    // of being there as undefined.
    props.onConfirm({ ...choice, ...(typed_price !== undefined && { typed_price }) });
  }

  function confirmOnEnter(event: KeyboardEvent) {
    // A prevented Enter ended a scanned code.
    if (event.key !== 'Enter' || event.defaultPrevented || event.target instanceof HTMLTextAreaElement)
      return;
    // Keeps the focused control from acting on the same Enter, such as the plus button adding one
    // while the sheet confirms. The text area is let through above, so Enter makes a new line
    // there. The footer lies outside the Stack that has this handler, so Enter on the cancel
    // button still cancels.
    event.preventDefault();
    confirm();
  }

  // A toggle starts from `offered`, which also clears withdrawn ids out of the state. Focus goes
  // to the price field when a price is asked, and otherwise into the first group.
  return (
    <Modal
      touch
      title={props.productName}
      description={asksPrice ? undefined : t('pos.modifiers.description', { price: money(unitPrice) })}
      onClose={onClose}
      footer={
        <>
          <p role="status" className="modifier-status" data-warn={problem ? '' : undefined}>
            {problem
              ? tk(problem.key, problem.params)
              : t('pos.modifiers.line_price', { quantity: number(quantity), price: money(each) })}
          </p>
          <Button type="button" onClick={onClose}>
            {t('common.actions.cancel')}
          </Button>
          <Button type="button" variant="primary" disabled={!ready} onClick={confirm}>
            {t('pos.modifiers.confirm', {
              label: props.confirmLabel ?? t('pos.modifiers.add'),
              amount: money(roundMoney(each * quantity)),
            })}
          </Button>
        </>
      }
    >
      <Stack onKeyDown={confirmOnEnter}>
        {asksPrice && (
          <Field label={t('sales.list.col_price')}>
            <MoneyInput value={typedPrice} onChange={setTypedPrice} autoFocus />
          </Field>
        )}
        {groups.map((group, place) => (
          <OptionGroup
            key={group.id}
            group={group}
            chosen={offered}
            modifiers={modifiers}
            takesFocus={place === 0 && !asksPrice}
            onToggle={(id) => setSelection({ chosen: toggleOption(group, offered, id), instructions })}
          />
        ))}
        {instructions.length > 0 && (
          <p>{t('pos.modifiers.also_on_line', { list: describeModifiers(instructions) })}</p>
        )}
        <div className="modifier-details">
          <Field label={t('pos.modifiers.quantity')}>
            <div className="modifier-quantity">
              <IconButton
                variant="ghost"
                size="base"
                icon={Minus}
                label={t('pos.modifiers.one_fewer')}
                onClick={() => step(-1)}
              />
              <NumberInput value={quantityText} onChange={setQuantityText} min={0} whole={!allowDecimal} />
              <IconButton
                variant="ghost"
                size="base"
                icon={Plus}
                label={t('pos.modifiers.one_more')}
                onClick={() => step(1)}
              />
            </div>
          </Field>
          <Field label={t('pos.modifiers.kitchen_note')}>
            <Stack gap="s">
              <NotePresets presets={notePresets} note={note} maxLength={NOTE_LENGTH} onChange={setNote} />
              <Textarea
                data-scan-input="false"
                rows={2}
                maxLength={NOTE_LENGTH}
                placeholder={t('pos.modifiers.kitchen_note_placeholder')}
                value={note}
                onChange={(event) => setNote(event.target.value)}
              />
            </Stack>
          </Field>
        </div>
      </Stack>
    </Modal>
  );
}

/** 0 for anything that can't be sold; the input says why. */
function readQuantity(text: string, allowDecimal: boolean): number {
  const quantity = readNumber(text) ?? 0;
  // With whole numbers only, "2" gives 2 and "1.5" gives 0. Anything above LARGEST_QUANTITY gives
  // 0 as well. `ready` needs more than 0, so such a quantity blocks confirming.
  const sellable =
    quantity > 0 && quantity <= LARGEST_QUANTITY && (allowDecimal || Number.isInteger(quantity));
  return sellable ? quantity : 0;
}

type OptionGroupProps = {
  group: ModifierGroup;
  /**
   * The ids chosen in all groups, not just in this one.
   */
  chosen: readonly number[];
  /** The chosen options as they are priced on this line. */
  modifiers: readonly LineModifier[];
  takesFocus: boolean;
  onToggle: (optionId: number) => void;
};

function OptionGroup({ group, chosen, modifiers, takesFocus, onToggle }: OptionGroupProps) {
  const { t, tk } = useT();
  const { key, params } = groupRuleText(group);
  const rule = tk(key, params);
  // In a full group the options not chosen are disabled, while the chosen ones stay usable so that
  // one can be unticked to make room.
  const full = isFull(group, chosen);
  // The option that may take the focus: the first chosen one in the group's order, or the group's
  // first when none is chosen.
  const first = group.options.find((option) => chosen.includes(option.id)) ?? group.options[0];

  function priceText({ id, price }: ModifierOption): string {
    if (!price) return t('pos.modifiers.no_charge');
    // An option with a price that costs 0 on this line is covered by the group's free ones. Say it
    // costs 0.50: chosen and covered, it reads as included; not chosen, it has no modifier on the
    // line and shows 0.50 with a sign.
    const free = modifiers.some((modifier) => modifier.option_id === id && modifier.price === 0);
    return free ? t('pos.modifiers.included') : money(price, { sign: true });
  }

  // The rule is marked as a warning until the minimum is reached. The group's id in the input name
  // keeps the radio buttons of different groups apart.
  return (
    <fieldset className="modifier-group">
      <legend>
        <strong>{group.name}</strong>
        <span data-warn={countChosen(group, chosen) < group.min_select ? '' : undefined}>
          {group.free_quantity ? t('pos.modifiers.free', { rule, count: group.free_quantity }) : rule}
        </span>
      </legend>
      {group.options.map((option) => (
        <label key={option.id} className="modifier-option" {...pressCue}>
          <input
            type={isSingleChoice(group) ? 'radio' : 'checkbox'}
            name={`modifier-group-${group.id}`}
            checked={chosen.includes(option.id)}
            disabled={full && !chosen.includes(option.id)}
            // biome-ignore lint/a11y/noAutofocus: Enter then accepts the defaults, and the arrows change them
            autoFocus={takesFocus && option === first}
            onChange={() => onToggle(option.id)}
          />
          <span>
            <strong>{option.name}</strong>
            <small>{priceText(option)}</small>
          </span>
        </label>
      ))}
    </fieldset>
  );
}
