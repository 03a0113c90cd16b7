/*
 * A settings card with one row for each posting role and a select for the account it goes to. The
 * current mapping fills the form, a choice is stored in the form's values under the role's code,
 * and saving sends the mapping in one call. People who may not manage settings see the same table
 * read-only and without the buttons.
 */
import type { LedgerAnswers } from '../../../main/services/ledger/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import { Button, Form, SaveButton, Select, Table, useForm } from '../../kit/index.ts';
import { accountLabel } from './labels.ts';

/** Points each posting role at an account. A role that was never changed shows its standard account. */
export function MappingCard({ roles, mapping, accounts }: LedgerAnswers['accounting.mapping']) {
  const { t, tk } = useT();
  const canManage = useApp((app) => app.can('settings.manage'));
  // The code of a role doubles as the code of its standard account: a role 1200 that `mapping`
  // does not name starts on account 1200. The rows below read their value by role code, so each
  // role needs one here.
  const form = useForm({
    initial: Object.fromEntries(roles.map(({ code }) => [code, mapping[code] ?? code])),
    save: (chosen) => call('accounting.saveMapping', { mapping: chosen }),
    done: t('settings.accounting.toast.mapped'),
    failed: t('common.toast.could_not_save'),
  });
  // Built once for a render and used in each row, since the selects all offer the same accounts.
  const options = accounts.map((account) => (
    <option key={account.id} value={account.code}>
      {accountLabel(account)}
    </option>
  ));

  // Undo is held back during a save as well, so the values are not reset while they are being
  // sent.
  return (
    <SettingsCard
      title={t('settings.accounting.mapping_title')}
      description={t('settings.accounting.mapping_sub')}
      footer={
        canManage && (
          <>
            <Button type="button" variant="subtle" disabled={!form.changed || form.busy} onClick={form.reset}>
              {t('settings.accounting.undo')}
            </Button>
            <SaveButton form={form} disabled={!form.changed}>
              {t('settings.accounting.save_mapping')}
            </SaveButton>
          </>
        )
      }
    >
      <Form form={form} readOnly={!canManage}>
        <Table
          aria-label={t('settings.accounting.mapping_title')}
          className="ledger-table mapping"
          data-sort-managed=""
        >
          <thead>
            <tr>
              <th>{t('settings.accounting.column.what_posts')}</th>
              <th>{t('settings.accounting.column.goes_to')}</th>
            </tr>
          </thead>
          <tbody>
            {roles.map((role) => {
              // The key is put together from the role's code, so the role's own label goes along
              // as the text to fall back on; the hint below works the same way.
              const label = tk(`settings.accounting.role.${role.code}`, undefined, role.label);
              return (
                <tr key={role.code}>
                  <td>
                    <strong>{label}</strong>
                    <small>{tk(`settings.accounting.role.${role.code}_hint`, undefined, role.hint)}</small>
                  </td>
                  <td>
                    <Select
                      aria-label={label}
                      value={form.values[role.code]}
                      onChange={(event) => form.set({ [role.code]: event.target.value })}
                    >
                      {options}
                    </Select>
                  </td>
                </tr>
              );
            })}
          </tbody>
        </Table>
      </Form>
    </SettingsCard>
  );
}
