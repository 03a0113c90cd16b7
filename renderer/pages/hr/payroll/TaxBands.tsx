/*
 * Edits the tax bands as a controlled field: it keeps no state, and each change hands a whole new
 * array to onChange. Adding and removing go through withBandAdded and withoutBand, which leave the
 * last band without an upper limit.
 */
import { Plus, Trash2 } from 'lucide-react';
import { useT } from '../../../core/language.ts';
import {
  Button,
  Field,
  type FieldBinding,
  IconButton,
  MoneyInput,
  NumberInput,
  Row,
  Section,
} from '../../../kit/index.ts';
import { type BandValues, withBandAdded, withoutBand } from './rulesValues.ts';

/**
 * This limit only disables the add button; a longer stored list is still drawn in full.
 */
const MOST_BANDS = 20;

export function TaxBands({
  name,
  value: bands,
  onChange,
  readOnly,
}: FieldBinding<BandValues[]> & { readOnly: boolean }) {
  const { t } = useT();
  // Replaces one band by its zero-based place and leaves the other band objects as they are.
  const change = (place: number, patch: Partial<BandValues>) =>
    onChange(bands.map((band, index) => (index === place ? { ...band, ...patch } : band)));
  return (
    <Section title={t('hr.payroll.bands')} hint={t('hr.payroll.bands_hint')}>
      <Field name={name}>
        <div className="payroll-bands">
          {bands.map((band, place) => {
            // Bands have no id, so their number serves as key, label and test for the last one.
            // With three bands, n is 3 on the third, whose limit is then disabled because it must
            // stay open. After a removal, the bands that follow take over lower numbers.
            const n = place + 1;
            return (
              <div key={n}>
                <span>{t('hr.payroll.band_n', { n })}</span>
                <MoneyInput
                  aria-label={t('hr.payroll.band_up_to', { n })}
                  placeholder={t('hr.payroll.and_above')}
                  disabled={n === bands.length}
                  value={band.up_to}
                  onChange={(up_to) => change(place, { up_to })}
                />
                <NumberInput
                  aria-label={t('hr.payroll.band_rate', { n })}
                  min={0}
                  max={99.99}
                  value={band.rate}
                  onChange={(rate) => change(place, { rate })}
                />
                <span>%</span>
                {!readOnly && bands.length > 1 && (
                  <IconButton
                    icon={Trash2}
                    label={`${t('common.actions.remove')}: ${t('hr.payroll.band_n', { n })}`}
                    onClick={() => onChange(withoutBand(bands, place))}
                  />
                )}
              </div>
            );
          })}
        </div>
      </Field>
      {!readOnly && (
        <Row>
          <Button
            type="button"
            size="sm"
            icon={Plus}
            disabled={bands.length >= MOST_BANDS}
            onClick={() => onChange(withBandAdded(bands))}
          >
            {t('hr.payroll.add_band')}
          </Button>
        </Row>
      )}
    </Section>
  );
}
