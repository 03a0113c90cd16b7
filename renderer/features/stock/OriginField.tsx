import { useEffect, useRef } from 'react';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useApp } from '../../core/app.ts';
import { today } from '../../core/dates.ts';
import { useT } from '../../core/language.ts';
import { SelectField, ToggleField } from '../../kit/index.ts';

type Props = {
  name?: string;
  value: boolean | null;
  onChange: (isBought: boolean) => void;
  /** The first stock of a product, as typed. Without any, nothing is asked. */
  added?: string;
  /** What is added to earlier stock may also put a miscount right, so only whoever has bought it says so. */
  isFirst?: boolean | undefined;
};

type Said = { day: string; isBought: boolean | null };

/**
 * Whoever enters goods by hand often has many of them, and all were there, or were bought that day. Null where both were said: a new shop
 * buys while it still enters what it had, and would easily leave the wrong one chosen for all that follows.
 */
let saidToday: Said | undefined;
const readSaidToday = () => (saidToday?.day === today() ? saidToday : undefined);

/**
 * Whether goods that are added to the stock by hand are new. Then what was paid for them is an expense, and would count again when
 * they are sold. Where no expenses are entered, nobody is asked.
 */
export function OriginField({ value, onChange, added, isFirst = true, ...field }: Props) {
  const { t } = useT();
  const hasExpenses = useApp((app) => app.moduleOn('expenses'));
  const buys = useApp((app) => app.moduleOn('purchasing'));
  const saidBefore = useRef(readSaidToday());
  useEffect(() => {
    if (value !== null || !isFirst) return;
    saidBefore.current = readSaidToday();
    const usual = saidBefore.current?.isBought ?? null;
    if (usual !== null) onChange(usual);
  });

  if (!hasExpenses || (added !== undefined && !readNumber(added))) return null;
  if (!isFirst)
    return (
      <ToggleField {...field} value={value === true} onChange={onChange} label={t('inventory.origin.new')} />
    );
  return (
    <SelectField
      {...field}
      required
      label={t('inventory.origin.label')}
      hint={buys && t('inventory.adjust.delivery_hint')}
      value={value === null ? null : value ? 'new' : 'before'}
      onChange={(origin) => {
        const isBought = origin === 'new';
        // Not compared with what was chosen here a moment ago, as on the way through the list with the arrow keys.
        const before = saidBefore.current;
        saidToday = { day: today(), isBought: !before || before.isBought === isBought ? isBought : null };
        onChange(isBought);
      }}
      options={[
        { value: 'before', label: t('inventory.origin.before') },
        { value: 'new', label: t('inventory.origin.new') },
      ]}
    />
  );
}
