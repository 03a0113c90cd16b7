import type { ModuleKey } from '../../../shared/business/modules.ts';
import type {
  CustomFieldDefinition,
  CustomFieldFile,
  CustomFieldValues,
} from '../../../shared/customFields/definition.ts';
import type { SavedFileResult } from '../../platform/records.ts';

/** What the channels of custom fields answer. */
export interface CustomFieldAnswers {
  'customFields.modules': CustomFieldKind[];
  'customFields.definitions': AnsweredDefinition[];
  'customFields.roles': RoleChoice[];
  'customFields.saveDefinition': CustomFieldDefinition;
  'customFields.archiveDefinition': CustomFieldDefinition;
  'customFields.deleteDefinition': { ok: true };
  'customFields.reorder': AnsweredDefinition[];
  'customFields.form': FormField[];
  'customFields.values': { fields: FormField[]; values: CustomFieldValues };
  'customFields.valuesFor': Record<string, CustomFieldValues>;
  'customFields.upload': CustomFieldFile;
  'customFields.download': SavedFileResult;
}

/** A kind of record with the number of its active fields. */
export type CustomFieldKind = {
  key: string;
  label: string;
  description: string;
  /** Whether the kind's own screens show its fields. */
  integrated: boolean;
  field_count: number;
  module?: ModuleKey;
};

export type AnsweredDefinition = CustomFieldDefinition & { value_count: number };

export type RoleChoice = { code: string; name: string; description: string | null };

/** A field as a form shows it: `editable` tells whether the person who asked may change its answer. */
export type FormField = CustomFieldDefinition & { editable: boolean };
