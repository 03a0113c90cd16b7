/*
 * Edits the receipt's layout: typeface, weight, scales, print resolution, printable width and
 * margins. Controls show the resolved layout, and their changes are written back as small patches
 * through `withLayout`, so a receipt that stores no layout still shows a value everywhere. Margins
 * are the exception and show what is stored, next to the reason it would be refused. Printable
 * width and header alignment appear for roll paper alone. Nothing here saves; edits go to
 * `setReceipt`, and the save control comes in as a prop.
 */
import { RotateCcw } from 'lucide-react';
import type { ReactNode } from 'react';

import { paperSpec } from '../../../../shared/printing/paper.ts';
import {
  RECEIPT_FONT_STACKS,
  RECEIPT_FONTS,
  RECEIPT_LIMITS,
  type ReceiptFont,
  type ReceiptLayout,
} from '../../../../shared/printing/receiptLayout.ts';
import {
  marginLimit,
  receiptMarginProblem,
  resolveReceiptLayout,
  SIDES,
} from '../../../../shared/printing/receiptLayoutRules.ts';
import { useT } from '../../../core/language.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import {
  Button,
  Field,
  FormGrid,
  Notice,
  Row,
  Segmented,
  SelectField,
  Slider,
  useConfirm,
} from '../../../kit/index.ts';
import {
  type DesignerProps,
  defaultLayoutReceipt,
  printableLimits,
  printableWidth,
  withLayout,
} from './layoutEdits.ts';
import { MarginInput } from './MarginInput.tsx';

/**
 * These fonts bring up a warning when the paper is a roll; on a sheet they pass without one.
 */
const PROPORTIONAL_FONTS: readonly ReceiptFont[] = ['sans', 'sans_condensed', 'serif'];
/**
 * Shortcuts for the slider above them: both write `dpi`, so a preset lights up when the slider
 * lands on its value.
 */
const DPI_PRESETS = [180, 203, 300, 600];

/** The typeface, the sizes and the margins. */
export function ReceiptLayoutCard({ receipt, setReceipt, save }: DesignerProps & { save: ReactNode }) {
  const { t } = useT();
  // Passed on to the subcomponents, which then read and write the same receipt as this card.
  const designer = { receipt, setReceipt };
  const layout = resolveReceiptLayout(receipt);
  const roll = paperSpec(receipt.paper_width).thermal;
  // Binds one layout property to a control, its type following from the name. The value is the
  // resolved one, while a change stores the named property alone.
  const field = <Name extends keyof ReceiptLayout>(name: Name) => ({
    value: layout[name],
    onChange: (value: ReceiptLayout[Name]) => setReceipt(withLayout(receipt, { [name]: value })),
  });
  const fontName = (font: ReceiptFont) => t(`settings.receipt_config.font.${font}`);

  // Limits are spread into the sliders from RECEIPT_LIMITS. In the logo slider `step` comes after
  // that spread, so 5 wins over any step in the limits. The font sample has `role="img"` with a
  // label, so a screen reader hears which font is shown instead of the sample text.
  return (
    <SettingsCard
      title={t('settings.receipt_config.layout_title')}
      description={t('settings.receipt_config.layout_description')}
      footer={
        <>
          <ResetLayoutButton {...designer} />
          {save}
        </>
      }
    >
      <FormGrid>
        <SelectField
          {...field('font')}
          label={t('settings.receipt_config.font_label')}
          options={RECEIPT_FONTS.map((value) => ({ value, label: fontName(value) }))}
        />
        <Field
          group
          label={t('settings.receipt_config.weight_label')}
          hint={t('settings.receipt_config.weight_hint')}
        >
          <Segmented
            {...field('weight')}
            options={(['regular', 'bold'] as const).map((value) => ({
              value,
              label: t(`settings.receipt_config.weight.${value}`),
            }))}
          />
        </Field>
      </FormGrid>
      <p
        className="receipt-font-sample"
        role="img"
        aria-label={t('settings.receipt_config.font_sample_aria', { font: fontName(layout.font) })}
        style={{
          fontFamily: `${RECEIPT_FONT_STACKS[layout.font]}, var(--font-fallback)`,
          fontWeight: layout.weight === 'bold' ? 700 : 400,
          fontStretch: layout.font.endsWith('_condensed') ? 'condensed' : undefined,
        }}
      >
        {t('settings.receipt_config.font_sample')}
      </p>
      {roll && PROPORTIONAL_FONTS.includes(layout.font) && (
        <Notice tone="warn">{t('settings.receipt.font_proportional_roll')}</Notice>
      )}

      <FormGrid>
        <Slider
          {...field('font_scale')}
          {...RECEIPT_LIMITS.font_scale}
          unit="%"
          label={t('settings.receipt_config.size_label')}
        />
        <Slider
          {...field('spacing')}
          {...RECEIPT_LIMITS.spacing}
          unit="%"
          label={t('settings.receipt_config.spacing_label')}
          hint={t('settings.receipt_config.spacing_hint')}
        />
      </FormGrid>
      <Slider
        {...field('dpi')}
        {...RECEIPT_LIMITS.dpi}
        unit=" dpi"
        label={t('settings.receipt_config.dpi_label')}
        hint={t('settings.receipt_config.dpi_hint')}
      />
      <Row role="group" aria-label={t('settings.receipt_config.dpi_presets')}>
        {DPI_PRESETS.map((dpi) => (
          <Button
            key={dpi}
            type="button"
            size="sm"
            variant={dpi === layout.dpi ? 'primary' : 'ghost'}
            aria-pressed={dpi === layout.dpi}
            aria-label={t('settings.receipt_config.dpi_preset_aria', { dpi })}
            onClick={() => field('dpi').onChange(dpi)}
          >
            {dpi}
          </Button>
        ))}
      </Row>

      {roll && (
        <FormGrid>
          <PrintableWidth {...designer} />
          <Field group label={t('settings.receipt_config.align_label')}>
            <Segmented
              {...field('header_align')}
              options={(['center', 'start'] as const).map((value) => ({
                value,
                label: t(`settings.receipt_config.align.${value}`),
              }))}
            />
          </Field>
        </FormGrid>
      )}
      <Slider
        {...field('logo_scale')}
        {...RECEIPT_LIMITS.logo_scale}
        step={5}
        unit="%"
        label={t('settings.receipt_config.logo_size_label')}
        hint={t('settings.receipt_config.logo_size_hint')}
      />
      <Margins {...designer} />
    </SettingsCard>
  );
}

