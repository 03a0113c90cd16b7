/*
 * Lets the user switch between label templates and shows the size, the paper and the printers that
 * the current one leads to. The current template and its saved counterpart come from the profile,
 * and choosing, saving and discarding are handed back to it. While there are unsaved changes a
 * notice offers to discard them, and also to save them if the user may edit products and a saved
 * template exists.
 */
import type { SavedLabelTemplate } from '../../../main/services/printing/labels/records.ts';
import type { PrintPlan } from '../../../main/services/printing/records.ts';
import { labelGeometry } from '../../../shared/labels/geometry.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { sheetPrinterInstead } from '../../features/printPreview/index.ts';
import { Button, Field, Notice, Row, Select, Stack, Tag, TitledCard } from '../../kit/index.ts';
import type { LabelProfile } from './useLabelProfile.ts';

type Props = {
  profile: LabelProfile;
  templates: readonly SavedLabelTemplate[];
  /** Where labels are printed. */
  plan: PrintPlan | null;
};

export function ProfileCard({ profile, templates, plan }: Props) {
  const { t } = useT();
  const mayEdit = useApp((app) => app.can('product.edit'));
  // Without a saved counterpart, the drop-down gets an extra entry with the value 'new', so that
  // the current template still appears as the selected one.
  const { template, saved } = profile;
  const { width, height } = template;
  const { roll, columns, perPage } = labelGeometry(template);
  // The list of printers serves only to find a sheet printer, so it isn't asked for when the
  // template is for a roll.
  const known = useQuery('printing.printers', {}, { enabled: !roll });
  // A printer found here replaces the planned ones in the text below, so that just its name is
  // shown for sheets.
  const sheetPrinter = roll ? undefined : sheetPrinterInstead(plan, known.data);
  // Undefined while there is no plan. Targets that are not available are left out, so if none is
  // available the card says that there is no printer.
  const planned = plan?.targets.filter(({ available }) => available).map(({ printer_name }) => printer_name);
  const printers = sheetPrinter ? [sheetPrinter.name] : (planned ?? []);
  // The page value is part of the translation key, so each paper a template can have needs its own
  // text.
  const paper = t(`products.labels.paper.${template.page}`);

  return (
    <TitledCard
      title={t('products.labels.profile.title')}
      sub={t('products.labels.profile.sub')}
      action={
        saved?.is_default === 1 && <Tag tone="accent">{t('products.labels.profile.default_badge')}</Tag>
      }
    >
      <Field label={t('products.labels.profile.label')}>
        <Select value={saved?.id ?? 'new'} onChange={({ target }) => profile.choose(Number(target.value))}>
          {!saved && (
            <option value="new">{t('products.labels.profile.not_saved', { name: template.name })}</option>
          )}
          {templates.map(({ id, name, is_default }) => (
            <option key={id} value={id}>
              {is_default ? t('products.labels.layout.default_suffix', { name }) : name}
            </option>
          ))}
        </Select>
      </Field>
      <div>
        <p>
          {roll
            ? t('products.labels.profile.summary_roll', { width, height, across: columns })
            : t('products.labels.profile.summary_sheet', { width, height, paper, count: perPage })}
        </p>
        <p className="label-note">
          {printers.length > 0
            ? t('products.labels.profile.printer', {
                printer: printers.join(', '),
              })
            : t('products.labels.profile.printer_none')}
        </p>
      </div>
      {profile.changed && (
        <Notice>
          <Stack gap="s">
            <strong>{t('products.labels.profile.unsaved')}</strong>
            {t('products.labels.profile.unsaved_hint')}
            <Row>
              {mayEdit && saved && (
                <Button size="sm" loading={profile.busy} onClick={profile.save}>
                  {t('products.labels.settings.save')}
                </Button>
              )}
              <Button size="sm" onClick={profile.discard}>
                {t('products.labels.profile.discard')}
              </Button>
            </Row>
          </Stack>
        </Notice>
      )}
    </TitledCard>
  );
}
