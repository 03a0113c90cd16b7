/*
 * Settings screen for the custom fields of each kind of record: the user chooses a kind, then
 * adds, edits or reorders its fields. CustomFieldSettings loads the kinds, then the definitions of
 * the current kind, and hands that whole query to FieldList. FieldList draws the rows and moves
 * them by dragging or with arrows, putting the new order into the query's data before the service
 * has answered. Archived fields stay in the data even while hidden, because positions are counted
 * over the full list.
 */
import { ArrowDown, ArrowUp, ListPlus, Plus } from 'lucide-react';
import { useState } from 'react';

import type { AnsweredDefinition, CustomFieldKind } from '../../../main/services/customFields/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { type Query, useQuery } from '../../core/queries.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import {
  Button,
  EmptyState,
  ErrorState,
  IconButton,
  Loaded,
  moveItem,
  Notice,
  Row,
  SelectField,
  TableSkeleton,
  Tag,
  Toggle,
  useAttempt,
  useEditedRow,
  useReorder,
} from '../../kit/index.ts';
import { FieldEditor } from './FieldEditor.tsx';
import { recordHint, recordInSentence, recordName, typeName } from './wording.ts';
import './customFieldSettings.css';

export default function CustomFieldSettings() {
  const translator = useT();
  const { t } = translator;
  const canCreate = useApp((app) => app.can('custom_fields.create'));
  const [chosenKey, setChosenKey] = useState<string>();
  const [showsArchived, setShowsArchived] = useState(false);
  const kinds = useQuery('customFields.modules');
  const roles = useQuery('customFields.roles').data ?? [];
  // Falls back to the first kind, both before the user has chosen and when the chosen key is not
  // in the list. Without any kinds it is undefined, and the parts below that need a kind are left
  // out.
  const kind = kinds.data?.find(({ key }) => key === chosenKey) ?? kinds.data?.[0];
  // Archived fields are requested even while they are hidden, since the toggle shows their number
  // and a new order must include them. The query is enabled once there is a kind to ask for.
  const fields = useQuery(
    'customFields.definitions',
    { module: kind?.key ?? '', includeArchived: true },
    { enabled: kind !== undefined, keepPrevious: true },
  );
  // Definitions are identified by their uuid, which the second argument reads from a row.
  const [edited, setEdited] = useEditedRow<AnsweredDefinition, 'new'>(fields.data, ({ uuid }) => uuid);
  // This return has to stay below the hooks. React expects the same hooks in the same order on
  // every render, and a hook placed after it would be skipped whenever the kinds fail to load.
  if (kinds.error) return <ErrorState message={kinds.error} onRetry={kinds.refresh} />;

  const archived = fields.data?.filter((field) => !field.is_active).length ?? 0;
  const records = kind ? recordInSentence(translator, kind) : t('settings.custom_fields.these_records');
  // Used in two places. Without any kinds the fields query never starts, so this takes the place
  // of a skeleton that would otherwise stay; and once fields are loaded, it shows when none of
  // them is to be listed.
  const empty = (
    <EmptyState
      icon={ListPlus}
      title={t('settings.custom_fields.empty_title', { records })}
      message={t('settings.custom_fields.empty_message')}
    />
  );
  // The number of fields is added from 1 upwards; a kind without fields shows its bare name.
  const kindLabel = (one: CustomFieldKind) => {
    const label = recordName(translator, one);
    return one.field_count > 0
      ? t('settings.custom_fields.record_count', { label, count: one.field_count })
      : label;
  };

  // A kind whose fields are all archived shows the empty state until the toggle is switched on.
  // The strict comparison with false keeps the notice away while there is no kind yet, as
  // undefined does not equal false.
  return (
    <SettingsCard
      title={t('settings.custom_fields.title')}
      description={t('settings.custom_fields.intro')}
      action={
        canCreate &&
        kind && (
          <Button type="button" variant="primary" icon={Plus} onClick={() => setEdited('new')}>
            {t('settings.custom_fields.add_field')}
          </Button>
        )
      }
    >
      {kind && (
        <SelectField
          label={t('settings.custom_fields.records')}
          hint={recordHint(translator, kind)}
          value={kind.key}
          options={(kinds.data ?? []).map((one) => ({ value: one.key, label: kindLabel(one) }))}
          onChange={setChosenKey}
        />
      )}
      {archived > 0 && (
        <Toggle
          label={t('settings.custom_fields.show_archived', { count: archived })}
          checked={showsArchived}
          onChange={setShowsArchived}
        />
      )}
      {kind?.integrated === false && (
        <Notice>
          {t('settings.custom_fields.not_integrated', { records: recordName(translator, kind) })}
        </Notice>
      )}
      <Loaded query={fields} waiting={kinds.data?.length === 0 ? empty : <TableSkeleton rows={3} cols={3} />}>
        {(all) =>
          kind && all.some((field) => showsArchived || field.is_active) ? (
            <FieldList kind={kind} fields={fields} showsArchived={showsArchived} onOpen={setEdited} />
          ) : (
            empty
          )
        }
      </Loaded>
      {kind && edited && (
        <FieldEditor
          module={kind.key}
          records={records}
          field={edited === 'new' ? null : edited}
          roles={roles}
          onClose={() => setEdited(null)}
        />
      )}
    </SettingsCard>
  );
}

