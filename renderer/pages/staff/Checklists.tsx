/*
 * Lets a manager edit the opening and closing checklists, and shows what was left undone in the
 * runs of the chosen period. The settings supply the form's text, which the patch turns back into
 * lists on saving. The two halves hang on different rights, settings.manage for editing and
 * cash.shift for the runs, so a person may see the lists read-only or no runs at all.
 */
import { ClipboardCheck } from 'lucide-react';
import type { ChecklistRun, StaffPeriod } from '../../../main/services/staff/records.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useSettings, useSettingsForm, useStartingLists } from '../../features/settings/index.ts';
import { Card, Form, FormGrid, List, Row, SaveButton, TextareaField } from '../../kit/index.ts';

export function Checklists(period: StaffPeriod) {
  const { t } = useT();
  const { said, typed, stored } = useStartingLists();
  // Joins the labels of the items not done, so two undone out of three give those two with a comma
  // between. With none undone it gives an empty string, and the last column relies on that for
  // both its text and its tone.
  const missedIn = ({ items }: ChecklistRun) =>
    items
      .filter(({ done }) => !done)
      .map(({ label }) => said(label))
      .join(', ');
  const can = useApp((app) => app.can);
  // Without the right the query stays off, and the empty list keeps the table hidden.
  const runs =
    useQuery('staff.checklists', period, { enabled: can('cash.shift'), keepPrevious: true }).data ?? [];
  const { checklists } = useSettings();
  const form = useSettingsForm({
    initial: {
      opening: typed(checklists.opening),
      closing: typed(checklists.closing),
    },
    // Both lists go into the patch, even if only one was edited.
    patch: ({ opening, closing }) => ({
      checklists: { opening: stored(opening), closing: stored(closing) },
    }),
    done: t('staff.staff.checklists.saved'),
    failed: t('staff.staff.checklists.could_not_save'),
  });

  return (
    <>
      <Card>
        <Form form={form} readOnly={!can('settings.manage')}>
          <FormGrid>
            {(['opening', 'closing'] as const).map((kind) => (
              <TextareaField
                key={kind}
                {...form.field(kind)}
                label={t(`staff.staff.checklists.${kind}_list`)}
                hint={t('staff.staff.checklists.one_per_line')}
                rows={5}
              />
            ))}
          </FormGrid>
          {can('settings.manage') && (
            <Row>
              <SaveButton form={form}>{t('staff.staff.checklists.save')}</SaveButton>
            </Row>
          )}
        </Form>
      </Card>
      {runs.length > 0 && (
        <List
          label={t('staff.staff.tab.checklists')}
          rows={runs}
          pagedAs="checklistRuns"
          empty={{ icon: ClipboardCheck, title: t('staff.staff.checklists.nothing') }}
          columns={[
            { title: t('staff.staff.checklists.when'), field: 'created_at', as: 'dateTime' },
            {
              title: t('staff.staff.checklists.list'),
              // Any kind other than opening reads as closing.
              cell: ({ kind }) =>
                t(kind === 'opening' ? 'staff.staff.checklists.opening' : 'staff.staff.checklists.closing'),
            },
            { title: t('staff.staff.checklists.by'), field: 'full_name' },
            {
              title: t('staff.staff.checklists.missed'),
              cell: (run) => missedIn(run) || t('staff.staff.checklists.nothing'),
              tone: (run) => (missedIn(run) ? 'bad' : 'ok'),
            },
          ]}
        />
      )}
    </>
  );
}
