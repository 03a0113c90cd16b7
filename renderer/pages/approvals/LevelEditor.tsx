/*
 * Edits one level of a workflow: its name, its threshold, and the roles and permissions that may
 * approve it. The level itself belongs to the parent, which receives a complete new level on each
 * edit; only the open picker and the text typed into a threshold live here. Below the fields,
 * Approvers asks the main process who could approve with the current choices. ThresholdField is
 * also used by the workflow card for the amount from which the whole workflow applies.
 */
import { ArrowDown, ArrowUp, Trash2 } from 'lucide-react';
import { type ComponentProps, useState } from 'react';

import type { ApprovalArea } from '../../../shared/settings/approvals.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Trans } from '../../core/Trans.tsx';
import { approvalAmount } from '../../features/approvals/index.ts';
import { PermissionPicker, RolePicker } from '../../features/pickers/index.ts';
import {
  Field,
  FormGrid,
  IconButton,
  MoneyField,
  NumberField,
  Row,
  Segmented,
  Tag,
  TextField,
  type TypedAmount,
  useDebounced,
} from '../../kit/index.ts';
import { areaText, type LevelDraft, levelInput } from './workflowDraft.ts';

/**
 * Taken from the props of the two pickers, so a change to what they accept shows up here as a type
 * error.
 */
export type Choices = Pick<ComponentProps<typeof RolePicker>, 'roles'> &
  Pick<ComponentProps<typeof PermissionPicker>, 'permissions'>;

type Props = {
  area: ApprovalArea;
  level: LevelDraft;
  /**
   * Counts from 0, while the texts count from 1.
   */
  index: number;
  count: number;
  choices: Choices;
  onChange: (level: LevelDraft) => void;
  /**
   * Takes the position to move to, also counted from 0.
   */
  onMove: (to: number) => void;
  onRemove: () => void;
};

const PREVIEW_DELAY_MS = 400;

export function LevelEditor({ area, level, index, count, choices, onChange, onMove, onRemove }: Props) {
  const translator = useT();
  const { t } = translator;
  const { role_codes, permissions, min_amount } = level;
  // Read once, when the level first appears. A level with two permissions and no roles opens on
  // permissions; one with both, or with neither, opens on roles. Switching later only changes the
  // view: choices in the hidden picker remain and still count.
  const [picker, setPicker] = useState(
    permissions.length > 0 && role_codes.length === 0 ? 'permissions' : 'roles',
  );
  // With index 2 and count 3 this is 3: the level is marked as final and can't move down. A sole
  // level can be neither moved nor removed.
  const no = index + 1;
  const set = (patch: Partial<LevelDraft>) => onChange({ ...level, ...patch });
  // Puts the number chosen on each tab, so choices in the hidden picker stay noticeable: two roles
  // use the key by_roles_count, none the plain by_roles.
  const option = (value: 'roles' | 'permissions', chosen: number) => ({
    value,
    label:
      chosen > 0
        ? t(`settings.approvals.by_${value}_count`, { count: chosen })
        : t(`settings.approvals.by_${value}`),
  });

  return (
    <li>
      <Row>
        <h4>{t('settings.approvals.level_n', { no })}</h4>
        {no === count && <Tag tone="accent">{t('settings.approvals.final_approval')}</Tag>}
        <IconButton
          className="push"
          icon={ArrowUp}
          label={t('settings.approvals.move_up', { no })}
          disabled={no === 1}
          onClick={() => onMove(index - 1)}
        />
        <IconButton
          icon={ArrowDown}
          label={t('settings.approvals.move_down', { no })}
          disabled={no === count}
          onClick={() => onMove(index + 1)}
        />
        <IconButton
          icon={Trash2}
          label={t('settings.approvals.remove_level', { no })}
          disabled={count === 1}
          onClick={onRemove}
        />
      </Row>
      <FormGrid>
        <TextField
          label={t('settings.approvals.level_name')}
          placeholder={t('settings.approvals.level_name_placeholder')}
          value={level.name}
          onChange={(name) => set({ name })}
        />
        <ThresholdField
          area={area}
          label={t('settings.approvals.only_from')}
          hint={t('settings.approvals.only_from_hint')}
          value={min_amount}
          onChange={(amount) => set({ min_amount: amount })}
        />
      </FormGrid>
      <Field group label={t('settings.approvals.who_approves')}>
        <Row>
          <Segmented
            aria-label={t('settings.approvals.approve_by', { no })}
            options={[option('roles', role_codes.length), option('permissions', permissions.length)]}
            value={picker}
            onChange={setPicker}
          />
        </Row>
        {picker === 'roles' ? (
          <RolePicker
            roles={choices.roles}
            chosen={role_codes}
            onChange={(codes) => set({ role_codes: codes })}
          />
        ) : (
          <PermissionPicker
            permissions={choices.permissions}
            chosen={permissions}
            onChange={(codes) => set({ permissions: codes })}
          />
        )}
      </Field>
      <div className="settings-note">
        <p>
          {role_codes.length + permissions.length > 0
            ? t('settings.approvals.who_named')
            : t('settings.approvals.who_fallback', { fallback: areaText(translator, area, 'fallback') })}{' '}
          {t('settings.approvals.super_admins')}
        </p>
        <Approvers area={area} level={level} />
        {min_amount > 0 && (
          <p>{t('settings.approvals.asked_from', { amount: approvalAmount(area, min_amount) })}</p>
        )}
      </div>
    </li>
  );
}