type FieldListProps = {
  kind: CustomFieldKind;
  /**
   * The whole query and not just its rows, because moving a field also needs setData and refresh,
   * and the list is inert while it loads.
   */
  fields: Query<AnsweredDefinition[]>;
  showsArchived: boolean;
  onOpen: (field: AnsweredDefinition) => void;
};

function FieldList({ kind, fields, showsArchived, onOpen }: FieldListProps) {
  const translator = useT();
  const { t } = translator;
  const canEdit = useApp((app) => app.can('custom_fields.edit'));
  const { attempt } = useAttempt();
  const all = fields.data ?? [];

  /** The positions count archived fields too, also while they are hidden. */
  function move(from: number, to: number) {
    // Dropping a field on the row right after it changes nothing: from 1 to 2, the target is first
    // lowered to 1, which equals the start, so no call is made.
    if (from === to) return;
    // The target is the field's place in the finished list: moving 0 to 2 in A, B, C gives B, C,
    // A.
    const ordered = moveItem(all, from, to);
    // Shows the new order at once, ahead of the answer. If the service refuses it, the refresh
    // below brings back the stored order.
    fields.setData(ordered);
    // Sends the uuids of the complete list in their new order, archived fields included, rather
    // than the one move. The promise is not awaited, as nothing here depends on its end.
    void attempt(
      () => call('customFields.reorder', { module: kind.key, uuids: ordered.map(({ uuid }) => uuid) }),
      {
        failed: t('settings.custom_fields.toast.order_failed'),
        refused: fields.refresh,
      },
    );
  }
  // A dropped field lands before the row that it is dropped on.
  const reorder = useReorder((from, to) => move(from, to > from ? to - 1 : to));

  // The index is the field's place in the full list, not among the visible rows. The grip, the
  // arrows and move() all rely on that.
  function row(field: AnsweredDefinition, index: number) {
    const { label, config, value_count, is_active } = field;
    // Spread onto the row before data-drop is set, so the attribute below wins. Any drop mark
    // becomes 'before', in line with where a dropped field lands.
    const dragging = reorder.row(index);
    return (
      <li
        key={field.uuid}
        {...dragging}
        data-drop={dragging['data-drop'] && 'before'}
        data-archived={is_active ? undefined : ''}
      >
        {canEdit && reorder.grip(index, t('settings.custom_fields.drag'))}
        <div className="custom-field-name">
          <button
            type="button"
            aria-label={t('settings.custom_fields.edit_field', { label })}
            onClick={() => onOpen(field)}
          >
            {label}
          </button>
          <small>
            {typeName(translator, field.field_type)} · <bdi dir="ltr">{field.field_key}</bdi>
            {value_count > 0 && ` · ${t('settings.custom_fields.answered', { count: value_count })}`}
          </small>
        </div>
        <Row gap="xs">
          {config.required && <Tag tone="warn">{t('settings.custom_fields.tag.required')}</Tag>}
          {field.visible_roles.length > 0 && (
            <Tag tone="info">{t('settings.custom_fields.tag.some_roles')}</Tag>
          )}
          {field.editable_roles.length > 0 && <Tag>{t('settings.custom_fields.tag.read_only_some')}</Tag>}
          {config.show_in_list && <Tag>{t('settings.custom_fields.tag.on_list')}</Tag>}
          {!is_active && <Tag>{t('settings.custom_fields.tag.archived')}</Tag>}
          {canEdit && (
            <>
              <IconButton
                icon={ArrowUp}
                label={t('settings.custom_fields.move_up', { label })}
                disabled={index === 0}
                onClick={() => move(index, index - 1)}
              />
              <IconButton
                icon={ArrowDown}
                label={t('settings.custom_fields.move_down', { label })}
                disabled={index === all.length - 1}
                onClick={() => move(index, index + 1)}
              />
            </>
          )}
        </Row>
      </li>
    );
  }

  // Hidden archived fields are skipped while drawing and not filtered out beforehand, so map still
  // passes the place in the full list. With A, an archived B and C, the last row keeps index 2
  // while B is hidden. Filtering first would make it 1, and move() would then shift B instead of
  // C.
  return (
    // While another kind loads, these rows still belong to the previous one.
    <ul
      className="custom-field-list"
      inert={fields.loading}
      aria-label={t('settings.custom_fields.fields_on', { records: recordName(translator, kind) })}
    >
      {all.map((field, index) => (showsArchived || field.is_active) && row(field, index))}
    </ul>
  );
}
