/*
 * Keeps the definitions of custom fields: who may manage them, what may be saved, and how they are
 * archived, deleted and put in order. Reads go through definitionsOf, whose list is shared, so
 * results that need extra data are built as copies. Saving cleans and checks the whole input
 * first; only then does a transaction write the row and its audit entry and read the field back.
 * Answers in custom_field_values point at a definition by uuid, and the count of those not deleted
 * decides which edits and deletions are still allowed.
 */
import { checkCustomValue, isEmptyValue } from '../../../shared/customFields/answers.ts';
import {
  type CustomFieldConfig,
  type CustomFieldDefinition,
  type CustomFieldOption,
  FIELD_KEY_PATTERN,
  freeName,
  keyFromLabel,
} from '../../../shared/customFields/definition.ts';
import { CUSTOM_FIELD_MODULES, type CustomFieldModule } from '../../../shared/customFields/modules.ts';
import {
  CHOICE_TYPES,
  type CustomFieldType,
  canChangeType,
  customFieldTypeInfo,
} from '../../../shared/customFields/types.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, updateRow } from '../../db/rows.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid, notFound } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { may } from '../../may.ts';
import { audit } from '../audit/audit.ts';
import { cleanConfig, cleanOptions, cleanRoles, sameText, trimmed } from './cleaning.ts';
import { definitionsOf, denied, labelOf, moduleOf, requireManage } from './kinds.ts';
import type { AnsweredDefinition, CustomFieldKind, RoleChoice } from './records.ts';
import { stableUuid } from './stableUuid.ts';

/**
 * The raw row, with lists and config as JSON text and flags as 0 or 1; CustomFieldDefinition is
 * the parsed form that leaves this module.
 */
type DefinitionRow = Tables['custom_field_definitions'];
type Input = ChannelData<'customFields.saveDefinition'>;

/** The kinds of record whose fields the person may manage. */
export function listModules(ctx: ServiceContext): CustomFieldKind[] {
  requireEditor(ctx);
  // Together with requireEditor this asks for the same rights as requireManage with 'manage', so
  // listDefinitions accepts the kinds listed here.
  return CUSTOM_FIELD_MODULES.filter((module) => may(ctx, module.managePermission)).map(
    (module: CustomFieldModule) => ({
      key: module.key,
      label: module.label,
      description: module.description,
      integrated: true,
      field_count: definitionsOf(ctx.db, module).filter((field) => field.is_active).length,
      ...(module.module && { module: module.module }),
    }),
  );
}

export function listDefinitions(
  ctx: ServiceContext,
  moduleKey: string,
  options: { includeArchived?: boolean } = {},
): AnsweredDefinition[] {
  const module = moduleOf(moduleKey);
  requireManage(ctx, module, 'manage');
  // Archived fields are dropped before counting, as each remaining field costs one query. The
  // spread makes a new object because the remembered one must not change.
  return definitionsOf(ctx.db, module)
    .filter((field) => field.is_active || options.includeArchived)
    .map((field) => ({ ...field, value_count: answerCount(ctx, field.uuid) }));
}

/** Whom a field can be limited to. A super admin always sees and changes everything. */
export function roleChoices(ctx: ServiceContext): RoleChoice[] {
  requireEditor(ctx);
  return ctx.db
    .prepare<RoleChoice>(
      `SELECT code, name, description FROM roles
       WHERE deleted_at IS NULL AND code <> 'super_admin' ORDER BY name`,
    )
    .all();
}

/**
 * Asks for the general right only, for lists that are not about one kind of record; requireManage
 * adds the right to the kind itself.
 */
function requireEditor(ctx: ServiceContext): void {
  if (!may(ctx, 'custom_fields.manage')) {
    throw denied(msg('errors.custom_fields.you_do_not_permission_see_custom'));
  }
}

/**
 * Creates a field when the input has no uuid and updates one otherwise. The order matters: the
 * cleaned options are needed to find removed choices and to check the default, and nothing is
 * written until every check has passed.
 */
