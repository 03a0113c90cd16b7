import type { CustomFieldDefinition } from '../../../shared/customFields/definition.ts';

/** A field as a form shows it: `editable` tells whether the person who asked may change its answer. */
export type FormField = CustomFieldDefinition & { editable: boolean };
