/*
 * Edits a bill of materials: the style it makes, the materials and labour for one piece, and the
 * extra costs and percentages. A stored bill is loaded first, then turned into form values by
 * bomValues, and bomInput turns them back for 'production.saveBom'. The form owns both line lists;
 * the two line components receive a list and hand back a changed one. Rights decide what is shown:
 * without the right to manage production the drawer is read-only, and without sight of costs the
 * rates and cost fields are left out.
 */
import { Plus } from 'lucide-react';
import type { BomDetail } from '../../../main/services/production/records.ts';
import { setProblem } from '../../../shared/catalogue/goods.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { useApp, useSeesCost } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { money, number } from '../../core/formatting.ts';
import { useQuery } from '../../core/queries.ts';
import { Trans } from '../../core/Trans.tsx';
import { useStages } from '../../features/atelier/index.ts';
import { ProductChoice, ProductPicker } from '../../features/catalogue/index.ts';
import { CostSheet, useMakingT } from '../../features/making/index.ts';
import { useSettings } from '../../features/settings/index.ts';
import { UnitQuantity } from '../../features/stock/index.ts';
import {
  Button,
  Drawer,
  ErrorState,
  Field,
  type FieldBinding,
  FormDrawer,
  FormGrid,
  Input,
  LineItems,
  MoneyField,
  MoneyInput,
  NumberField,
  NumberInput,
  Section,
  Select,
  ToggleField,
  useForm,
} from '../../kit/index.ts';
import { bomInput, bomValues, type LabourLine, type MaterialLine, nextKey } from './bomValues.ts';

/** A new bill when there is no id. Whoever may not manage production can read it. */
export function BomEditor({ id, onClose }: { id: number | null; onClose: () => void }) {
  const { t } = useMakingT();
  // The 0 only fills the parameter's type. For a new bill the query is disabled, so no bill with
  // that id is asked for.
  const stored = useQuery('production.bom', { id: id ?? 0 }, { enabled: id !== null });
  // Has to come before the check for data: a failed load has none, and would otherwise draw
  // nothing and offer no retry.
  if (stored.error) {
    return (
      <Drawer size="lg" title={t('fashion.production.boms')} onClose={onClose}>
        <ErrorState message={stored.error} onRetry={stored.refresh} />
      </Drawer>
    );
  }
  // The form is held back until the stored bill is there, because its starting values are built
  // from it when BomForm is first drawn. A new bill has nothing to wait for.
  return id === null || stored.data ? <BomForm stored={stored.data} onClose={onClose} /> : null;
}