export function saveDefinition(ctx: ServiceContext, input: Input): CustomFieldDefinition {
  const module = moduleOf(input.module);
  const row = input.uuid ? definitionByUuid(ctx, input.uuid) : null;
  if (row && row.module !== module.key) {
    throw invalid(msg('errors.custom_fields.field_cannot_move_another_kind_record'));
  }
  // The right needed depends on whether a row was found, so the lookup has to come first.
  requireManage(ctx, module, row ? 'edit' : 'create');
  const existing = row && definitionOf(ctx, row);
  // For a new field nothing is filtered out. Archived fields stay in the list, so their labels and
  // keys remain taken.
  const others = definitionsOf(ctx.db, module).filter((field) => field.uuid !== existing?.uuid);

  const label = trimmed(input.label, 80);
  if (!label) throw invalid(msg('errors.custom_fields.give_field_label'));
  const type = input.field_type;
  if (!customFieldTypeInfo(type)) throw invalid(msg('errors.custom_fields.choose_what_kind_field'));
  // An edit without a typed key keeps the present one, even when the label changes. That is the
  // key from definitionsOf: a field shown with a suffix because another holds its key gets the
  // suffixed key written to its row.
  const typedKey = trimmed(input.field_key, 48) ?? existing?.field_key;
  const key = typedKey ?? keyForLabel(label, others);
  if (!FIELD_KEY_PATTERN.test(key)) {
    throw invalid(msg('errors.custom_fields.machine_name_starts_letter_uses_only'));
  }
  // Kept as a constant so that TypeScript knows existing is not null wherever answered is true.
  const answered = existing !== null && answerCount(ctx, existing.uuid) > 0;
  if (answered) refuseSpoiling(existing, key, type);
  refuseTwins(module, others, label, key);

  const options = cleanOptions(type, input.options ?? [], existing?.options ?? []);
  if (answered) refuseRemovedChoices(ctx, existing, options);
  const config = cleanConfig(type, input.config ?? {});
  // The default is checked against the cleaned options and config, since those are what gets
  // stored beside it.
  const usual = cleanDefault({ field_type: type, options, config }, input.config?.default_value);
  const visible = cleanRoles(ctx, input.visible_roles ?? [], existing?.visible_roles);
  const editable = cleanRoles(ctx, input.editable_roles ?? [], existing?.editable_roles);
  // Both lists can still name a role that was deleted.
  const named = [...visible, ...(input.visible_roles ?? [])];
  // A role that may edit must also be able to see. With visible roles of only "cashier", an
  // editable "manager" is refused. An empty visible list skips the test.
  if (visible.length > 0 && editable.some((code) => !named.includes(code))) {
    throw invalid(msg('errors.custom_fields.role_cannot_see_field_cannot_change'));
  }

  const data = {
    module: module.key,
    field_key: key,
    label,
    field_type: type,
    options_json: JSON.stringify(options),
    config_json: JSON.stringify(usual === undefined ? config : { ...config, default_value: usual }),
    visible_roles_json: JSON.stringify(visible),
    editable_roles_json: JSON.stringify(editable),
  };
  // The row and its audit entry are kept or lost together, and the field is read back after the
  // write so that the caller gets the stored state.
  return ctx.db.transaction(() => {
    // A key that nobody typed says too little: "لون" and "حجم" both make "field".
    const identity = typedKey ? [typedKey] : [keyFromLabel(label), label.normalize().toLowerCase()];
    if (!row) return addDefinition(ctx, data, others, identity);
    updateRow(ctx, 'custom_field_definitions', row.id, data);
    // Taken from the row as it was read before the update, so it still holds the old label and
    // type.
    const before = { label: row.label, type: row.field_type };
    audit(ctx, 'custom_field.updated', 'custom_field', row.uuid, before, { label, type });
    return definitionOf(ctx, row);
  });
}

/**
 * Names only the columns that addDefinition reads itself. The object it receives also has the JSON
 * columns, which the spread into fresh carries to the row.
 */
type DefinitionData = Pick<DefinitionRow, 'module' | 'field_key' | 'label' | 'field_type'>;

/**
 * `identity` gives it the uuid that it gets on the other devices too. A field that was deleted and is made again comes
 * back under its own.
 */
function addDefinition(
  ctx: ServiceContext,
  data: DefinitionData,
  others: readonly CustomFieldDefinition[],
  identity: readonly string[],
): CustomFieldDefinition {
  // A field whose key was changed since still holds the uuid of its first key.
  const held = new Set(others.map((field) => field.uuid));
  const base = stableUuid('definition', data.module, ...identity);
  let uuid = base;
  // While a live field holds the uuid, "2", then "3" and so on is added to the identity. Deleted
  // fields are not in held, so their uuid is free to be taken up again.
  for (let n = 2; held.has(uuid); n += 1) {
    uuid = stableUuid('definition', data.module, ...identity, String(n));
  }
  // The new field goes last: after orders 0, 1 and 4 it gets 5. The -1 makes the first field of a
  // kind start at 0.
  const last = Math.max(-1, ...others.map((field) => field.sort_order));
  const fresh = { ...data, sort_order: last + 1, is_active: 1 };
  // Looks without regard to deleted_at. Live uuids of this kind were passed over above, so a row
  // found here is a deleted one, and it is revived because a second row would repeat its uuid.
  const deleted = ctx.db
    .prepare<{ id: number }>('SELECT id FROM custom_field_definitions WHERE uuid = ?')
    .get(uuid);
  if (deleted) updateRow(ctx, 'custom_field_definitions', deleted.id, { ...fresh, deleted_at: null });
  else insertRow(ctx, 'custom_field_definitions', { ...fresh, uuid });
  const after = { module: data.module, label: data.label, type: data.field_type };
  audit(ctx, 'custom_field.created', 'custom_field', uuid, null, after);
  return definitionOf(ctx, { module: data.module, uuid });
}

