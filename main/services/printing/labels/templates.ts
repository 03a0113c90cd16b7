/*
 * Stores label templates as rows with a name, a default mark and the settings as JSON. Reading
 * fills in whatever settings the JSON lacks, so callers get a complete template. Saving and
 * deleting need a signed-in user and put the row, the default mark and the audit entry into one
 * transaction. Deleting only stamps the row, and the list leaves stamped rows out.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import {
  DEFAULT_LABEL_TEMPLATE,
  FILLED_IN,
  LABEL_BOUNDS,
  type LabelTemplate,
} from '../../../../shared/labels/template.ts';
import type { ServiceContext } from '../../../context.ts';
import { insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import { now } from '../../../db/time.ts';
import { invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { parseJson } from '../../../json.ts';
import { audit } from '../../audit/audit.ts';
import type { SavedLabelTemplate } from './records.ts';

export function listLabelTemplates(ctx: ServiceContext): SavedLabelTemplate[] {
  return ctx.db
    .prepare<{ id: number; name: string; is_default: number; config_json: string }>(
      `SELECT id, name, is_default, config_json FROM label_templates
       WHERE deleted_at IS NULL ORDER BY is_default DESC, name`,
    )
    .all()
    .map(({ config_json, ...row }) => ({ ...row, config: readTemplate(config_json) }));
}

/** Settings that were added since the template was saved get their default values. */
function readTemplate(json: string): LabelTemplate {
  // Text that cannot be parsed must not break the list, or one damaged row would hide all the
  // others.
  const stored = parseJson(json) as Partial<LabelTemplate> | null | undefined;
  // `typeof null` is 'object', so null needs the first check.
  if (!stored || typeof stored !== 'object') return DEFAULT_LABEL_TEMPLATE;
  // The merge is one level deep, and the barcode is merged by itself: a stored `{"module":0.25}`
  // would otherwise wipe out the rest of the barcode settings. Lists such as the blocks are taken
  // as stored, not merged.
  return { ...FILLED_IN, ...stored, barcode: { ...FILLED_IN.barcode, ...stored.barcode } };
}

/** Without `is_default` the template keeps the mark that it has. */
export function saveLabelTemplate(ctx: ServiceContext, input: ChannelData<'labels.saveTemplate'>): number {
  requireUser(ctx);
  const { id, config } = input;
  const { width, height } = config;
  const name = input.name.trim();
  if (!name) throw invalid(msg('errors.labels.give_layout_name_you_will_recognise'));
  // Written as a negated comparison so that NaN is refused too.
  if (!(width > 0 && height > 0)) throw invalid(msg('errors.labels.label_needs_width_height_millimetres'));
  // The upper bound for the width holds for the height as well.
  if (Math.max(width, height) > LABEL_BOUNDS.width[1]) throw invalid(msg('errors.labels.label_large_poster'));
  if (!(config.barcode.module > 0)) throw invalid(msg('errors.labels.barcode_needs_module_width'));

  return ctx.db.transaction(() => {
    // Comes before any write, so an unknown or deleted id changes nothing.
    if (id) requireRow(ctx, 'label_templates', id, msg('errors.missing.layout'));
    // The trimmed name replaces the one inside the settings, which keeps the column and the JSON
    // the same.
    const row = { name, config_json: JSON.stringify({ ...config, name }) };
    const savedId = id ?? insertRow(ctx, 'label_templates', row);
    if (id) updateRow(ctx, 'label_templates', id, row);
    if (input.is_default) makeDefault(ctx, savedId);
    const action = id ? 'label_template.updated' : 'label_template.created';
    audit(ctx, action, 'label_template', savedId, null, { name, width, height });
    return savedId;
  });
}

/** The old default is synced too, or other tills would keep it beside the new one. */
function makeDefault(ctx: ServiceContext, id: number): void {
  const others = ctx.db
    .prepare<{ id: number }>('SELECT id FROM label_templates WHERE is_default = 1 AND id <> ?')
    .all(id);
  // Goes row by row through `updateRow`, which also marks the row as waiting for sync; a bare
  // UPDATE would not.
  for (const other of others) updateRow(ctx, 'label_templates', other.id, { is_default: false });
  updateRow(ctx, 'label_templates', id, { is_default: true });
}

/**
 * The default mark goes with the template and no other one takes it over, so the shop may be left
 * without a default.
 */
export function deleteLabelTemplate(ctx: ServiceContext, { id }: { id: number }): void {
  requireUser(ctx);
  ctx.db.transaction(() => {
    const { name } = requireRow(ctx, 'label_templates', id, msg('errors.missing.layout'));
    updateRow(ctx, 'label_templates', id, { deleted_at: now(), is_default: false });
    audit(ctx, 'label_template.deleted', 'label_template', id, { name });
  });
}
