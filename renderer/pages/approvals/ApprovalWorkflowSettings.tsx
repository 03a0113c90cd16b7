/*
 * Edits the approval workflows of all areas whose module is switched on, as one settings card with
 * a single save. The form holds a draft per area, taken from the stored settings; each
 * WorkflowCard shows its draft, or a blank workflow where there is none, and answers every edit
 * with a whole new workflow. Those edits stay in the form until saving, when the drafts are
 * checked and then turned back into settings.
 */
import { Plus } from 'lucide-react';

import { APPROVAL_AREAS, type ApprovalArea } from '../../../shared/settings/approvals.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { SettingsCard, saveSettings, useSettings } from '../../features/settings/index.ts';
import { Button, FormGrid, moveItem, Row, Stack, Toggle, useForm, useToast } from '../../kit/index.ts';
import { type Choices, LevelEditor, ThresholdField } from './LevelEditor.tsx';
import {
  AREA_MODULES,
  areaText,
  blankWorkflow,
  draftsOf,
  MAX_LEVELS,
  type WorkflowDraft,
  type WorkflowDrafts,
  withBlankLevel,
  workflowsOf,
} from './workflowDraft.ts';
import './workflows.css';

export default function ApprovalWorkflowSettings() {
  const translator = useT();
  const { t } = translator;
  const toast = useToast();
  const { moduleOn } = useApp();
  const stored = useSettings().approval_workflows ?? {};
  const roles = useQuery('roles.list').data ?? [];
  const permissions = useQuery('permissions.list', undefined, { live: false }).data ?? [];
  // This list decides what is shown and what is checked before saving. The drafts handed to
  // workflowsOf are not narrowed by it, so workflows of a module that is off still travel with the
  // save.
  const areas = APPROVAL_AREAS.filter((area) => moduleOn(AREA_MODULES[area]));

  // Answers the message for the first problem in the order of the areas, or undefined when the
  // drafts may be saved. One message at a time: two faulty areas take two attempts to find.
  function firstProblem(drafts: WorkflowDrafts): string | undefined {
    for (const area of areas) {
      // An area nobody has set up has no draft; these defaults let it pass both checks.
      const { enabled = false, levels = [] } = drafts[area] ?? {};
      if (enabled && levels.length === 0)
        return t('settings.approvals.toast.needs_level', { area: areaText(translator, area, 'title') });
      // Unlike the check for a missing level, this one also covers a workflow that is switched
      // off. A name of spaces alone counts as blank.
      if (levels.some(({ name }) => name.trim() === '')) {
        return t('settings.approvals.toast.name_every_level', {
          area: areaText(translator, area, 'title_in_sentence'),
        });
      }
    }
  }

  const form = useForm({
    initial: draftsOf(stored),
    async save(drafts) {
      const problem = firstProblem(drafts);
      if (!problem) return saveSettings({ approval_workflows: workflowsOf(drafts) });
      toast.push({ title: problem, level: 'error' });
      // saveSettings is not reached here, and the toast above has already told the user why.
      return false;
    },
    done: t('settings.approvals.toast.saved'),
    failed: t('common.toast.could_not_save'),
  });
  const drafts = form.values;

  // A workflow that is switched off is kept only where the area has a stored one. Switch on a new
  // area, add two levels and switch it off again: its draft becomes undefined, and the card falls
  // back to a blank workflow. Do the same in a stored area and the levels remain, with enabled
  // false.
  const change = (area: ApprovalArea, workflow: WorkflowDraft) =>
    form.set({ [area]: workflow.enabled || stored[area] ? workflow : undefined });

  return (
    <SettingsCard
      title={t('settings.approvals.title')}
      description={t('settings.approvals.intro')}
      form={areas.length > 0 ? form : undefined}
      saveLabel={t('settings.approvals.save')}
    >
      {areas.length === 0 && <p className="settings-note">{t('settings.approvals.no_areas')}</p>}
      {areas.map((area) => (
        <WorkflowCard
          key={area}
          area={area}
          workflow={drafts[area] ?? blankWorkflow(translator)}
          choices={{ roles: roles.filter(({ code }) => code !== 'super_admin'), permissions }}
          onChange={(workflow) => change(area, workflow)}
        />
      ))}
    </SettingsCard>
  );
}

type WorkflowCardProps = {
  area: ApprovalArea;
  workflow: WorkflowDraft;
  choices: Choices;
  /**
   * Takes the complete workflow, not just the changed fields.
   */
  onChange: (workflow: WorkflowDraft) => void;
};

/**
 * Keeps no state of its own. Levels are keyed by level.key rather than by position, so that the
 * state inside a LevelEditor, such as its open picker, follows its level when levels are moved or
 * removed. Level edits build new arrays and leave the current one untouched.
 */
function WorkflowCard({ area, workflow, choices, onChange }: WorkflowCardProps) {
  const translator = useT();
  const { t } = translator;
  const { enabled, levels } = workflow;
  const title = areaText(translator, area, 'title');
  // The patch is laid over the workflow of the current render, so a second call from the same
  // event would undo the first. Put fields that change together into one patch.
  const set = (patch: Partial<WorkflowDraft>) => onChange({ ...workflow, ...patch });
  return (
    <section className="workflow" aria-label={t('settings.approvals.card_label', { area: title })}>
      <header>
        <h3>{title}</h3>
        <p className="settings-note">
          {enabled
            ? t('settings.approvals.summary_on', {
                count: levels.length,
                final_does: areaText(translator, area, 'final_does'),
              })
            : t('settings.approvals.summary_off', { fallback: areaText(translator, area, 'fallback') })}
        </p>
      </header>
      <Toggle
        label={t('settings.approvals.use_workflow', {
          area: areaText(translator, area, 'title_in_sentence'),
        })}
        checked={enabled}
        onChange={(on) => set({ enabled: on })}
      />
      {enabled && (
        <Stack>
          <FormGrid>
            <ThresholdField
              area={area}
              label={t('settings.approvals.start_from')}
              hint={t('settings.approvals.start_from_hint', {
                measure: areaText(translator, area, 'measure'),
              })}
              value={workflow.min_amount}
              onChange={(min_amount) => set({ min_amount })}
            />
            <Toggle
              label={t('settings.approvals.distinct')}
              hint={t('settings.approvals.distinct_hint')}
              checked={workflow.distinct_approvers}
              onChange={(distinct_approvers) => set({ distinct_approvers })}
            />
          </FormGrid>
          <ol>
            {levels.map((level, index) => (
              <LevelEditor
                key={level.key}
                {...{ area, level, index, choices }}
                count={levels.length}
                onChange={(changed) => set({ levels: levels.with(index, changed) })}
                onMove={(to) => set({ levels: moveItem(levels, index, to) })}
                onRemove={() => set({ levels: levels.toSpliced(index, 1) })}
              />
            ))}
          </ol>
          <Row>
            <Button
              type="button"
              icon={Plus}
              disabled={levels.length >= MAX_LEVELS}
              onClick={() => set({ levels: withBlankLevel(translator, levels) })}
            >
              {t('settings.approvals.add_level')}
            </Button>
          </Row>
        </Stack>
      )}
    </section>
  );
}