/**
 * Previews who could approve this level as it is being edited, before anything is saved.
 */
function Approvers({ area, level }: Pick<Props, 'area' | 'level'>) {
  const { t, list } = useT();
  // Waits until the level has been still for PREVIEW_DELAY_MS, so that typing a threshold doesn't
  // send a query for every digit.
  const settled = useDebounced(level, PREVIEW_DELAY_MS);
  // The name plays no part in who approves, but the channel refuses a blank one.
  const { data } = useQuery(
    'approvals.approvers',
    { area, level: { ...levelInput(settled), name: area } },
    { keepPrevious: true },
  );
  // Meant for the first answer only; keepPrevious holds the earlier names while a changed level is
  // looked up.
  if (!data) return <p>{t('settings.approvals.working_out')}</p>;
  // An empty answer differs from a missing one: the level was worked out and nobody can approve
  // it.
  if (data.length === 0) return <p className="field-error">{t('settings.approvals.nobody_yet')}</p>;
  return (
    <p>
      <Trans
        k="settings.approvals.can_approve_now"
        params={{ names: list(data.map(({ full_name }) => full_name)) }}
        components={{ b: <strong /> }}
      />{' '}
      {data.length === 1 && t('settings.approvals.only_one', { name: data[0]!.full_name })}
    </p>
  );
}

type ThresholdFieldProps = {
  area: ApprovalArea;
  label: string;
  hint: string;
  value: number;
  onChange: (amount: number) => void;
};

/**
 * Text that is not a number counts as 0, and so does anything negative: '' gives 0, -5 gives 0,
 * 250 gives 250.
 */
const toThreshold = (typed: TypedAmount) => (typeof typed === 'number' ? Math.max(0, typed) : 0);

/** An amount, or days of leave, never below 0. The typed text is kept apart, so that an emptied field stays empty. */
export function ThresholdField({ area, value, onChange, ...field }: ThresholdFieldProps) {
  const { t } = useT();
  const [typed, setTyped] = useState<TypedAmount>(value);
  // The typed text is shown as long as it means the same as value. Empty a field that held 500:
  // typed is '', the parent gets 0, both mean 0, and the field stays empty. If the parent then
  // sets 300, the two differ and 300 is shown.
  const shown = toThreshold(typed) === value ? typed : value;
  function change(amount: TypedAmount) {
    setTyped(amount);
    onChange(toThreshold(amount));
  }
  // Leave is counted in whole days. Digits alone become a number, so '12' gives 12, while '1.5'
  // stays text and counts as 0.
  if (area !== 'leave_request') return <MoneyField {...field} value={shown} onChange={change} />;
  return (
    <NumberField
      {...field}
      label={t('hr.leave.in_days', { label: field.label })}
      whole
      min={0}
      value={shown}
      onChange={(text) => change(/^\d+$/.test(text) ? Number(text) : text)}
    />
  );
}
