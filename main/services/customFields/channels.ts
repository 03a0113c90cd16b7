/*
 * Connects the customFields channels to the functions that do the work. Channels that manage
 * definitions share one permission, while those for forms, answers and files leave the access test
 * to the service they call. Handlers mostly just unpack the input into arguments.
 */
import { handle, serve } from '../../ipc/registry.ts';
import { formFields, valuesFor, valuesForMany } from './answers.ts';
import {
  archiveDefinition,
  deleteDefinition,
  listDefinitions,
  listModules,
  reorderDefinitions,
  roleChoices,
  saveDefinition,
} from './definitions.ts';
import { downloadFile, storeUpload } from './files.ts';

const manage = { permission: 'custom_fields.manage' } as const;

export function registerCustomFieldHandlers(): void {
  // A kind that belongs to no module is listed in any case, the others only while their module is
  // enabled.
  handle('customFields.modules', manage, (ctx) => {
    const enabled = ctx.modules();
    return listModules(ctx.serviceContext()).filter(({ module }) => !module || enabled[module]);
  });
  serve('customFields.definitions', manage, (ctx, { module, ...options }) =>
    listDefinitions(ctx, module, options),
  );
  serve('customFields.roles', manage, roleChoices);
  serve('customFields.saveDefinition', manage, saveDefinition);
  serve('customFields.archiveDefinition', manage, archiveDefinition);
  serve('customFields.deleteDefinition', manage, (ctx, { uuid }) => {
    deleteDefinition(ctx, uuid);
    return { ok: true } as const;
  });
  serve('customFields.reorder', manage, (ctx, { module, uuids }) => reorderDefinitions(ctx, module, uuids));

  // Whoever is signed in may ask; each service tests the right to see the kind of record.
  serve('customFields.form', {}, (ctx, { module }) => formFields(ctx, module));
  // Fields and values go out together, so a form can be drawn from one reply.
  serve('customFields.values', {}, (ctx, { module, record_key }) => ({
    fields: formFields(ctx, module),
    values: valuesFor(ctx, module, record_key),
  }));
  serve('customFields.valuesFor', {}, (ctx, { module, record_keys }) =>
    valuesForMany(ctx, module, record_keys),
  );
  serve('customFields.upload', {}, storeUpload);
  serve('customFields.download', {}, downloadFile);
}