function BomForm({ stored, onClose }: { stored: BomDetail | null; onClose: () => void }) {
  const words = useMakingT();
  const { t } = words;
  // Goes to the drawer and also to both line lists, which drop their remove and add controls for
  // readers.
  const readOnly = !useApp((app) => app.can('production.manage'));
  // Decides how a labour stage is entered: chosen from the workshop's list with this module on,
  // typed freely without it.
  const isFashionHouse = useApp((app) => app.moduleOn('atelier'));
  const seesCost = useSeesCost();
  const { worked } = useStages();
  // Maps a stage's value to its label. The labels are what the labour select offers, so a line
  // edited there holds the label and not the value. The same map therefore goes into both
  // bomValues and bomInput.
  const stages = new Map<string, string>(worked.map(({ value, label }) => [value, label]));
  // The draft name contains the bill's id, so drafts of different bills stay apart. All new bills
  // share the name ending in "new".
  const form = useForm({
    draft: `bill of materials ${stored?.bom.id ?? 'new'}`,
    initial: bomValues(stored, stages),
    // One material with an empty or zero quantity is enough to flag the whole list. The message
    // belongs to the name "items", which the Field around the material lines carries. An empty
    // list passes this check and is held back by canSave instead.
    check: ({ items }) => ({
      items:
        items.some(({ quantity }) => readNumber(quantity) === 0 || quantity === '') &&
        t('errors.production.every_material_needs_quantity'),
    }),
    // The null check narrows the type before the style's id is read; canSave already requires a
    // style. The stored bill is passed along as well, so bomInput can work from it and not just
    // from the edited values.
    save: async (values) =>
      values.style !== null && call('production.saveBom', bomInput(values.style.id, values, stored, stages)),
    done: t('fashion.production.bom_saved'),
    failed: t('common.toast.could_not_save'),
    onClose,
  });
  const { style, items } = form.values;
  // These figures appear as placeholders in the two percentage fields. An empty field thus
  // displays the house's percentage without it becoming a value of this bill.
  const { fashion: house } = useSettings();
  const houseSetting = t('fashion.production.house_setting');

  // Saving needs a style and at least one material, while labour may stay empty. The style can be
  // picked only for a new bill; a stored one just names it. The cost sheet shows the cost that
  // came with the stored bill, so it does not follow edits made in the form.
  return (
    <FormDrawer
      form={form}
      size="lg"
      title={
        style ? t('fashion.production.bom_title', { style: style.name }) : t('fashion.production.new_bom')
      }
      readOnly={readOnly}
      canSave={style !== null && items.length > 0}
    >
      {stored ? (
        <p>
          <Trans
            t={words}
            k="fashion.production.makes"
            params={{ style: stored.bom.product_name }}
            components={{ b: <strong /> }}
          />
        </p>
      ) : (
        <Field name="style" required label={t('fashion.production.style_it_makes')}>
          <ProductChoice
            wholeProduct
            autoFocus
            limit={8}
            placeholder={t('fashion.production.find_style')}
            detail={({ cost_price }) => money(cost_price)}
            value={style}
            onChange={(pick) => form.set({ style: pick && { id: pick.product.id, name: pick.product.name } })}
          />
        </Field>
      )}
      <ToggleField {...form.field('is_composite')} label={t('fashion.production.is_sub_assembly')} />
      <MaterialLines {...form.field('items')} readOnly={readOnly} />
      <LabourLines
        {...form.field('labour')}
        readOnly={readOnly}
        workshop={isFashionHouse ? [...stages.values()] : null}
      />
      {seesCost && (
        <>
          <FormGrid columns={4}>
            <MoneyField {...form.field('embellishment_cost')} label={t('fashion.atelier.embellishment')} />
            <MoneyField {...form.field('packaging_cost')} label={t('fashion.production.packaging')} />
            <NumberField
              {...form.field('overhead_percent')}
              min={0}
              max={200}
              placeholder={number(house.overhead_percent)}
              label={t('fashion.production.overhead_pct')}
              hint={houseSetting}
            />
            <NumberField
              {...form.field('target_margin_percent')}
              min={0}
              max={95}
              placeholder={number(house.target_margin_percent)}
              label={t('fashion.production.target_margin_pct')}
              hint={houseSetting}
            />
          </FormGrid>
          {stored && <CostSheet cost={stored.cost} />}
        </>
      )}
    </FormDrawer>
  );
}

/**
 * Both lists are controlled by the form. A change hands over a complete new array, and the old one
 * is not altered.
 */
type LinesProps<Line> = FieldBinding<Line[]> & { readOnly: boolean };

/**
 * A picked material is appended with quantity 1, which already passes the form's check, and with
 * no unit and a factor of 1. Lines are identified by their own key and not by the product, so two
 * lines with the same material stay separate when one is edited or removed.
 */
