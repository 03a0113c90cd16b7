/*
 * Stores the templates that say what is measured for a garment and in which order. A template and
 * its fields live in two tables, which readTemplates puts together for both the list and the
 * single lookup. Saving checks all the fields first, then writes the template, its fields and an
 * audit entry in one transaction. The default templates are seeded through the same insertFields,
 * so their fields are numbered in the same way.
 */
import {
  codeOf,
  DEFAULT_MEASUREMENT_TEMPLATES,
  type MeasurementField,
} from '../../../../shared/fashion/measurements.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import { seedNamedRow } from '../../../db/seeds/seededRows.ts';
import type { Tables } from '../../../db/tables.ts';
import { invalid, notFound, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import type { MeasurementTemplate } from './records.ts';

type TemplateInput = ChannelData<'atelier.saveTemplate'>;

export function listTemplates(ctx: ServiceContext, includeInactive = false): MeasurementTemplate[] {
  // The flag becomes 0 or 1 for the placeholder: with 1 the bracket holds for each template, with
  // 0 only for active ones.
  return readTemplates(ctx, 'deleted_at IS NULL AND (is_active = 1 OR ?)', Number(includeInactive));
}

/** Also an inactive or deleted one: it goes on serving the profiles that name it. */
export function getTemplate(ctx: ServiceContext, id: number): MeasurementTemplate {
  const [template] = readTemplates(ctx, 'id = ?', id);
  if (!template) throw notFound(msg('errors.missing.measurement_template'));
  return template;
}

/**
 * The condition is used in both queries and must hold exactly one placeholder, filled by `value`.
 * It is put into the SQL as it stands, so it has to be a fixed string.
 */
function readTemplates(ctx: ServiceContext, condition: string, value: number): MeasurementTemplate[] {
  const fields = ctx.db
    .prepare<Tables['measurement_fields']>(
      `SELECT * FROM measurement_fields WHERE template_id IN (SELECT id FROM measurement_templates WHERE ${condition})
       ORDER BY sort_order, id`,
    )
    .all(value);
  const fieldsOf = Map.groupBy(fields, ({ template_id }) => template_id);
  return ctx.db
    .prepare<Tables['measurement_templates']>(
      `SELECT * FROM measurement_templates WHERE ${condition} ORDER BY gender, sort_order, name`,
    )
    .all(value)
    .map((template) => ({ ...template, fields: fieldsOf.get(template.id) ?? [] }));
}

/** Replaces the whole list of fields. Recorded values keep their own labels, so old versions read as before. */
export function saveTemplate(ctx: ServiceContext, input: TemplateInput): number {
  requireUser(ctx);
  const name = input.name.trim();
  if (!name) throw invalid(msg('errors.atelier_clients.name_template'));
  const fields = validFields(input.fields);
  // Without a garment the name serves as one. A template is active unless the input says false, so
  // an edit that leaves is_active out switches an inactive template on again.
  const template = {
    name,
    garment: input.garment.trim() || name,
    gender: input.gender,
    is_active: input.is_active !== false,
  };
  return ctx.db.transaction(() => {
    if (input.id) {
      requireRow(ctx, 'measurement_templates', input.id, msg('errors.missing.measurement_template'));
      updateRow(ctx, 'measurement_templates', input.id, template);
      // The old fields go before the new ones are inserted below. Inside the transaction a failure
      // in between brings them back.
      ctx.db.prepare('DELETE FROM measurement_fields WHERE template_id = ?').run(input.id);
    }
    const id = input.id ?? insertRow(ctx, 'measurement_templates', template);
    insertFields(ctx, id, fields);
    const action = input.id ? 'atelier.template_updated' : 'atelier.template_created';
    audit(ctx, action, 'measurement_template', id, null, { name, fields: fields.length });
    return id;
  });
}

/**
 * Returns the fields ready to store. A code that is given is kept, and otherwise one is made from
 * the label, so a label can change without changing the code if the caller sends the code along.
 */
function validFields(given: TemplateInput['fields']): MeasurementField[] {
  if (given.length === 0) throw invalid(msg('errors.atelier_clients.template_needs_least_one_measurement'));
  const fields = given.map(({ code, label, min = null, max = null }) => {
    const field = { code: code?.trim() || codeOf(label), label: label.trim(), min, max };
    if (!field.code) throw invalid(msg('errors.atelier_clients.every_measurement_needs_name'));
    // The limits are compared only when both are set, so a field may have just one. Equal limits
    // are allowed.
    if (min !== null && max !== null && min > max) {
      throw invalid(
        msg('errors.atelier_clients.f_label_lowest_sensible_value_above', { f_label: field.label }),
      );
    }
    return field;
  });
  // Codes are compared, not labels: "Waist" and "waist " both become `waist`, so the set holds 1
  // code for 2 fields and the template is refused.
  if (new Set(fields.map(({ code }) => code)).size < fields.length) {
    throw invalid(msg('errors.atelier_clients.two_measurements_one_template_same_name'));
  }
  return fields;
}

function insertFields(ctx: ServiceContext, template_id: number, fields: readonly MeasurementField[]): void {
  // The place in the list becomes the sort order, counted from 0, and readTemplates sorts by it.
  fields.forEach((field, sort_order) => {
    insertRow(ctx, 'measurement_fields', { ...field, template_id, sort_order }, false);
  });
}

/** Adds the default templates. One that the house has renamed or deleted does not come back. */
export function seedMeasurementTemplates(ctx: ServiceContext): void {
  ctx.db.transaction(() => {
    DEFAULT_MEASUREMENT_TEMPLATES.forEach(({ fields, ...template }, sort_order) => {
      const id = seedNamedRow(ctx, 'measurement_templates', { ...template, sort_order });
      // No id comes back for a template that was not added now, and its fields are then left
      // alone. Inserting them anyway would double those that the template has.
      if (id) insertFields(ctx, id, fields);
    });
  });
}
