/*
 * Shows the drawer in which a label profile is edited, with a live preview above three tabs. The
 * tabs get the profile's template and its edit function: a change goes up to the profile, and the
 * new template comes back to redraw both form and preview. Storing is a separate step, taken with
 * the footer's buttons or the naming dialog.
 */
import { useState } from 'react';

import { labelGeometry } from '../../../../shared/labels/geometry.ts';
import type { LabelWarning } from '../../../../shared/labels/warnings.ts';
import { useApp } from '../../../core/app.ts';
import { useT } from '../../../core/language.ts';
import { DocumentFrame, PX_PER_MM } from '../../../features/printPreview/index.ts';
import { Button, Drawer, FormDialog, Notice, Stack, Tabs, TextField, useForm } from '../../../kit/index.ts';
import { LabelWarnings } from '../LabelWarnings.tsx';
import { singleLabel } from '../templateEdits.ts';
import type { LabelProfile, TemplateList } from '../useLabelProfile.ts';
import { type SheetRequest, useLabelSheet } from '../useLabelSheet.ts';
import { templateName } from '../words.ts';
import { BarcodeSettings } from './BarcodeSettings.tsx';
import { LayoutSettings } from './LayoutSettings.tsx';
import { LineSettings } from './LineSettings.tsx';
import './settings.css';

/**
 * These keys select the tab's content below and are part of the translation keys of the titles.
 */
const TABS = ['layout', 'canvas', 'barcode'] as const;
/**
 * The most room for the preview, in pixels.
 */
const THUMBNAIL = { width: 200, height: 120 };

type Props = {
  profile: LabelProfile;
  list: TemplateList;
  /** The product that the live preview shows. */
  item: SheetRequest['items'][number] | undefined;
  /**
   * Shown below the thumbnail, or by LineSettings when its canvas takes the thumbnail's place.
   */
  warnings: readonly LabelWarning[];
  onStockChosen: () => void;
  onClose: () => void;
};

export function SettingsDrawer({ profile, list, item, warnings, onStockChosen, onClose }: Props) {
  const { t } = useT();
  // Without this right the fields still work, so settings can be tried, but the footer offers no
  // way to store them and the name can't be changed.
  const mayEdit = useApp((app) => app.can('product.edit'));
  // Only the active tab is mounted, so the line selected in LineSettings is forgotten on a change
  // of tab.
  const [tab, setTab] = useState<string>('layout');
  const [naming, setNaming] = useState(false);
  // Without a saved profile there is nothing to delete, overwrite or make the default, so saving
  // as new becomes the main button.
  const { template, saved, busy } = profile;
  const editor = { template, onChange: profile.edit };
  // Asks for a single copy, however many are to be printed, and for no items if there is no
  // product. The resolution is worked out from the template as it is, before singleLabel turns its
  // page into a roll. Until data arrives, html is undefined and no preview is drawn.
  const html = useLabelSheet({
    items: item ? [{ ...item, copies: 1 }] : [],
    template: singleLabel(template, labelGeometry(template).dpi),
    bare: true,
  }).data?.html;
  // The smaller ratio lets both sides fit: a label of 50 by 40 mm allows 200 / 50 = 4 and 120 / 40
  // = 3, so it is drawn at 3 px to a millimetre, 150 by 120 px.
  const scale = Math.min(THUMBNAIL.width / template.width, THUMBNAIL.height / template.height);

  // The comparison of is_default with 0 also fails when nothing is saved, so that button needs a
  // stored profile that is not yet the default.
  const footer = mayEdit ? (
    <>
      {saved && (
        <Button variant="danger" disabled={busy} onClick={profile.remove}>
          {t('common.actions.delete')}
        </Button>
      )}
      <span className="push" />
      {saved?.is_default === 0 && (
        <Button loading={busy} onClick={profile.makeDefault}>
          {t('products.labels.settings.set_default')}
        </Button>
      )}
      <Button variant={saved ? 'ghost' : 'primary'} onClick={() => setNaming(true)}>
        {t('products.labels.settings.save_as_new')}
      </Button>
      {saved && (
        <Button variant="primary" loading={busy} disabled={!profile.changed} onClick={profile.save}>
          {t('products.labels.settings.save')}
        </Button>
      )}
    </>
  ) : (
    <Button variant="primary" onClick={onClose}>
      {t('products.labels.settings.done')}
    </Button>
  );

  return (
    <Drawer
      widthPx={620}
      title={t('products.labels.settings.title')}
      description={t('products.labels.settings.description', { name: template.name })}
      footer={footer}
      onClose={onClose}
    >
      <Stack>
        <div className="label-settings-top">
          {/* The canvas shows the label itself, and needs the room. */}
          {html && !(tab === 'canvas' && template.freeform) && (
            <div className="label-live">
              <div className="label-thumbnail">
                <DocumentFrame
                  inert
                  html={html}
                  title={t('products.labels.settings.live_preview')}
                  pageWidth={template.width * PX_PER_MM}
                  style={{ width: template.width * scale, height: template.height * scale }}
                />
              </div>
              <LabelWarnings warnings={warnings} />
            </div>
          )}
          <Tabs
            tabs={TABS.map((key) => ({ key, label: t(`products.labels.${key}.title`) }))}
            active={tab}
            onChange={setTab}
          />
        </div>
        {!mayEdit && <Notice>{t('products.labels.settings.read_only')}</Notice>}
        {tab === 'layout' && (
          <LayoutSettings
            {...editor}
            stocks={list.stocks}
            renamable={mayEdit && saved !== undefined}
            onStockChosen={onStockChosen}
          />
        )}
        {tab === 'canvas' && <LineSettings {...editor} html={html} warnings={warnings} />}
        {tab === 'barcode' && <BarcodeSettings {...editor} symbologies={list.symbologies} />}
      </Stack>
      {naming && <NamingDialog profile={profile} onClose={() => setNaming(false)} />}
    </Drawer>
  );
}

/**
 * Asks for a name and stores the current template as a new profile. It is mounted only while
 * naming, so each opening starts from a fresh suggestion based on the template's name.
 */
function NamingDialog({ profile, onClose }: { profile: LabelProfile; onClose: () => void }) {
  const { t } = useT();
  const form = useForm({
    initial: () => ({
      name: templateName(t('products.labels.new_profile.copy_name', { name: profile.template.name })),
    }),
    // Spaces around the name are cut off; canSave applies the same trim, so a name of spaces alone
    // can't be saved.
    save: ({ name }) => profile.saveAsNew(name.trim()),
    done: t('products.labels.toast.profile_created'),
    failed: t('common.toast.could_not_save'),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('products.labels.new_profile.title')}
      saveLabel={t('products.labels.settings.save')}
      canSave={form.values.name.trim() !== ''}
    >
      <TextField
        {...form.field('name')}
        required
        label={t('products.labels.new_profile.name')}
        maxLength={80}
        autoFocus
        onFocus={({ target }) => target.select()}
      />
    </FormDialog>
  );
}
