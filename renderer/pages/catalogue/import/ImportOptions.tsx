/*
 * Shows the settings for importing products or prices. The parent holds the `options`; each field
 * reads its value from there and reports a choice as a patch with that one key, so no setting is
 * stored here. The product side asks for the mode and the place of opening stock, the price side
 * for a rounding step, and it can also export the price list. Both offer a template to download,
 * written with the decimal sign in use when the link is rendered.
 */
import { Download } from 'lucide-react';
import { useSettings } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { money, usesDecimalComma } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { StockPlaceField } from '../../../features/stock/index.ts';
import { Button, Field, FormGrid, Icon, Row, Select, useAttempt, useSavedFile } from '../../../kit/index.ts';
import { priceTemplate, productTemplate } from './templates.ts';

export type ImportOptions = {
  kind: 'products' | 'prices';
  mode: (typeof MODES)[number];
  /** Where opening stock goes that names no place. */
  warehouseId: number | null;
  /** In minor units; 0 leaves new prices as they come out. */
  roundTo: number;
};

type Props = { options: ImportOptions; change: (patch: Partial<ImportOptions>) => void };

/**
 * Gives both the type of `mode` and the choices of the select, so an entry added here also needs
 * its text under `products.bulk.mode_`.
 */
const MODES = ['upsert', 'create', 'update'] as const;
/** Steps that new prices are rounded to, in major units. */
const ROUNDING = [0, 0.05, 0.1, 0.5, 1, 5, 10, 50, 100];

export function ProductImportOptions({ options, change }: Props) {
  const { t } = useT();
  return (
    <>
      <Row>
        <TemplateLink name="product-import-template.csv" template={productTemplate} />
      </Row>
      <FormGrid>
        <Field label={t('products.bulk.mode')}>
          <Select
            value={options.mode}
            onChange={(event) => change({ mode: event.target.value as ImportOptions['mode'] })}
          >
            {MODES.map((mode) => (
              <option key={mode} value={mode}>
                {t(`products.bulk.mode_${mode}`)}
              </option>
            ))}
          </Select>
        </Field>
        <StockPlaceField
          value={options.warehouseId}
          onChange={(warehouseId) => change({ warehouseId })}
          hint={t('products.bulk.location_hint')}
        />
      </FormGrid>
    </>
  );
}

export function PriceImportOptions({ options, change }: Props) {
  const { t } = useT();
  const saved = useSavedFile();
  const { busy, attempt } = useAttempt();
  const decimals = useSettings().decimal_places;

  // Runs inside `attempt`, whose `busy` puts the button into its loading state. The file is saved
  // only once the call has answered, since the message counts its rows.
  const exportPrices = () =>
    attempt(
      async () => {
        const file = await call('products.priceListCsv');
        saved(file, {
          title: t('products.bulk.price_list_saved'),
          body: t('products.bulk.rows', { count: file.rows }),
        });
      },
      { failed: t('products.bulk.price_list_failed') },
    );

  return (
    <>
      <Row>
        <Button size="sm" icon={Download} loading={busy} onClick={exportPrices}>
          {t('products.bulk.price_list')}
        </Button>
        <TemplateLink name="price-import-template.csv" template={priceTemplate} />
      </Row>
      <FormGrid>
        <Field label={t('products.bulk.round_to')}>
          <Select
            value={options.roundTo}
            onChange={(event) => change({ roundTo: Number(event.target.value) })}
          >
            {ROUNDING.map((step) => {
              // Options carry whole minor units, as `roundTo` does: with two decimals, the step
              // 0.05 becomes 5 and 10 becomes 1000.
              const minor = Math.round(step * 10 ** decimals);
              return (
                <option key={step} value={minor}>
                  {step === 0 ? t('products.bulk.no_rounding') : money(minor)}
                </option>
              );
            })}
          </Select>
        </Field>
      </FormGrid>
    </>
  );
}

type TemplateLinkProps = { name: string; template: (decimalComma: boolean) => string };

/**
 * The link holds the whole file in its address, so a click needs no request. Encoding is required:
 * the templates contain line breaks and per cent signs, and a bare "%" would be read as the start
 * of an escape.
 */
function TemplateLink({ name, template }: TemplateLinkProps) {
  const { t } = useT();
  return (
    <a
      className="button ghost sm"
      download={name}
      href={`data:text/csv;charset=utf-8,${encodeURIComponent(template(usesDecimalComma()))}`}
    >
      <Icon icon={Download} />
      {t('products.import.download_template')}
    </a>
  );
}