/** Labels without Latin letters all make the same key; nobody typed it, so it is numbered instead of refused. */
function keyForLabel(label: string, others: readonly CustomFieldDefinition[]): string {
  const key = keyFromLabel(label);
  // Only the fallback key is numbered. A key made from Latin letters is returned even when taken,
  // and refuseTwins then refuses it.
  return key === 'field' ? freeName(key, new Set(others.map((field) => field.field_key))) : key;
}

/**
 * Called only for a field with answers: its key is then fixed, and its type may change only where
 * canChangeType allows it.
 */
function refuseSpoiling(existing: CustomFieldDefinition, key: string, type: CustomFieldType): void {
  if (key !== existing.field_key) {
    throw invalid(msg('errors.custom_fields.machine_name_cannot_change_once_records'));
  }
  if (!canChangeType(existing.field_type, type)) {
    // The type is known to exist here, because saveDefinition has looked it up before.
    const label = customFieldTypeInfo(type)!.label.toLowerCase();
    throw invalid(msg('errors.custom_fields.records_answered_field_so_cannot_become', { label }));
  }
}

function refuseTwins(
  module: CustomFieldModule,
  others: readonly CustomFieldDefinition[],
  label: string,
  key: string,
): void {
  const mod_label = labelOf(module);
  // Archived fields count too; the message says whether the twin is archived, since a list without
  // archived fields would not show it.
  const sameLabel = others.find((field) => sameText(field.label, label));
  if (sameLabel) {
    throw invalid(
      msg('errors.custom_fields.there_already_field_called_samelabel', {
        sameLabel_label: sameLabel.label,
        mod_label,
        archived: sameLabel.is_active ? 'no' : 'yes',
      }),
    );
  }
  if (others.some((field) => field.field_key === key)) {
    throw invalid(
      msg('errors.custom_fields.another_field_mod_label_already_stored', { mod_label, fieldKey: key }),
    );
  }
}

function refuseRemovedChoices(
  ctx: ServiceContext,
  existing: CustomFieldDefinition,
  options: readonly CustomFieldOption[],
): void {
  // Goes by the type under which the answers were given, not by the one now asked for.
  if (!CHOICE_TYPES.includes(existing.field_type)) return;
  // Looks at the elements of a list: "red" is not chosen where "dark_red" is.
  const holds =
    existing.field_type === 'multiselect'
      ? 'EXISTS (SELECT 1 FROM json_each(value_json) WHERE value = ?)'
      : 'value_text = ?';
  const chosen = ctx.db.prepare<{ n: number }>(
    `SELECT COUNT(*) AS n FROM custom_field_values WHERE definition_uuid = ? AND deleted_at IS NULL AND ${holds}`,
  );
  // Options are matched by value, so a new label for the same value passes. If "red" is dropped
  // while 3 live answers hold it, the save is refused with n = 3.
  for (const old of existing.options) {
    if (options.some((option) => option.value === old.value)) continue;
    const { n } = chosen.get(existing.uuid, old.value)!;
    if (n > 0) {
      throw invalid(
        msg('errors.custom_fields.n_chosen_first_label_so_cannot', { n, first_label: old.label }),
      );
    }
  }
}

/**
 * Returns undefined for "no default", which makes saveDefinition store the config without adding
 * one. A file field gets none, whatever was sent.
 */
function cleanDefault(
  field: { field_type: CustomFieldType; options: CustomFieldOption[]; config: CustomFieldConfig },
  raw: unknown,
): CustomFieldConfig['default_value'] {
  if (field.field_type === 'file') return undefined;
  const { value, error } = checkCustomValue(field, raw);
  if (error) {
    // The error is placed inside another sentence, so its first letter becomes small.
    const inSentence = error.charAt(0).toLowerCase() + error.slice(1);
    throw invalid(msg('errors.custom_fields.default_value_error', { error: inSentence }));
  }
  return value === null || isEmptyValue(value, field.field_type) ? undefined : value;
}

