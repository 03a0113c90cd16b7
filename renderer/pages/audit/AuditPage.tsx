/*
 * Shows the audit log as a filtered list and opens one entry in a drawer. The filter values drive
 * the paged query, and the clicked entry is kept in state, so the drawer works from the loaded row
 * without another request. There `changesOf` turns the stored before and after states into table
 * rows. List and drawer share the helpers that word an action and its record, so both name them
 * alike.
 */
import { Shield } from 'lucide-react';
import { useState } from 'react';

import type { AuditEntry } from '../../../main/services/audit/records.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { useApp } from '../../core/app.ts';
import { dateTime } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { fieldName, recordName } from '../../core/recordName.ts';
import { Page } from '../../features/page/index.ts';
import { Drawer, Facts, filter, List, Stack, Table, useFilters, usePages } from '../../kit/index.ts';
import { changesOf } from './changes.ts';
import './audit.css';

export default function AuditPage() {
  const translator = useT();
  const { t } = translator;
  // The list of people is requested only for those who may manage users. For others `people` stays
  // undefined, and the person filter is given no records.
  const listsPeople = useApp((app) => app.can('users.manage'));
  const people = useQuery('users.list', undefined, { enabled: listsPeople }).data;
  const filters = useFilters({
    search: filter.search({ placeholder: t('staff.audit.search') }),
    user_id: filter.record({
      label: t('staff.users.col.person'),
      all: t('staff.audit.everybody'),
      records: people,
      name: (person) => person.full_name,
    }),
    ...filter.period(),
    action: filter.text({
      label: t('staff.audit.action_starts'),
      hint: t('staff.audit.action_hint'),
      placeholder: 'sale.voided',
    }),
  });
  const entries = usePages('audit-log', 'audit.list', filters.values);
  const [opened, setOpened] = useState<AuditEntry | null>(null);
  // Action codes are Latin text with dots, so their direction is fixed to keep the parts in order
  // on a right-to-left page.
  const code = (action: string) => <code dir="ltr">{action}</code>;

  return (
    <Page title={t('staff.audit.title')} description={t('staff.audit.description')}>
      <List
        {...entries}
        label={t('staff.audit.title')}
        filters={filters}
        onOpen={setOpened}
        rowName={({ action }) => actionLabel(translator, action)}
        empty={{
          icon: Shield,
          title: t('common.state.nothing_matches'),
          message: t('staff.audit.empty_message'),
        }}
        columns={[
          { title: t('staff.audit.col.when'), field: 'created_at', as: 'dateTime', phone: 'bare' },
          {
            title: t('staff.audit.col.who'),
            field: 'user_name',
            phone: 'bare',
            // An entry without a user name is shown as the system's doing, here and in the drawer.
            cell: (entry) => entry.user_name ?? t('staff.audit.system'),
          },
          {
            title: t('staff.audit.col.action'),
            field: 'action',
            main: true,
            // The readable label stands above the raw code, which has the form that the action
            // filter's placeholder shows.
            cell: ({ action }) => actionLabel(translator, action),
            sub: ({ action }) => code(action),
          },
          { title: t('staff.audit.col.on'), field: 'entity', cell: (entry) => recordOf(translator, entry) },
        ]}
      />
      {opened && <AuditDetail entry={opened} onClose={() => setOpened(null)} />}
    </Page>
  );
}

function AuditDetail({ entry, onClose }: { entry: AuditEntry; onClose: () => void }) {
  const translator = useT();
  const { t } = translator;
  // Fields that did not change get a row too, and only a differing new value is made bold. The
  // comparison is between display texts, so a change from the number 1 to the text "1" is not
  // marked. No rows at all, as when both states are empty, brings up the message instead of the
  // table.
  const changes = changesOf(entry.before_json, entry.after_json, t('staff.audit.none'));
  return (
    <Drawer
      size="lg"
      title={actionLabel(translator, entry.action)}
      description={`${entry.user_name ?? t('staff.audit.system')} · ${dateTime(entry.created_at)}`}
      onClose={onClose}
    >
      <Stack>
        <Facts
          items={[
            { label: t('staff.audit.col.on'), value: recordOf(translator, entry) },
            { label: t('staff.audit.device'), value: entry.device_id || '—' },
          ]}
        />
        {changes.length === 0 ? (
          <p className="muted">{t('staff.audit.nothing_recorded')}</p>
        ) : (
          <Table className="audit-changes" aria-label={t('staff.audit.what_changed')}>
            <thead>
              <tr>
                <th>{t('staff.audit.col.field')}</th>
                <th>{t('staff.audit.col.before')}</th>
                <th>{t('staff.audit.col.after')}</th>
              </tr>
            </thead>
            <tbody>
              {changes.map(({ field, before, after }) => (
                <tr key={field}>
                  <td>{fieldName(translator, field)}</td>
                  <td>
                    <bdi>{before}</bdi>
                  </td>
                  <td>
                    <bdi>{after === before ? after : <strong>{after}</strong>}</bdi>
                  </td>
                </tr>
              ))}
            </tbody>
          </Table>
        )}
      </Stack>
    </Drawer>
  );
}

/** An action without a text of its own is read out: "cheque.bank_added" is "Cheque bank added". */
function actionLabel(translator: Translator, action: string): string {
  // The fallback wording, with dots and underscores both read as spaces. The key keeps the
  // underscores and turns the dots into them, so "cheque.bank_added" is looked up as
  // "cheque_bank_added".
  const words = action.replaceAll(/[._]/g, ' ');
  const key = `staff.audit.action.${action.replaceAll('.', '_')}`;
  return translator.tk(key, undefined, words.charAt(0).toUpperCase() + words.slice(1));
}

/**
 * Names the record with its id, such as a name followed by 12. Without an id the trailing space is
 * trimmed, and without an entity the result is a dash even if an id is there.
 */
function recordOf(translator: Translator, { entity, entity_id }: AuditEntry): string {
  return entity ? `${recordName(translator, entity)} ${entity_id ?? ''}`.trim() : '—';
}
