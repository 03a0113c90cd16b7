/*
 * Checks which printers a document goes to, without drawing the list. The cases cover a retry
 * after a partly failed job, a printer that is switched off, and a sheet whose route leads to a
 * roll. The first feeds the result of onlyMissed() into selectedTargets(), the way the preview
 * does on a second press.
 */
import { expect, test } from 'vitest';

import type { PrintJobTarget, PrintPlan, PrintTarget } from '../../../main/services/printing/records.ts';
import { onlyMissed, selectedTargets, sheetPrinterSelections } from './PrinterList.tsx';

test('after some printers failed, printing again reaches only those', () => {
  const planned = (printer_profile_id: number) => ({
    ...{ printer_profile_id, copies: 2, available: true, categories: [] },
  });
  const plan = { targets: [planned(1), planned(2)], problems: [] } as unknown as PrintPlan;
  const other = (id: number) => ({
    ...{ key: `p:${id}`, label: '', detail: '' },
    target: (copies: number) => ({ printer_profile_id: id, copies }),
  });
  const own = (name: string) => ({
    ...{ key: `s:${name}`, label: '', detail: '' },
    target: (copies: number) => ({ system_printer: name, copies }),
  });
  // Printers 4 and Home do not occur in the job's result, so they must stay unticked.
  const others = [other(3), other(4), own('Office'), own('Home')];
  const targets = [
    { printer_profile_id: 1, copies: 2, status: 'sent' },
    { printer_profile_id: 2, copies: 3, status: 'failed' },
    { printer_profile_id: 3, copies: 1, status: 'failed' },
    { printer_profile_id: null, printer_name: 'System: Office', copies: 2, status: 'failed' },
  ] as PrintJobTarget[];
  // Printer 1 has printed and drops out. Printer 2 gets the 3 copies of the job's record, not the
  // 2 of the plan, and Office is found again through its recorded name.
  expect(selectedTargets(plan.targets, others, onlyMissed({ targets }, plan, others))).toEqual([
    { printer_profile_id: 2, copies: 3 },
    { printer_profile_id: 3, copies: 1 },
    { system_printer: 'Office', copies: 2 },
  ]);
});

test('a switched-off printer goes along where no other prints its items, so that they are known to be on no paper', () => {
  const printer = (id: number, available: boolean, ...categories: string[]) =>
    ({ printer_profile_id: id, copies: 1, available, categories }) as PrintTarget;
  const [grill, pastry, pass] = [printer(1, true, 'Mains'), printer(2, false, 'Cakes'), printer(3, true)];
  const chosen = (...planned: PrintTarget[]) =>
    selectedTargets(planned, [], {}).map(
      (target) => 'printer_profile_id' in target && target.printer_profile_id,
    );
  // Pastry goes along beside grill, which prints Mains only. It is left out once pass, which has
  // no categories, is there, and also when it is alone, as then no printer is available.
  expect([chosen(grill, pastry), chosen(grill, pastry, pass), chosen(pastry)]).toEqual([[1, 2], [1, 3], []]);
});

test('a sheet that is routed to a roll on the network, which refuses it, goes to the default printer of the computer', () => {
  const system = ['Labels', 'Office'].map((name) => ({
    name,
    displayName: name,
    isDefault: name === 'Office',
  }));
  const chosen = (paper: string, connection: string) => {
    const target = { printer_profile_id: 1, connection, copies: 1, available: true, categories: [] };
    const plan = { targets: [target], problems: [] } as unknown as PrintPlan;
    const html = `<style>/*zorvaline-paper:${paper}*/</style>`;
    return Object.entries(sheetPrinterSelections(html, plan, { profiles: [], system }))
      .filter(([, selection]) => selection.chosen)
      .map(([key]) => key);
  };
  // Only the sheet on a network printer moves to Office. The roll paper stays on its route, and so
  // does the sheet whose printer is not on the network.
  expect([chosen('a4', 'network'), chosen('80', 'network'), chosen('a4', 'system')]).toEqual([
    ['s:Office'],
    [],
    [],
  ]);
});
