/*
 * Edits a list of payment lines that its parent owns. Nothing is kept in state here: each change
 * builds a new array from `value` and hands it to `onChange`, and the total and the fields are
 * drawn from what comes back. The payment methods come from the app store, narrowed to those that
 * may be chosen.
 */
import { Plus, X } from 'lucide-react';

import { isMoneyMethod, isPaidEarlier } from '../../../shared/settings/paymentMethods.ts';
import { useApp } from '../../core/app.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Button, IconButton, Input, MoneyInput, minorUnits, Select, singlePress } from '../../kit/index.ts';
import type { TenderLine } from './tenderLines.ts';
import './tenders.css';

type TenderEditorProps = {
  value: readonly TenderLine[];
  /**
   * Gets the whole new list, not just the changed line; a parent that does not pass it back as
   * `value` leaves the screen as it was.
   */
  onChange: (lines: TenderLine[]) => void;
  /** In minor units. */
  suggested?: number | null;
  /** Also offers accounts, gift cards and vouchers. */
  allowCredit?: boolean;
};

/**
 * Only switches off the button that adds a line; a longer list handed in is still drawn in full.
 */
const MOST_LINES = 8;

export function TenderEditor({ value, onChange, suggested, allowCredit = false }: TenderEditorProps) {
  const { t } = useT();
  // Until the store holds methods this is empty, and lines then show a blank choice.
  const methods = (useApp((app) => app.payment_methods) ?? []).filter(
    (method) => method.is_active && !isPaidEarlier(method) && (allowCredit || isMoneyMethod(method)),
  );
  const total = money(value.reduce((sum, line) => sum + minorUnits(line.amount), 0));
  // The new line proposes the second method, or the first if there is no other: with cash and card
  // in that order, it starts as card. Its amount stays empty, and those of the other lines are not
  // changed.
  const split = () =>
    onChange([...value, { payment_method_id: (methods[1] ?? methods[0])?.id ?? '', amount: null }]);

  return (
    <div className="tenders">
      <div className="tender-line" aria-hidden>
        <span className="field-label">{t('fashion.tender.paid_by')}</span>
        <span className="field-label">{t('fashion.tender.amount')}</span>
      </div>
      {value.map((line, index) => {
        const n = { n: index + 1 };
        // Copies both the list and the line, so the parent's array is never altered. Choosing
        // another method also clears `reference`, or the code of one gift card would stay on a
        // line now paid in cash.
        const edit = (change: Partial<TenderLine>) => onChange(value.with(index, { ...line, ...change }));
        // Undefined where the line has no method or one that is filtered out above. The blank
        // option then shows, and the field for a code does not.
        const kind = methods.find(({ id }) => id === line.payment_method_id)?.kind;
        return (
          <div key={index} className="tender-line">
            <Select
              aria-label={t('fashion.tender.method', n)}
              value={line.payment_method_id}
              onChange={(event) =>
                edit({ payment_method_id: Number(event.target.value), reference: undefined })
              }
            >
              {/* Otherwise the first method would show for a line that has none, or one that is switched off. */}
              {!kind && <option value={line.payment_method_id} disabled />}
              {methods.map(({ id, name }) => (
                <option key={id} value={id}>
                  {name}
                </option>
              ))}
            </Select>
            <MoneyInput
              aria-label={t('fashion.tender.amount_n', n)}
              value={line.amount}
              onChange={(amount) => edit({ amount })}
            />
            {value.length > 1 && (
              <IconButton
                icon={X}
                label={t('fashion.tender.remove')}
                onClick={singlePress(() => onChange(value.toSpliced(index, 1)))}
              />
            )}
            {(kind === 'gift' || kind === 'voucher') && (
              <Input
                className="tender-code"
                maxLength={120}
                aria-label={t('fashion.tender.code_n', n)}
                placeholder={t('fashion.tender.card_code')}
                value={line.reference ?? ''}
                onChange={(event) => edit({ reference: event.target.value })}
              />
            )}
          </div>
        );
      })}
      <div className="tenders-foot">
        <Button type="button" size="sm" icon={Plus} disabled={value.length >= MOST_LINES} onClick={split}>
          {t('fashion.tender.split')}
        </Button>
        <span>
          {suggested == null
            ? t('fashion.tender.total', { total })
            : t('fashion.tender.suggested_total', { suggested: money(suggested), total })}
        </span>
      </div>
    </div>
  );
}
