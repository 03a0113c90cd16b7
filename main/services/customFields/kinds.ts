import type { CustomFieldDefinition } from '../../../shared/customFields/definition.ts';
import { type CustomFieldModule, customFieldModule } from '../../../shared/customFields/modules.ts';
import type { CustomFieldType } from '../../../shared/customFields/types.ts';
import { type MessageDescriptor, msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import type { Tables } from '../../db/tables.ts';
import { AppError, invalid } from '../../errors.ts';
import { parseJson } from '../../json.ts';
import { may } from '../../may.ts';

/** The kinds of record that carry fields, who may see and manage these, and the fields as they stand. */

export function moduleOf(key: string): CustomFieldModule {
  const module = customFieldModule(key);
  if (!module) throw invalid(msg('errors.custom_fields.records_kind_key_cannot_custom_fields', { key }));
  return module;
}

/** A kind's label within a sentence. */
export const labelOf = (module: CustomFieldModule): string => module.label.toLowerCase();

export function denied(message: MessageDescriptor): AppError {
  return new AppError('forbidden', message, undefined, 403);
}

export function requireView(ctx: ServiceContext, module: CustomFieldModule): void {
  if (!may(ctx, module.viewPermission)) throw cannotSee(module);
}

export function cannotSee(module: CustomFieldModule): AppError {
  return denied(msg('errors.custom_fields.you_do_not_permission_see_mod', { mod_label: labelOf(module) }));
}

/** Needs the right to custom fields themselves and the right to manage the records that carry them. */
export function requireManage(
  ctx: ServiceContext,
  module: CustomFieldModule,
  action: 'manage' | 'create' | 'edit' | 'delete',
): void {
  if (!may(ctx, 'custom_fields.manage') || !may(ctx, `custom_fields.${action}`)) {
    throw denied(msg('errors.custom_fields.you_do_not_permission_change_custom'));
  }
  if (!may(ctx, module.managePermission)) {
    throw denied(
      msg('errors.custom_fields.only_somebody_who_manages_mod_label', { mod_label: labelOf(module) }),
    );
  }
}

/** A kind's fields in their order, archived ones included. Shared by all who ask: never changed. */
export function definitionsOf(
  db: NodeSqliteDriver,
  module: CustomFieldModule,
): readonly CustomFieldDefinition[] {
  return db.remember(`custom fields of ${module.key}`, () =>
    withOwnKeys(
      db
        .prepare<Tables['custom_field_definitions']>(
          `SELECT * FROM custom_field_definitions WHERE module = ? AND deleted_at IS NULL ORDER BY sort_order, id`,
        )
        .all(module.key)
        .map(toDefinition),
    ),
  );
}

/**
 * Two computers can give one key to two fields before they hear of each other. The field that was made later then has
 * a key with the end of its uuid, the same on every computer.
 */
function withOwnKeys(fields: readonly CustomFieldDefinition[]): CustomFieldDefinition[] {
  const oldestFirst = fields.toSorted((a, b) => (a.created_at + a.uuid < b.created_at + b.uuid ? -1 : 1));
  const holders = new Map(oldestFirst.toReversed().map((field) => [field.field_key, field.uuid]));
  return fields.map((field) =>
    holders.get(field.field_key) === field.uuid
      ? field
      : { ...field, field_key: `${field.field_key.slice(0, 43)}_${field.uuid.slice(-4)}` },
  );
}

function toDefinition(row: Tables['custom_field_definitions']): CustomFieldDefinition {
  return {
    uuid: row.uuid,
    module: row.module,
    field_key: row.field_key,
    label: row.label,
    field_type: row.field_type as CustomFieldType,
    options: listIn(row.options_json),
    config: objectIn(row.config_json),
    sort_order: row.sort_order,
    visible_roles: listIn(row.visible_roles_json),
    editable_roles: listIn(row.editable_roles_json),
    is_active: row.is_active === 1,
    created_at: row.created_at,
    updated_at: row.updated_at,
  };
}

function listIn<Item>(json: string): Item[] {
  const value = parseJson(json);
  return Array.isArray(value) ? value : [];
}

function objectIn(json: string): object {
  const value = parseJson(json);
  return isPlainObject(value) ? value : {};
}

export function isPlainObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
