/*
 * Edits the paper, stock, size and printer settings of a label template. The fields show the
 * template's values, filled up from the geometry worked out of it, and each change sends a whole
 * new template to onChange. Changes to the size or arrangement of labels also untie the template
 * from its stock, while padding, nudges, resolution, border and name leave that tie alone.
 * Choosing a stock goes the other way and overwrites the measures with those of the stock.
 */
import { labelGeometry } from '../../../../shared/labels/geometry.ts';
import { type LabelStock, stockUseKey } from '../../../../shared/labels/stocks.ts';
import { DEFAULT_LABEL_TEMPLATE, LABEL_BOUNDS, LABEL_PAGES } from '../../../../shared/labels/template.ts';
import { useT } from '../../../core/language.ts';
import { Checkbox, Field, FormGrid, Input, Section, Segmented, Select } from '../../../kit/index.ts';
import { applyLabelStock, type TemplateEditor, withOwnSize, withPaper } from '../templateEdits.ts';
import { stockName, templateName } from '../words.ts';
import { MeasureField } from './MeasureField.tsx';

type StockProps = TemplateEditor & { stocks: readonly LabelStock[]; onStockChosen: () => void };
/**
 * The size left out here is that of a text line, which belongs to a block and not to the template.
 */
type Measure = Exclude<keyof typeof LABEL_BOUNDS, 'size'>;

/**
 * The name field is drawn only if renamable is set; the remaining props go on to StockField as
 * they are.
 */
export function LayoutSettings({ renamable, ...props }: StockProps & { renamable: boolean }) {
  const { t, number } = useT();
  const { template, onChange } = props;
  // Besides filling gaps, this decides between the roll and the sheet fields and gives the number
  // of labels on a sheet. In the values below, the template's own entries win over the geometry's,
  // except for gapY, which is put back last.
  const geometry = labelGeometry(template);
  // What an older template lacks is shown as it prints.
  const values = { ...geometry, ...template, rows: template.rows ?? 0, gapY: geometry.gapY };

  // For measures that can differ without the label being another stock: the template keeps its
  // stock.
  const plain = (key: Measure) => ({
    value: values[key],
    bounds: LABEL_BOUNDS[key],
    onChange: (value: number) => onChange({ ...template, [key]: value }),
  });
  // The placement is written out, or an older template would ignore its gap down.
  const { gapY, marginTop, marginSide } = geometry;
  // Takes the value and bounds from plain and replaces only its onChange, so the order of the
  // spread matters.
  const ownSize = (key: Measure) => ({
    ...plain(key),
    // The edited key comes last and wins over the placement written out before it. Setting gapY to
    // 3 sends the 3 along with the present margins. withOwnSize also clears the stock, so the
    // select moves to the custom entry, and it scales freely placed boxes if the width or height
    // changed.
    onChange: (value: number) =>
      onChange(withOwnSize(template, { gapY, marginTop, marginSide, [key]: value })),
  });

  return (
    <>
      {renamable && (
        <Field label={t('products.labels.new_profile.name')}>
          <Input
            value={template.name}
            maxLength={80}
            onChange={({ target }) => onChange({ ...template, name: target.value })}
          />
        </Field>
      )}
      <StockField {...props} />
      <Field label={t('products.labels.layout.paper')}>
        <Segmented
          options={LABEL_PAGES.map((page) => ({ value: page, label: t(`products.labels.paper.${page}`) }))}
          value={template.page}
          onChange={(page) => onChange(withPaper(template, page))}
        />
      </Field>
      <FormGrid columns={3}>
        <MeasureField {...ownSize('width')} label={t('products.labels.layout.width')} />
        <MeasureField {...ownSize('height')} label={t('products.labels.layout.height')} />
        <MeasureField
          {...plain('padding')}
          label={t('products.labels.layout.padding')}
          hint={t('products.labels.layout.padding_hint')}
        />
      </FormGrid>
      {geometry.roll ? (
        <FormGrid key="roll" columns={3}>
          <MeasureField {...ownSize('columns')} whole label={t('products.labels.layout.roll_across')} />
          <MeasureField
            {...ownSize('gapY')}
            label={t('products.labels.layout.roll_gap')}
            hint={t('products.labels.layout.roll_gap_hint')}
          />
          <MeasureField
            {...ownSize('marginSide')}
            label={t('products.labels.layout.liner')}
            hint={t('products.labels.layout.liner_hint')}
          />
          {geometry.columns > 1 && (
            <MeasureField {...ownSize('gap')} label={t('products.labels.layout.gap_across')} />
          )}
        </FormGrid>
      ) : (
        <>
          <FormGrid columns={3}>
            <MeasureField
              {...ownSize('columns')}
              whole
              label={t('products.labels.layout.across')}
              hint={t('products.labels.layout.fit_hint')}
            />
            <MeasureField
              {...ownSize('rows')}
              whole
              label={t('products.labels.layout.down')}
              hint={t('products.labels.layout.fit_hint')}
            />
            <Field label={t('products.labels.layout.per_sheet')}>
              <Input readOnly value={number(geometry.perPage)} />
            </Field>
          </FormGrid>
          <FormGrid columns={4}>
            <MeasureField {...ownSize('gap')} label={t('products.labels.layout.gap_across')} />
            <MeasureField {...ownSize('gapY')} label={t('products.labels.layout.gap_down')} />
            <MeasureField {...ownSize('marginSide')} label={t('products.labels.layout.margin_side')} />
            <MeasureField
              {...ownSize('marginTop')}
              label={t('products.labels.layout.margin_top')}
              hint={t('products.labels.layout.margin_top_hint')}
            />
          </FormGrid>
          <Checkbox
            label={t('products.labels.layout.border')}
            checked={template.border}
            onChange={(border) => onChange({ ...template, border })}
          />
        </>
      )}
      <Section title={t('products.labels.layout.printer')} hint={t('products.labels.layout.nudge_hint')}>
        <FormGrid>
          <MeasureField {...plain('offsetX')} label={t('products.labels.layout.nudge_right')} />
          <MeasureField {...plain('offsetY')} label={t('products.labels.layout.nudge_down')} />
        </FormGrid>
        <MeasureField
          {...plain('dpi')}
          whole
          label={t('products.labels.layout.dpi')}
          hint={t('products.labels.layout.dpi_hint')}
        />
      </Section>
    </>
  );
}

