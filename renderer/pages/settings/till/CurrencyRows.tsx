/*
 * Edits the list of foreign currencies as rows of code, symbol and rate. The rows belong to the
 * parent: each change builds a new array and hands it to onChange. Rows may be incomplete while
 * someone is typing, and a note under the list says so until isCompleteCurrency accepts them all.
 */
import { Plus } from 'lucide-react';
import { useT } from '../../../core/language.ts';
import { currencyInfo, currencyOptions, symbolOptions } from '../../../core/region.ts';
import { withCurrent } from '../../../features/settings/index.ts';
import { Button, Combobox, Field, NumberField, Row, singlePress } from '../../../kit/index.ts';
import { type CurrencyRow, isCompleteCurrency } from './tillForm.ts';

/**
 * The add button is disabled from this many rows on. Rows beyond it that are already in the value
 * are still shown.
 */
const MOST_CURRENCIES = 10;
/**
 * Passed to the rate field as its upper limit, with 0 as the lower one.
 */
const HIGHEST_RATE = 1_000_000;

type Props = {
  /** The business's own currency code. */
  home: string;
  /**
   * Rows are told apart by position alone, so two rows may hold the same code for a time, and a
   * new row can start with an empty one.
   */
  value: CurrencyRow[];
  onChange: (rows: CurrencyRow[]) => void;
};

/** The other currencies that the till takes, and what one unit of each is worth. */
export function CurrencyRows({ home, value: rows, onChange }: Props) {
  const translator = useT();
  const { t } = translator;
  return (
    <>
      {rows.map((row, place) => {
        // Lays the patch over the row and leaves the other rows as they are. Choosing a code sets
        // the symbol in the same change, which also replaces a symbol picked by hand; a currency
        // without a known wide symbol gets its code instead. Two separate changes would both start
        // from the same old rows, and the second would undo the first.
        const change = (patch: Partial<CurrencyRow>) => onChange(rows.with(place, { ...row, ...patch }));
        // People count rows from 1, so the row at place 0 is announced as number 1.
        const n = place + 1;
        // A new row has no code yet, and its labels for screen readers need some word in that
        // place.
        const code = row.code || t('settings.pos.currency.generic');
        return (
          <div key={place} className="currency-row">
            <Field label={t('settings.pos.currency.code')}>
              <Combobox
                aria-label={t('settings.pos.currency.code_aria', { n })}
                placeholder={t('settings.pos.currency.search')}
                emptyText={t('settings.pos.currency.no_match')}
                options={withCurrent(translator, currencyOptions(), row.code)}
                value={row.code}
                onChange={(chosen) =>
                  change({ code: chosen, symbol: currencyInfo(chosen)?.wideSymbol ?? chosen })
                }
              />
            </Field>
            <Field label={t('settings.pos.currency.symbol')}>
              <Combobox
                allowCustom
                aria-label={t('settings.pos.currency.symbol_aria', { n })}
                placeholder={t('settings.pos.currency.search_symbols')}
                options={withCurrent(translator, symbolOptions(), row.symbol)}
                value={row.symbol}
                onChange={(symbol) => change({ symbol })}
              />
            </Field>
            <NumberField
              label={t('settings.pos.currency.rate', { currency: home || t('settings.pos.currency.home') })}
              aria-label={t('settings.pos.currency.rate_aria', { code })}
              min={0}
              max={HIGHEST_RATE}
              value={row.rate}
              onChange={(rate) => change({ rate })}
            />
            <Button
              type="button"
              variant="subtle"
              aria-label={t('settings.pos.currency.remove_aria', { code })}
              onClick={singlePress(() => onChange(rows.toSpliced(place, 1)))}
            >
              {t('common.actions.remove')}
            </Button>
          </div>
        );
      })}
      <Row>
        <Button
          type="button"
          icon={Plus}
          disabled={rows.length >= MOST_CURRENCIES}
          onClick={() => onChange([...rows, { code: '', symbol: '', rate: '' }])}
        >
          {t('settings.pos.currency.add')}
        </Button>
        {!rows.every(isCompleteCurrency) && (
          <p className="till-settings-note">{t('settings.pos.currency.incomplete')}</p>
        )}
      </Row>
    </>
  );
}
