/*
 * Edits one category, unit or brand, or adds a new one when there is no item. One form serves the
 * three kinds: name, colour and custom fields are handled for all of them, while short form and
 * decimals are shown for units only. On submit, the typed values are laid over the stored record
 * and sent through the save call that KINDS names for the kind. The form closes once that has
 * succeeded.
 */
import { type FormEvent, useState } from 'react';
import type { BrandRow, CategoryRow, UnitRow } from '../../../main/services/catalogue/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { CustomFields, useCustomFields } from '../../features/customFields/index.ts';
import { Button, Card, ColourPicker, Field, Input, Row, Stack, Toggle, useAttempt } from '../../kit/index.ts';
import { KINDS, type ListKind } from './listKinds.ts';

/**
 * The three rows share what this form reads directly, such as name and colour. What only a unit
 * has must be narrowed first, as is done for unit below.
 */
export type ListItem = CategoryRow | UnitRow | BrandRow;

type Props = {
  kind: ListKind;
  /** None for a new one. */
  item: ListItem | null;
  onClose: () => void;
};

/** Adds an item to one of the short lists, or changes it. */
export function CatalogListForm({ kind, item, onClose }: Props) {
  const { t } = useT();
  const { busy, attempt } = useAttempt();
  // Tells a unit by its abbreviation field, which also lets TypeScript accept the unit's own
  // fields. A new item gives null here even when the kind is unit, so the two states below start
  // out blank and off.
  const unit = item && 'abbreviation' in item ? item : null;
  // These states read the item only when the form is mounted. To show another item, the parent has
  // to mount the form anew, for instance with a different key.
  const [name, setName] = useState(item?.name ?? '');
  const [color, setColor] = useState(item?.color ?? '');
  const [abbreviation, setAbbreviation] = useState(unit?.abbreviation ?? '');
  const [allowDecimal, setAllowDecimal] = useState(unit?.allow_decimal === 1);
  // Called for all kinds because a hook can't be skipped; the last argument is true for categories
  // alone.
  const own = useCustomFields('categories', item?.uuid ?? null, kind === 'category');

  async function save(event: FormEvent) {
    event.preventDefault();
    // A name of nothing but spaces counts as empty. It is tested first, so the custom fields are
    // not validated until there is a name.
    if (!name.trim() || !own.validate()) return;
    // The stored record must be spread first, so that the typed values win over it. A new item is
    // null, which spreads to nothing. Blank colour and short form become null: a name of " Kg "
    // with a short form of spaces goes out as "Kg" and null. The decimals setting is read as 1 but
    // sent as a boolean.
    const input = {
      // A save writes the whole record, also what this form does not show.
      ...item,
      name: name.trim(),
      color: color || null,
      abbreviation: abbreviation.trim() || null,
      allow_decimal: allowDecimal,
      custom_fields: own.payload(),
    };
    // A refusal is handed to the custom fields through takeError.
    const saved = await attempt(() => call(KINDS[kind].save, input), {
      done: t(item ? 'products.lists.toast.updated' : 'products.lists.toast.added', { kind }),
      failed: t('common.toast.could_not_save'),
      refused: own.takeError,
    });
    // Without a result the form stays open and keeps what was typed.
    if (saved) onClose();
  }

  return (
    <Card>
      <form onSubmit={save}>
        <Stack>
          <Field label={t('products.lists.field.new', { kind })} required>
            <Input
              autoFocus
              value={name}
              placeholder={t('products.lists.field.name_placeholder', { kind })}
              onChange={(event) => setName(event.target.value)}
            />
          </Field>
          {kind === 'unit' && (
            <>
              <Field
                label={t('products.lists.field.short_form')}
                hint={t('products.lists.field.short_form_hint')}
              >
                <Input
                  value={abbreviation}
                  placeholder={t('products.lists.field.short_form_placeholder')}
                  onChange={(event) => setAbbreviation(event.target.value)}
                />
              </Field>
              <Toggle
                checked={allowDecimal}
                onChange={setAllowDecimal}
                label={t('products.lists.field.decimals')}
                hint={t('products.lists.field.decimals_hint')}
              />
            </>
          )}
          <ColourPicker
            value={color}
            onChange={setColor}
            preview={name.trim() || t(`products.lists.${kind}.title`)}
            aria-label={t('products.lists.field.colour_label', { kind })}
          />
          <CustomFields state={own} />
          <Row>
            <Button type="submit" variant="primary" loading={busy} disabled={!name.trim()}>
              {t(item ? 'common.actions.save' : 'common.actions.add')}
            </Button>
            <Button type="button" onClick={onClose}>
              {t('common.actions.cancel')}
            </Button>
          </Row>
        </Stack>
      </form>
    </Card>
  );
}
