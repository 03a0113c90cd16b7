import type { CustomFieldType } from './types.ts';

export type CustomFieldOption = { value: string; label: string };

/** What limits and shapes the answers of a field. */
export type CustomFieldConfig = {
  required?: boolean;
  placeholder?: string;
  help_text?: string;
  show_in_list?: boolean;
  /** A regular expression that the whole answer must match. */
  pattern?: string;
  pattern_message?: string;
  min_length?: number;
  max_length?: number;
  /** Of a number, in minor units for money; of a multiple choice, how many choices. */
  min?: number;
  max?: number;
  decimals?: number;
  file_types?: string[];
  max_size_kb?: number;
  default_value?: CustomFieldValue;
};

export type CustomFieldDefinition = {
  uuid: string;
  /** The kind of record that carries the field. */
  module: string;
  field_key: string;
  label: string;
  field_type: CustomFieldType;
  options: CustomFieldOption[];
  config: CustomFieldConfig;
  sort_order: number;
  /** Role codes; an empty list is everybody. */
  visible_roles: string[];
  editable_roles: string[];
  /** False for an archived field: kept with its answers, no longer asked. */
  is_active: boolean;
  created_at: string;
  updated_at: string;
};

export type CustomFieldFile = { file: string; name: string; size: number; type: string };

export type CustomFieldValue = string | number | boolean | string[] | CustomFieldFile;

/** One record's answers by field key. A missing key leaves an answer as it is, null removes it. */
export type CustomFieldValues = Record<string, CustomFieldValue | null>;

export const FIELD_KEY_PATTERN = /^[a-z][a-z0-9_]{0,47}$/;

/** "Date of birth" is stored as date_of_birth. */
export function keyFromLabel(label: string): string {
  const key = label
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_/, '')
    .slice(0, 48)
    .replace(/_$/, '');
  if (!key) return 'field';
  return /^\d/.test(key) ? `f_${key}`.slice(0, 48) : key;
}

/** `wanted`, or the first of it with "_2", "_3" and so on that is not taken. It is taken then. */
export function freeName(wanted: string, taken: Set<string>): string {
  let name = wanted;
  for (let n = 2; taken.has(name); n += 1) name = `${wanted}_${n}`;
  taken.add(name);
  return name;
}

export type FieldViewer = { roles: readonly string[]; is_super_admin: boolean };

type RoleLists = Pick<CustomFieldDefinition, 'visible_roles' | 'editable_roles'>;

export function canSeeField(field: Pick<RoleLists, 'visible_roles'>, viewer: FieldViewer): boolean {
  return isListed(field.visible_roles, viewer);
}

export function canEditField(field: RoleLists, viewer: FieldViewer): boolean {
  return canSeeField(field, viewer) && isListed(field.editable_roles, viewer);
}

function isListed(roles: readonly string[], viewer: FieldViewer): boolean {
  return viewer.is_super_admin || roles.length === 0 || viewer.roles.some((role) => roles.includes(role));
}
