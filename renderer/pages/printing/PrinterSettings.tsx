/*
 * Lists the configured printers and opens the dialog to add or change one. The printers, the
 * system's printers and the categories come from separate queries; the last two fall back to empty
 * lists, so the page can be drawn before they arrive. One piece of state controls the dialog: a
 * listed printer edits it, 'new' starts an empty form and null closes it.
 */
import { Plus, Printer } from 'lucide-react';

import type { ListedPrinter } from '../../../main/services/settings/records.ts';
import { useApp } from '../../core/app.ts';
import { dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { connectionLabel, printerKindLabel } from '../../features/printPreview/index.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import { Badge, Button, List, Row, useEditedRow } from '../../kit/index.ts';
import { PrinterDialog } from './PrinterDialog.tsx';
import { categoryIdsOf, isAttached } from './printerValues.ts';
import './printing.css';

export default function PrinterSettings() {
  const translator = useT();
  const { t } = translator;
  const printers = useQuery('settings.listPrinters', { all: true });
  const systemPrinters = useQuery('settings.listSystemPrinters', {}).data ?? [];
  const categories = useQuery('categories.list', {}).data ?? [];
  const branches = useApp((app) => app.branches) ?? [];
  // The hook is given the current rows along with the edited one. The value 'new' has no row and
  // is turned into null for the dialog.
  const [edited, setEdited] = useEditedRow<ListedPrinter, 'new'>(printers.data);

  // Gives the text naming the categories a printer is limited to, or false when it has no limit.
  function limitOf(printer: ListedPrinter) {
    const ids = categoryIdsOf(printer);
    // Goes through the categories and not the ids, so the names come in the order of the category
    // list. With ids 5 and 2 and a list that has 2 before 5, the name of 2 comes first.
    const names = categories.filter(({ id }) => ids.includes(id)).map(({ name }) => name);
    return ids.length > 0 && t('settings.printers.only', { categories: names.join(', ') });
  }

  /** Somebody in a new branch would otherwise enter its printer over that of another one. */
  const branchOf = ({ connection, branch_id }: ListedPrinter) =>
    !isAttached(connection) && branches.length > 1 && branches.find(({ id }) => id === branch_id)?.name;

  return (
    <>
      <SettingsCard
        title={t('settings.printers.title')}
        description={t('settings.printers.description')}
        footer={
          <Button icon={Plus} onClick={() => setEdited('new')}>
            {t('settings.printers.add')}
          </Button>
        }
      >
        <List
          label={t('settings.printers.title')}
          query={printers}
          rows={printers.data}
          onOpen={setEdited}
          empty={{ icon: Printer, title: t('settings.printers.empty') }}
          columns={[
            {
              title: t('settings.printers.field.name'),
              field: 'name',
              // Either part can be missing: the branch is given only for printers that are not
              // attached, and only when there is more than one branch; the limit is false without
              // categories.
              sub: (printer) => dotted(branchOf(printer), limitOf(printer)),
            },
            {
              title: t('settings.printers.field.used_for'),
              phone: 'bare',
              // Joins what the printer is for and how it is connected into one text, so the phone
              // layout needs no separate column for the connection.
              cell: (printer) =>
                `${printerKindLabel(translator, printer.kind)} · ${connectionLabel(translator, printer)}`,
            },
            { title: t('settings.printers.field.address'), field: 'address', as: 'code' },
            {
              title: t('settings.printers.status'),
              phone: 'end',
              cell: (printer) => <PrinterBadges {...printer} />,
            },
          ]}
        />
      </SettingsCard>
      {edited && (
        <PrinterDialog
          printer={edited === 'new' ? null : edited}
          systemPrinters={systemPrinters}
          categories={categories}
          onClose={() => setEdited(null)}
        />
      )}
    </>
  );
}

/**
 * Being out of reach and being out of use are independent, so both badges can appear. The default
 * badge needs both flags: a printer with is_default 1 and is_active 0 shows only that it is not in
 * use. The flags are numbers and are compared with 1, because React would print a bare 0 left by
 * && as text.
 */
function PrinterBadges({ reachable, computer, is_active, is_default }: ListedPrinter) {
  const { t } = useT();
  return (
    <Row gap="xs">
      {!reachable && (
        <Badge>
          {computer
            ? t('settings.printers.badge.on_device', { device: computer })
            : t('settings.printers.badge.another_computer')}
        </Badge>
      )}
      {!is_active && <Badge tone="warn">{t('settings.printers.badge.not_in_use')}</Badge>}
      {is_active === 1 && is_default === 1 && <Badge tone="ok">{t('settings.printers.badge.default')}</Badge>}
    </Row>
  );
}
