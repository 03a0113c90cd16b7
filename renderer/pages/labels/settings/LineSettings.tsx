/*
 * Edits the lines printed on a label: which there are, their order, whether they show and how
 * their text looks. With free placement on, the canvas is drawn above the list, and both share one
 * selection, so picking a box opens the text settings of its line. Changes go out as whole
 * templates through onChange. Those that reorder or remove lines pass through setBlocks, which
 * also corrects the selection; those within a line use withBlock.
 */
import { ArrowDown, ArrowUp, Plus, Type, X } from 'lucide-react';
import { useState } from 'react';

import {
  LABEL_ALIGNMENTS,
  LABEL_BOUNDS,
  LABEL_FIELDS,
  LABEL_WEIGHTS,
  type LabelBlock,
  type LabelField,
  MAX_BLOCKS,
} from '../../../../shared/labels/template.ts';
import type { LabelWarning } from '../../../../shared/labels/warnings.ts';
import { useT } from '../../../core/language.ts';
import {
  Button,
  Checkbox,
  Dropdown,
  Field,
  FormGrid,
  IconButton,
  Input,
  moveItem,
  Row,
  Select,
  Stack,
  Toggle,
} from '../../../kit/index.ts';
import { LabelWarnings } from '../LabelWarnings.tsx';
import { addBlock, arrangeFreely, restack, type TemplateEditor, withBlock } from '../templateEdits.ts';
import { LabelCanvas } from './LabelCanvas.tsx';
import { MeasureField } from './MeasureField.tsx';

type Props = TemplateEditor & { html: string | undefined; warnings: readonly LabelWarning[] };

export function LineSettings({ template, onChange, html, warnings }: Props) {
  const { t } = useT();
  // A position in blocks, not a block, so whatever shifts the lines has to update it.
  const [selected, setSelected] = useState<number | null>(null);
  // Switching free placement off stores undefined, and the toggle needs a plain boolean.
  const { blocks, freeform = false } = template;
  const fieldName = (field: LabelField) => t(`products.labels.field.${field}`);
  // Only custom text may be listed more than once. A hidden block still counts as listed, as its
  // checkbox brings it back.
  const addable = LABEL_FIELDS.filter(
    (field) => field === 'custom' || !blocks.some((block) => block.field === field),
  );

  /** The selection follows its line. */
  function setBlocks(next: LabelBlock[]) {
    const index = next.findIndex((block) => selected !== null && block === blocks[selected]);
    setSelected(index < 0 ? null : index);
    onChange({ ...template, blocks: next });
  }

  function add(field: LabelField) {
    // addBlock appends, so the present length is the index of the new line: with three lines, 3.
    // Its text settings open at once, unless it is the barcode.
    setSelected(blocks.length);
    onChange(addBlock(template, field));
  }

  return (
    <>
      <Toggle
        label={t('products.labels.canvas.toggle')}
        hint={t('products.labels.canvas.toggle_hint')}
        checked={freeform}
        onChange={(on) => onChange(arrangeFreely(template, on))}
      />
      <p className="label-note">
        {t(freeform ? 'products.labels.canvas.sub_free' : 'products.labels.canvas.sub_stacked')}
      </p>
      {freeform && (
        <LabelCanvas
          template={template}
          html={html}
          selected={selected}
          fieldName={fieldName}
          hint={t('products.labels.canvas.hint')}
          onSelect={setSelected}
          onPlace={(index, box) => onChange(withBlock(template, index, { box }))}
        />
      )}
      <ul className="label-lines">
        {blocks.map((block, index) => {
          const name = fieldName(block.field);
          // This must not go through setBlocks: withBlock copies the changed block, which would
          // then not be found by identity, and the text settings would close at the first edit.
          // The order stays, so the selected index still holds.
          const set = (patch: Partial<LabelBlock>) => onChange(withBlock(template, index, patch));
          // The arrows are disabled at the ends of the list, so the target stays within it.
          const move = (by: number) => setBlocks(moveItem(blocks, index, index + by));
          // A barcode has no text settings here, even when its box is selected on the canvas.
          const hasText = block.field !== 'barcode';
          // Not the index, so that the focus moves along with a line.
          const key = `${block.field} ${blocks.slice(0, index).filter(({ field }) => field === block.field).length}`;
          // The number in the key counts the earlier lines of the same field: two custom lines get
          // "custom 0" and "custom 1", which keeps the keys unique.
          return (
            <li key={key}>
              <Checkbox
                className="label-line-name"
                label={name}
                hint={block.text}
                checked={block.show}
                onChange={(show) => set({ show })}
              />
              <div className="label-line-controls">
                {hasText && (
                  <IconButton
                    icon={Type}
                    label={t('products.labels.line.edit', { name })}
                    variant={selected === index ? 'ghost' : 'subtle'}
                    aria-expanded={selected === index}
                    onClick={() => setSelected(selected === index ? null : index)}
                  />
                )}
                <IconButton
                  icon={ArrowUp}
                  label={t('products.labels.line.up', { name })}
                  disabled={index === 0}
                  onClick={() => move(-1)}
                />
                <IconButton
                  icon={ArrowDown}
                  label={t('products.labels.line.down', { name })}
                  disabled={index === blocks.length - 1}
                  onClick={() => move(1)}
                />
                <IconButton
                  icon={X}
                  label={t('products.labels.line.remove', { name })}
                  onClick={() => setBlocks(blocks.toSpliced(index, 1))}
                />
              </div>
              {hasText && selected === index && <TextStyle block={block} onChange={set} />}
            </li>
          );
        })}
      </ul>
      <Row>
        <Dropdown
          label={t('products.labels.line.add')}
          align="left"
          button={{ icon: Plus, disabled: blocks.length >= MAX_BLOCKS }}
          items={addable.map((field) => ({ label: fieldName(field), onClick: () => add(field) }))}
        />
        {freeform && (
          <Button onClick={() => onChange(restack(template))}>{t('products.labels.canvas.reset')}</Button>
        )}
      </Row>
      {freeform && <LabelWarnings warnings={warnings} />}
    </>
  );
}