export function archiveDefinition(
  ctx: ServiceContext,
  { uuid, archived }: { uuid: string; archived: boolean },
): CustomFieldDefinition {
  const row = definitionByUuid(ctx, uuid);
  const module = moduleOf(row.module);
  requireManage(ctx, module, 'edit');
  // Only restoring can clash, and only with active fields; when archiving, clash is simply false.
  const clash =
    !archived &&
    definitionsOf(ctx.db, module).find(
      (field) => field.is_active && field.uuid !== uuid && sameText(field.label, row.label),
    );
  if (clash) {
    throw invalid(
      msg('errors.custom_fields.there_already_field_called_clash_label', { clash_label: clash.label }),
    );
  }
  return ctx.db.transaction(() => {
    updateRow(ctx, 'custom_field_definitions', row.id, { is_active: !archived });
    const action = archived ? 'custom_field.archived' : 'custom_field.restored';
    audit(ctx, action, 'custom_field', uuid, null, { label: row.label });
    return definitionOf(ctx, row);
  });
}

/**
 * Refused while any live answer exists; answers already marked as deleted do not count. The row
 * itself stays, marked with deleted_at, which lets addDefinition revive it later.
 */
export function deleteDefinition(ctx: ServiceContext, uuid: string): void {
  const row = definitionByUuid(ctx, uuid);
  requireManage(ctx, moduleOf(row.module), 'delete');
  const n = answerCount(ctx, uuid);
  if (n > 0) {
    throw invalid(
      msg('errors.custom_fields.n_answered_row_label_archive_instead', { n, row_label: row.label }),
    );
  }
  ctx.db.transaction(() => {
    updateRow(ctx, 'custom_field_definitions', row.id, { deleted_at: now(), is_active: 0 });
    audit(ctx, 'custom_field.deleted', 'custom_field', uuid, { label: row.label });
  });
}

/** Puts the named fields first, in the order given; the others follow as they were. */
export function reorderDefinitions(
  ctx: ServiceContext,
  moduleKey: string,
  uuids: readonly string[],
): AnsweredDefinition[] {
  const module = moduleOf(moduleKey);
  requireManage(ctx, module, 'edit');
  const fields = new Map(definitionsOf(ctx.db, module).map((field) => [field.uuid, field]));
  if (uuids.some((uuid) => !fields.has(uuid))) {
    throw invalid(msg('errors.custom_fields.one_those_fields_not_kind_record'));
  }
  ctx.db.transaction(() => {
    // The set keeps the first place of each uuid, so repeats do no harm. With a, b, c at 0, 1, 2
    // and only b named, the order becomes b, a, c.
    [...new Set([...uuids, ...fields.keys()])].forEach((uuid, place) => {
      // Fields already in place are not written: in that example c stays at 2 untouched.
      if (fields.get(uuid)!.sort_order === place) return;
      // The definitions carry no numeric id, so the row is fetched for it.
      updateRow(ctx, 'custom_field_definitions', definitionByUuid(ctx, uuid).id, { sort_order: place });
    });
    audit(ctx, 'custom_field.reordered', 'custom_field', null, null, { module: module.key });
  });
  return listDefinitions(ctx, module.key, { includeArchived: true });
}

/**
 * Searches the kind's whole list instead of parsing one row, because a key's suffix depends on the
 * other fields. The field must be live, or the result is undefined despite the type.
 */
function definitionOf(
  ctx: ServiceContext,
  { module, uuid }: Pick<DefinitionRow, 'module' | 'uuid'>,
): CustomFieldDefinition {
  return definitionsOf(ctx.db, moduleOf(module)).find((field) => field.uuid === uuid)!;
}

/**
 * A deleted field counts as missing and throws, so callers always hold a live row.
 */
function definitionByUuid(ctx: ServiceContext, uuid: string): DefinitionRow {
  const row = ctx.db
    .prepare<DefinitionRow>('SELECT * FROM custom_field_definitions WHERE uuid = ? AND deleted_at IS NULL')
    .get(uuid);
  if (!row) throw notFound(msg('errors.missing.custom_field'));
  return row;
}

function answerCount(ctx: ServiceContext, definitionUuid: string): number {
  return ctx.db
    .prepare<{ n: number }>(
      'SELECT COUNT(*) AS n FROM custom_field_values WHERE definition_uuid = ? AND deleted_at IS NULL',
    )
    .get(definitionUuid)!.n;
}