/**
 * Offers the width a roll printer can print on, with a button back to the paper's usual width
 * whenever the two differ.
 */
function PrintableWidth({ receipt, setReceipt }: DesignerProps) {
  const { t } = useT();
  const usual = paperSpec(receipt.paper_width).printableMm;
  const width = printableWidth(receipt);
  // The usual width is stored as null rather than as a number, which keeps "not customised" apart
  // from a chosen width. If the usual width were 72, then committing 70 would store 70, and
  // committing 72 or pressing the button would store null.
  const store = (mm: number) => setReceipt(withLayout(receipt, { printable_mm: mm === usual ? null : mm }));
  return (
    <div className="receipt-printable">
      <MarginInput
        {...printableLimits(receipt.paper_width)}
        label={t('settings.receipt_config.printable_label')}
        hint={t('settings.receipt_config.printable_hint', { mm: usual })}
        value={width}
        onCommit={store}
      />
      {width !== usual && (
        <Button type="button" size="sm" variant="quiet" onClick={() => store(usual)}>
          {t('settings.receipt_config.printable_usual', { mm: usual })}
        </Button>
      )}
    </div>
  );
}

/**
 * Edits the four sides separately but checks them together: each input keeps its own value within
 * `limits`, while the notice below covers margins that are fine one by one and don't fit the paper
 * in combination.
 */
function Margins({ receipt, setReceipt }: DesignerProps) {
  const translator = useT();
  const { t } = translator;
  const paper = receipt.paper_width;
  // The same limits apply to each side, and the hint quotes their maximum.
  const limits = marginLimit(paper);
  // The stored margins, not the resolved ones: those are squeezed to fit, and would hide what saving refuses.
  const margins = { ...resolveReceiptLayout(receipt).margins, ...receipt.layout?.margins };
  // Judges the stored values as they are, undefined included, and passes the printable width
  // because it bears on what fits. The inputs differ slightly: a side with nothing stored shows
  // its resolved value. Committing one side stores the full set, so if just `left` was stored,
  // changing `top` writes the other sides as shown too.
  const problem = receiptMarginProblem(paper, receipt.layout?.margins, receipt.layout?.printable_mm);
  // Kept as literal keys, so that `t` can check them against the known texts.
  const hint = paperSpec(paper).thermal
    ? 'settings.receipt_config.margins_hint_roll'
    : 'settings.receipt_config.margins_hint_sheet';
  // The problem brings its own key and parameters, which are known only at run time; `tk` is used
  // for it instead of `t`.
  return (
    <>
      <Field group label={t('settings.receipt_config.margins_label')} hint={t(hint, { max: limits.max })}>
        <div className="receipt-margins">
          {SIDES.map((side) => (
            <MarginInput
              key={side}
              {...limits}
              label={t(`settings.receipt_config.margin.${side}`)}
              value={margins[side]}
              onCommit={(mm) => setReceipt(withLayout(receipt, { margins: { ...margins, [side]: mm } }))}
            />
          ))}
        </div>
      </Field>
      {problem && <Notice tone="bad">{translator.tk(problem.key, problem.params)}</Notice>}
    </>
  );
}

/**
 * Puts the layout back to its defaults after a question. As with the other edits, the result goes
 * to `setReceipt` and still has to be saved.
 */
function ResetLayoutButton({ receipt, setReceipt }: DesignerProps) {
  const { t } = useT();
  const confirm = useConfirm();
  async function reset() {
    const agreed = await confirm({
      title: t('settings.receipt_config.reset_title'),
      message: t('settings.receipt_config.reset_message'),
      confirmLabel: t('settings.receipt_config.reset_confirm'),
      tone: 'primary',
    });
    // Declining leaves the receipt untouched. `defaultLayoutReceipt` takes the whole receipt and
    // returns a whole one, so no patch through `withLayout` is needed.
    if (agreed) setReceipt(defaultLayoutReceipt(receipt));
  }
  return (
    <Button type="button" icon={RotateCcw} onClick={reset}>
      {t('settings.receipt_config.reset')}
    </Button>
  );
}