function MaterialLines({ name, value: lines, onChange, readOnly }: LinesProps<MaterialLine>) {
  const { t } = useMakingT();
  const title = t('fashion.production.materials_one_piece');
  return (
    <Section title={title}>
      <Field name={name}>
        <LineItems
          label={title}
          lines={lines}
          onChange={onChange}
          removable={!readOnly}
          lineKey={({ key }) => key}
          removeLabel={({ name }) => t('fashion.measure.remove', { label: name })}
          columns={[
            { header: t('fashion.production.col.material'), cell: ({ name }) => name },
            {
              header: t('fashion.production.col.per_piece'),
              width: 190,
              // Quantity, unit and factor are changed in one step, so that a line never holds the
              // factor of one unit beside the id of another.
              cell: ({ name, component_product_id, quantity, unit_id }, change) => (
                <UnitQuantity
                  productId={component_product_id}
                  aria-label={t('fashion.production.quantity_of', { name })}
                  max={10_000}
                  quantity={quantity}
                  unitId={unit_id}
                  onChange={(quantity, unit_id, unit_factor) => change({ quantity, unit_id, unit_factor })}
                />
              ),
            },
            {
              header: t('fashion.production.col.wastage_pct'),
              width: 90,
              // A new line starts with an empty text here, so the field is blank and does not
              // claim a wastage of 0.
              cell: ({ name, wastage }, change) => (
                <NumberInput
                  aria-label={t('fashion.production.wastage_for', { name })}
                  min={0}
                  max={100}
                  value={wastage}
                  onChange={(wastage) => change({ wastage })}
                />
              ),
            },
            {
              header: t('fashion.production.col.by_size'),
              width: 150,
              // Keeps the text exactly as typed. Nothing is parsed in this cell, so an unfinished
              // entry such as "L=1." is not rewritten under the user's hands.
              cell: ({ name, factors }, change) => (
                <Input
                  aria-label={t('fashion.production.factors_for', { name })}
                  dir="ltr"
                  placeholder="L=1.2, XL=1.35"
                  value={factors}
                  onChange={(event) => change({ factors: event.target.value })}
                />
              ),
            },
          ]}
        >
          {!readOnly && (
            // A material in colours has its stock in them, so the colour must be named.
            <ProductPicker
              limit={8}
              placeholder={t('fashion.production.add_material')}
              refuse={setProblem}
              detail={({ cost_price }) => money(cost_price)}
              onPick={({ product, variant, name }) =>
                onChange([
                  ...lines,
                  {
                    key: nextKey(lines),
                    component_product_id: product.id,
                    component_variant_id: variant?.id ?? null,
                    kind: null,
                    name,
                    quantity: '1',
                    unit_id: null,
                    unit_factor: 1,
                    wastage: '',
                    factors: '',
                    storedFactors: {},
                  },
                ])
              }
            />
          )}
        </LineItems>
      </Field>
    </Section>
  );
}

/**
 * Null is what selects free typing. An empty array would still give a select, only without stages
 * to choose from.
 */
type LabourProps = LinesProps<LabourLine> & {
  /** The stages to choose from. Other trades have no list of theirs and type them. */
  workshop: readonly string[] | null;
};

/**
 * Does not use the field name, and has no Field around its lines as the materials do: the form's
 * check sets no message for labour.
 */
function LabourLines({ value: lines, onChange, readOnly, workshop }: LabourProps) {
  const { t } = useMakingT();
  const seesCost = useSeesCost();
  const title = t('fashion.production.labour_per_piece');
  return (
    <Section title={title}>
      <LineItems
        label={title}
        lines={lines}
        onChange={onChange}
        removable={!readOnly}
        lineKey={({ key }) => key}
        removeLabel={({ stage }) => t('fashion.measure.remove', { label: stage })}
        columns={[
          {
            header: t('fashion.col.stage'),
            cell(line, change) {
              // The label uses the line's position, counted from 1, because a new line has no
              // stage name to be called by yet.
              const field = {
                'aria-label': t('fashion.production.stage_n', { n: lines.indexOf(line) + 1 }),
                value: line.stage,
              };
              if (!workshop)
                return (
                  <Input
                    {...field}
                    maxLength={40}
                    onChange={(event) => change({ stage: event.target.value })}
                  />
                );
              // A stage that is not in the workshop's list gets an option of its own. With the
              // stages Cutting and Sewing, a line that says Beading offers all three, Beading
              // first; without it the select would show Cutting while the line still held Beading.
              // A new line has an empty stage and shows the placeholder the same way. The extra
              // option goes once a listed stage is chosen.
              return (
                <Select {...field} onChange={(event) => change({ stage: event.target.value })}>
                  {!workshop.includes(line.stage) && (
                    <option value={line.stage}>{line.stage || t('fashion.workers.stage_placeholder')}</option>
                  )}
                  {workshop.map((stage) => (
                    <option key={stage}>{stage}</option>
                  ))}
                </Select>
              );
            },
          },
          seesCost && {
            header: t('fashion.workers.rate'),
            width: 180,
            // Only the column depends on the right to see costs. The rate stays in the line when
            // it is hidden, and a line added without that right keeps null.
            cell: ({ stage, rate }, change) => (
              <MoneyInput
                aria-label={t('fashion.production.rate_for', { stage })}
                value={rate}
                onChange={(rate) => change({ rate })}
              />
            ),
          },
        ]}
      >
        {!readOnly && (
          <Button
            type="button"
            icon={Plus}
            onClick={() => onChange([...lines, { key: nextKey(lines), stage: '', rate: null }])}
          >
            {t('fashion.production.add_stage')}
          </Button>
        )}
      </LineItems>
    </Section>
  );
}