/**
 * Offers the stocks by kind, with an entry for a size of one's own. The chosen stock is looked up
 * by its id in the list.
 */
function StockField({ template, onChange, stocks, onStockChosen }: StockProps) {
  const translator = useT();
  const { t, tk } = translator;
  // Undefined for a template without a stock, or with one that is not listed; the select then
  // shows the custom entry.
  const current = stocks.find(({ id }) => id === template.stock);

  function choose(chosenId: string) {
    const stock = stocks.find(({ id }) => id === chosenId);
    // The custom entry has an empty value that matches no stock. The empty patch keeps every
    // measure and only clears the stock, and onStockChosen is not called.
    if (!stock) return onChange(withOwnSize(template, {}));
    // A name still at its default, as stored or as translated, gives way to that of the stock. A
    // name somebody typed is kept.
    const unnamed = [DEFAULT_LABEL_TEMPLATE.name, t('products.labels.default_name')].includes(template.name);
    // Measures and name go out in one change. Two calls would both start from the same template,
    // and the second would undo the first. The name follows the spread, which carries the old one.
    onChange({
      ...applyLabelStock(template, stock),
      name: unnamed ? templateName(stockName(translator, stock)) : template.name,
    });
    onStockChosen();
  }

  // Within its group, a stock keeps its place in the list.
  const optionsOf = (kind: LabelStock['kind']) =>
    stocks
      .filter((stock) => stock.kind === kind)
      .map((stock) => (
        <option key={stock.id} value={stock.id}>
          {stockName(translator, stock)} — {tk(stockUseKey(stock.id), undefined, stock.use)}
          {stock.recommended && ` (${t('products.labels.layout.stock_recommended')})`}
        </option>
      ));

  return (
    <Field
      label={t('products.labels.layout.stock')}
      hint={t(
        current?.edgeToEdge ? 'products.labels.layout.stock_edge_hint' : 'products.labels.layout.stock_hint',
      )}
    >
      <Select value={current?.id ?? ''} onChange={({ target }) => choose(target.value)}>
        <optgroup label={t('products.labels.layout.stock_sheets')}>{optionsOf('sheet')}</optgroup>
        <optgroup label={t('products.labels.layout.stock_rolls')}>{optionsOf('roll')}</optgroup>
        <option value="">{t('products.labels.layout.stock_custom')}</option>
      </Select>
    </Field>
  );
}
