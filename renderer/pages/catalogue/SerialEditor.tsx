/*
 * Shows which serial numbers of a product are in stock, takes in new ones typed as text and starts
 * the striking off of one that is gone. The chosen variant ties these together: it filters the
 * numbers on show and is the variant under which new ones are registered. Typed text is split into
 * separate numbers just before it is sent. Striking off is left to a dialog, which is open as long
 * as a number is held in state.
 */
import { useState } from 'react';
import type { ProductDetail } from '../../../main/services/catalogue/records.ts';
import { fitsVariant } from '../../../shared/inventory/serials.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { StockPlaceField } from '../../features/stock/index.ts';
import {
  Button,
  ChipRow,
  FormGrid,
  Notice,
  optionsOf,
  RemovableChip,
  Row,
  Section,
  SelectField,
  Textarea,
  useAttempt,
  useToast,
} from '../../kit/index.ts';
import { SerialGoneDialog } from './SerialGoneDialog.tsx';

/**
 * Limits the chips drawn, not the count in the hint: with 250 numbers the hint says 250 and the
 * first 100 are shown.
 */
const MOST_SHOWN = 100;

/** The serial numbers of a product that are on the shelf: new ones are added, and those of pieces that are gone struck off. */
export function SerialEditor({ product }: { product: ProductDetail }) {
  const { t } = useT();
  const { push } = useToast();
  const mayEdit = useApp((app) => app.can('product.edit'));
  const { busy, attempt } = useAttempt();
  const available = useQuery('serials.available', { product_id: product.id });
  const [typed, setTyped] = useState('');
  const [chosen, setChosen] = useState<number | null>(null);
  const [placeId, setPlaceId] = useState<number | null>(null);
  // The number whose dialog is open, or null for none.
  const [gone, setGone] = useState<string | null>(null);
  // The choice is looked up among the present variants and not trusted as it stands, because the
  // product can change under it. With variants 3 and 4, no choice gives 3, a choice of 4 gives 4,
  // and a choice of 9 that is not among them falls back to 3. A product without variants gives
  // null.
  const variantId = product.variants.find(({ id }) => id === chosen)?.id ?? product.variants[0]?.id ?? null;
  // With no variant to go by, each available number is kept.
  const serials = (available.data ?? []).filter((unit) => !variantId || fitsVariant(unit, variantId));

  const register = () =>
    attempt(
      async () => {
        // The whole batch goes in one call, under one variant and one stock place.
        const { added } = await call('serials.register', {
          product_id: product.id,
          variant_id: variantId,
          warehouse_id: placeId,
          serials: readSerials(typed),
        });
        // Reports the count from the reply, not the count of numbers typed.
        push({ title: t('products.serials.registered', { count: added }), level: 'success' });
        // Reached just after a successful call, so a failure leaves the typed numbers in the box
        // for another try.
        setTyped('');
      },
      { failed: t('products.serials.could_not_register') },
    );

  return (
    <Section
      title={t('products.serials.title')}
      hint={
        available.data &&
        (serials.length > 0
          ? t('products.serials.in_stock', { count: serials.length })
          : t('products.serials.none'))
      }
    >
      {available.error && <Notice tone="bad">{available.error}</Notice>}
      {product.variants.length > 0 && (
        <SelectField
          label={t('products.variants.variation')}
          value={variantId}
          onChange={setChosen}
          options={optionsOf(product.variants)}
        />
      )}
      {serials.length > 0 && (
        <ChipRow aria-label={t('products.serials.title')} disabled={!mayEdit || busy}>
          {serials.slice(0, MOST_SHOWN).map(({ serial }) => (
            <RemovableChip
              key={serial}
              label={serial}
              removeLabel={t('products.serials.strike_off', { serial })}
              onRemove={() => setGone(serial)}
            />
          ))}
        </ChipRow>
      )}
      {mayEdit && (
        <>
          <Textarea
            rows={3}
            aria-label={t('products.serials.input_label')}
            placeholder={t('products.serials.placeholder')}
            value={typed}
            onChange={(event) => setTyped(event.target.value)}
          />
          <FormGrid>
            <StockPlaceField value={placeId} onChange={setPlaceId} />
          </FormGrid>
          <Row>
            <Button type="button" loading={busy} disabled={!typed.trim()} onClick={register}>
              {t('products.serials.register')}
            </Button>
          </Row>
        </>
      )}
      {gone && <SerialGoneDialog product_id={product.id} serial={gone} onClose={() => setGone(null)} />}
    </Section>
  );
}

/** One to a line, or with commas or semicolons between. */
function readSerials(text: string): string[] {
  // A run of separators counts as one, so a Windows line end or a comma before a new line makes no
  // gap. Trimming comes before the filter so that a piece of blanks alone is dropped too: "A1, A2;
  // ;A3," gives A1, A2 and A3. Duplicates are kept, as is the order.
  return text
    .split(/[\n\r,;]+/)
    .map((serial) => serial.trim())
    .filter(Boolean);
}