/**
 * Edits the text and style of one line. Each control reports a patch with its own key alone. A
 * missing weight or alignment is shown as 600 or centred, but is not written to the block until
 * somebody chooses one.
 */
function TextStyle({
  block,
  onChange,
}: {
  block: LabelBlock;
  /**
   * The patch is merged into the block, so keys it leaves out keep their values.
   */
  onChange: (patch: Partial<LabelBlock>) => void;
}) {
  const { t } = useT();
  // The selects read selectedIndex, which gives the typed entry and not a string. This holds only
  // while the options are drawn from the same arrays in the same order. The lower limit for the
  // size is set here, the upper one comes from LABEL_BOUNDS.
  return (
    <Stack gap="s" className="label-text-style">
      {block.field === 'custom' && (
        <Field label={t('products.labels.line.text')}>
          <Input
            value={block.text ?? ''}
            maxLength={120}
            onChange={({ target }) => onChange({ text: target.value })}
          />
        </Field>
      )}
      <FormGrid columns={3}>
        <MeasureField
          label={t('products.labels.line.size')}
          value={block.size}
          bounds={[4, LABEL_BOUNDS.size[1]]}
          onChange={(size) => onChange({ size })}
        />
        <Field label={t('products.labels.line.weight')}>
          <Select
            value={block.weight ?? 600}
            onChange={({ target }) => onChange({ weight: LABEL_WEIGHTS[target.selectedIndex] })}
          >
            {LABEL_WEIGHTS.map((weight) => (
              <option key={weight} value={weight}>
                {t(`products.labels.line.weight.${weight}`)}
              </option>
            ))}
          </Select>
        </Field>
        <Field label={t('products.labels.line.align')}>
          <Select
            value={block.align ?? 'center'}
            onChange={({ target }) => onChange({ align: LABEL_ALIGNMENTS[target.selectedIndex] })}
          >
            {LABEL_ALIGNMENTS.map((align) => (
              <option key={align} value={align}>
                {t(`products.labels.line.align.${align}`)}
              </option>
            ))}
          </Select>
        </Field>
      </FormGrid>
      <Checkbox
        label={t('products.labels.line.uppercase')}
        checked={block.uppercase ?? false}
        onChange={(uppercase) => onChange({ uppercase })}
      />
    </Stack>
  );
}
