/*
 * Edits the `code` part of a receipt: the kind of code, what it carries, its caption, place and
 * size. Each change goes out through `setReceipt` as a new receipt object, and the shared sample
 * reports back what the code would carry or what is wrong with it. The card keeps no state of its
 * own, and takes the save control as a prop.
 */
import type { ReactNode } from 'react';
import {
  RECEIPT_CODE_CONTENTS,
  RECEIPT_CODE_KINDS,
  RECEIPT_CODE_POSITIONS,
  RECEIPT_CODE_SIZES,
  type ReceiptCode,
} from '../../../../shared/printing/receiptLayout.ts';
import { isolated } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { storedText } from '../../../core/refusals.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import { FormGrid, Notice, SelectField, TextField } from '../../../kit/index.ts';
import type { DesignerProps } from './layoutEdits.ts';
import { useSample } from './SampleProvider.tsx';

/**
 * Shown to the user as written, braces included. `isolated` wraps it where it is used, to hold its
 * direction inside right-to-left text.
 */
const PLACEHOLDERS = '{receipt_no} {total} {date} {branch} {cashier}';

/** The barcode or QR code on the receipt. */
export function CodeCard({ receipt, setReceipt, save }: DesignerProps & { save: ReactNode }) {
  const { t } = useT();
  const { code } = receipt;
  // With no code chosen, the other fields are disabled but keep their values, so picking a kind
  // again brings the earlier settings back.
  const off = code.kind === 'none';
  const carriesNumber = code.content === 'receipt_no';
  // Binds one property of the code to an input, with the value's type following from the name.
  // 'kind' is exempt from disabling, or a code switched off could never be switched on again.
  const field = <Name extends keyof ReceiptCode>(name: Name) => ({
    value: code[name],
    // Copies both levels, so the receipt passed in is not changed and its other settings survive.
    // Setting `size`, for instance, gives a new receipt with a new `code` that differs in `size`
    // alone.
    onChange: (value: ReceiptCode[Name]) => setReceipt({ ...receipt, code: { ...code, [name]: value } }),
    disabled: off && name !== 'kind',
  });
  // Typed as a Record over the contents, so a content added to the type won't compile until it has
  // an example here. The payment example passes '{receipt_no}' as the value of `reference`, which
  // makes the placeholder itself appear in the translated text.
  const examples: Record<ReceiptCode['content'], string> = {
    receipt_no: '',
    website: 'https://example.com',
    feedback: 'https://example.com/feedback?receipt={receipt_no}',
    payment: t('settings.receipt_layouts.placeholder.payment', { reference: '{receipt_no}' }),
    custom: t('settings.receipt_layouts.placeholder.custom'),
  };

  // For a code that carries the receipt number, the text field's later spread overrides what
  // `field('text')` gave: it looks empty and is disabled, yet `code.text` is untouched and returns
  // with another content.
  return (
    <SettingsCard
      title={t('settings.receipt_layouts.code_title')}
      description={t('settings.receipt_layouts.code_description')}
      footer={save}
    >
      <FormGrid>
        <SelectField
          {...field('kind')}
          label={t('settings.receipt_layouts.code_kind')}
          options={RECEIPT_CODE_KINDS.map((value) => ({
            value,
            label: t(`settings.receipt_layouts.kind.${value}`),
          }))}
        />
        <SelectField
          {...field('content')}
          label={t('settings.receipt_layouts.content_label')}
          options={RECEIPT_CODE_CONTENTS.map((value) => ({
            value,
            label: t(`settings.receipt_layouts.content.${value}`),
          }))}
        />
      </FormGrid>
      <TextField
        {...field('text')}
        {...(carriesNumber && { value: '', disabled: true })}
        label={t('settings.receipt_layouts.text')}
        hint={
          carriesNumber
            ? t('settings.receipt_layouts.text_hint_receipt_no')
            : t('settings.receipt_layouts.text_hint', { placeholders: isolated(PLACEHOLDERS) })
        }
        placeholder={examples[code.content]}
        maxLength={300}
        dir="auto"
      />
      <TextField
        {...field('caption')}
        label={t('settings.receipt_layouts.caption')}
        hint={t('settings.receipt_layouts.caption_hint')}
        maxLength={80}
        dir="auto"
      />
      <FormGrid>
        <SelectField
          {...field('position')}
          label={t('settings.receipt_layouts.position')}
          hint={receipt.layout && t('settings.receipt_layouts.position_hint')}
          options={RECEIPT_CODE_POSITIONS.map((value) => ({
            value,
            label: t(`settings.receipt_layouts.position_${value}`),
          }))}
        />
        <SelectField
          {...field('size')}
          label={t('settings.receipt_layouts.size')}
          options={RECEIPT_CODE_SIZES.map((value) => ({
            value,
            label: t(`settings.receipt_layouts.size_${value}`),
          }))}
        />
      </FormGrid>
      {!off && <CodeStatus />}
    </SettingsCard>
  );
}

/**
 * The status element stays mounted even when it has nothing to say, because screen readers
 * announce changes inside a live region more reliably than a region that has just appeared.
 */
function CodeStatus() {
  const { t } = useT();
  // Falls back to an empty object until the sample has data. A problem takes precedence over the
  // value, so the two notices never show together.
  const { value, problem } = useSample().data?.code ?? {};
  return (
    <div role="status" className="receipt-code-status">
      {problem ? (
        <Notice tone="warn">
          {t('settings.receipt_layouts.code_problem', { problem: storedText(problem) })}
        </Notice>
      ) : (
        value && <Notice>{t('settings.receipt_layouts.code_carries', { value: isolated(value) })}</Notice>
      )}
    </div>
  );
}
