/*
 * Edits one category, unit, brand or customer group in a card, with the fields that its kind calls
 * for. The form starts from the given row, or from blanks for a new one, and holds the values of
 * all kinds even where a field is not drawn. On saving, these are tidied, laid over the original
 * row and sent to the call that `KINDS` names for the kind. Refusals about a name already in use
 * are tied to the name field.
 */
import type { BrandRow, CategoryRow, UnitRow } from '../../../main/services/catalogue/records.ts';
import type { CustomerGroup } from '../../../main/services/customers/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import {
  Button,
  Card,
  ColourPicker,
  Form,
  Row,
  SaveButton,
  TextField,
  ToggleField,
  useForm,
} from '../../kit/index.ts';
import { CustomFields, useCustomFields } from '../customFields/index.ts';
import { KINDS, type ListKind } from './listKinds.ts';

/**
 * The code tells these rows apart by the fields they carry: `abbreviation` marks a unit and
 * `customer_count` a group. Adding either field to another row type would make it pass for one of
 * these.
 */
export type ListItem = CategoryRow | UnitRow | BrandRow | CustomerGroup;

type Props = {
  kind: ListKind;
  /** None for a new one. */
  item: ListItem | null;
  /**
   * Passed on to `useForm`. The Cancel button goes through `form.close` and does not call this
   * directly.
   */
  onClose: () => void;
};

/** Adds an item to one of the short lists, or changes it. */
export function CatalogListForm({ kind, item, onClose }: Props) {
  const { t } = useT();
  // Null for a new item as well as for other kinds, so the initial values below fall back to empty
  // texts and to no decimals.
  const unit = item && 'abbreviation' in item ? item : null;
  const group = item && 'customer_count' in item ? item : null;
  const own = useCustomFields('categories', item?.uuid ?? null, kind === 'category');
  const form = useForm({
    initial: {
      name: item?.name ?? '',
      color: item?.color ?? '',
      abbreviation: unit?.abbreviation ?? '',
      allow_decimal: unit?.allow_decimal === 1,
      description: group?.description ?? '',
    },
    customFields: own,
    // The order matters: the form's values come after the spread row and so replace its old ones.
    // Empty texts become null, so a new brand typed as " Acme " without a colour is sent as "Acme"
    // with `color` and `abbreviation` null and `allow_decimal` false. The description is added for
    // groups only.
    save({ name, color, abbreviation, allow_decimal, description }) {
      const input = {
        // A save writes the whole record, also what this form does not show.
        ...item,
        name: name.trim(),
        color: color || null,
        abbreviation: abbreviation.trim() || null,
        allow_decimal,
        ...(kind === 'group' && { description: description.trim() || null }),
        custom_fields: own.payload(),
      };
      // `kind` alone picks the call, so `item` must be a row of that same kind.
      return call(KINDS[kind].save, input);
    },
    refusals: {
      'errors.catalog.there_already_brand_called_input_name': 'name',
      'errors.catalog.there_already_unit_called_input_name': 'name',
      'errors.customer_groups.there_already_group_called_name': 'name',
    },
    done: t(item ? 'products.lists.toast.updated' : 'products.lists.toast.added', { kind }),
    failed: t('common.toast.could_not_save'),
    onClose,
  });
  // Trimmed as in the save, so a name of spaces counts as empty: it cannot be saved, and the
  // colour preview shows the title of the list instead.
  const name = form.values.name.trim();

  return (
    <Card>
      <Form form={form} canSave={name !== ''}>
        <TextField
          {...form.field('name')}
          required
          autoFocus
          label={t('products.lists.field.new', { kind })}
          placeholder={t('products.lists.field.name_placeholder', { kind })}
        />
        {kind === 'unit' && (
          <>
            <TextField
              {...form.field('abbreviation')}
              label={t('products.lists.field.short_form')}
              hint={t('products.lists.field.short_form_hint')}
              placeholder={t('products.lists.field.short_form_placeholder')}
            />
            <ToggleField
              {...form.field('allow_decimal')}
              label={t('products.lists.field.decimals')}
              hint={t('products.lists.field.decimals_hint')}
            />
          </>
        )}
        <ColourPicker
          {...form.field('color')}
          preview={name || t(`products.lists.${kind}.title`)}
          aria-label={t('products.lists.field.colour_label', { kind })}
        />
        {kind === 'group' && (
          <TextField
            {...form.field('description')}
            label={t('products.lists.field.purpose')}
            placeholder={t('products.lists.field.purpose_placeholder')}
          />
        )}
        <CustomFields state={own} />
        <Row>
          <SaveButton form={form} disabled={!name}>
            {t(item ? 'common.actions.save' : 'common.actions.add')}
          </SaveButton>
          <Button type="button" onClick={form.close}>
            {t('common.actions.cancel')}
          </Button>
        </Row>
      </Form>
    </Card>
  );
}
